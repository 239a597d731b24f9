// A gold-coated visor that mirrors the moon or the hall, with eyes that glow behind it. Texture coordinates
// are metres on the glass, to the wearer's left and up, from the middle between their eyes.
#include "include/noise.glsl"
@value texture _EyeSheet = clear // sixteen pairs of eyes, four in a row, the first row on top
@value colour _EyeColor = 0.55 0.93 1 1
@value float _EyeStyle = 0
@value float _BlinkSeed = 0
@value colour _BaseColor = 0.98 0.72 0.34 1

// Width and height of the picture of the eyes, and its distance behind the glass, in metres
const float EyesWide = 0.2, EyesHigh = 0.2, EyesDeep = 0.028;
const float BlinkEvery = 4.7; // seconds

// Returns what the glass mirrors outside: sunlit ground below a line of hills, and black sky.
vec3 Mirrored(vec3 way) {
    vec3 up = view.up.xyz, side = normalize(cross(up, abs(up.y) < 0.9 ? vec3(0, 1, 0) : vec3(1, 0, 0)));
    float height = dot(way, up);
    vec2 around = normalize(vec2(dot(way, side), dot(way, cross(up, side))) + 1e-5);
    float hills = 0.05 + 0.13 * Noise(around * 2.2 + 7) + 0.03 * Noise(around * 11);
    vec3 ground = view.ambient[2].rgb;
    for (uint i = 0; i < view.clusters.w; i++) ground += view.suns[i].colour.rgb * (0.3 * max(dot(view.suns[i].direction.xyz, up), 0.0));
    ground *= mix(1.0, 0.7 + 0.6 * Noise(vec3(dot(way, side), dot(way, cross(up, side)), 0) / max(-height, 0.1) * 2.5), smoothstep(0.05, 0.3, -height));
    return mix(ground, view.ambient[0].rgb * 0.6, smoothstep(-0.015, 0.015, height - hills));
}

float Eyes(vec2 place, vec2 uv) {
    // The eyes blink now and then, sometimes twice, and their gaze wanders.
    float time = view.time.x + _BlinkSeed * 31, turn = floor(time / BlinkEvery), in_turn = time - turn * BlinkEvery;
    bool twice = Random(Hash(uint(turn) + 17u)) < 0.25;
    float shut = 1 - smoothstep(0.05, 0.09, abs(in_turn - 0.1));
    if (twice) shut = max(shut, 1 - smoothstep(0.05, 0.09, abs(in_turn - 0.36)));
    vec2 gaze = vec2(Noise(vec2(floor(time * 0.55) + smoothstep(0.0, 0.12, fract(time * 0.55)), 3.5)), Noise(vec2(floor(time * 0.4) + smoothstep(0.0, 0.15, fract(time * 0.4)), 9.5))) - 0.5;
    place -= gaze * vec2(0.022, 0.014);
    place.y = place.y / max(1 - shut, 0.07);

    // Derivatives of `uv`, not of `place`: `place` is computed from the draw's values, which helper pixels
    // may lack (see `ForHelpers` in `grain.glsl`).
    vec2 right = dFdx(uv) / vec2(EyesWide, EyesHigh) / 4, up = dFdy(uv) / vec2(EyesWide, EyesHigh) / 4;
    vec2 cell = place / vec2(EyesWide, EyesHigh) + 0.5;
    if (any(lessThan(cell, vec2(0.01))) || any(greaterThan(cell, vec2(0.99)))) return 0;
    float style = floor(_EyeStyle + 0.5);
    vec2 at = (vec2(mod(style, 4.0), 3 - floor(style / 4)) + cell) / 4;
    // Above 0.5, the edge would light the whole picture of the eyes.
    float edge = clamp(length(right + up) * 40, 0.12, 0.5);
    return smoothstep(0.5 - edge, 0.5 + edge, textureGrad(_EyeSheet, at, right, up).a);
}

void FillSurface(inout Surface s) {
    float facing = clamp(dot(s.normal, s.toEye), 0.0, 1.0), grazing = pow(1 - facing, 4.0);
    vec3 coat = mix(_BaseColor.rgb, vec3(1), grazing);
    s.colour = vec3(0.02, 0.014, 0.008);
    s.smoothness = 0.94;
    s.occlusion = 0;
    float rim = smoothstep(0.0, 0.9, s.vertexColour.r);
    vec3 way = reflect(-s.toEye, s.normal);
    vec4 room = RoomMirrored(s.position, way, 0.01); // its alpha is 0 outdoors
    s.glow = coat * mix(Mirrored(way), room.rgb, room.a) * (0.46 * rim);

    // Finds which part of the picture of the eyes shows here. It is behind the glass, so the line of sight
    // runs some way sideways before it meets the picture.
    vec3 right = dFdx(s.position), up = dFdy(s.position), aside = s.toEye - s.normal * facing;
    float a = dot(right, right), b = dot(right, up), c = dot(up, up), area = max(a * c - b * b, 1e-20);
    vec2 steps = vec2(c * dot(aside, right) - b * dot(aside, up), a * dot(aside, up) - b * dot(aside, right)) / area;
    vec2 moved = dFdx(s.uv) * steps.x + dFdy(s.uv) * steps.y;
    vec2 place = s.uv - moved * (EyesDeep / max(facing, 0.35));
    s.glow += _EyeColor.rgb * (Eyes(place, s.uv) * 2.3 * smoothstep(0.08, 0.35, facing));
}
