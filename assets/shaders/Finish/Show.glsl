// A scene as a picture with an own alpha: what is half there keeps its full colour.
@use picture
@value texture _MainTex = black

vec4 Pixel() {
    vec4 scene = texture(_MainTex, uv);
    return vec4(scene.rgb / max(scene.a, 1e-3), scene.a);
}
