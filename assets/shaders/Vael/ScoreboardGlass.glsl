// Frosted glass of the interface: the blurred scene behind it, under a tint. uv.y is 1 on the pane, where
// uv.x is how much the tint covers; the rim is a plain colour. Until there is a blurred picture, the pane is
// clear tinted glass.
@use canvas
@draw blend=alpha faces=both
@global texture _VaelScoreboardBlur = black
@global float _VaelScoreboardBlurReady

vec4 Pixel() {
    vec4 colour = canvas.colour;
    if (canvas.uv.y < 0.5) return colour;
    if (_VaelScoreboardBlurReady < 0.5) return vec4(colour.rgb, colour.a * canvas.uv.x);
    vec3 behind = ToShown(textureLod(_VaelScoreboardBlur, canvas.screen, 0.0).rgb);
    return vec4(mix(behind, colour.rgb, canvas.uv.x) + Dither(gl_FragCoord.xy) / 255, colour.a);
}
