// What covers the ground at a place: untouched dust, its edges, and the wave that wipes a finished section.
#include "include/moon.glsl"
#include "include/sections.glsl"
@value vec4 _VaelChunkAddress // face, column, row, chunks along a face

const float EdgeReach = 0.16;

struct Place {
    vec3 up;
    int face;
    vec2 onFace, inChunk;
    Section section;
};

struct Cover {
    float now;        // the share of the dust that is shown
    float after;      // and what will be left of it
    float edge;       // metres from the dust's edge, negative on the bare ground; no more than `EdgeReach`
    vec3 towardsDust; // over the edge
    vec3 glow;        // of the wave
};

Place PlaceOf(vec3 up, int face) {
    vec2 onFace = PlaceOnFace(up, face);
    return Place(up, face, onFace, (onFace * 0.5 + 0.5) * _VaelChunkAddress.w - _VaelChunkAddress.yz, SectionAt(up, onFace, face));
}

// What will be left of the dust some metres away, no farther than a section is wide.
float DustBeside(Place place, vec3 way) {
    bool beyond = dot(way, place.section.across) > place.section.border;
    if ((beyond ? place.section.nextFinishedAt : place.section.finishedAt) >= 0) return 0;
    vec2 onFace = vec2(dot(way, FaceAlong[place.face]), dot(way, FaceAcross[place.face])) - place.onFace * dot(way, FaceAxis[place.face]);
    onFace /= dot(place.up, FaceAxis[place.face]) * _Radius;
    return RemainingDust(place.inChunk + onFace * 0.5 * _VaelChunkAddress.w).after;
}

// A ring of light runs outwards, and leaves glints that go out one by one and a shining border.
vec3 WaveGlow(Place place, float passed, float pixel) {
    const vec3 Gold = vec3(1, 0.72, 0.36);
    float since = max(passed - 1, 0);
    float crest = smoothstep(0, 0.08, passed) * (1 - smoothstep(0.08, 0.3, passed)), trail = smoothstep(0, 0.1, passed) * exp(-3 * passed);

    vec2 at = place.inChunk * (3.1416 * _Radius / 2 / _VaelChunkAddress.w) * 7; // seven glints a metre
    ivec2 cell = ivec2(floor(at));
    uint look = Hash(uvec2(cell));
    vec2 middle = vec2(0.2) + 0.6 * vec2(look & 0xffu, look >> 8 & 0xffu) / 255;
    float size = max(0.03 + 0.06 * Random(look), pixel * 7), away = distance(at - floor(at), middle) / size;
    float lives = 0.5 + 5 * Random(Hash(look)), twinkle = 0.6 + 0.4 * sin(passed * 17 + Random(look) * 6.28);
    float glint = exp(-away * away) * smoothstep(0.1, 0.5, passed) * (1 - smoothstep(lives * 0.6, lives, since)) * twinkle;
    glint *= step(0.45, Random(Hash(look + 5u))) * min(0.05 / size, 1);

    float eyes = max(view.time.z, 1); // used to the dark at night: it must not blind them
    float border = (1 - smoothstep(0.03, 0.25, place.section.border)) * exp(-0.8 * since) * min(passed, 1);
    return Gold / eyes * (crest * 1.3 + trail * 0.35 + glint * 9 + border * 1.5 + 0.08 * exp(-2 * since) * min(passed, 1));
}

Cover CoverAt(Place place, float pixel) {
    DustLeft left = RemainingDust(place.inChunk);
    Cover cover = Cover(left.now, left.after, 0, vec3(0), vec3(0));
    if (place.section.finishedAt >= 0) {
        float passed = WavePassed(place.section);
        cover.now = min(cover.now, 1 - smoothstep(0, 1, passed));
        cover.after = 0;
        if (passed > 0 && passed < 12) cover.glow = WaveGlow(place, passed, pixel);
    }

    cover.edge = cover.after > 0.5 ? EdgeReach : -EdgeReach;

    // Close to the eye an edge shows in the dust beside it.
    int ways = pixel < 0.03 && (_CleanPageParams.w > 0 || place.section.border < 1) ? 4 : 0;
    vec3 along = normalize(cross(place.up, FaceAcross[place.face])), ahead = cross(along, place.up);
    for (int i = 0; i < ways; i++) {
        vec3 way = (i & 1) == 0 ? along : ahead;
        if (i > 1) way = -way;
        cover.towardsDust += way * DustBeside(place, way * EdgeReach);
    }
    float found = length(cover.towardsDust);
    const int Steps = 5;
    int steps = found > 0.05 ? Steps : 0;
    if (steps > 0) cover.towardsDust /= found;
    float dusty = 0;
    vec3 over = cover.towardsDust * (cover.after > 0.5 ? -EdgeReach : EdgeReach);
    for (int i = 0; i < steps; i++) dusty += DustBeside(place, over * ((float(i) + 0.5) / Steps));
    if (steps > 0) cover.edge = EdgeReach * (cover.after > 0.5 ? dusty / Steps : dusty / Steps - 1);
    return cover;
}

// The share of the sun's light that passes over the edge of dust so many metres thick onto the bare ground. The edge is too
// fine for shadow maps.
float SunPastEdge(Place place, float thickness, float pixel) {
    vec3 sun = view.suns[0].direction.xyz;
    float high = dot(sun, place.up);
    vec3 level = sun - place.up * high;
    float rise = high / max(length(level), 0.01), reach = min(thickness / max(rise, 0.02), 1), lit = 1;
    const int Steps = 7;
    int steps = pixel < 0.04 && thickness > 0.004 ? Steps : 0;
    level = normalize(level);
    for (int i = 0; i < steps; i++) {
        float away = reach * (float(i) + 0.5) / Steps;
        float above = thickness * smoothstep(0.2, 0.8, DustBeside(place, level * (away + 0.015))) - away * rise;
        lit = min(lit, 1 - smoothstep(0, 0.02, above));
    }
    return lit;
}
