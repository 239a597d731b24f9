// The sections of the moon: which one a place belongs to, and how its dust vanishes once the section is finished.
#include "include/dust.glsl"
@value texture-array _RegionLookup
@value texture _RegionTable = black // for each section its centre and neighbours; see `VaelRegionTable`
@value texture _RegionState = black
// Whether any section near by is finished: 1: look it up, 2: none glows any more, and a picture of the chunk shows them all
@value choice _Finished = 0 1 2
@value float _RegionReach = 0.0075  // from a centre to the corners, with the moon's radius as 1
@value float _CompletionSeconds = 1.2

#if defined(SIMPLE) && !defined(INTO_MAP) || !defined(_LayerMode)
const bool SectionsPictured = _Finished == 2;
#else // graphics cards can afford to look it up, and so can the ground's map: the picture rounds off corners, which shows where dust has edges
const bool SectionsPictured = _Finished == 2 && _LayerMode == 0;
#endif
const bool SectionsLookedUp = _Finished != 0 && !SectionsPictured;

struct Section {
    float finishedAt, nextFinishedAt; // game times at which its own section and the nearest other one were finished; 0: before the start, -1: still open
    float outwards;                   // distance from its centre, 0, to its corners, 1
    float border;                     // metres to the other section
    vec3 across;                      // the direction to it
};

const float BorderPainted = 2.5; // metres on both sides of a border within which chunks' pictures hold the distance to it
const int SectionsPerRow = 1024, SectionLookupCells = 512;

vec4 SectionLayout(int id, int texel) {
    return texelFetch(_RegionTable, ivec2(id % SectionsPerRow * 2 + texel, id / SectionsPerRow), 0);
}
vec2 SectionState(int id) { return texelFetch(_RegionState, ivec2(id % SectionsPerRow, id / SectionsPerRow), 0).rg; }

Section SectionAt(vec3 up, vec2 onFace, int face) {
    if (!SectionsLookedUp) return Section(-1.0, -1.0, 0.0, 1000.0, vec3(0));
    ivec2 cell = clamp(ivec2((onFace * 0.5 + 0.5) * SectionLookupCells), 0, SectionLookupCells - 1);
    int first = int(texelFetch(_RegionLookup, ivec3(cell, face), 0).r);
    // The look-up is coarse: a neighbour's centre may be nearer.
    vec4 start = SectionLayout(first, 0), more = SectionLayout(first, 1);
    int neighbours[6] = int[](int(more.x), int(more.y), int(more.z), int(more.w), int(start.w), int(SectionState(first).y));
    int nearest = first, next = first;
    vec3 here = start.xyz, there = vec3(0);
    float least = dot(up - here, up - here), second = 1e9;
    for (int i = 0; i < 6; i++) {
        if (neighbours[i] == first) continue; // a pentagon only has five
        vec3 centre = SectionLayout(neighbours[i], 0).xyz;
        float away = dot(up - centre, up - centre);
        if (away < least) next = nearest, second = least, there = here, nearest = neighbours[i], least = away, here = centre;
        else if (away < second) next = neighbours[i], second = away, there = centre;
    }
    vec3 across = there - here;
    float apart = length(across);
    return Section(SectionState(nearest).x, SectionState(next).x, sqrt(least) / _RegionReach,
                   (second - least) * 0.5 / apart * _Radius, across / apart);
}

// Metres to open ground, as long as that is near; negative on open ground.
float InsideFinished(vec3 up, vec2 onFace, int face) {
    ivec2 cell = clamp(ivec2((onFace * 0.5 + 0.5) * SectionLookupCells), 0, SectionLookupCells - 1);
    int first = int(texelFetch(_RegionLookup, ivec3(cell, face), 0).r);
    vec4 start = SectionLayout(first, 0), more = SectionLayout(first, 1);
    int near[7] = int[](first, int(more.x), int(more.y), int(more.z), int(more.w), int(start.w), int(SectionState(first).y));
    // The nearest centres: of finished sections, and of open ones
    float away[2] = float[](1e9, 1e9);
    vec3 centres[2] = vec3[](vec3(0), vec3(0));
    for (int i = 0; i < 7; i++) {
        vec3 centre = SectionLayout(near[i], 0).xyz;
        int open = SectionState(near[i]).x < 0 ? 1 : 0;
        float squared = dot(up - centre, up - centre);
        if (squared < away[open]) away[open] = squared, centres[open] = centre;
    }
    return (away[1] - away[0]) * 0.5 / distance(centres[0], centres[1]) * _Radius;
}

// How far the wave has passed a place in a finished section: 0 in front of it, 1 behind it, and more with each second.
float WavePassed(Section section) {
    if (section.finishedAt == 0) return 1000;
    float starts = _CompletionSeconds * 0.65 * min(section.outwards, 1.0);
    return max((_VaelDustTime - section.finishedAt - starts) / (_CompletionSeconds * 0.35), 0.0);
}
