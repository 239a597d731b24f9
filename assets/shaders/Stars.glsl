// A plain sky of stars.
#include "include/noise.glsl"
@draw queue=sky

void FillSurface(inout Surface s) {
    // The sky in cells on the faces of a cube, at most one star in each.
    vec3 way = -s.toEye, size = abs(way);
    int axis = size.x > size.y && size.x > size.z ? 0 : size.y > size.z ? 1 : 2;
    vec2 at = (axis == 0 ? way.yz / size.x : axis == 1 ? way.xz / size.y : way.xy / size.z) * 90;
    ivec3 cell = ivec3(floor(at), axis * 2 + int(way[axis] > 0));
    vec3 dice = Random3(cell);
    float bright = pow(dice.z, 24.0) * 3 + 0.15 * step(0.6, dice.z);
    vec2 aside = fract(at) - 0.2 - dice.xy * 0.6;
    float pixel = length(fwidth(at)) * 0.7;
    s.colour = vec3(0);
    s.glow = mix(vec3(1, 0.85, 0.7), vec3(0.75, 0.85, 1), dice.x) * bright * smoothstep(pixel * 1.2, 0, length(aside));
}
