// A puff of dust behind a brush: a ragged little cloud without edges, thinning out at the ground.
#include "include/noise.glsl"
@draw queue=transparent faces=both

void FillSurface(inout Surface s) {
    vec2 aside = s.uv * 2 - 1;
    float round = max(1 - dot(aside, aside), 0);
    float ragged = Fractal(vec3(s.uv * 3, s.worldPosition.x * 0.7), 3);
    s.alpha = round * round * smoothstep(0.1, 0.8, ragged) * s.vertexColour.a * 2.2 * clamp(Behind(s) * 10, 0, 1);
    s.colour = vec3(0.5, 0.49, 0.475); // brighter than the ground that it came from, whatever stirred it up
    s.flatNormal = s.normal = view.up.xyz; // lit from all sides like a cloud, not like a card that faces the eye
    s.smoothness = 0;
    s.dust = 0.6;
}
