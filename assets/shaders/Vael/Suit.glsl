// The astronaut's suit, soft and hard: one surface in three colours. Texture coordinates hold how far it is to the nearest
// place in the suit's own colour, and to the nearest dark one, in metres; vertex colours are those of `Vael/Equipment`.
#include "include/grain.glsl"
#include "include/noise.glsl"
@value colour _BaseColor = 0.87 0.85 0.81 1
@value colour _DarkColor = 0.17 0.175 0.19 1
@value colour _SuitSource = 0.769 0.459 0.075 1 // in which the coloured parts were made
@value colour _SuitColor = 0.769 0.459 0.075 1  // in which the player wants them
@value colour _DustColor = 0.55 0.54 0.53 1
@value float _Smoothness = 0.12

void FillSurface(inout Surface s) {
    Grain grain = GrainAt(s, _GrainSize);
    float edge = max(s.pixel, 0.0004);
    float coloured = 1 - smoothstep(-edge, edge, s.uv.x), dark = 1 - smoothstep(-edge, edge, s.uv.y);
    s.colour = mix(_BaseColor.rgb, _SuitSource.rgb * (_SuitColor.rgb / max(_SuitSource.rgb, vec3(0.001))), coloured);
    s.colour = mix(s.colour, _DarkColor.rgb, dark) * (0.86 + 0.28 * grain.tone);
    s.smoothness = clamp(_Smoothness + 0.16 * dark + (grain.tone - 0.5) * 0.2, 0.02, 0.95);

    float light = s.vertexColour.r, height = s.objectPosition.y;
    float dust = 1 - smoothstep(0.0, 0.55, height + 0.3 * (Fractal(s.objectPosition * 14, 3) - 0.5) + 0.25 * (grain.tone - 0.5));
    s.colour = mix(s.colour, _DustColor.rgb, dust * 0.75);
    s.smoothness *= 1 - 0.7 * dust;
    s.dust = dust * 0.6;

    s.colour *= mix(0.6, 1.0, light);
    s.occlusion = light * light;
    s.normal = BumpedNormal(s, grain.slope * (1 - 0.5 * dust));
}
