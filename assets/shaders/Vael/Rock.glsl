// Loose rocks. Vertex colours hold in red the light that reaches their hollows, times their tint, and in
// alpha how far above the dust at their foot they are; `extra` is the
// place where the rock stands.
@value colour _BaseColor = 0.52 0.515 0.51 1
@value colour _DustColor = 0.63 0.625 0.615 1
@value float _FadeStart = 10000
@value float _FadeEnd = 20000

@vertex
void MoveVertex(inout Vertex v) {
    DrawRecord record = drawRecords[inRecord];
    vec4 origin = vec4(v.extra.xyz, 1);
    float away = length(vec3(dot(record.x, origin), dot(record.y, origin), dot(record.z, origin)));
    v.position = mix(v.position, v.extra.xyz, smoothstep(_FadeStart, _FadeEnd, away));
}

@fragment
#include "include/grain.glsl"
void FillSurface(inout Surface s) {
    Grain grain = GrainAt(s, _GrainSize);
    float up = max(dot(s.flatNormal, view.up.xyz), 0);
    s.colour = _BaseColor.rgb * (0.4 + 0.6 * s.vertexColour.r) * (0.72 + 0.56 * grain.tone);
    // Dust lies on what is level, and a little heap of it at the foot.
    float dust = smoothstep(0.62, 0.95, up + 0.35 * grain.tone - 0.15) * 0.75;
    dust = max(dust, 1 - smoothstep(0.0, 0.35, s.vertexColour.a + 0.3 * (grain.tone - 0.5)));
    s.colour = mix(s.colour, _DustColor.rgb, dust);
    s.dust = 0.55 + 0.45 * dust;
    s.smoothness = 0.08;
    s.occlusion = min(s.vertexColour.r, 1);
    s.normal = BumpedNormal(s, grain.slope * (1 - 0.6 * dust));
}
