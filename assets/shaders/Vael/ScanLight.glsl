// Light that the region scanner lays over the ground: a bright foot on the dust, and a faint veil that rises from it.
@draw queue=transparent faces=both lit=off
@value colour _Color = 1 1 1 1 // alpha may exceed 1

void FillSurface(inout Surface s) {
    float rise = clamp(s.uv.y, 0, 1), fall = 1 - rise; // above the dust; uv.x: metres along it
    float foot = 1 - smoothstep(0.05, 0.16, rise);
    float glimmer = 0.85 + 0.15 * sin(s.uv.x * 1.3 - view.time.x * 2.5);
    float near = smoothstep(0.4, 1.5, length(s.position)); // nobody wants to wade through it
    s.colour = _Color.rgb * s.vertexColour.rgb * (1.3 / view.time.z);
    s.alpha = min(_Color.a * (0.45 * foot + 0.3 * fall * fall * fall), 0.85) * s.vertexColour.a * near * glimmer;
}
