// A plain sky of stars.
#include "include/noise.glsl"
@draw queue=sky

void FillSurface(inout Surface s) {
    // The sky is divided into cells on the faces of a cube, with at most one star in each; few are bright.
    vec3 way = -s.toEye, size = abs(way);
    int axis = size.x > size.y && size.x > size.z ? 0 : size.y > size.z ? 1 : 2;
    vec2 at = (axis == 0 ? way.yz / size.x : axis == 1 ? way.xz / size.y : way.xy / size.z) * 70;
    vec3 dice = Random3(ivec3(floor(at), axis * 2 + int(way[axis] > 0)));
    vec2 aside = fract(at) - 0.2 - dice.xy * 0.6;
    float pixel = 70 * view.size.w * 1.2, bright = 0.02 / (1.004 - dice.z);
    s.colour = mix(vec3(1, 0.82, 0.66), vec3(0.72, 0.84, 1), dice.x) * bright * step(0.55, dice.z) * smoothstep(pixel, 0.0, length(aside));
}
