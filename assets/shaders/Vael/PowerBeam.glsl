// Lines that show power links and how far a panel reaches: a bright thread in a soft glow, with pulses that
// run along it.
@draw queue=transparent faces=both lit=off
@value colour _Color = 0.3 0.85 1 1

void FillSurface(inout Surface s) {
    // uv: metres along the beam, and 0 to 1 across it.
    float beside = abs(s.uv.y * 2 - 1), thread = exp(-40 * beside * beside), glow = (1 - beside) * (1 - beside);
    float pulse = fract(s.uv.x * 0.25 - view.time.x * 0.9);
    pulse = smoothstep(0.55, 0.97, pulse) * (1 - smoothstep(0.97, 1.0, pulse));
    s.colour = _Color.rgb * s.vertexColour.rgb * (1.6 / view.time.z);
    s.alpha = s.vertexColour.a * (thread * (0.35 + 0.65 * pulse) + glow * (0.12 + 0.25 * pulse));
}
