// Blurs the picture along the way that the eye has turned and moved since the last frame. What is close stays sharp: tools in
// the hand, and what is being worked at.
@use picture
@value texture _MainTex = black
@value texture _Depth = black // metres
// parameters: share of the way, the longest blur as a share of the picture, metres within which nothing blurs

vec4 Pixel() {
    float away = texture(_Depth, uv).r;
    vec3 right = vec3(view.toView[0].x, view.toView[1].x, view.toView[2].x), up = vec3(view.toView[0].y, view.toView[1].y, view.toView[2].y);
    vec2 lens = vec2(length(vec3(view.toClip[0].x, view.toClip[1].x, view.toClip[2].x)), length(vec3(view.toClip[0].y, view.toClip[1].y, view.toClip[2].y)));
    vec2 at = (uv * 2 - 1) / lens;
    vec4 before = view.toBefore * vec4((right * at.x + up * at.y + view.forward.xyz) * min(away, 1e5), 1);
    vec2 moved = before.w > 0 ? (uv - (before.xy / before.w * 0.5 + 0.5)) * parameters.x : vec2(0);
    moved *= min(1, parameters.y / max(length(moved), 1e-6)) * smoothstep(parameters.z, 2 * parameters.z, away);

    const int Taps = 8;
    vec4 sum = texture(_MainTex, uv);
    float whole = 1;
    for (int i = 0; i < Taps; i++) {
        vec2 tap = uv + moved * ((float(i) + 0.5) / Taps - 0.5);
        float weight = step(parameters.z, texture(_Depth, tap).r); // nothing close smears over what lies behind it
        sum += texture(_MainTex, tap) * weight;
        whole += weight;
    }
    return sum / whole;
}
