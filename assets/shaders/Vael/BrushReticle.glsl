// The outline of a tool's head. It shows through bumps that are up to 12 cm in front of it, but not through
// hills.
@draw queue=transparent+10 faces=both lit=off depth-test=off
@value colour _Color = 1 1 1 1

void FillSurface(inout Surface s) {
    s.colour = _Color.rgb;
    s.alpha = _Color.a * s.vertexColour.a * smoothstep(-0.12, -0.05, Behind(s));
}
