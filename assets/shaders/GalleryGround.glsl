// Loose grey ground for the gallery, with grain down to millimetres.
#include "include/noise.glsl"

// Returns the slope of bumps that are `size` metres wide.
vec3 Bumps(vec3 p, float size) {
    p /= size;
    vec3 x = vec3(0.4, 0, 0), z = vec3(0, 0, 0.4);
    return vec3(Noise(p + x) - Noise(p - x), 0, Noise(p + z) - Noise(p - z));
}

void FillSurface(inout Surface s) {
    vec3 p = s.objectPosition, slope = vec3(0);
    float tone = Fractal(p * 0.35, 4) * 0.6 + Fractal(p * 3.7, 4) * 0.4;
    s.colour = vec3(0.30, 0.29, 0.28) * (0.7 + 0.6 * tone);
    for (float size = 0.31; size > 0.003; size *= 0.42) slope += Bumps(p, size) * Visible(s, size);
    s.normal = normalize(s.flatNormal - slope * 0.22);
    s.smoothness = 0;
    s.dust = 0.6;
}
