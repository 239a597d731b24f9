// Loose rocks. The colour of each is its tint, and as alpha how deep it stands in the ground.
@value colour _BaseColor = 0.52 0.515 0.51 1
@value colour _DustColor = 0.63 0.625 0.615 1
@value float _FadeStart = 10000
@value float _FadeEnd = 20000

@vertex
void MoveVertex(inout Vertex v) {
    DrawRecord record = drawRecords[inRecord];
    float buried = (1 - unpackUnorm4x8(record.colour).a) / 4, metres = length(vec3(record.x.y, record.y.y, record.z.y));
    v.extra.x = v.position.y - buried; // above the ground, in widths of the rock
    v.extra.y = v.extra.x * metres;
    v.extra.z = length(vec3(record.x.x, record.y.x, record.z.x)); // width
    float away = length(vec3(record.x.w, record.y.w, record.z.w));
    v.position *= 1 - smoothstep(_FadeStart, _FadeEnd, away);
}

@fragment
#include "include/grain.glsl"
void FillSurface(inout Surface s) {
    // Coarse on the whole rock, fine as on all of them
    Grain grain = GrainAt(s, _GrainSize), fine = GrainAt(s, 0.7 / max(s.extra.z, 0.1));
    float fineSeen = Visible(s, 0.03);
    grain.tone += (fine.tone - 0.5) * 0.6 * fineSeen;
    float up = dot(s.flatNormal, view.up.xyz), open = mix(0.45, 1, smoothstep(-0.05, 0.3, s.extra.x + 0.15 * up));
    s.colour = _BaseColor.rgb * s.vertexColour.r * (0.6 + 0.8 * grain.tone);
    // Dust lies on what is level, and a little heap of it at the foot.
    float dust = smoothstep(0.8, 1.05, up + 0.5 * (grain.tone - 0.5)) * 0.6;
    dust = max(dust, 1 - smoothstep(0.0, 0.1, s.extra.y + 0.09 * (grain.tone - 0.5)));
    s.colour = mix(s.colour, _DustColor.rgb, dust);
    s.dust = 0.55 + 0.45 * dust;
    s.smoothness = 0.08;
    s.occlusion = open;
    s.normal = BumpedNormal(s, (grain.slope * 2.5 + fine.slope * (2 * fineSeen)) * (1 - 0.6 * dust));
}
