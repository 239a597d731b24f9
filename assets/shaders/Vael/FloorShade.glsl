// The shade of anybody who stands on a lit floor, for machines that don't compute it for each pixel.
@draw queue=transparent faces=both lit=off

void FillSurface(inout Surface s) {
    vec2 aside = s.uv * 2 - 1;
    s.colour = vec3(0);
    s.alpha = 0.55 * smoothstep(1.0, 0.0, length(aside));
}
