// `Enlarge` for slow graphics cards, in five filtered samples. Its curve is nearly the same, but leaves out
// the texels in the corners, since they would hardly count.
@use picture
@value texture _MainTex = black

vec4 Pixel() {
    // The place between two texels on each axis, 0 to 1, and how far the curve reaches beyond them there
    vec2 f = fract(uv * view.size.xy - 0.5), bend = 0.5 * f * (1 - f), texel = view.size.zw;
    vec2 before = uv - (f + 1) * texel, after = before + 3 * texel, middle = uv + (2 * f - 1) * (bend - bend * bend) * texel;
    vec3 here = texture(_MainTex, middle).rgb;
    vec3 beside = mix(texture(_MainTex, vec2(before.x, middle.y)).rgb, texture(_MainTex, vec2(after.x, middle.y)).rgb, f.x);
    vec3 over = mix(texture(_MainTex, vec2(middle.x, before.y)).rgb, texture(_MainTex, vec2(middle.x, after.y)).rgb, f.y);
    // Details get clearer, but no edge gets a visible halo.
    return vec4(here + clamp((here - beside) * bend.x + (here - over) * bend.y, -0.03, 0.03), 1);
}
