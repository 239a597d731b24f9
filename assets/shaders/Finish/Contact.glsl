// Darkens places close to others, which less light reaches: corners, the floor under things.
#include "include/eye.glsl"
@use picture
@pass SOFTEN
@pass LAY
@value texture _MainTex = white // the shade that the pass before this one has drawn
@value texture _Depth = black   // metres along the view
// parameters: metres within which things shade each other, strength

#ifdef SOFTEN
// Returns the mean shade of the neighbours that are about as far away: each took its samples in other
// directions.
vec4 Pixel() {
    vec2 texel = 1 / vec2(textureSize(_MainTex, 0));
    float away = texture(_Depth, uv).r, sum = 0, whole = 0;
    for (int y = 0; y < 4; y++) {
        for (int x = 0; x < 4; x++) {
            vec2 tap = uv + (vec2(x, y) - 1.5) * texel;
            float weight = max(1 - abs(texture(_Depth, tap).r / away - 1) * 20, 0.001);
            sum += texture(_MainTex, tap).r * weight;
            whole += weight;
        }
    }
    return vec4(vec3(sum / whole), 1);
}
#elif defined LAY
vec4 Pixel() { return vec4(texture(_MainTex, uv).rrr, 1); }
#else
vec4 Pixel() {
    float away = texture(_Depth, uv).r;
    if (away > 60) return vec4(1);
    vec2 texel = view.size.zw;
    vec3 place = PlaceAt(uv, away);
    // On each axis, the nearer of two neighbours gives the slope: the other one may belong to another thing.
    vec3 right = PlaceAt(uv + vec2(texel.x, 0), texture(_Depth, uv + vec2(texel.x, 0)).r) - place;
    vec3 left = place - PlaceAt(uv - vec2(texel.x, 0), texture(_Depth, uv - vec2(texel.x, 0)).r);
    vec3 up = PlaceAt(uv + vec2(0, texel.y), texture(_Depth, uv + vec2(0, texel.y)).r) - place;
    vec3 down = place - PlaceAt(uv - vec2(0, texel.y), texture(_Depth, uv - vec2(0, texel.y)).r);
    vec3 across = dot(left, left) < dot(right, right) ? left : right, along = dot(down, down) < dot(up, up) ? down : up;
    vec3 normal = normalize(cross(along, across));

    // Close to the eye, only things that are closer together shade each other; otherwise a tool in the hand
    // would shade the wall behind it.
    float radius = min(parameters.x, 0.2 * away);
    const int Looks = 10;
    ivec2 cell = ivec2(gl_FragCoord.xy) & 3; // sixteen different turns, which `SOFTEN` averages
    float turn = float(cell.x * 4 + cell.y) * 0.3927, spread = min(radius * (0.5 * length(vec3(view.toClip[0].x, view.toClip[1].x, view.toClip[2].x))) / away, 0.2), hidden = 0;
    for (int i = 0; i < Looks; i++) {
        float angle = turn + float(i) * 2.39996, reach = (float(i) + 0.5) / Looks;
        vec2 tap = uv + vec2(cos(angle), sin(angle) * view.size.x * view.size.w) * (reach * spread);
        vec3 way = PlaceAt(tap, texture(_Depth, tap).r) - place;
        float squared = dot(way, way);
        hidden += max(dot(way, normal) - 0.01 - 0.002 * away, 0.0) / (squared + 0.01) * max(1 - squared / (radius * radius), 0.0);
    }
    return vec4(vec3(clamp(1 - hidden * parameters.y / Looks, 0.0, 1.0)), 1);
}
#endif
