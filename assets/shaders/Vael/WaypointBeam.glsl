// A waypoint's beam: a warm thread of light that rises from the ground and fades towards the sky. Rings climb
// in it.
@draw queue=transparent faces=both lit=off blend=add

void FillSurface(inout Surface s) {
    // uv: metres above the ground, and 0 to 1 across the beam.
    float up = s.uv.x / 150, beside = abs(s.uv.y * 2 - 1);
    float thread = exp(-60 * beside * beside), glow = (1 - beside) * (1 - beside);
    float ring = fract(up * 9 - view.time.y * 0.35);
    ring = smoothstep(0.75, 0.97, ring) * (1 - smoothstep(0.97, 1.0, ring));
    float fade = (1 - smoothstep(0.1, 1.0, up)) * smoothstep(0.0, 0.002, up);
    s.colour = vec3(1, 0.42, 0.09) * glow * (0.3 + 0.5 * ring) + vec3(1, 0.8, 0.5) * thread * 0.9;
    // Fades close to the eye, or it would dazzle whoever walks through it.
    float near = smoothstep(0.5, 4.0, length(s.position));
    s.colour *= near * fade * 1.5 / view.time.z;
    s.alpha = 1;
}
