// Every picture shader is put into this file, which calls its `Pixel` for all of a picture, or only where a
// mesh covers it.
#include "include/frame.glsl"
@values

layout(location = 0) uniform mat4 toPicture; // from the mesh to 0..1 over the picture
layout(location = 4) uniform uint pictureValues;
layout(location = 5) uniform bool wholePicture;
layout(location = 6) uniform vec4 parameters; // for the shaders in `Finish`; each says what it holds there

#ifdef VERTEX_STAGE

layout(location = 0) in vec3 inPosition;
layout(location = 3) in vec2 inUv;
layout(location = 4) in vec4 inColour;
layout(location = 5) in vec2 inUv2;
layout(location = 6) in vec4 inExtra;

layout(location = 0) out vec2 outUv;
layout(location = 1) out vec2 outUv2;
layout(location = 2) out vec4 outExtra;
layout(location = 3) out vec4 outColour;

void main() {
    vec2 corner = vec2(gl_VertexID & 2, (gl_VertexID << 1) & 2); // of a triangle that covers the picture
    outUv = wholePicture ? corner : inUv;
    outUv2 = inUv2;
    outExtra = inExtra;
    outColour = inColour;
    vec2 at = wholePicture ? corner : (toPicture * vec4(inPosition, 1)).xy;
    gl_Position = vec4(at * 2 - 1, 0.5, 1);
}

#else

layout(location = 0) in vec2 uv;
layout(location = 1) in vec2 uv2;
layout(location = 2) in vec4 extra;
layout(location = 3) in vec4 colour;

layout(location = 0) out vec4 result;

@shader fragment

void main() {
    valuesAt = pictureValues;
    result = Pixel();
}

#endif
