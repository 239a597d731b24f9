// Light that the region scanner casts on the ground: a fine bright line on the dust, and a faint veil that
// rises from it.
@draw queue=transparent faces=both lit=off
@value colour _Color = 1 1 1 1 // alpha may exceed 1

void FillSurface(inout Surface s) {
    // uv: metres along the line, and metres above the dust. The veil fades with the vertex colour's alpha.
    float width = max(0.012, s.pixel * 1.3), line = 1 - smoothstep(width, width * 2, abs(s.uv.y));
    float veil = s.uv.y > 0 ? s.vertexColour.a * s.vertexColour.a * s.vertexColour.a : 0.0;
    float glimmer = 0.85 + 0.15 * sin(s.uv.x * 1.3 - view.time.x * 2.5);
    // Fades close to the eye: nobody wants to wade through it.
    float near = smoothstep(0.4, 2.0, length(s.position));
    s.colour = _Color.rgb * s.vertexColour.rgb * (1.3 / view.time.z);
    s.alpha = min(_Color.a * (0.5 * line + 0.22 * veil), 0.85) * near * glimmer;
}
