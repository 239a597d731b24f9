// A lamp in its object's colour, as bright by day as by night.
@value float _Strength = 1.5

void FillSurface(inout Surface s) {
    s.colour = s.vertexColour.rgb * 0.2;
    s.smoothness = 0.7;
    s.glow = s.vertexColour.rgb * _Strength / view.time.z;
}
