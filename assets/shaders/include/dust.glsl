// Finds where there is dust on the moon: the untouched layer, computed as the world does, and what players
// have left of it.
#include "include/noise.glsl"
@global float _VaelDustTime
@global float _VaelFadeTick // game time in 1/256 s; after 24 bits it starts again at 0
@value int _Seed = 0
@value float _PatchSize = 38
@value float _Coverage = 1
@value float _Density = 1
@value float _PreviewTrail = 0
@value float _Radius = 2000
// Where to read what players have left. 0: nobody has cleaned here, except in finished sections; 1: in the
// chunk's coarse mask; 2: in the pages of its full mask
@value choice _Swept = 0 1 2
@value vec4 _CleanPageParams // pages along a chunk's edge; cells, then texels, along a page's edge
@value texture _CleanMask = white
@value texture-array _CleanPages
@value texture _CleanPageLookup = black
@value texture-array _CleanAnimation
@value float _CleanAnimationDuration = 0.42

// Noise with the same random numbers as `TerrainNoise`, so that dust is drawn where the world has it.
float GroundNoise(vec3 p, int seed) {
    ivec3 cell = ivec3(floor(p));
    vec3 t = smoothstep(0.0, 1.0, p - floor(p));
    float corners[8];
    for (int i = 0; i < 8; i++) {
        uvec3 c = uvec3(cell + ivec3(i & 1, i >> 1 & 1, i >> 2)) * uvec3(73856093u, 19349663u, 83492791u);
        uint h = uint(seed) ^ c.x ^ c.y ^ c.z;
        h = (h ^ h >> 16) * 0x7FEB352Du;
        h = (h ^ h >> 15) * 0x846CA68Bu;
        corners[i] = float((h ^ h >> 16) & 0xFFFFFFu);
    }
    vec4 row = mix(vec4(corners[0], corners[2], corners[4], corners[6]), vec4(corners[1], corners[3], corners[5], corners[7]), t.x);
    return mix(mix(row.x, row.y, t.y), mix(row.z, row.w, t.y), t.z) / 16777215;
}

// Returns 1 on a trail near the spawn point that is clean from the start, and 0 beside it.
float ExampleTrail(vec3 p) {
    float x = p.x, z = p.z;
    if (p.y < 100 || z < -65 || z > 330 || abs(x) > 230) return 0;
    float fromSpawn = z + 22, waver = 9 * sin(0.037 * fromSpawn) + 15 * sin(0.011 * fromSpawn);
    float halfWidth = 3 * sin(0.043 * z) + 4.5 + 12.5 * smoothstep(0.0, 172.0, fromSpawn);
    float ragged = 1.6 * (GroundNoise(p * 1.1, _Seed) - 0.5) + 4 * (GroundNoise(p * 0.24, _Seed) - 0.5) + 5 * (GroundNoise(p * 0.07, _Seed) - 0.5);
    float trail = (1 - smoothstep(290.0, 330.0, z)) * smoothstep(-65.0, -45.0, z) * (1 - smoothstep(halfWidth, halfWidth + 0.45, abs(x - waver) + ragged));
    float besideBranch = abs(x - 0.82 * (z - 45) - 12 + 13 * sin(-0.021 * z));
    float branch = (1 - smoothstep(238.0, 260.0, z)) * smoothstep(45.0, 65.0, z) * (1 - smoothstep(12.0, 12.5, besideBranch + ragged));
    float clearing = 1 - smoothstep(6.0, 7.0, length(vec2(x, fromSpawn)) + ragged);
    return max(trail, max(branch, clearing));
}

// Seen from afar, patches of dust blend into their mean, and the trail is faint; otherwise the moon would
// look like a leopard.
vec2 FromAfar(vec2 untouched, float pixel) {
    float bare = 1 - _Coverage, mean = _Coverage < 1 ? smoothstep(bare, bare + 0.15, 0.5) : 1.0;
    return mix(untouched, vec2(mean * _Density, 0.2 * untouched.y), smoothstep(0.02, 0.08, pixel / _PatchSize));
}

// Returns how much dust the untouched world has in the direction `up`, and how much of it the example trail
// takes, both from 0 to 1. They are means over a pixel of `pixel` metres.
vec2 UntouchedDust(vec3 up, float pixel) {
    vec3 p = up * _Radius;
    float amount = 1, bare = 1 - _Coverage;
    if (_Coverage < 1) amount = smoothstep(bare, bare + 0.15, GroundNoise(p / max(_PatchSize, 2.0), _Seed + 31));
    return FromAfar(vec2(amount * _Density, _PreviewTrail > 0 ? ExampleTrail(p) : 0.0), pixel);
}

// Returns the dust that the example trail leaves, 0 to 1. Inside craters, where `crater` is 0.3 or more, the
// trail takes none.
float DustAmount(vec2 untouched, float crater) { return untouched.x * (1 - (1 - smoothstep(0.03, 0.3, crater)) * untouched.y); }

// How much dust is left at a place in the chunk, 0 to 1.
struct DustLeft {
    float now;   // as shown while cleaned cells fade
    float after; // once the fade is over
};

DustLeft RemainingDust(vec2 inChunk) {
    if (_Swept == 0) return DustLeft(1.0, 1.0);
    if (_Swept == 1) {
        float far = textureLod(_CleanMask, (inChunk * 128 + 0.5) / 129, 0.0).r;
        return DustLeft(far, far);
    }
    float perAxis = _CleanPageParams.x, cells = _CleanPageParams.y, size = _CleanPageParams.z;
    vec2 page = clamp(floor(inChunk * perAxis), vec2(0), vec2(perAxis - 1));
    // The page's slot and its layer of fades, or -1 if it has none
    vec2 place = texelFetch(_CleanPageLookup, ivec2(page), 0).rg - 1;
    vec2 texel = clamp((inChunk * perAxis - page) * cells, vec2(0), vec2(cells)) + 0.5;
    float slot = mod(max(place.x, 0.0), 4.0);
    vec2 corner = vec2(mod(slot, 2.0), floor(slot / 2)) * size;
    float after = textureLod(_CleanPages, vec3((corner + texel) / (2 * size), floor(max(place.x, 0.0) / 4)), 0.0).r;
    after = place.x < 0 ? 1.0 : after;
    // What the cell showed when its latest fade began, and when that was, in 1/256 s. If it isn't fading,
    // this is 0 or an old fade that has ended. That may be another page's, since pages reuse layers.
    uvec4 fade = uvec4(texelFetch(_CleanAnimation, ivec3(texel, max(place.y, 0.0)), 0) * 255 + 0.5);
    uint start = fade.g | fade.b << 8 | fade.a << 16, passed = (uint(_VaelFadeTick) - start) & 0xFFFFFFu;
    // The fade begins with half of the dust, because the tool's head has already passed by then.
    float share = min(float(passed) / 256 / max(_CleanAnimationDuration, 0.001), 1.0);
    float now = mix(max(float(fade.r) / 255 * 0.5, after), after, share * (2 - share));
    return DustLeft(place.y < 0 || fade == uvec4(0) ? after : now, after);
}

// Returns only `after`, for places beside the one that is drawn. That takes less time.
float DustAfter(vec2 inChunk) {
    if (_Swept != 2) return RemainingDust(inChunk).after;
    float perAxis = _CleanPageParams.x, cells = _CleanPageParams.y, size = _CleanPageParams.z;
    vec2 page = clamp(floor(inChunk * perAxis), vec2(0), vec2(perAxis - 1));
    float place = texelFetch(_CleanPageLookup, ivec2(page), 0).r - 1, slot = mod(max(place, 0.0), 4.0);
    vec2 texel = clamp((inChunk * perAxis - page) * cells, vec2(0), vec2(cells)) + 0.5, corner = vec2(mod(slot, 2.0), floor(slot / 2)) * size;
    float after = textureLod(_CleanPages, vec3((corner + texel) / (2 * size), floor(max(place, 0.0) / 4)), 0.0).r;
    return place < 0 ? 1.0 : after;
}
