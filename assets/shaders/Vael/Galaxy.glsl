// The disc of our galaxy from within, as a strip round the sky: a haze with dark clouds before it, brightest towards its middle.
#include "include/noise.glsl"
@use picture

vec4 Pixel() {
    float turn = uv.x * 6.2831853, height = (uv.y - 0.5) * 0.9, middle = cos(turn);
    vec3 way = vec3(vec2(middle, sin(turn)) * sqrt(1 - height * height), height).xzy;
    float haze = exp(-height * height * mix(130, 42, smoothstep(-0.2, 1, middle))) * (0.35 + 0.65 * smoothstep(-0.6, 1, middle));
    float clouds = Fractal(way * vec3(6, 9, 6) + 3, 7), lanes = Fractal(way * vec3(8, 15, 8) + 11, 7);
    haze *= smoothstep(0.25, 0.7, clouds) * (1 - 0.9 * smoothstep(0.46, 0.58, lanes) * exp(-height * height * 110));
    haze *= smoothstep(0.44, 0.3, abs(height));
    return vec4(mix(vec3(0.68, 0.79, 1), vec3(1, 0.91, 0.8), smoothstep(0.2, 1, middle)) * haze, 1);
}
