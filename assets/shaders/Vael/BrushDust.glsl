// A puff of dust behind a brush: a ragged little cloud that the sun shines through, thinning out at the ground.
#include "include/noise.glsl"
@draw queue=transparent faces=both

void FillSurface(inout Surface s) {
    vec2 aside = s.uv * 2 - 1;
    float ragged = Fractal(vec3(s.uv * 4, s.vertexColour.a * 3), 3);
    float thickness = smoothstep(1.0, 0.0, dot(aside, aside) * 0.8 + ragged * 0.7);
    s.colour = s.vertexColour.rgb * 1.7;
    s.alpha = min(s.vertexColour.a * 2.2 * thickness, 1) * clamp(Behind(s) * 12, 0, 1);
    s.normal = normalize(s.flatNormal + view.up.xyz); // lit like a ball of dust, not like a card
    s.smoothness = 0;
    s.dust = 0.6;
}
