// The astronaut's suit, soft and hard parts: one surface in three colours. Texture coordinates hold the
// distance in metres to the parts in the player's colour, and to the dark ones; it is negative inside them.
// Vertex colours mean the same as in `include/paint.glsl`.
#include "include/grain.glsl"
#include "include/noise.glsl"
@value colour _BaseColor = 0.72 0.705 0.67 1
@value colour _DarkColor = 0.17 0.175 0.19 1
@value colour _UnderColor = 0.42 0.42 0.43 1
@value colour _SuitSource = 0.769 0.459 0.075 1 // the suit's own colour, which the next one replaces
@value colour _SuitColor = 0.769 0.459 0.075 1  // the colour that the player has chosen
@value colour _DustColor = 0.55 0.54 0.53 1
@value float _Smoothness = 0.12
@value float _Wear = 0

void FillSurface(inout Surface s) {
    Grain grain = GrainAt(s, _GrainSize);
    float light = s.vertexColour.r, edge = s.vertexColour.g * _Wear;
    float soft = max(s.pixel, 0.0003);
    float coloured = 1 - smoothstep(-soft, soft, s.uv.x), dark = 1 - smoothstep(-soft, soft, s.uv.y);
    s.colour = mix(_BaseColor.rgb, _SuitSource.rgb * (_SuitColor.rgb / max(_SuitSource.rgb, vec3(0.001))), coloured);
    s.colour = mix(s.colour, _DarkColor.rgb, dark);

    float worn = smoothstep(0.0, 0.07, grain.wear - 1.02 + edge * 0.5);
    s.colour = mix(s.colour * (0.86 + 0.28 * grain.tone) * (1 + 0.18 * edge), _UnderColor.rgb, worn);
    s.metallic = 0.8 * worn;
    s.smoothness = clamp(mix(_Smoothness, 0.5, worn) + 0.1 * dark + (grain.tone - 0.5) * 0.2, 0.02, 0.95);

    // Dust creeps up from the boots.
    float height = s.objectPosition.y + 0.34 * (Fractal(s.objectPosition * 13, 3) - 0.5) + 0.3 * (grain.tone - 0.5);
    float dust = 1 - smoothstep(0.0, 0.5, height);
    s.colour = mix(s.colour, _DustColor.rgb, dust * 0.8);
    s.metallic *= 1 - dust;
    s.smoothness *= 1 - 0.8 * dust;
    s.dust = dust * 0.6;

    s.colour *= mix(0.55, 1.0, light);
    s.occlusion = light * light;
    s.normal = BumpedNormal(s, grain.slope * (1 - 0.5 * dust));
    s.smoothness = CalmSmoothness(s, s.smoothness);
}
