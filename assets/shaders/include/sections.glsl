// The sections of the moon: which one a place belongs to, and how its dust vanishes once the section is
// finished.
#include "include/dust.glsl"
@value texture-array _RegionLookup
@value texture _RegionTable = black // each section's centre and five neighbours; see `VaelRegionTable`
@value texture _RegionState = black // when each section was finished, and its sixth neighbour
// How pixels find out whether their section is finished. 0: none near by is finished, 1: each pixel looks up
// its own section, 2: from the chunk's picture. Chunks at the edge of a cube face always have 1; others have
// 2 once their picture is painted and no finished section near by shines any more
@value choice _Finished = 0 1 2
@value float _RegionReach = 0.0075    // distance at which `outwards` is 1 (see below), in radii of the moon
@value float _CompletionSeconds = 1.2 // the longest that the wave may take to clear a section

// Whether sections are read from the chunk's picture. It rounds off their corners, which would be visible
// where dust has edges. There, graphics cards and the ground's map look sections up instead, which takes
// longer.
#if defined(SIMPLE) && !defined(INTO_MAP) || !defined(_LayerMode)
const bool SectionsPictured = _Finished == 2;
#else
const bool SectionsPictured = _Finished == 2 && _LayerMode == 0;
#endif
const bool SectionsLookedUp = _Finished != 0 && !SectionsPictured;

struct Section {
    // Game times in seconds at which the place's own section and the nearest other one were finished. -1: not
    // yet, 0: there was no wave, as for sections that were finished before the game began
    float finishedAt, nextFinishedAt;
    float outwards; // 0 at the section's centre, about 0.8 at its corners
    float border;   // metres to the border with the nearest other section
    vec3 across;    // the direction to that section
};

// The width in metres of the strip along a border in which chunks' pictures show the distance to it. Half of
// it is on each side.
const float BorderPainted = 2.5;
const uint SectionsPerRow = 1024u;
const int SectionLookupCells = 512;

vec4 SectionLayout(uint id, uint texel) {
    return texelFetch(_RegionTable, ivec2(id % SectionsPerRow * 2u + texel, id / SectionsPerRow), 0);
}
vec2 SectionState(uint id) { return texelFetch(_RegionState, ivec2(id % SectionsPerRow, id / SectionsPerRow), 0).rg; }

Section SectionAt(vec3 up, vec2 onFace, int face) {
    if (!SectionsLookedUp) return Section(-1.0, -1.0, 0.0, 1000.0, vec3(0));
    ivec2 cell = clamp(ivec2((onFace * 0.5 + 0.5) * SectionLookupCells), 0, SectionLookupCells - 1);
    uint first = uint(texelFetch(_RegionLookup, ivec3(cell, face), 0).r);
    // The look-up is coarse, and a neighbour's centre may be nearer, so all of them are compared.
    vec4 start = SectionLayout(first, 0u), more = SectionLayout(first, 1u);
    uint neighbours[6] = uint[](uint(more.x), uint(more.y), uint(more.z), uint(more.w), uint(start.w), uint(SectionState(first).y));
    uint nearest = first, next = first;
    vec3 here = start.xyz, there = vec3(0);
    float least = dot(up - here, up - here), second = 1e9;
    for (int i = 0; i < 6; i++) {
        if (neighbours[i] == first) continue; // a pentagon only has five
        vec3 centre = SectionLayout(neighbours[i], 0u).xyz;
        float away = dot(up - centre, up - centre);
        if (away < least) next = nearest, second = least, there = here, nearest = neighbours[i], least = away, here = centre;
        else if (away < second) next = neighbours[i], second = away, there = centre;
    }
    vec3 across = there - here;
    float apart = length(across);
    return Section(SectionState(nearest).x, SectionState(next).x, sqrt(least) / _RegionReach,
                   (second - least) * 0.5 / apart * _Radius, across / apart);
}

// Returns the metres from a place in a finished section to open ground, or minus the metres from open ground
// to a finished section. The number is huge if no such border is near.
float InsideFinished(vec3 up, vec2 onFace, int face) {
    ivec2 cell = clamp(ivec2((onFace * 0.5 + 0.5) * SectionLookupCells), 0, SectionLookupCells - 1);
    uint first = uint(texelFetch(_RegionLookup, ivec3(cell, face), 0).r);
    vec4 start = SectionLayout(first, 0u), more = SectionLayout(first, 1u);
    uint near[7] = uint[](first, uint(more.x), uint(more.y), uint(more.z), uint(more.w), uint(start.w), uint(SectionState(first).y));
    // The nearest centres: first of finished sections, then of open ones
    float away[2] = float[](1e9, 1e9);
    vec3 centres[2] = vec3[](vec3(0), vec3(0));
    for (int i = 0; i < 7; i++) {
        vec3 centre = SectionLayout(near[i], 0u).xyz;
        int open = SectionState(near[i]).x < 0 ? 1 : 0;
        float squared = dot(up - centre, up - centre);
        if (squared < away[open]) away[open] = squared, centres[open] = centre;
    }
    return (away[1] - away[0]) * 0.5 / distance(centres[0], centres[1]) * _Radius;
}

// Returns how far the wave has cleared a place in a finished section: 0 until it arrives, 1 once the place is
// clear, then rising with time. If there was no wave, 1000.
float WavePassed(Section section) {
    if (section.finishedAt == 0) return 1000;
    float starts = _CompletionSeconds * 0.65 * min(section.outwards, 1.0);
    return max((_VaelDustTime - section.finishedAt - starts) / (_CompletionSeconds * 0.35), 0.0);
}
