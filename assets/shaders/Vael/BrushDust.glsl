// A puff of dust behind a brush: ragged, and thinning out where it meets the ground.
#include "include/noise.glsl"
@draw queue=transparent faces=both

void FillSurface(inout Surface s) {
    vec2 aside = s.uv * 2 - 1;
    float ragged = Noise(s.worldPosition * 23.0) * 0.5 + Noise(s.worldPosition * 61.0) * 0.25;
    s.colour = s.vertexColour.rgb;
    s.alpha = s.vertexColour.a * smoothstep(1.0, 0.1, dot(aside, aside) + ragged) * clamp(Behind(s) * 12, 0, 1);
    s.normal = normalize(s.flatNormal + view.up.xyz); // lit like a ball of dust, not like a card
    s.smoothness = 0;
    s.dust = 0.6;
}
