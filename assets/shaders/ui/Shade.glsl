// A dark veil, densest at its element's lower edge, that keeps letters and lines readable on a bright
// background.
@use canvas

vec4 Pixel() {
    float up = canvas.uv.y;
    return vec4(canvas.colour.rgb, canvas.colour.a * max(0.66 - 0.72 * up, 0.6 - 0.6 * up) * smoothstep(1.0, 0.7, up));
}
