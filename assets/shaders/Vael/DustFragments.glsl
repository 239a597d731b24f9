// A clump of loose dust in flight. It looks like the dust on the ground.
#include "include/noise.glsl"

void FillSurface(inout Surface s) {
    float grain = Noise(s.objectPosition * 60);
    s.colour = vec3(0.24, 0.229, 0.212) * s.vertexColour.rgb * mix(0.75, 1.15, grain);
    s.normal = normalize(s.normal + view.suns[0].direction.xyz * 0.45); // light seeps through loose dust
    s.glow = s.colour * view.suns[0].colour.rgb * 0.06;                 // light reflected by the ground
    s.smoothness = 0.05;
    s.dust = 1;
}
