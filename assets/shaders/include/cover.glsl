// Finds how much dust covers a place, what the dust's edges look like, and the light of the wave that clears
// a finished section.
#include "include/moon.glsl"
#include "include/sections.glsl"
@value vec4 _VaelChunkAddress // the cube face; the chunk's column and row on it; chunks along a face
@value vec3 _FaceAlong        // the two axes of the chunk's cube face
@value vec3 _FaceAcross
// Painted for each chunk near by. Red: how much untouched dust there is, green: how much of it the example
// trail takes, blue: `InsideFinished` / `BorderPainted` + 0.5.
@value texture _UntouchedDust = white

@global vec4 _VaelBrushFrom // start of the tool's latest path over the dust; w: its half width in metres
@global vec4 _VaelBrushTo   // end of that path; w: 1 while the tool sweeps, otherwise 0
@global float _VaelGlintsGone // 1 while the game's ending plays, otherwise 0

struct Place {
    vec3 up;
    vec2 onFace, inChunk;
    Section section;
};

struct Cover {
    float now;   // the share of the dust that is shown now, while some of it fades
    float after; // the share that is left once the fade is over
    float swept; // like `after`, but as if no section were finished
    vec3 glow;   // light of the wave over a finished section
};

Place PlaceOf(vec3 up) {
    vec2 onFace = vec2(dot(up, _FaceAlong), dot(up, _FaceAcross)) / dot(up, cross(_FaceAlong, _FaceAcross));
    return Place(up, onFace, (onFace * 0.5 + 0.5) * _VaelChunkAddress.w - _VaelChunkAddress.yz, SectionAt(up, onFace, int(_VaelChunkAddress.x)));
}

// Returns the share of a pixel, `pixel` metres wide, that lies in finished sections. `painted` is the blue of
// `_UntouchedDust`, which shows the distance to a border only near one.
float FinishedShare(float painted, float pixel) { return clamp((painted - 0.5) * BorderPainted / clamp(pixel, 0.02, BorderPainted) + 0.5, 0.0, 1.0); }

// Returns the share of dust that is left at a point beside a place, once all fades are over. `way` leads from
// the place to that point, in metres, and is shorter than a section.
float DustBeside(Place place, vec3 way) {
    vec2 onFace = vec2(dot(way, _FaceAlong), dot(way, _FaceAcross)) - place.onFace * dot(way, cross(_FaceAlong, _FaceAcross));
    onFace /= dot(place.up, cross(_FaceAlong, _FaceAcross)) * _Radius;
    vec2 there = place.inChunk + onFace * 0.5 * _VaelChunkAddress.w;
    float after = DustAfter(there);
    if (SectionsPictured) return after * (1 - FinishedShare(textureLod(_UntouchedDust, there, 0.0).b, 0.05));
    if (!SectionsLookedUp) return after;
    bool beyond = dot(way, place.section.across) > place.section.border;
    return (beyond ? place.section.nextFinishedAt : place.section.finishedAt) >= 0 ? 0.0 : after;
}

// Returns the light of a ring that runs outwards over a finished section. Behind the ring, glints go out one
// by one, and the section's border shines for a while.
vec3 WaveGlow(Place place, float passed, float pixel) {
    const vec3 Gold = vec3(1, 0.72, 0.36);
    float since = max(passed - 1, 0.0);
    float crest = smoothstep(0.0, 0.08, passed) * (1 - smoothstep(0.08, 0.3, passed)), trail = smoothstep(0.0, 0.1, passed) * exp(-3 * passed);

    // About seven cells per metre, each with one glint at most
    vec2 at = place.inChunk * (3.1416 * _Radius / 2 / _VaelChunkAddress.w) * 7;
    ivec2 cell = ivec2(floor(at));
    uint look = Hash(uvec2(cell));
    vec2 middle = vec2(0.2) + 0.6 * vec2(look & 0xffu, look >> 8 & 0xffu) / 255;
    float size = max(0.03 + 0.06 * Random(look), pixel * 7), away = distance(at - floor(at), middle) / size;
    float lives = 0.5 + 5 * Random(Hash(look)), twinkle = 0.6 + 0.4 * sin(passed * 17 + Random(look) * 6.28);
    float glint = exp(-away * away) * smoothstep(0.1, 0.5, passed) * (1 - smoothstep(lives * 0.6, lives, since)) * twinkle;
    glint *= step(0.45, Random(Hash(look + 5u))) * min(0.05 / size, 1.0) * (1 - _VaelGlintsGone);

    float eyes = max(view.time.z, 1.0); // exposure: eyes that are used to the dark must not be dazzled
    float border = (1 - smoothstep(0.03, 0.25, place.section.border)) * exp(-0.8 * since) * min(passed, 1.0);
    return Gold / eyes * (crest * 1.3 + trail * 0.35 + glint * 9 + border * 1.5 + 0.08 * exp(-2 * since) * min(passed, 1.0));
}

// Returns the share of dust shown where the player's tool has just swept. The dust itself changes a moment
// later. `along` runs from 0 to 1 over the tool's path, `aside` is the distance to the path in metres.
float Torn(float along, float aside) {
    bool under = along > 0 && along < 1 && aside < _VaelBrushFrom.w;
    return under ? 1 - (0.85 - 0.2 * along) * _VaelBrushTo.w : 1.0;
}

// The same for a point on the ground. Heights are ignored, because the tool's head rests on the rock, while
// the drawn dust is higher.
float TornBy(vec3 p, vec3 up) {
    vec3 way = _VaelBrushTo.xyz - _VaelBrushFrom.xyz, at = p - _VaelBrushFrom.xyz;
    way -= up * dot(way, up);
    at -= up * dot(at, up);
    float along = dot(at, way) / max(dot(way, way), 1e-6);
    return Torn(along, length(at - way * along));
}

// `finished` is the share of the pixel in finished sections, if the chunk's picture shows them; otherwise 0.
Cover CoverAt(Place place, float pixel, float finished) {
    DustLeft left = RemainingDust(place.inChunk);
    Cover cover = Cover(left.now * (1 - finished), left.after * (1 - finished), left.after, vec3(0));
    if (SectionsLookedUp && place.section.finishedAt >= 0) {
        float passed = WavePassed(place.section);
        cover.now = min(cover.now, 1 - smoothstep(0.0, 1.0, passed));
        cover.after = 0;
        if (passed > 0 && passed < 12) cover.glow = WaveGlow(place, passed, pixel);
    }
    return cover;
}

// Returns the share of sunlight that reaches bare ground past the edge of the dust. The edge is `thickness`
// metres high, too low for shadow maps.
float SunPastEdge(Place place, float thickness) {
    vec3 sun = view.suns[0].direction.xyz;
    float high = dot(sun, place.up);
    vec3 level = sun - place.up * high;
    float flat_ = max(length(level), 0.01), away = min(thickness * flat_ / max(high, 0.03), 0.4);
    // Sunlit dust reflects some light into the shadow, so it is never quite dark. Without dust there is no
    // edge, and no shadow.
    float thrown = 0.85 * min(thickness / 0.07, 1.0);
    return 1 - thrown * smoothstep(0.25, 0.85, DustBeside(place, level * (away / flat_)));
}

// Returns how much dust has slid from an edge onto the bare ground, 0 to 1. `ragged` is noise from 0 to 1 and
// decides how far it slides: 0.2 m at most.
float SpilledDust(Place place, float ragged) {
    vec3 along = _FaceAlong - place.up * dot(place.up, _FaceAlong), across = cross(place.up, along);
    float reach = mix(0.005, 0.2, ragged * ragged * ragged);
    // Only the difference between opposite sides counts: in a lane as narrow as a toothbrush, dust from both
    // would fill the middle.
    float found = max(abs(DustBeside(place, along * reach) - DustBeside(place, -along * reach)),
                      abs(DustBeside(place, across * reach) - DustBeside(place, -across * reach)));
    return smoothstep(0.3, 0.7, found);
}
