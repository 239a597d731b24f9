// Replaces a missing or broken shader of a surface.
@draw lit=off

void FillSurface(inout Surface s) {
    s.colour = fract(dot(floor(gl_FragCoord.xy / 8), vec2(0.5))) > 0.25 ? vec3(1, 0, 0.8) : vec3(0.1, 0, 0.08);
}
