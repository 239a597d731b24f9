// A dark veil that rises from below, to keep letters readable over bright ground.
@use canvas

vec4 Pixel() {
    float up = canvas.uv.y;
    return vec4(canvas.colour.rgb, canvas.colour.a * max(0.66 - 0.72 * up, 0.6 - 0.6 * up) * smoothstep(1.0, 0.7, up));
}
