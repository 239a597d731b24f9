// Copies a scene into a render texture. There, colours aren't multiplied by alpha: half-transparent things
// keep their full colour.
@use picture
@value texture _MainTex = black

vec4 Pixel() {
    vec4 scene = texture(_MainTex, uv);
    vec3 light = scene.rgb / max(scene.a, 1e-3);
    if (any(isnan(light)) || any(isinf(light))) light = vec3(0); // or mips would spread the bad value
    return vec4(min(light, 1000.0), scene.a);
}
