// One step of a wide, smooth blur: down to half the size, or back up to twice the size.
@use picture
@pass UP
@value texture _MainTex = black
@value float _FromShown // 1: the source holds display colours, 0: linear light

vec3 Look(vec2 at) { return texture(_MainTex, at).rgb; }

vec4 Pixel() {
    vec2 texel = 1 / vec2(textureSize(_MainTex, 0));
#ifdef UP
    vec3 sum = Look(uv + vec2(texel.x, 0) * 2) + Look(uv - vec2(texel.x, 0) * 2) + Look(uv + vec2(0, texel.y) * 2) + Look(uv - vec2(0, texel.y) * 2);
    sum += 2 * (Look(uv + texel) + Look(uv - texel) + Look(uv + texel * vec2(1, -1)) + Look(uv + texel * vec2(-1, 1)));
    sum /= 12;
#else
    vec3 sum = (4 * Look(uv) + Look(uv + texel) + Look(uv - texel) + Look(uv + texel * vec2(1, -1)) + Look(uv + texel * vec2(-1, 1))) / 8;
#endif
    return vec4(_FromShown > 0 ? ToLinear(sum) : sum, 1);
}
