// Stars that drift past behind screens that cover everything. `_Scale` is the window's height divided by 1080
// rows, but at least 0.5.
@use canvas
#include "include/noise.glsl"
@value float _Scale = 1
@value float _Clock = 0
@value vec4 _Drift = 0 0 0 0

// Returns one layer of stars, with at most one in each cell. A cell is `cell` pixels wide if `_Scale` is 1.
vec3 Stars(vec2 pixel, float cell, float speed, float size) {
    vec2 p = (pixel / _Scale + _Drift.xy * speed) / cell;
    ivec2 at = ivec2(floor(p));
    uint h = Hash(uvec2(at) + uint(cell));
    vec2 place = 0.15 + 0.7 * vec2(Random(h), Random(Hash(h + 1u)));
    float rare = Random(Hash(h + 2u)), far = length(p - vec2(at) - place) * cell;
    float twinkle = 0.8 + 0.2 * sin(_Clock * (0.6 + 2 * rare) + 40 * rare);
    float light = rare * rare * twinkle * smoothstep(size * (0.6 + rare), 0.0, far);
    return mix(vec3(0.72, 0.82, 1), vec3(1, 0.9, 0.76), Random(Hash(h + 3u))) * light;
}

vec4 Pixel() {
    vec2 pixel = gl_FragCoord.xy, middle = canvas.screen - 0.5;
    vec3 sky = mix(vec3(0.028, 0.034, 0.055), vec3(0.010, 0.012, 0.020), smoothstep(0.1, 0.75, length(middle)));
    float aside = (middle.y - 0.35 * middle.x) * 3.4, band = exp(-aside * aside);
    sky += band * (0.3 + 0.7 * Noise(pixel / _Scale * 0.006) * Noise(pixel / _Scale * 0.017)) * vec3(0.020, 0.022, 0.034);
    sky += Stars(pixel, 23, 0.5, 1.0) * 0.55 + Stars(pixel, 61, 1, 1.5) + Stars(pixel, 190, 1.8, 2.2) * 1.3;
    return vec4((sky + Dither(gl_FragCoord.xy) / 255) * canvas.colour.rgb, canvas.colour.a);
}
