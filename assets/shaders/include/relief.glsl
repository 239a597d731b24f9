// The fine shape of dust that nobody has touched, finer than any mesh: pits, crumbs and small craters.
#include "include/noise.glsl"
@value float _TileSize = 18
@value texture _Regolith = normal

struct Relief {
    vec2 slope;      // on the plane onto which the relief is laid
    float tone, open;
};

// The same relief at several sizes, each turned against the others, so that no eye finds a repetition. The loops run as
// often as they must, which also keeps the compiled shader small.
const vec3 DustSizes = vec3(7.3, 1, 0.115), DustStrengths = vec3(0.5, 0.9, 1.1);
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
