// The sections of the moon: which one a place belongs to, and how its dust vanishes once it is finished.
@value texture-array _RegionLookup
@value texture _RegionTable = black // for each section its centre and neighbours; see `VaelRegionTable`
@value texture _RegionState = black
@value float _HasCompletedRegions = 0
@value float _RegionReach = 0.0075  // from a centre to the corners, with the moon's radius as 1
@value float _CompletionSeconds = 1.2

struct Section {
    float finishedAt; // game time; 0: before the world started, -1: still open
    float outwards;   // from its centre, 0, to its corners, 1
    float border;     // metres to the next section
};

Section SectionAt(vec3 up, vec2 onFace, int face) {
    const int PerRow = 1024, Cells = 512;
    ivec2 cell = clamp(ivec2((onFace * 0.5 + 0.5) * Cells), 0, Cells - 1);
    int id = int(texelFetch(_RegionLookup, ivec3(cell, face), 0).r);
    // The look-up is coarse: a neighbour may be nearer.
    float nearest = 1e9, next = 1e9;
    vec3 centre, nextCentre;
    int found = id;
    vec4 first = texelFetch(_RegionTable, ivec2(id % PerRow * 2, id / PerRow), 0);
    vec4 four = texelFetch(_RegionTable, ivec2(id % PerRow * 2 + 1, id / PerRow), 0);
    int candidates[7] = int[](id, int(four.x), int(four.y), int(four.z), int(four.w), int(first.w),
                              int(texelFetch(_RegionState, ivec2(id % PerRow, id / PerRow), 0).g));
    for (int i = 0; i < 7; i++) {
        int other = candidates[i];
        if (i > 0 && other == id) continue; // a pentagon
        vec3 c = i == 0 ? first.xyz : texelFetch(_RegionTable, ivec2(other % PerRow * 2, other / PerRow), 0).xyz;
        float away = dot(up - c, up - c);
        if (away < nearest) next = nearest, nextCentre = centre, nearest = away, centre = c, found = other;
        else if (away < next) next = away, nextCentre = c;
    }
    float state = texelFetch(_RegionState, ivec2(found % PerRow, found / PerRow), 0).r;
    return Section(state, sqrt(nearest) / _RegionReach, (next - nearest) * 0.5 / max(distance(centre, nextCentre), 1e-6) * 2000);
}

// How far the wave has passed over a place of a finished section: 0 before it, 1 behind it.
float WavePassed(Section section) {
    if (section.finishedAt == 0) return 1;
    float passing = _CompletionSeconds * 0.35, starts = _CompletionSeconds * 0.65 * min(section.outwards, 1);
    return clamp((_VaelDustTime - section.finishedAt - starts) / passing, 0, 1);
}
