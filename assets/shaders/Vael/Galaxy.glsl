// The disc of our galaxy seen from within, as a strip round the sky: star clouds behind dark lanes, brightest
// towards its middle.
#include "include/noise.glsl"
@use picture

vec4 Pixel() {
    float turn = uv.x * 6.2831853, height = (uv.y - 0.5) * 0.9, middle = cos(turn), towards = smoothstep(-0.3, 1.0, middle);
    vec3 way = vec3(vec2(middle, sin(turn)) * sqrt(1 - height * height), height).xzy;
    // Bending the directions hides the lattice of the noise.
    vec3 bend = vec3(Fractal(way * 4 + 5, 4), Fractal(way * 4 + 37, 4), Fractal(way * 4 + 71, 4)) - 0.5;
    float warped = height + 0.16 * bend.y;
    float disc = exp(-warped * warped * mix(190.0, 75.0, towards)) * (0.25 + 0.75 * towards * towards);
    float bulge = exp(-(warped * warped * 40 + (1 - middle) * 14));
    float clouds = Fractal(way * vec3(9, 16, 9) + bend * 3 + 3, 7), lanes = Fractal(way * vec3(6, 19, 6) + bend * 5 + 11, 7);
    float dark = smoothstep(0.42, 0.62, lanes) * exp(-warped * warped * 260);
    // Rarely exceeds 1, since anything brighter would be cut off to an even white.
    float haze = (0.6 * disc * smoothstep(0.2, 0.8, clouds) + 0.8 * bulge * clouds * clouds) * (1 - 0.93 * dark);
    haze *= 0.8 + 0.4 * Noise(way * 260); // stars too faint to be told apart
    haze *= smoothstep(0.44, 0.25, abs(height));
    return vec4(mix(vec3(0.66, 0.78, 1), vec3(1, 0.87, 0.7), smoothstep(0.1, 1.0, middle)) * haze, 1);
}
