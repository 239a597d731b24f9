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
struct Relief {
    vec2 slope;      // on the plane onto which the relief is laid
    float tone, open;
};

// The same relief at several sizes, each turned against the others, so that no eye finds a repetition. The loops run as
// often as they must, which also keeps the compiled shader small.
const vec3 DustSizes = vec3(7.3, 1, 0.115), DustStrengths = vec3(0.7, 0.9, 1);
const vec2 DustTurns[3] = vec2[](vec2(0.8, 0.6), vec2(1, 0), vec2(0.28, 0.96));
const vec3 CraterCells = vec3(31, 9.7, 3.1);
const vec2 CraterTurns[3] = vec2[](vec2(0.8, -0.6), vec2(0.6, 0.8), vec2(1, 0));

vec2 Turned(vec2 v, vec2 turn) { return vec2(v.x * turn.x - v.y * turn.y, v.x * turn.y + v.y * turn.x); }
vec2 TurnedBack(vec2 v, vec2 turn) { return Turned(v, vec2(turn.x, -turn.y)); }

void AddDust(inout Relief relief, vec2 at, vec2 right, vec2 up, float pixel) {
    float tile = _TileSize > 0 ? _TileSize : 18; // see `FillSurface`
    int sizes = pixel < 0.02 ? 3 : 2;
    for (int i = 0; i < sizes; i++) {
        vec2 turn = DustTurns[i] / (tile * DustSizes[i]);
        vec4 texel = textureGrad(_Regolith, Turned(at, turn), Turned(right, turn), Turned(up, turn));
        float seen = i < 2 ? 1 : 1 - smoothstep(0.008, 0.02, pixel);
        relief.slope += TurnedBack(texel.xy * 2 - 1, DustTurns[i]) * seen * DustStrengths[i];
        relief.tone += (texel.z * 2 - 1) * 0.8 * seen;
        relief.open *= i == 0 ? 1 : mix(1, texel.w, seen);
    }
}

// Old, soft craters too small for the meshes, at most one in each cell of three grids.
void AddCraters(inout Relief relief, vec2 at, float pixel) {
    int grids = pixel < 0.6 ? 3 : pixel < 2 ? 2 : 1;
    for (int grid = 0; grid < grids; grid++) {
        float seen = 1 - smoothstep(0.06, 0.2, pixel / CraterCells[grid]);
        vec2 p = Turned(at, CraterTurns[grid]) / CraterCells[grid];
        ivec2 first = ivec2(floor(p - 0.5));
        for (int i = 0; i < 4; i++) {
            ivec2 cell = first + ivec2(i & 1, i >> 1);
            uint h = Hash(uvec2(cell) + uint(grid));
            float size = max(Random(h) - 0.25, 0) / 0.75, fresh = mix(0.25, 1, Random(Hash(h + 1u))) * seen;
            vec2 centre = vec2(cell) + 0.5 + (vec2(h & 0xffu, h >> 8 & 0xffu) / 255 - 0.5) * 0.6, way = p - centre;
            float far = max(length(way), 1e-5), r = far / mix(0.07, 0.19, size * size * size);
            if (size == 0 || r > 2) continue;
            // Inside the ground rises towards the rim, beyond it falls back to the plain.
            float rise = r < 1 ? 1.5 * r * (1 - r * r * r) : -0.84 * (r - 1) * (2 - r) * (2 - r);
            relief.slope += TurnedBack(way, CraterTurns[grid]) * (rise * 0.65 * fresh / far);
            relief.open -= (1 - smoothstep(0.3, 1, r)) * 0.12 * fresh;
            relief.tone += smoothstep(0.7, 1, r) * (1 - smoothstep(1, 1.9, r)) * 0.25 * fresh;
        }
    }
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

    // Fine relief, laid on along the axis that faces most upwards. Where two do, they mingle in a narrow strip.
    vec3 facing = abs(up) + vec3(0, 1, 2) * Dither(gl_FragCoord.xy) * 1e-4;
    int axis = facing.x > max(facing.y, facing.z) ? 0 : facing.y > facing.z ? 1 : 2, side = axis * 2 + int(up[axis] < 0);
    mat2x3 plane = mat2x3(FaceAlong[side], FaceAcross[side]);
    vec2 right = dFdx(p) * plane, above = dFdy(p) * plane;
    float pixel = min(length(right), length(above)), wide = max(length(right), length(above));
    Relief relief = Relief(vec2(0), 0, 1);
    AddDust(relief, p * plane, right, above, sqrt(pixel * wide));
    AddCraters(relief, p * plane, sqrt(pixel * wide));
    vec3 bumps = plane * relief.slope;
    float tone = relief.tone;

    float chunks = _VaelChunkAddress.w;
    vec2 inChunk = (onFace * 0.5 + 0.5) * chunks - _VaelChunkAddress.yz;
    float dust = DustAmount(up, s.vertexColour.r, pixel) * smoothstep(0, 1, RemainingDust(inChunk));
    // Thin dust lies in the hollows first.
    dust = clamp(dust + (1 - abs(dust * 2 - 1)) * -2 * tone, 0, 1);
    float shade = texture(_MoonShades, s.uv2).r * 2;

    vec3 soil = vec3(0.232, 0.227, 0.220), rock = vec3(0.150, 0.150, 0.152);
    s.colour = mix(rock * (1 + tone * 0.35), soil * (1 + tone * 0.22), dust) * shade;
    bumps *= mix(0.55, 1, dust);
    s.normal = normalize(s.flatNormal - (bumps - s.flatNormal * dot(bumps, s.flatNormal)));
    // Where the sun only skims a dip, grains too small to be drawn still catch some of it.
    vec3 sun = view.suns[0].direction.xyz;
    float lit = dot(s.normal, sun);
    s.normal = normalize(s.normal + sun * (0.5 * (sqrt(lit * lit + 0.03) - lit)));
    s.occlusion = clamp(relief.open, 0, 1);
    s.smoothness = mix(0.3, 0.05, dust);
    s.dust = mix(0.7, 1, dust);
    s.sunlight = texture(_MoonSunlight, s.uv2).r;
}
