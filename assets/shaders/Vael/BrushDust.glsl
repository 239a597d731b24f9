// Stirred-up dust. Each particle shows a spray of grains with a thin veil between them; the spray spreads as
// the particle grows.
#include "include/noise.glsl"
@draw queue=transparent faces=both

const float GrainsAcross = 34;

void FillSurface(inout Surface s) {
    vec2 aside = s.uv * 2 - 1, at = s.uv * GrainsAcross;
    float round = max(1 - dot(aside, aside), 0.0), thick = s.vertexColour.a * round;
    float ragged = smoothstep(0.25, 0.8, Fractal(vec3(s.uv * 3.7, s.worldPosition.x * 0.7), 3));

    uint look = Hash(uvec2(ivec2(floor(at))));
    float size = 0.2 + 0.3 * Random(look), wide = fwidth(at.x) + fwidth(at.y);
    vec2 middle = size + (1 - 2 * size) * vec2(look & 0xffu, look >> 8 & 0xffu) / 255;
    float grain = clamp((size - distance(fract(at), middle)) / (0.5 * wide) + 0.5, 0.0, 1.0) * step(Random(Hash(look)), thick * ragged * 1.6);
    // Grains finer than a pixel are drawn as the share of the pixel that they cover.
    float covered = mix(grain, thick * ragged * 0.35, smoothstep(0.7, 1.6, wide));

    s.alpha = max(0.8 * covered, 0.45 * thick * round * ragged) * clamp(Behind(s) * 25, 0.0, 1.0);
    s.colour = vec3(0.3, 0.294, 0.283) * (0.75 + 0.5 * Random(Hash(look + 7u)) * covered);
    // Lit like level ground, from wherever it is seen.
    s.flatNormal = s.normal = view.up.xyz;
    s.smoothness = 0;
    s.dust = 0.6;
}
