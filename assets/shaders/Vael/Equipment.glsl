// Paint, plastic, metal, rubber, cloth: all equipment. Vertex colours hold what the model's finish found: red the light
// that reaches a corner, green how much an edge wears, blue the dust that lies there.
#include "include/grain.glsl"
@value colour _BaseColor = 1 1 1 1
@value colour _UnderColor = 0.42 0.42 0.43 1 // where the surface is worn away
@value float _Smoothness = 0.4
@value float _Metallic = 0
@value float _UnderMetallic = 0.4
@value float _Wear = 1
@value float _Dusty = 1
@value colour _DustColor = 0.55 0.54 0.53 1
@value light _EmissionColor = 0 0 0 0

void FillSurface(inout Surface s) {
    Grain grain = GrainAt(s, _GrainSize);
    float light = s.vertexColour.r, edge = s.vertexColour.g * _Wear;

    // Paint chips off in patches along the edges, and is thinner round them.
    float worn = smoothstep(0.0, 0.07, grain.wear - 1.02 + edge * 0.38);
    s.colour = mix(_BaseColor.rgb * (0.86 + 0.28 * grain.tone) * (1 + 0.18 * edge), _UnderColor.rgb, worn);
    s.metallic = mix(_Metallic, _UnderMetallic, worn);
    s.smoothness = clamp(mix(_Smoothness, 0.5, worn) + (grain.tone - 0.5) * 0.25, 0.02, 0.95);

    float dust = smoothstep(0.25, 0.85, s.vertexColour.b * _Dusty + grain.tone * 0.5 - 0.12);
    s.colour = mix(s.colour, _DustColor.rgb, dust * 0.8);
    s.metallic *= 1 - dust;
    s.smoothness *= 1 - 0.85 * dust;
    s.dust = dust * 0.7;

    s.colour *= mix(0.6, 1.0, light); // corners are never wiped
    s.occlusion = light * light;
    s.normal = BumpedNormal(s, grain.slope * (1 - 0.5 * dust));
    s.smoothness = CalmSmoothness(s, s.smoothness);
    s.glow = _EmissionColor.rgb;
}
