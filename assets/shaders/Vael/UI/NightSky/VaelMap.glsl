// The moon's surface as a map for `NightVael`. Red and green: a quarter of the slopes to the east and north,
// + 0.5; blue: the ground's tone.
@use picture
#include "include/noise.glsl"

float Height(vec3 p) {
    float height = Fractal(p * 2.2, 4) * 0.32 + Fractal(p * 14, 3) * 0.015;
    for (float size = 1.7; size < 40; size *= 1.9) {
        vec3 q = p * size;
        ivec3 first = ivec3(floor(q - 0.5));
        for (int i = 0; i < 8; i++) {
            ivec3 cell = first + ivec3(i & 1, i >> 1 & 1, i >> 2);
            vec3 middle = vec3(cell) + 0.3 + 0.4 * Random3(cell);
            float one = Random(cell + ivec3(9)), fresh = Random(cell + ivec3(5));
            float r = length(q - middle) / (0.06 + 0.34 * one * one);
            if (r > 1.8) continue;
            float bowl = r < 1 ? r * r * (2 - r * r) - 1 : 0.0, rim = exp(-(r - 1) * (r - 1) * 11.56);
            height += (bowl * 0.30 + rim * 0.10) * (0.15 + fresh * fresh) * (0.06 + 0.34 * one * one) * 7 / size;
        }
    }
    return height;
}

vec4 Pixel() {
    float east = (uv.x - 0.5) * 6.2831853, north = (uv.y - 0.5) * 3.1415927, step = 0.008;
    vec3 out_ = vec3(sin(east) * cos(north), sin(north), cos(east) * cos(north));
    vec3 along = vec3(cos(east), 0, -sin(east)), up = cross(out_, along);
    float height = Height(out_);
    vec2 slope = (vec2(Height(normalize(out_ + along * step)), Height(normalize(out_ + up * step))) - height) / step;
    return vec4(clamp(slope * 0.25 + 0.5, 0.0, 1.0), smoothstep(0.38, 0.62, Fractal(out_ * 1.6 + 7, 5)) * 0.8 + smoothstep(0.1, 0.4, height) * 0.2, 1);
}
