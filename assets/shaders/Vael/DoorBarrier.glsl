// A wall of light that closes a doorway: a fine lattice of hexagons, brighter at its rim. All of it gets
// brighter when the player comes near or has slipped past it.
@draw queue=transparent faces=both lit=off shadow=off
@value vec2 _Size = 1 1  // of the doorway, in metres
@value float _Fade = 0   // alpha of the whole barrier
@value float _Pulse = 0  // extra brightness, 0 to 1

float ToHexagonEdge(vec2 at) {
    const vec2 Cell = vec2(1, 1.7320508);
    vec2 a = mod(at, Cell) - Cell * 0.5, b = mod(at - Cell * 0.5, Cell) - Cell * 0.5;
    vec2 p = abs(dot(a, a) < dot(b, b) ? a : b);
    return 0.5 - max(p.x, dot(p, vec2(0.5, 0.8660254)));
}

void FillSurface(inout Surface s) {
    vec2 at = s.uv * _Size, inside = min(at, _Size - at);
    float line = 1 - smoothstep(0.02, 0.05 + s.pixel * 6, ToHexagonEdge(at * 6));
    float rim = exp(-min(inside.x, inside.y) * 9);
    float wave = 0.5 + 0.5 * sin(at.y * 5 - view.time.y * 2.2);
    float light = 0.1 + 0.24 * line * (0.5 + wave) + 0.5 * rim;
    s.colour = vec3(1, 0.42, 0.09) * ((0.9 + 1.4 * _Pulse) / view.time.z);
    s.alpha = min(light * (1 + 1.5 * _Pulse), 0.9) * _Fade;
}
