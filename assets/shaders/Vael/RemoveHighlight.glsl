// Covers a thing that is about to be removed.
@draw queue=transparent lit=off depth-bias=1
@value colour _BaseColor = 1 0.2 0.12 0.55

void FillSurface(inout Surface s) {
    float rim = 1 - abs(dot(s.flatNormal, s.toEye));
    s.colour = _BaseColor.rgb * (0.75 + 0.9 * rim * rim) / view.time.z;
    s.alpha = min(_BaseColor.a * (0.8 + 0.7 * rim * rim), 1.0);
}
