// Converts light to what a screen shows.
#include "include/tone.glsl"
@use picture
@value texture _MainTex = black
@value texture _Glow = black
// parameters: exposure, strength of the glow

vec4 Pixel() {
    vec4 scene = texture(_MainTex, uv);
    vec3 light = max(scene.rgb, 0.0);
    if (parameters.y > 0) light += texture(_Glow, uv).rgb * parameters.y;
    vec3 shown = Contrast(ToShown(Film(light * parameters.x)));
    return vec4(shown + Dither(gl_FragCoord.xy) / 255, 1);
}
