// Copies the marks when the print map is moved: each texel reads what the old map has for the same place on
// the ground.
@use picture
@value texture _MainTex = black
@value vec4 _CarryRows = 1 0 0 1
@value vec2 _CarryOffset

vec4 Pixel() {
    vec2 from = uv - 0.5;
    vec2 at = _CarryOffset + vec2(dot(_CarryRows.xy, from), dot(_CarryRows.zw, from)) + 0.5;
    return at == clamp(at, 0.0, 1.0) ? textureLod(_MainTex, at, 0.0) : vec4(0);
}
