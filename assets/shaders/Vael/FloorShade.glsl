// The shade under an astronaut on a hall's floor. It is drawn if contact shade is switched off in the
// settings.
@draw queue=transparent faces=both lit=off

void FillSurface(inout Surface s) {
    vec2 aside = s.uv * 2 - 1;
    s.colour = vec3(0);
    s.alpha = 0.55 * smoothstep(1.0, 0.0, length(aside));
}
