// How much of the sun each place on the moon sees past mountains and crater rims.
#include "include/moon.glsl"
@use picture
@value texture _Heights = black
@value texture _Before = white // the same picture, one step of the sun ago
@value vec2 _Strip = 0 1 // the strip of the picture that is drawn now: where it begins, and its height
@value vec3 _TowardsSun = 0 1 0
@value float _Radius = 2000
@value float _Highest = 1000 // height of the highest ground, in metres above the radius

float HeightAt(vec3 way) {
    int face = FaceOf(way);
    return texture(_Heights, PlaceInPicture(PlaceOnFace(way, face), face)).r;
}

vec4 Pixel() {
    vec2 here = vec2(uv.x, _Strip.x + uv.y * _Strip.y);
    ivec2 tile = ivec2(here * vec2(3, 2));
    int face = tile.x + tile.y * 3;
    vec2 onFace = ((here * vec2(3, 2) - vec2(tile) - 0.025) / 0.95) * 2 - 1;
    vec3 up = normalize(FaceAxis[face] + onFace.x * FaceAlong[face] + onFace.y * FaceAcross[face]);
    vec3 from = up * (_Radius + texture(_Heights, here).r + 0.5);

    // The sun's angular radius in radians, widened to hide the coarseness of the heights
    const float SunWidth = 0.012;
    float seen = 1, far = 10;
    for (int i = 0; i < 32 && seen > 0; i++) {
        vec3 at = from + _TowardsSun * far;
        float high = length(at) - _Radius, above = high - HeightAt(normalize(at));
        if (high > _Highest) break;
        seen = min(seen, 0.5 + 0.5 * above / (far * SunWidth));
        far *= 1.2;
    }
    return vec4(smoothstep(0.0, 1.0, seen), texture(_Before, here).r, 0, 1);
}
