// Something that isn't really there, such as a structure that isn't built yet. Drawn over a model that wrote
// its depth with "Vael/BuildPreviewDepth", it shows no inner faces.
@draw queue=transparent lit=off depth-bias=1
@value colour _BaseColor = 0.3 0.8 1 0.35

void FillSurface(inout Surface s) {
    // Brighter where the shape turns away from the eye: a flat colour alone would hide its form.
    float rim = 1 - abs(dot(s.flatNormal, s.toEye));
    s.colour = _BaseColor.rgb * (0.75 + 0.9 * rim * rim) / view.time.z;
    // Fades close to the eye, where something like a wall would tint the whole view.
    float away = mix(0.2, 1.0, smoothstep(1.0, 4.0, length(s.position)));
    s.alpha = min(_BaseColor.a * (0.8 + 0.7 * rim * rim), 1.0) * away;
}
