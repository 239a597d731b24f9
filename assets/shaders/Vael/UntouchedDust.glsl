// A chunk's untouched dust and finished sections, painted into a picture, so that pixels needn't compute them
// in every frame.
#include "include/moon.glsl"
#include "include/dust.glsl"
#include "include/sections.glsl"
@use picture
@value vec4 _VaelChunkAddress // the cube face; the chunk's column and row on it; chunks along a face
// 1 where there is never dust: under stations, in front of their doors, at survey sites
@value texture _DustFree = black

vec4 Pixel() {
    int face = int(_VaelChunkAddress.x);
    vec2 onFace = (uv + _VaelChunkAddress.yz) / _VaelChunkAddress.w * 2 - 1;
    vec3 up = normalize(FaceAxis[face] + onFace.x * FaceAlong[face] + onFace.y * FaceAcross[face]);
    vec2 dust = UntouchedDust(up, 0);
    float finished = _Finished == 0 ? 0.0 : InsideFinished(up, onFace, face) / BorderPainted + 0.5;
    return vec4(dust.x * (1 - texture(_DustFree, uv).r), dust.y, finished, 1);
}
