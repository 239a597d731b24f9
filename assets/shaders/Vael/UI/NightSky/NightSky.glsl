// Stars that drift by slowly and twinkle, in front of a faint haze.
#include "include/noise.glsl"
@use canvas
@value float _Scale = 1 // pixels for each of a window 1080 high
@value float _Clock
@value vec4 _Drift      // such pixels

vec3 Stars(vec2 at, float cell, float share, float size) {
    ivec2 place = ivec2(floor(at / cell));
    uint dice = Hash(uvec2(place + 4096));
    vec2 middle = (vec2(place) + 0.2 + 0.6 * vec2(Random(Hash(dice + 1u)), Random(Hash(dice + 2u)))) * cell;
    float bright = pow(Random(Hash(dice + 3u)), 4), away = length(at - middle) / (size * (0.6 + bright));
    float twinkle = 0.82 + 0.18 * sin(_Clock * (0.6 + 1.7 * Random(Hash(dice + 4u))) + 6.28 * Random(dice));
    vec3 tint = mix(vec3(1, 0.86, 0.7), vec3(0.75, 0.86, 1), Random(Hash(dice + 5u)));
    return tint * (step(Random(dice), share) * (0.25 + 0.75 * bright) * twinkle * smoothstep(1, 0, away));
}

vec4 Pixel() {
    vec2 at = gl_FragCoord.xy / _Scale;
    float haze = Noise(at / 460 + 3) * 0.6 + Noise(at / 190 + 9) * 0.4, band = 1 - abs(at.y * 0.9 - at.x * 0.5 - 200) / 900;
    vec3 sky = mix(vec3(0.008, 0.011, 0.02), vec3(0.035, 0.045, 0.075), haze * clamp(band, 0, 1));
    sky += Stars(at + _Drift.xy * 0.5, 26, 0.35, 1.0) * 0.55 + Stars(at + _Drift.xy, 74, 0.5, 1.5) + Stars(at + _Drift.xy * 2, 230, 0.5, 2.1);
    return vec4(sky * canvas.colour.rgb + Dither(gl_FragCoord.xy) / 255, canvas.colour.a);
}
