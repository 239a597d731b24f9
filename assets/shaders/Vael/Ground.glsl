// The moon's ground: dust on rock, craters down to the size of a hand, and what players have cleaned.
#include "include/moon.glsl"
#include "include/dust.glsl"
#include "include/sections.glsl"
#include "include/prints.glsl"
@draw faces=both // whoever looks through a gap no wider than a hair sees ground, not stars
@value float _UncutSurface = 0 // 1: the mesh lies at the top of the untouched dust
// On cleaned ground the dust is a layer of its own. -1: the bare ground, 0: both in one, 1: the sheet of dust, 2: its edge
@value float _LayerMode = 0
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
    if (_LayerMode < 0) v.position -= v.normal * v.colour.a;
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
const float RegolithTexels = 1024;
const vec3 CraterCells = vec3(31, 9.7, 3.1);
const vec2 CraterTurns[3] = vec2[](vec2(0.8, -0.6), vec2(0.6, 0.8), vec2(1, 0));

vec2 Turned(vec2 v, vec2 turn) { return vec2(v.x * turn.x - v.y * turn.y, v.x * turn.y + v.y * turn.x); }
vec2 TurnedBack(vec2 v, vec2 turn) { return Turned(v, vec2(turn.x, -turn.y)); }

// `along` is how a pixel lies on the ground the long way. It gets several taps there: drivers differ in how they would do it.
void AddDust(inout Relief relief, vec2 at, vec2 along, float narrow, float pixel) {
    float tile = _TileSize > 0 ? _TileSize : 18; // see `FillSurface`
    float taps = clamp(ceil(length(along) / narrow), 1, 4), wide = max(narrow, length(along) / taps);
    int sizes = pixel < 0.02 ? 3 : 2;
    for (int i = 0; i < sizes; i++) {
        vec2 turn = DustTurns[i] / (tile * DustSizes[i]), middle = Turned(at, turn), way = Turned(along, turn) / taps;
        float lod = log2(max(wide * RegolithTexels / (tile * DustSizes[i]), 1));
        vec4 texel = vec4(0);
        for (float tap = 0.5 - taps * 0.5; tap < taps * 0.5; tap++) texel += textureLod(_Regolith, middle + way * tap, lod);
        texel /= taps;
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

// The dust at a place of the chunk, with everything that takes it away.
struct Cover {
    float now, after; // as in `DustLeft`
    float beside;     // the share of the ground a hand's breadth round it that keeps its dust
    vec3 towardsDust; // over the edge, as steep as the edge is near
    vec3 glow;        // of the wave that wipes a finished section
};

const float EdgeReach = 0.1; // metres

Cover CoverAt(vec3 up, vec2 onFace, int face, float pixel) {
    float chunks = _VaelChunkAddress.w;
    vec2 inChunk = (onFace * 0.5 + 0.5) * chunks - _VaelChunkAddress.yz;
    DustLeft left = RemainingDust(inChunk);
    Cover cover = Cover(left.now, left.after, left.after, vec3(0), vec3(0));

    // Close to the eye an edge shows in the dust beside it.
    int sides = pixel < 0.03 && _CleanPageParams.w > 0 ? 4 : 0;
    vec2 edge = vec2(0);
    float beside = 0, reach = EdgeReach * chunks / (4000 / dot(vec3(onFace, 1), vec3(onFace, 1)));
    for (int i = 0; i < sides; i++) {
        vec2 way = vec2(i & 1, 1 - (i & 1)) * (i < 2 ? 1 : -1);
        float there = RemainingDust(inChunk + way * reach).after;
        beside += there;
        edge += way * there;
    }
    if (sides > 0) {
        cover.beside = (beside + left.after) / 5;
        cover.towardsDust = edge.x * FaceAlong[face] + edge.y * FaceAcross[face];
    }

    if (_HasCompletedRegions > 0) {
        Section section = SectionAt(up, onFace, face);
        if (section.finishedAt >= 0) {
            float passed = WavePassed(section);
            cover.now = min(cover.now, 1 - smoothstep(0, 1, passed));
            cover.after = 0;
        }
    }
    return cover;
}

void FillSurface(inout Surface s) {
    // Textures are read where interpolated values say, never where values of the draw do: software renderers don't know
    // these in the pixels beside a triangle, from which they take the size of a texel.
    vec3 p = s.worldPosition, up = normalize(p);
    int face = int(s.uv2.x * 3) + int(s.uv2.y * 2) * 3;
    vec2 onFace = PlaceOnFace(up, face);

    // Fine relief, laid on along the axis that faces most upwards. Where two do, they mingle in a narrow strip.
    vec3 facing = abs(up) + vec3(0, 1, 2) * Dither(gl_FragCoord.xy) * 1e-4;
    int axis = facing.x > max(facing.y, facing.z) ? 0 : facing.y > facing.z ? 1 : 2, side = axis * 2 + int(up[axis] < 0);
    mat2x3 plane = mat2x3(FaceAlong[side], FaceAcross[side]);
    vec2 right = dFdx(s.position) * plane, above = dFdy(s.position) * plane;
    float narrow = min(length(right), length(above)), pixel = sqrt(narrow * max(length(right), length(above)));

    Cover cover = CoverAt(up, onFace, face, pixel);
    float crumbs = Random(ivec2(floor(p * plane * 60)));
    if (_LayerMode == 1 && cover.after < 0.5 && cover.now < 0.15 + 0.7 * crumbs) discard;
    if (_LayerMode == 2 && length(s.position) > 40 + 5 * Random(ivec2(gl_FragCoord.xy))) discard; // further edges come and go
#ifdef DEPTH_ONLY
    return;
#endif

    // The shape that the meshes are too coarse for
    vec2 rise = texture(_MoonSlopes, s.uv2).rg;
    vec3 slope = rise.x * FaceAlong[face] + rise.y * FaceAcross[face] - dot(onFace, rise) * FaceAxis[face];
    if (_LayerMode != 2) s.flatNormal = normalize(up - slope);

    Relief relief = Relief(vec2(0), 0, 1);
    AddDust(relief, p * plane, length(right) > length(above) ? right : above, narrow, pixel);
    AddCraters(relief, p * plane, pixel);
    vec3 bumps = plane * relief.slope;
    float tone = relief.tone;

    float dust = DustAmount(up, s.vertexColour.r, pixel) * (_LayerMode == 2 ? 1 : smoothstep(0, 1, _LayerMode == 1 ? max(cover.now, 0.5) : cover.now));
    // Thin dust lies in the hollows first.
    dust = clamp(dust + (1 - abs(dust * 2 - 1)) * -2 * tone, 0, 1);
    float shade = texture(_MoonShades, s.uv2).r * 2;

    vec3 soil = vec3(0.232, 0.227, 0.220), rock = vec3(0.150, 0.150, 0.152);
    s.colour = mix(rock * (1 + tone * 0.35), soil * (1 + tone * 0.22), dust) * shade;
    bumps *= mix(0.55, 1, dust);

    Print print = PrintAt(p, pixel);
    bumps += print.slope * dust;
    s.colour *= 1 - print.pressed * _VaelPrintParams.y * dust;

    s.normal = normalize(s.flatNormal - (bumps - s.flatNormal * dot(bumps, s.flatNormal)));
    // Where the sun only skims a dip, grains too small to be drawn still catch some of it.
    vec3 sun = view.suns[0].direction.xyz;
    float lit = dot(s.normal, sun);
    s.normal = normalize(s.normal + sun * (0.5 * (sqrt(lit * lit + 0.03) - lit)));
    s.occlusion = clamp(relief.open, 0, 1);
    s.smoothness = mix(0.3, 0.05, dust);
    s.dust = mix(0.7, 1, dust);
    s.sunlight = texture(_MoonSunlight, s.uv2).r;
    s.glow = cover.glow;
}
