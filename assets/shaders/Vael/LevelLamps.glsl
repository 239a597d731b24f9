// A row of lamps that shows a level: those up to it are lit. The texture coordinate u is a lamp's place in
// the row.
@warm REVEAL
@value float _Level = 0.6 // 0 to 1
@value colour _BaseColor = 0.05 0.06 0.07 1
@value light _EmissionColor = 0.05 0.42 0.5 1

void FillSurface(inout Surface s) {
    s.colour = _BaseColor.rgb;
    s.smoothness = 0.7;
    s.occlusion = s.vertexColour.r;
    s.glow = s.uv.x <= _Level ? _EmissionColor.rgb : vec3(0);
}
