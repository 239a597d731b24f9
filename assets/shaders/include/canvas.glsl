// Every canvas shader is put into this file, which places and clips its vertices, and calls its `Pixel` for a
// colour as shown on the screen.
#include "include/frame.glsl"
@values

layout(location = 0) uniform mat4 canvasToClip;
layout(location = 4) uniform vec4 canvasClip; // the visible part: left, bottom, right, top in canvas units
layout(location = 5) uniform uint canvasValues;

#ifdef VERTEX_STAGE

layout(location = 0) in vec3 inPosition;
layout(location = 1) in vec2 inUv;
layout(location = 2) in vec4 inExtra;
layout(location = 3) in vec4 inColour;
layout(location = 4) in uint inCode;

layout(location = 0) out vec3 outPosition;
layout(location = 1) out vec2 outUv;
layout(location = 2) out vec4 outExtra;
layout(location = 3) centroid out vec4 outColour;
layout(location = 4) flat out uint outCode;
out float gl_ClipDistance[4];

void main() {
    outPosition = inPosition;
    outUv = inUv;
    outExtra = inExtra;
    outColour = inColour;
    outCode = inCode;
    gl_ClipDistance[0] = inPosition.x - canvasClip.x;
    gl_ClipDistance[1] = inPosition.y - canvasClip.y;
    gl_ClipDistance[2] = canvasClip.z - inPosition.x;
    gl_ClipDistance[3] = canvasClip.w - inPosition.y;
    gl_Position = canvasToClip * vec4(inPosition, 1);
}

#else

layout(location = 0) in vec3 inPosition;
layout(location = 1) in vec2 inUv;
layout(location = 2) in vec4 inExtra;
// Without `centroid`, soft edges could get an alpha below 0 at the border of the mesh: see `surface.glsl`.
layout(location = 3) centroid in vec4 inColour;
layout(location = 4) flat in uint inCode;

layout(location = 0) out vec4 result;

struct Canvas {
    vec3 position; // in canvas units
    vec2 uv;
    vec4 extra, colour;
    uint code;
    vec2 screen;   // 0 to 1 across the picture, from its lower left corner
} canvas;

@shader fragment

void main() {
#ifndef SIMPLE
    valuesAt = canvasValues;
#endif
    canvas = Canvas(inPosition, inUv, inExtra, inColour, inCode, gl_FragCoord.xy * view.size.zw);
    result = Pixel();
#ifndef SHOWN // the picture holds linear light
    result.rgb = ToLinear(result.rgb);
#endif
}

#endif
