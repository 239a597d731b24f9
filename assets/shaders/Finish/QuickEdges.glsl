// Smooths jagged edges: blends along an edge, whose direction is found by the brightness round the pixel. For
// software rendering, where `texelFetch` costs at most half as much as `texture`.
@use picture
@value texture _MainTex = black

vec3 At(ivec2 texel) { return texelFetch(_MainTex, clamp(texel, ivec2(0), ivec2(view.size.xy) - 1), 0).rgb; }

vec4 Pixel() {
    ivec2 at = ivec2(gl_FragCoord.xy);
    vec3 here = At(at), left = At(at - ivec2(1, 0)), right = At(at + ivec2(1, 0)), below = At(at - ivec2(0, 1)), above = At(at + ivec2(0, 1));
    vec2 rise = abs(vec2(right.g - left.g, above.g - below.g)); // green serves as brightness
    vec3 beside = rise.y > rise.x ? left + right : below + above;
    return vec4(mix(here, beside * 0.5, 0.66 * smoothstep(0.05, 0.2, max(rise.x, rise.y))), 1);
}
