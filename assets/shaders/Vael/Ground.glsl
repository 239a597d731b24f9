// The moon's ground: dust on rock, craters down to the size of a hand, and what players have cleaned.
@draw faces=both // whoever looks through a gap no wider than a hair sees ground, not stars
@value float _UncutSurface = 0 // 1: the mesh lies at the top of the untouched dust
// On cleaned ground the dust is a layer of its own. -1: the bare ground, 0: both in one, 1: the sheet of dust, 2: its edge
@value float _LayerMode = 0
@value float _ShownDetail = 1  // how far a detailed mesh has grown out of the coarse one
@value texture _MoonSlopes = black
@value texture _MoonShades = clear
@value texture _MoonSunlight = white
@value texture _MoonSunlightBefore = white
@value float _SunlightGlide = 1

@vertex
void MoveVertex(inout Vertex v) {
    if (_UncutSurface > 0) v.position += v.extra.xyz * (1 - _ShownDetail);
    if (_LayerMode < 0) v.position -= v.normal * v.colour.a;
}

@fragment
#include "include/relief.glsl"
#include "include/cover.glsl"
#include "include/prints.glsl"

void FillSurface(inout Surface s) {
#ifdef DEPTH_ONLY
    return; // only ground without holes throws shadows
#endif
    // Textures are read where interpolated values say, never where values of the draw do: software renderers don't know
    // these in the pixels beside a triangle, from which they take the size of a texel.
    vec3 p = s.worldPosition, up = normalize(p);
    int face = int(s.uv2.x * 3) + int(s.uv2.y * 2) * 3;

    // Fine relief is laid on along the axis that faces most upwards. Where two do, they mingle in a narrow strip.
    vec3 facing = abs(up) + vec3(0, 1, 2) * Dither(gl_FragCoord.xy) * 1e-4;
    int axis = facing.x > max(facing.y, facing.z) ? 0 : facing.y > facing.z ? 1 : 2, side = axis * 2 + int(up[axis] < 0);
    mat2x3 plane = mat2x3(FaceAlong[side], FaceAcross[side]);
    vec2 right = dFdx(s.position) * plane, above = dFdy(s.position) * plane;
    float narrow = min(length(right), length(above)), pixel = sqrt(narrow * max(length(right), length(above)));

    Place place = PlaceOf(up, face);
    Cover cover = CoverAt(place, pixel);
    bool sheet = _LayerMode == 1, edge = _LayerMode == 2;
    if (sheet && cover.after < 0.5) { // it crumbles away
        float still = (cover.now - cover.after) / (1 - cover.after);
        float crumbs = Noise(p * 34) * 0.65 + Noise(p * 87) * 0.35;
        if (still < clamp(0.5 + (crumbs - 0.5) * 2.2, 0.1, 0.9)) discard;
    }
    // Near the eye, edges close the sheet: nobody sees what lies under it.
    if (_LayerMode < 0 && cover.edge == EdgeReach && s.vertexColour.a > 0.02 && length(s.position) < 30) discard;
    if (edge && length(s.position) > 40 + 5 * Random(ivec2(gl_FragCoord.xy))) discard; // farther edges come and go

    // The shape that the meshes are too coarse for
    vec2 rise = texture(_MoonSlopes, s.uv2).rg;
    vec3 slope = rise.x * FaceAlong[face] + rise.y * FaceAcross[face] - dot(place.onFace, rise) * FaceAxis[face];
    if (!edge) s.flatNormal = normalize(up - slope);

    Relief relief = Relief(vec2(0), 0, 1);
    AddDust(relief, p * plane, length(right) > length(above) ? right : above, narrow, pixel);
    AddCraters(relief, p * plane, pixel);
    vec3 bumps = plane * relief.slope;
    float tone = relief.tone;

    // A tool leaves a low ridge beside its way, and some dust slides down from it.
    float spilled = 0, inside = cover.edge / EdgeReach;
    if (edge) {
        s.flatNormal = normalize(s.flatNormal + up * max(0.15 - dot(s.flatNormal, up), 0));
        vec3 lumps = vec3(Noise(p * 40), Noise(p * 40 + 31), Noise(p * 40 + 67)) + vec3(Noise(p * 90), Noise(p * 90 + 31), Noise(p * 90 + 67)) * 0.6;
        bumps = bumps * 0.5 + (lumps - 0.8) * 0.9;
    } else if (inside > 0 && inside < 1) {
        bumps += cover.towardsDust * (0.35 * (1 - smoothstep(0, 0.2, inside)) - 0.45 * smoothstep(0.1, 0.45, inside) * (1 - smoothstep(0.45, 1, inside)));
    } else if (inside <= 0 && inside > -1) {
        float ragged = Noise(p * 16) * 0.6 + Noise(p * 47) * 0.4;
        spilled = smoothstep(-0.06, 0.06, 0.62 + inside * 1.1 - ragged);
        bumps += cover.towardsDust * spilled * 0.5;
    }

    float left = edge ? 1 : smoothstep(0, 1, sheet ? max(cover.now, 0.5) : cover.now);
    float dust = DustAmount(up, s.vertexColour.r, pixel) * max(left, spilled);
    // Thin dust lies in the hollows first.
    dust = clamp(dust + (1 - abs(dust * 2 - 1)) * -2 * tone, 0, 1);
    float shade = texture(_MoonShades, s.uv2).r * 2;

    vec3 soil = vec3(0.232, 0.227, 0.220), rock = vec3(0.098, 0.102, 0.110);
    s.colour = mix(rock * (1 + tone * 0.35), soil * (1 + tone * 0.22), dust) * shade;
    bumps *= mix(0.35, 1, dust);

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
    s.dust = mix(0.65, 1, dust);
    s.sunlight = mix(texture(_MoonSunlightBefore, s.uv2).r, texture(_MoonSunlight, s.uv2).r, _SunlightGlide);
    if (_LayerMode < 0) s.sunlight *= SunPastEdge(place, s.vertexColour.a, pixel);
    s.glow = cover.glow;
}
