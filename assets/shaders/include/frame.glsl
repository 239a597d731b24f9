// What every shader of a scene can read: the view, the sun, and the record of what is drawn. Positions are in metres
// relative to the eye; directions are those of the world. The layout is the same as in `GlFrameData.h`.

struct Sun {
    vec4 direction; // towards it; w: 1 if it casts shadows
    vec4 colour;    // times intensity; w: the bits of its mask
};

layout(std140, binding = 0) uniform View {
    mat4 toClip;        // from positions relative to the eye
    mat4 toView;        // the rotation to the camera's axes: x right, y up, z forward
    vec4 eye;           // in the world; w: the near plane
    vec4 size;          // of the picture in pixels, and its reciprocal
    vec4 time;          // game seconds, unscaled seconds, exposure
    vec4 forward;       // w: the far plane
    vec4 up;            // away from the ground; w: 1 where the view has no perspective
    vec4 ambient[3];    // from above, from the side, from below
    Sun suns[4];
    mat4 toShadow[5];   // from positions relative to the eye to each cascade's map
    vec4 shadowLifts[5]; // x: how many metres points are lifted off their surface before each look-up; y of the first: see `PastOwnBody`
    vec4 shadow;        // cascades, end in metres, strength, texels of the map
    uvec4 clusters;     // across, up, deep; suns
    vec4 clusterDepths; // scale and offset of the logarithm; w: lamps
    mat4 toLampShadow[4];
    vec4 lampShadow;    // texels of a lamp's map
    vec4 lamp[5];       // worn by the player, for software rendering; laid out like `Lamp`
    mat4 toBefore;      // from positions relative to the eye to the last frame's picture
    vec4 shift;         // by which this frame's picture is offset, as shares of it
    vec4 room[4];       // reflected by polished things: where it was drawn from, relative to the eye, and its coarsest mip, or 0;
                        // then its axes: inside the room, all three give -1..1
    vec4 lead;          // the direction that most of the distant light comes from
    vec4 groundAxes[3]; // of the ground's map: east, north, up; w of the first two: the eye's position, in widths of its finest layer
    vec4 groundSuns[2]; // towards the first two distant lights, along these axes
} view;

struct DrawRecord {
    vec4 x, y, z;   // rows of the matrix from the object to the eye
    uint values;    // index of its first value
    uint lightMask;
    uint colour;    // multiplied in, as a display colour
    uint more;      // bits 0..23: first bone + 1; above: see below; from 26 on: its sides that face a lit room
};
const uint RecordShadowless = 1u << 24, RecordLine = 1u << 25;

layout(std430, binding = 0) readonly buffer DrawRecords { DrawRecord drawRecords[]; };
layout(std430, binding = 1) readonly buffer DrawValues { uvec4 drawValues[]; };
layout(std140, binding = 1) uniform GlobalBlock { uvec4 globalValues[1024]; };

#if defined(SIMPLE) && defined(FRAGMENT_STAGE) // one draw call only has one set of values there, so they are read ten times as fast
layout(std140, binding = 3) uniform ThingBlock { uvec4 thingValues[32]; };
vec4 DrawValue(uint i) { return uintBitsToFloat(thingValues[i]); }
#else
uint valuesAt = 0u; // where the values of this draw begin
vec4 DrawValue(uint i) { return uintBitsToFloat(drawValues[valuesAt + i]); }
#endif
#ifdef SIMPLE
// For software rendering: the lamps that may light a thing. Their colours are mixed from two, because three sums for each
// pixel would take twice as long. w of the first colour: how bright the room is round the eye; w of the second: the first
// lamp that pixels read. In rooms, the eleven lamps before the spots shine to all sides: pixels read these only where faces
// are large.
layout(std140, binding = 2) uniform LampSet {
    vec4 lampColours[2];
    vec4 lampSet[3 * 15]; // position, 1 / range²; shares of the colours, scale and offset of a spot's cosine; direction
};

// How much of such a lamp's light arrives, divided by the length of `way`. `near` is one over that length.
float FallOfLamp(vec3 way, float range, out float near) {
    float squared = dot(way, way) + 0.01, part = squared * range, fall = max(1 - part * part, 0.0);
    near = inversesqrt(squared);
    return fall * fall * near * near * near;
}
#endif

vec4 GlobalValue(uint i) { return uintBitsToFloat(globalValues[i]); }

vec3 ToLinear(vec3 shown) {
    return mix(shown / 12.92, pow((shown + 0.055) / 1.055, vec3(2.4)), step(0.04045, shown));
}
vec3 ToShown(vec3 linear) {
    return mix(linear * 12.92, 1.055 * pow(max(linear, 0.0), vec3(1 / 2.4)) - 0.055, step(0.0031308, linear));
}

// Evenly distributed over a picture's pixels, with neighbours that differ: -0.5 to 0.5. Hides the steps in dark gradients.
float Dither(vec2 pixel) { return fract(52.9829189 * fract(dot(pixel, vec2(0.06711056, 0.00583715)))) - 0.5; }
