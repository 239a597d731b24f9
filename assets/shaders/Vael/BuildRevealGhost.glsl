// The part that is still missing from a thing being built, or already gone from one being taken down.
@draw queue=transparent lit=off depth-bias=1
@value colour _BaseColor = 0.3 0.8 1 0.22
@value float _RevealFade = 1
@value float _RevealLift = 0 // metres by which the ghost is raised along the axis

@vertex
void MoveVertex(inout Vertex v) { v.shift += _RevealAxis.xyz * _RevealLift; }

@fragment
void FillSurface(inout Surface s) {
    float above = dot(s.worldPosition - _RevealOrigin.xyz, _RevealAxis.xyz) - _RevealLift - _RevealCut;
    if (above < 0) discard;
    float rim = 1 - abs(dot(s.flatNormal, s.toEye)), edge = 1 - smoothstep(0.0, 0.08, above);
    s.colour = _BaseColor.rgb * (0.75 + 0.9 * rim * rim + 1.5 * edge) / view.time.z;
    s.alpha = min(_BaseColor.a * (0.8 + 0.9 * rim * rim + edge), 1.0) * _RevealFade;
}
