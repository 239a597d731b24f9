// A used surface, painted, moulded or bare. Vertex colours are computed while models are baked. Red: the
// share of light that gets past the rest of the model, green: how worn an edge is, blue: how much dust lies
// there.
#include "include/grain.glsl"
@value colour _DustColor = 0.55 0.54 0.53 1
@value float _UnderMetallic = 0.4

struct Paint {
    vec3 colour, under; // linear; `under` shows where paint is worn away
    float smoothness, metallic, wear, dusty, grainSize;
    vec3 glow;
};

void FillPaint(inout Surface s, Paint paint) {
    Grain grain = GrainAt(s, paint.grainSize);
    // On floors, a large tile of grain would look like stains, so its tones are weaker there.
    grain.tone = mix(grain.tone, 0.5, 0.7 * smoothstep(0.7, 1.0, s.objectNormal.y) * smoothstep(0.3, 0.9, paint.grainSize));
    float light = s.vertexColour.r, edge = s.vertexColour.g * paint.wear;
    // Waves along three directions vary the wear; otherwise chips would form rows, because the grain's tile
    // repeats.
    vec3 waves = sin(s.objectPosition * mat3(4.1, 5.3, -3.7, -3.3, 4.7, 5.9, 6.1, -2.9, 3.1));
    edge *= 0.9 + 0.25 * (waves.x + waves.y + waves.z);

    // Paint chips off in patches along the edges, and is a little paler there.
    float worn = smoothstep(0.0, 0.07, grain.wear - 1.02 + edge * 0.38);
    s.colour = mix(paint.colour * (0.86 + 0.28 * grain.tone) * (1 + 0.18 * edge), paint.under, worn);
    s.metallic = mix(paint.metallic, _UnderMetallic, worn);
    s.smoothness = clamp(mix(paint.smoothness, 0.5, worn) + (grain.tone - 0.5) * 0.25, 0.02, 0.95);

    float dust = smoothstep(0.25, 0.85, s.vertexColour.b * paint.dusty + grain.tone * 0.5 - 0.12);
    s.colour = mix(s.colour, _DustColor.rgb, dust * 0.8);
    s.metallic *= 1 - dust;
    s.smoothness *= 1 - 0.85 * dust;
    s.dust = dust * 0.7;

    s.colour *= mix(0.6, 1.0, light); // dirt stays in corners
    s.occlusion = light * light;
    s.normal = BumpedNormal(s, grain.slope * (1 - 0.5 * dust));
    s.smoothness = CalmSmoothness(s, s.smoothness);
    s.glow = paint.glow;
}
