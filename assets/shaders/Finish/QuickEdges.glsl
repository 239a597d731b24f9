// Smooths stairs with few looks: blends along an edge, whose direction the brightness round the pixel tells.
@use picture
@value texture _MainTex = black

vec4 Pixel() {
    vec2 texel = view.size.zw;
    // Green stands for brightness. x y w z: left, here, lower left, below; above, upper right, here, right
    vec4 low = textureGather(_MainTex, uv - 0.5 * texel, 1), high = textureGather(_MainTex, uv + 0.5 * texel, 1);
    vec2 rise = vec2(high.z - low.x, high.x - low.z) + 0.5 * (high.y - low.w);
    float steep = max(abs(rise.x), abs(rise.y));
    vec2 along = vec2(-rise.y, rise.x) / max(steep, 1e-4) * texel;
    vec3 here = texture(_MainTex, uv).rgb, beside = texture(_MainTex, uv + along).rgb + texture(_MainTex, uv - along).rgb;
    return vec4(mix(here, beside * 0.5, 0.66 * smoothstep(0.06, 0.25, steep)), 1);
}
