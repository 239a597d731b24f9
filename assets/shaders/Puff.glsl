// Soft round particles that are lit by the scene, and fade where they meet something solid.
@draw queue=transparent faces=both
@value texture _MainTex = white

void FillSurface(inout Surface s) {
    vec4 colour = texture(_MainTex, s.uv) * s.vertexColour;
    vec2 aside = s.uv * 2 - 1;
    s.colour = colour.rgb;
    s.alpha = colour.a * smoothstep(1.0, 0.2, dot(aside, aside)) * clamp(Behind(s) * 4, 0.0, 1.0);
    s.normal = normalize(s.flatNormal + view.up.xyz); // lets light from above brighten the particle
    s.smoothness = 0;
    s.dust = 0.5;
}
