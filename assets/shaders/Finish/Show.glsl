// Turns a scene into a picture with its own alpha: half-transparent things keep their full colour.
@use picture
@value texture _MainTex = black

vec4 Pixel() {
    vec4 scene = texture(_MainTex, uv);
    vec3 light = scene.rgb / max(scene.a, 1e-3);
    if (any(isnan(light)) || any(isinf(light))) light = vec3(0); // mips would spread it everywhere
    return vec4(min(light, 1000.0), scene.a);
}
