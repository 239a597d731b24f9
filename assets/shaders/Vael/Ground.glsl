// The moon's ground: dust on rock, pits down to the size of a pea, and what players have cleaned.

// Both faces are drawn, so that ground, not stars, shows through the hair-thin gaps between meshes.
@draw ground=on lamps=few fills-picture=on faces=both
// Which layer of the ground a mesh is. 0: rock and dust in one. Near the player, a chunk has three layers
// once a part of it is clean: -1: the rock, 1: the sheet of dust, 2: the bank at the sheet's edge
@value choice _LayerMode = 0 -1 1 2
@value choice _Swept = 0 1 2 // see `include/dust.glsl`
// 1: the chunk is near, and its untouched dust is painted into a picture
@value choice _DustPainted = 0 1
// 1: the chunk ends where another face of the cube begins; `_Finished` is then always 1.
@value choice _CubeEdge = 0 1
@value choice _Finished = 0 1 2 // see `include/sections.glsl`
@together 0 0,1 0 0 0,1
@together 0 0,2 1 0 1,2
@together -1,1,2 2 1 0 1,2
@together -1,1,2 0 0 0 1
@together -1,1,2 0 1 0 1,2
@together 0 0,1 0 1 1
@together 0 0,2 1 1 1
@together -1,1,2 0,2 1 1 1
// Programs that are made ahead of time if there is no graphics card, or a slow one: for what players see
// during a first shift
@first into-map 0 0,1 0 0 0,1
@first into-map 0 0 0 1 1
@first into-map 0 0,2 1 0 2
@first into-map -1,1 0,2 1 0 2
@first changing 2 0,2 1 0 2
// Made later, during play: for what they see once a section is finished
@first later 0 0,2 1 0 1
@first later -1,1,2 0,2 1 0 1
@value float _UncutSurface = 0 // 1: a detailed mesh; `extra` leads from its vertices to the coarse mesh
@value float _ShownDetail = 1  // how far a detailed mesh has grown out of the coarse one, 0 to 1
// The ground's slopes, in more detail than its meshes have, and its brightness: see `MoonPictures`
@value texture _MoonLook = clear
// The share of sunlight that passes mountains. Red: now, green: one step of the sun ago
@value texture _MoonSunlight = white
@value float _SunlightGlide = 1 // how far the earlier share has changed into the present one, 0 to 1
#include "include/cover.glsl"
#include "include/tiles.glsl"

@vertex
// Returns the coordinates on a tile for a place at `way` from `centre`. Whole tiles are left out, because
// floats far from 0 are coarse.
vec2 OnTile(vec2 centre, vec2 way, int scale) {
    return fract(Turned(centre, TileTurns[scale]) / TileWidths[scale]) + Turned(way, TileTurns[scale]) / TileWidths[scale];
}

void MoveVertex(inout Vertex v) {
    if (_UncutSurface > 0) v.position += v.extra.xyz * (1 - _ShownDetail);
    if (_LayerMode < 0) v.position -= v.normal * v.colour.a;

    // The tiles are laid onto the plane of the cube face.
    vec2 middle = (_VaelChunkAddress.yz + 0.5) / _VaelChunkAddress.w * 2 - 1;
    vec2 centre = middle * (_Radius * inversesqrt(1 + dot(middle, middle)));
    vec2 way = vec2(dot(v.position, _FaceAlong), dot(v.position, _FaceAcross));
    v.uv = OnTile(centre, way, 0);
    v.extra = vec4(OnTile(centre, way, 1), OnTile(centre, way, 2));
}

@fragment
#include "include/prints.glsl"

const bool IsDustSheet = _LayerMode == 1; // `ground-map.glsl` reads this
// Returns the share of the dust's brightness that a tool leaves, until the ground's map shows its path.
float LeftByTool(vec2 stroke) { return _LayerMode < 0 ? 1.0 : mix(0.55, 1.0, Torn(stroke.x, abs(stroke.y))); }
float FarSunlight(vec2 onMoon) {
    vec2 sunlight = texture(_MoonSunlight, onMoon).rg;
    return mix(sunlight.g, sunlight.r, _SunlightGlide);
}

// Next to the border of its cube face, the ground takes up to half of its fine shape from the neighbouring
// face.
vec3 BesideCubeEdge(Surface s, vec3 up, Fine own, float dust, float near, float wide, inout Fine fine) {
    vec3 p = s.worldPosition;
    vec3 size = abs(up);
    int face = int(_VaelChunkAddress.x), axis = face / 2;
    size[axis] = 0;
    int other = size.x > max(size.y, size.z) ? 0 : size.y > size.z ? 1 : 2, side = other * 2 + int(up[other] < 0);
    // In the helper pixels next to a triangle, places are valid, but software renderers may lack the chunk's
    // values. So the coordinates' change per pixel is computed from the place, and passed explicitly.
    mat3x2 onFace = transpose(mat2x3(FaceAlong[side], FaceAcross[side]));
    vec2 at = onFace * p, right = onFace * dFdx(s.position), above = onFace * dFdy(s.position);
    Fine beyond = Fine(vec2(0), 0.0, dust);
    for (int i = 0; i < 3; i++) {
        vec2 turn = TileTurns[i] / TileWidths[i];
        vec4 texel = TexelAlong(OnLayer(beyond, Turned(at, turn), i), Turned(right, turn), Turned(above, turn));
        AddTexel(beyond, texel, i, vec3(1, 0.9, 0.6)[i], vec3(wide, wide, near)[i]);
    }
    float share = 0.5 - 0.5 * min((abs(up[axis]) - abs(up[other])) * _Radius * 0.7 / 5, 1.0);
    fine.tone = mix(own.tone, beyond.tone, share);
    fine.dust = mix(own.dust, beyond.dust, share);
    vec3 slope = FaceAlong[side] * beyond.slope.x + FaceAcross[side] * beyond.slope.y;
    return mix(_FaceAlong * own.slope.x + _FaceAcross * own.slope.y, slope, share);
}

#if _LayerMode == 1 && !defined(SIMPLE)
#define SMOOTH_SHEET // its edge covers some of a pixel's samples
#endif

// Returns the share of a pixel that is inside an edge. `inside` is the distance to the edge, in any unit.
float ShareInside(float inside) { return clamp(inside / max(fwidth(inside), 1e-4) + 0.5, 0.0, 1.0); }

// Returns the share of a pixel that the sheet covers: it ends where half of the dust is left, and at finished
// sections.
float SheetShare(Section section, float left) {
    float share = ShareInside(left - 0.5);
    if (!SectionsLookedUp) return share;
    bool open = section.finishedAt < 0, nextOpen = section.nextFinishedAt < 0;
    float inOpen = ShareInside(open ? section.border : -section.border);
    return share * (open == nextOpen ? float(open) : inOpen);
}

void FillSurface(inout Surface s) {
#ifdef SMOOTH_SHEET
    gl_SampleMask[0] = -1;
#endif
#ifdef DEPTH_ONLY
    return; // the meshes that cast shadows have no holes
#endif
#ifdef INTO_MAP
    if (_LayerMode == 2) { // from above, banks would hide the rock in front of them
        discard;
        return;
    }
#endif
    vec3 p = s.worldPosition, up = normalize(p);
    // The pixel's size on the ground in metres: the geometric mean of its length and width
    float pixel = s.pixel * sqrt(max(dot(s.toEye, up), 0.02));
#ifdef INTO_MAP // neighbouring layers are mixed dot by dot, so the coarsest must look like finer ones
    pixel = min(pixel, 0.7);
#endif
    bool sheet = _LayerMode == 1, edge = _LayerMode == 2, bare = _LayerMode == -1;

    vec2 untouched;
    float finished = 0, fromAbove = pixel;
#ifndef INTO_MAP
    // Seen from above, patches of dust would look like spots, so they fade sooner.
    fromAbove *= 1 + 3 * max(dot(s.toEye, up), 0.0);
    // Seen from high up, slopes that face the eye and slopes seen at a low angle fade alike; otherwise a
    // hill's rim would be pale and its front dark.
    float high = smoothstep(20.0, 150.0, length(view.eye.xyz) - _Radius);
    fromAbove = max(fromAbove, 2 * high * length(cross(dFdx(s.position), s.toEye)));
#endif
    if (_DustPainted == 1) {
        vec2 inChunk = (fract(s.uv2 * vec2(3, 2)) - 0.025) / 0.95 * _VaelChunkAddress.w - _VaelChunkAddress.yz;
        vec3 painted = textureLod(_UntouchedDust, inChunk, max(log2(pixel * 1.3), 0.0)).rgb;
        untouched = FromAfar(painted.rg, fromAbove);
        if (SectionsPictured) finished = FinishedShare(painted.b, pixel);
    } else {
        untouched = UntouchedDust(up, fromAbove);
    }
    float lay = DustAmount(untouched, s.vertexColour.r), sunPastEdge = 1, cleaned = 0;
    float share = clamp(lay / max(0.75 * _Density, 0.01), 0.0, 1.0); // no rock shows through thick dust
    float dust = 0.5 - sin(asin(1 - 2 * share) / 3); // the inverse of `smoothstep`: dust thins out evenly
    // Rock that never had any dust looks swept: there is nothing to collect.
    float everBare = 1 - smoothstep(0.0, 0.4, dust);
    if (_Swept == 0 && _Finished == 2 && _LayerMode == 0) {
        dust *= 1 - finished;
        cleaned = finished;
    } else if (_Swept > 0 || _Finished > 0) {
        Place place = PlaceOf(up);
        Cover cover = CoverAt(place, pixel, finished);
#ifdef INTO_MAP
        cover.now = cover.after; // the map shows no fades, only what is left after them
#endif
        s.glow = cover.glow;
        cleaned = min(2 - 2 * cover.now, 1.0);
        bool settled = cover.now - cover.after < 0.04 * (1 - cover.after);
#ifdef SMOOTH_SHEET
        int samples = int(SheetShare(place.section, cover.swept) * max(gl_NumSamples, 1) + 0.5);
        if (settled && samples == 0) discard;
        if (settled) gl_SampleMask[0] = (1 << samples) - 1;
#else
        if (sheet && cover.after < 0.5 && settled) discard;
#endif
        if (bare) {
            // The rock under the sheet looks like dust, because it shows where one looks under the sheet, and
            // far away, where the sheet has no banks.
            float beneath = step(0.5, cover.now);
            // The dust's thickness is only exact at vertices. Between them, the amount of dust at this place
            // limits it.
            float thickness = s.vertexColour.a * min(lay * 4, 1.0);
            sunPastEdge = max(SunPastEdge(place, thickness), beneath);
            float spilled = 1 - smoothstep(0.0015, 0.004, pixel); // from afar it would flicker
            dust *= max(spilled * SpilledDust(place, Noise(vec2(dot(p, _FaceAlong), dot(p, _FaceAcross)) * 48)), beneath);
        } else if (!edge && (_Swept < 2 || cover.after < 0.5 || !sheet)) {
            // The sheet of a swept chunk isn't thinned: it keeps all of its dust up to its edge.
            dust *= cover.now;
        }
        // In a lane as narrow as a toothbrush, the banks meet. There they look like rock, or the lane would
        // seem full of dust.
        if (edge) {
            vec3 side = s.flatNormal - up * dot(s.flatNormal, up);
            float opposite = smoothstep(0.3, 0.7, DustBeside(place, side * (0.2 / max(length(side), 0.05))));
            dust *= 1 - opposite;
            cleaned = max(cleaned, opposite);
        }
#ifndef INTO_MAP
        if (_Swept == 2 && !bare && !edge) {
            float torn = TornBy(p, up);
            dust *= torn;
            cleaned = max(cleaned, 1 - torn);
        }
#endif
    }
    // Where hardly any dust ever lay, there is no bank, even if its mesh has one.
    if (edge && lay < 0.1) discard;
    // Banks more than about 40 m away would flicker.
    if (edge && length(s.position) > 40 + 5 * Dither(gl_FragCoord.xy)) discard;

    // The ground's slopes, in more detail than its meshes have
    vec4 look = texture(_MoonLook, s.uv2) * 2 - vec4(1, 1, 0, 0);
    vec2 rise = look.xy * abs(look.xy) * 2;
    vec3 slope = _FaceAlong * rise.x + _FaceAcross * rise.y;
    if (!edge) s.flatNormal = normalize(up - slope + up * dot(slope, up));

    float worn = max(cleaned, everBare);
    float wide = 1 - smoothstep(0.4, 2.5, pixel), near = 1 - smoothstep(0.03, 0.12, pixel);
    // Except in the view from orbit and in `BesideCubeEdge`, tiles are read at interpolated coordinates, not
    // at ones computed from the draw's values. Software renderers may lack these values in the helper pixels
    // next to a triangle, and would choose a wrong mip.
    Fine fine = Fine(vec2(0), 0.0, dust);
    // From orbit, the widest tile's pits still shade the ground. Its tones and dust fade, because they would
    // reveal how it repeats.
    AddTile(fine, s.uv, 0, 1.5, 1 - smoothstep(2.0, 9.0, pixel));
    fine.tone *= wide;
    fine.dust = mix(dust, fine.dust, wide);
    // In swept rock, the widest pits are shallower; otherwise whole lanes would be dark under a low sun.
    fine.slope *= 1 - 0.65 * worn;
    AddTile(fine, s.extra.xy, 1, 0.9, wide);
    // From orbit nobody sees the finest tile, so the widest replaces it, enlarged eleven times. Its pits
    // become craters there.
    bool orbit = pixel > 0.5;
    vec2 onFace = Turned(vec2(dot(p, _FaceAlong), dot(p, _FaceAcross)) / 1400, TileTurns[0]);
    float tone = fine.tone;
    AddTile(fine, orbit ? onFace : s.extra.zw, orbit ? 0 : 2, orbit ? 0.0 : 0.6, orbit ? 0.7 * smoothstep(0.9, 2.0, pixel) : near);
    if (orbit) fine.tone = tone;
    vec3 bumps = _FaceAlong * fine.slope.x + _FaceAcross * fine.slope.y;
    if (_CubeEdge == 1) bumps = BesideCubeEdge(s, up, fine, dust, near, wide, fine);

    // The tiles are projected from above, and stretch into stripes on a bank. So their tones are weaker
    // there.
    if (edge) fine.tone *= 0.3;
    worn *= 1 - 0.7 * smoothstep(0.8, 2.5, pixel); // from orbit, cleaned ground stands out less
    // Thin dust at the edge lets the rock shine through. From afar the edge is drawn softer, as it is
    // narrower than a pixel.
    float soft = mix(mix(0.34, 0.08, cleaned), 0.4, smoothstep(0.1, 2.0, pixel)), dusty = smoothstep(0.5 - soft, 0.5 + soft, fine.dust);
    dusty = max(dusty, 0.5 * smoothstep(0.02, 0.5, fine.dust));
    vec3 soil = vec3(0.236, 0.225, 0.208), clean = mix(vec3(0.052, 0.059, 0.073), vec3(0.086, 0.094, 0.108), clamp(fine.tone * 1.6 + 0.5, 0.0, 1.0));
    vec3 rock = mix(vec3(0.125, 0.124, 0.124), clean, worn);
    float grain = 1.3;
#if !defined(SIMPLE) && !defined(INTO_MAP)
    // A high sun casts no shadows in pits, so the dust's own tones get stronger and show their shape.
    grain = mix(1.3, 2.1, smoothstep(0.45, 0.9, dot(view.lead.xyz, up)));
#endif
    s.colour = mix(rock, soil, dusty) * (max(1 + fine.tone * mix(mix(1.1, 0.6, worn), grain, dusty), 0.2) * look.z);
    float polished = worn * (1 - dusty);
    // Bumps are weaker on bare rock, which would be black and white under a low sun, and on slopes, where
    // tiles are stretched.
    float level = dot(s.flatNormal, up);
    bumps *= mix(mix(0.55, 0.42, worn), 1.0, dusty) * level;
    if (_DustPainted == 1 && !bare) {
        Print print = PrintAt(s, pixel);
        bumps += print.slope * dusty;
        s.colour *= 1 - print.pressed * _VaelPrintParams.y * dusty;
    }

    if (edge) { // dust slides down: a soft, lumpy bank, smooth from afar
        float lumps = 1 - smoothstep(0.003, 0.014, s.pixel), crumbs = 1 - smoothstep(0.002, 0.007, s.pixel);
        // Where hardly any dust lay, the bank is as level as the ground next to it.
        float thick = smoothstep(0.1, 0.5, lay);
        s.flatNormal = normalize(mix(normalize(up - slope), normalize(s.flatNormal + up * 1.1), thick));
        bumps *= 1 - 0.5 * thick;
        bumps += (vec3(Noise(p * 38), Noise(p * 38 + 31), Noise(p * 38 + 67)) - 0.5) * (lumps * thick);
        s.colour *= 0.9 + 0.25 * (Noise(p * 85) - 0.5) * crumbs;
    }

    s.normal = normalize(s.flatNormal - (bumps - s.flatNormal * dot(bumps, s.flatNormal)));
#if !defined(SIMPLE) && !defined(INTO_MAP)
    // The faces of the rock's crystals flash in the sun, each from a different direction; from afar, larger
    // ones represent many.
    if (polished > 0.02 && pixel < 0.3) {
        float crystal = exp2(ceil(log2(max(pixel * 1.3, 0.009))));
        uint look = Hash(uvec2(ivec2(floor(s.extra.zw * TileWidths[2] / crystal))));
        vec2 lean = (vec2(look & 0xffffu, look >> 16) / 65535 - 0.5) * 0.2;
        s.normal = normalize(s.normal + (_FaceAlong * lean.x + _FaceAcross * lean.y) * polished);
    }
#endif
#ifdef INTO_MAP // the rest depends on the light, which will change
    s.sunlight = sunPastEdge;
    s.dust = bare ? 0 : 1;
    return;
#endif
    // Slopes face other ground that is lit, which brightens their shadows.
    vec3 thrownBack = vec3(0);
    for (int i = 0; i < 2; i++) thrownBack += view.suns[i].colour.rgb * max(dot(view.suns[i].direction.xyz, up) + 0.05, 0.0);
    s.glow += s.colour * thrownBack * (0.25 * (1 - level));
    // Where light only grazes a dip, grains too small to be drawn still catch some of it.
    float lit = dot(s.normal, view.lead.xyz);
    s.normal = normalize(s.normal + view.lead.xyz * (0.5 * (sqrt(lit * lit + 0.03) - lit)));
    // Polish fades under a low light, where the whole lane would shine like ice, and far away, where rock
    // would be as pale as dust.
    polished *= smoothstep(0.1, 0.5, dot(view.lead.xyz, up)) * (1 - smoothstep(0.01, 0.08, pixel));
    s.smoothness = mix(0.05, 0.58, polished);
    s.dust = 1 - 0.3 * polished;
    s.sunlight = FarSunlight(s.uv2) * sunPastEdge;
    // From orbit, day fades softly into night, and the shadows of mountains fade with it.
    s.sunlight *= mix(1.0, smoothstep(0.0, 0.35, dot(view.suns[0].direction.xyz, up)), smoothstep(0.5, 3.0, pixel));
}
