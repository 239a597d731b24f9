// The untouched dust of a chunk of ground, painted once, so that its pixels needn't work it out in every frame.
#include "include/moon.glsl"
#include "include/dust.glsl"
@use picture
@value vec4 _VaelChunkAddress // face, column, row, chunks along a face

vec4 Pixel() {
    int face = int(_VaelChunkAddress.x);
    vec2 onFace = (uv + _VaelChunkAddress.yz) / _VaelChunkAddress.w * 2 - 1;
    vec3 up = normalize(FaceAxis[face] + onFace.x * FaceAlong[face] + onFace.y * FaceAcross[face]);
    return vec4(UntouchedDust(up, 0), 0, 1);
}
