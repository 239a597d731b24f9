// A clump of dust in flight: soft and crumbling, of the same stuff as the ground.
#include "include/noise.glsl"

void FillSurface(inout Surface s) {
    float grain = Noise(s.objectPosition * 60);
    s.colour = vec3(0.232, 0.227, 0.220) * s.vertexColour.rgb * mix(0.8, 1.15, grain);
    s.smoothness = 0.05;
    s.dust = 1;
}
