@use picture
@value texture _MainTex = black

// Blurs a smaller picture of the glow while it is blended into the next larger one.
vec4 Pixel() {
    vec2 texel = 1 / vec2(textureSize(_MainTex, 0));
    vec3 sum = texture(_MainTex, uv).rgb * 4;
    for (int i = -1; i <= 1; i += 2) {
        sum += (texture(_MainTex, uv + vec2(i, 0) * texel).rgb + texture(_MainTex, uv + vec2(0, i) * texel).rgb) * 2;
        sum += texture(_MainTex, uv + vec2(i, i) * texel).rgb + texture(_MainTex, uv + vec2(i, -i) * texel).rgb;
    }
    return vec4(sum / 16, 1);
}
