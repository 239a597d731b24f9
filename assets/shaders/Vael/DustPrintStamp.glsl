// Marks that boots and tyres press into the dust, drawn into the print map: 0 is untouched, 1 fully pressed
// down. `uv` runs from -1 to 1 over the mark, with y forwards. `extra` holds the kind, the strength, a tyre's
// width, and how far its wheel has rolled; for a scuff, the last one is a random number.
#include "include/noise.glsl"
@use picture
@draw blend=alpha

// Returns 1 inside a shape and 0 outside, soft over 16 mm: a little more than a texel of the map at its
// highest resolution.
float Inside(float metres) { return smoothstep(-0.008, 0.008, metres); }

// `Boot`, `Tread` and `Scuff` return two values for a point: how deep the dust is pressed there, and how far
// the mark replaces older ones.

// A boot's sole: broad at the toes, narrow under the arch, with bars across.
vec2 Boot(vec2 at) {
    vec2 p = at * vec2(0.09, 0.18);
    float arch = (p.y + 0.025) / 0.045, halfWidth = mix(0.062, 0.084, smoothstep(-0.06, 0.07, p.y)) - 0.016 * exp(-arch * arch);
    float ends = min(p.y + 0.17, 0.172 - p.y) / 0.075; // both ends are round
    halfWidth *= sqrt(clamp(1 - pow(1 - clamp(ends, 0.0, 1.0), 2.0), 0.0, 1.0));
    float sole = Inside(halfWidth - abs(p.x));
    float bars = smoothstep(-0.5, 0.5, sin(p.y * 6.2832 / 0.046));
    float edge = 1 - smoothstep(0.008, 0.022, halfWidth - abs(p.x)); // the rim presses as deep as the bars
    return vec2(mix(0.6, 1.0, max(bars, edge)), sole);
}

// A tyre's tread: blocks in a herringbone pattern.
vec2 Tread(vec2 at, float width, float way) {
    float aside = abs(at.x) * width * 0.5, period = clamp(width * 0.3, 0.06, 0.16);
    float lug = sin((way + aside * 0.7) * 6.2832 / period + (at.x > 0 ? 3.14 : 0.0));
    float groove = smoothstep(0.0, 0.012, abs(aside - width * 0.16));
    return vec2(0.5 + 0.5 * smoothstep(-0.3, 0.5, lug) * groove, Inside(width * 0.5 - aside - 0.01));
}

// Dust that was kicked about round a footstep; `look` makes each one different.
vec2 Scuff(vec2 at, float look) {
    float round = 1 - dot(at, at), ragged = Fractal(vec3(at * 3, look * 97), 3);
    float here = smoothstep(0.0, 0.6, round + (ragged - 0.55) * 1.6);
    return vec2(Noise(vec3(at * 7, look * 31)) * 1.2, here * 0.75);
}

vec4 Pixel() {
    int kind = int(extra.x + 0.5);
    vec2 mark = kind == 0 ? Boot(uv) : kind == 1 ? Tread(uv, extra.z, extra.w) : Scuff(uv, extra.w);
    return vec4(vec3(mark.x * extra.y), mark.y);
}
