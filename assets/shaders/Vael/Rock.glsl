// Loose rocks. Each channel of an instance's colour has its own meaning. Red: the rock's tint. Green and
// blue: the x and z of the moon's up direction in the rock's own space, from -1 to 1 stored as 0 to 1. Alpha:
// see `VaelRockKit::Alpha`; the deeper the rock is in the ground, the lower, and the highest bit is set on
// dusty ground.
#include "include/tiles.glsl"
@draw lamps=few
@value colour _BaseColor = 0.42 0.42 0.43 1
@value float _FadeStart = 10000
@value float _FadeEnd = 20000

@vertex
void MoveVertex(inout Vertex v) {
    DrawRecord record = drawRecords[inRecord];
    vec4 look = unpackUnorm4x8(record.colour);
    float metres = length(vec3(record.x.y, record.y.y, record.z.y));
    v.extra.z = length(vec3(record.x.x, record.y.x, record.z.x)); // the rock's width in metres
    v.extra.w = step(0.5, look.a);                                // whether the ground is dusty
    // Height above the ground on the unscaled model, in its metres
    v.extra.x = v.position.y - (1 - (look.a * 255 - 128 * v.extra.w) / 127) / 4;
    // Dust banks up on the uphill side.
    v.extra.y = v.extra.x * metres - 0.9 * max(dot(look.gb * 2 - 1, v.position.xz), 0.0) * v.extra.z;
    float away = length(vec3(record.x.w, record.y.w, record.z.w));
    v.position *= 1 - smoothstep(_FadeStart, _FadeEnd, away);
}

@fragment
#include "include/grain.glsl"

// Reads the ground's own rock texture. `width` is that of a tile, in metres.
vec4 RockAt(vec2 at, int scale, float width, float pixel) {
    return textureLod(_GroundTiles, vec3(at / width, scale + 3), max(log2(pixel * 1024 / width) + TileBias, 0.0));
}

void FillSurface(inout Surface s) {
    vec3 p = s.objectPosition * s.extra.z, facing = abs(s.objectNormal);
    int side = facing.x > max(facing.y, facing.z) ? 0 : facing.y > facing.z ? 1 : 2;
    vec2 at = side == 0 ? p.zy : side == 1 ? p.xz : p.xy;
    vec4 broad = RockAt(at + 3.7, 1, 9, s.pixel), fine = RockAt(at, 2, 2.07, s.pixel);
    vec2 slope = (broad.xy + fine.xy - 1) * (4 * 0.75 * s.extra.z);
    float tone = broad.z + fine.z - 1;

    float up = dot(s.flatNormal, view.up.xyz), open = mix(0.45, 1.0, smoothstep(-0.05, 0.3, s.extra.x + 0.15 * up));
    s.colour = 0.58 * _BaseColor.rgb * (s.vertexColour.r * (1 + 1.3 * tone));
    // Dust lies on level faces, and in a little heap at the foot.
    float dust = smoothstep(0.5, 1.0, up + 0.5 * tone) * 0.85;
    float heap = 1 - smoothstep(0.0, 0.07 + 0.04 * s.extra.z, s.extra.y + 0.25 * tone);
    dust = max(dust, heap) * s.extra.w;
    s.colour = mix(s.colour, vec3(0.234, 0.223, 0.206) * (1 + 0.5 * tone), dust);
    // Little light reaches the place where the rock meets the ground.
    s.colour *= 0.72 + 0.28 * smoothstep(0.0, 0.12, s.extra.x);
    s.dust = 1;
    s.smoothness = 0.08;
    s.occlusion = open;
    // Sunlit ground lights whatever leans over it.
    vec4 sun = view.suns[0].direction;
    float shine = 0.1 * max(dot(sun.xyz, view.up.xyz) + 0.1, 0.0) * (1 - up) * open;
#ifndef SIMPLE
    // Only sunlit ground lights the rock. Whether it is sunlit is tested between the rock and the sun, where
    // the rock itself casts no shadow.
    Surface before = s;
    before.position += sun.xyz * (1.3 * s.extra.z + 0.3);
    shine *= sun.w > 0 ? 1.9 * SunShadow(before, sun.xyz) : 1.0;
#endif
    s.glow = s.colour * view.suns[0].colour.rgb * shine;
    s.normal = BumpedNormal(s, (side == 0 ? vec3(0, slope.yx) : side == 1 ? vec3(slope.x, 0, slope.y) : vec3(slope, 0)) * (1 - 0.6 * dust));
    s.normal = normalize(s.normal + view.up.xyz * (heap * s.extra.w));
}
