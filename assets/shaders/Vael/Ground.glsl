// The moon's ground: dust on rock, craters down to the size of a hand, and what players have cleaned.
#include "include/moon.glsl"
#include "include/dust.glsl"
@draw faces=both // whoever looks through a gap no wider than a hair sees ground, not stars
@value float _UncutSurface = 0 // 1: the mesh lies at the top of the untouched dust
@value float _ShownDetail = 1  // how far a detailed mesh has grown out of the coarse one
@value vec4 _VaelChunkAddress  // face, column, row, chunks along a face
@value float _TileSize = 18
@value texture _Regolith = normal
@value texture _MoonSlopes = black
@value texture _MoonShades = clear
@value texture _MoonSunlight = white

@vertex
void MoveVertex(inout Vertex v) {
    if (_UncutSurface > 0) v.position += v.extra.xyz * (1 - _ShownDetail);
}

@fragment
// A place on one of the three planes onto which the fine relief is laid, and how it changes from pixel to pixel.
struct Spot {
    vec2 at, right, up;
};
struct Relief {
    vec2 slope;
    float tone, open;
};

Relief Dust(Spot s, float size, vec2 turn) {
    mat2 m = mat2(turn.x, turn.y, -turn.y, turn.x) / size;
    vec4 texel = textureGrad(_Regolith, m * s.at, m * s.right, m * s.up);
    vec2 slope = texel.xy * 2 - 1;
    return Relief(vec2(dot(slope, turn), dot(slope, vec2(-turn.y, turn.x))), texel.z * 2 - 1, texel.w);
}

// Old, soft craters, at most one in each cell of a grid; `pixel` is the size of a pixel on the ground.
void AddCraters(inout Relief relief, vec2 at, float cell, vec2 turn, float pixel, uint seed) {
    float seen = 1 - smoothstep(0.06, 0.2, pixel / cell);
    if (seen <= 0) return;
    at = mat2(turn.x, turn.y, -turn.y, turn.x) * at / cell;
    vec2 p = at - 0.5;
    ivec2 first = ivec2(floor(p));
    for (int i = 0; i < 4; i++) {
        ivec2 corner = first + ivec2(i & 1, i >> 1);
        uint h = Hash(uvec2(corner) + seed);
        float size = Random(h);
        if (size < 0.35) continue;
        h = Hash(h);
        vec2 centre = vec2(corner) + 0.5 + (vec2(h & 0xffffu, h >> 16) / 65535 - 0.5) * 0.6;
        float radius = mix(0.07, 0.19, pow((size - 0.35) / 0.65, 3)), fresh = mix(0.25, 1, Random(h));
        vec2 way = at - centre;
        float far = length(way), r = far / radius;
        if (r > 2) continue;
        // Inside the ground rises towards the rim, beyond it falls back to the plain.
        float rise = r < 1 ? 1.5 * r * (1 - r * r * r) : -0.42 * (r - 1) * (2 - r) * (2 - r) * 2;
        way *= rise * 0.42 * fresh * seen / max(far, 1e-5);
        relief.slope += vec2(dot(way, turn), dot(way, vec2(-turn.y, turn.x)));
        relief.open -= (1 - smoothstep(0.3, 1, r)) * 0.12 * fresh * seen;
        relief.tone += (smoothstep(0.7, 1, r) * (1 - smoothstep(1, 1.9, r))) * 0.25 * fresh * seen;
    }
}

Relief ReliefAt(Spot s, float pixel) {
    Relief wide = Dust(s, _TileSize * 7.3, vec2(0.8, 0.6)), near = Dust(s, _TileSize, vec2(1, 0));
    Relief sum = Relief(wide.slope * 0.5 + near.slope * 0.8, wide.tone * 0.5 + near.tone * 0.7, near.open);
    if (pixel < 0.02) {
        Relief fine = Dust(s, _TileSize / 8.7, vec2(0.28, 0.96));
        float seen = 1 - smoothstep(0.008, 0.02, pixel);
        sum.slope += fine.slope * seen;
        sum.tone += fine.tone * 0.8 * seen;
        sum.open *= mix(1, fine.open, seen);
    }
    AddCraters(sum, s.at, 3.1, vec2(1, 0), pixel, 1u);
    AddCraters(sum, s.at, 9.7, vec2(0.6, 0.8), pixel, 2u);
    AddCraters(sum, s.at, 31, vec2(0.8, -0.6), pixel, 3u);
    return sum;
}

void FillSurface(inout Surface s) {
    // Textures are read where interpolated values say, never where values of the draw do: software renderers don't know
    // these in the pixels beside a triangle, from which they take the size of a texel.
    vec3 p = s.worldPosition, up = normalize(p);
    int face = int(s.uv2.x * 3) + int(s.uv2.y * 2) * 3;
    vec2 onFace = PlaceOnFace(up, face);

    // The shape that the meshes are too coarse for
    vec2 rise = texture(_MoonSlopes, s.uv2).rg;
    vec3 slope = rise.x * FaceAlong[face] + rise.y * FaceAcross[face] - dot(onFace, rise) * FaceAxis[face];
    s.flatNormal = normalize(up - slope);

    // Fine relief, laid on along the axis that faces most upwards; where two do, they blend.
    vec3 right = dFdx(p), above = dFdy(p), facing = abs(up);
    float pixel = max(length(right), length(above));
    facing = clamp((facing - max(facing.x, max(facing.y, facing.z))) / 0.04 + 1, 0, 1);
    facing /= facing.x + facing.y + facing.z;
    vec3 bumps = vec3(0);
    float tone = 0, open = 0;
    for (int axis = 0; axis < 3; axis++) {
        if (facing[axis] <= 0) continue;
        int side = axis * 2 + int(up[axis] < 0);
        mat2x3 plane = mat2x3(FaceAlong[side], FaceAcross[side]);
        Relief relief = ReliefAt(Spot(p * plane, right * plane, above * plane), pixel);
        bumps += plane * relief.slope * facing[axis];
        tone += relief.tone * facing[axis];
        open += relief.open * facing[axis];
    }

    float chunks = _VaelChunkAddress.w;
    vec2 inChunk = (onFace * 0.5 + 0.5) * chunks - _VaelChunkAddress.yz;
    float dust = DustAmount(up, s.vertexColour.r, pixel) * smoothstep(0, 1, RemainingDust(inChunk));
    float shade = texture(_MoonShades, s.uv2).r * 2;

    vec3 soil = vec3(0.262, 0.253, 0.243), rock = vec3(0.128, 0.128, 0.131);
    s.colour = mix(rock * (1 + tone * 0.35), soil * (1 + tone * 0.22), dust) * shade;
    bumps *= mix(0.45, 1, dust);
    s.normal = normalize(s.flatNormal - (bumps - s.flatNormal * dot(bumps, s.flatNormal)));
    s.occlusion = clamp(open, 0, 1);
    s.smoothness = mix(0.3, 0.05, dust);
    s.dust = mix(0.6, 1, dust);
    s.sunlight = texture(_MoonSunlight, s.uv2).r;
}
