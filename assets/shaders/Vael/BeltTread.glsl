// The tread of a conveyor belt: slats that run along it as fast as its capsules, and stop while the game is
// paused.
@value float _Pitch = 0.14 // metres from slat to slat
@value float _Speed = 1.1  // metres per second
// 1: a piece 1 m long that is stretched along z; 0: `uv.y` holds metres along the belt
@value float _Stretched = 0
@value colour _BaseColor = 0.17 0.17 0.18 1

@vertex
void MoveVertex(inout Vertex v) {
    DrawRecord record = drawRecords[inRecord];
    v.extra.x = length(vec3(record.x.z, record.y.z, record.z.z)); // length of a stretched piece in metres
}

@fragment
void FillSurface(inout Surface s) {
    float along = _Stretched > 0 ? s.objectPosition.z * s.extra.x : s.uv.y;
    // `at` counts slats, and `place` runs from -0.5 to 0.5 within each.
    float at = along / _Pitch - view.time.x * _Speed / _Pitch, place = fract(at) - 0.5;
    float soft = min(s.pixel / _Pitch, 0.5), gap = smoothstep(0.42 - soft, 0.46 + soft, abs(place)) * (1 - soft);
    // Every slat is a little different, so that their movement shows.
    float tone = fract(sin(mod(floor(at), 97.0) * 12.9898) * 43758.5453);
    s.colour = _BaseColor.rgb * (0.85 + 0.4 * tone * (1 - soft)) * (1 - 0.85 * gap);
    s.smoothness = 0.35 * (1 - gap);
    s.occlusion = 1 - 0.7 * gap;
    // A slat is slightly round.
    vec3 right = dFdx(s.position), up = dFdy(s.position), acrossUp = cross(up, s.flatNormal), acrossRight = cross(s.flatNormal, right);
    float area = dot(right, acrossUp), slope = -0.5 * place * (1 - 2 * soft);
    s.normal = normalize(abs(area) * s.flatNormal - sign(area) * slope * (dFdx(along) * acrossUp + dFdy(along) * acrossRight));
}
