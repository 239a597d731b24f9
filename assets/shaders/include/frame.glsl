// What every shader can read: the view, its suns, and the records of what is drawn. Positions are in metres
// relative to the eye; directions are along the world's axes. `ViewData` in `GlFrameData.h` must have the
// same layout as `View`, and the struct in `DrawRecord.h` the same as `DrawRecord`.

// A distant light, such as the sun or the Earth
struct Sun {
    vec4 direction; // towards the light; w: 1 if it casts shadows
    vec4 colour;    // multiplied by the intensity; w: the bits of its light mask
};

layout(std140, binding = 0) uniform View {
    mat4 toClip;        // from positions relative to the eye
    mat4 toView;        // the rotation to the camera's axes: x right, y up, z forward
    vec4 eye;           // in the world; w: the distance of the near plane
    vec4 size;          // width and height of the picture in pixels, and their reciprocals
    vec4 time;          // game seconds and unscaled seconds, from 0 again after each hour; exposure
    vec4 forward;       // the direction of view; w: the distance of the far plane
    vec4 up;            // away from the ground; w: 1 if the view has no perspective
    vec4 ambient[3];    // ambient light from above, from the side, from below
    Sun suns[4];
    mat4 toShadow[5];   // from positions relative to the eye to places in each cascade's map
    // x: roughly by how many metres a point is lifted off its surface before the map is read. y, only in the
    // first one: metres from a thing in the player's hand to beyond their body, or 0 in a room
    vec4 shadowLifts[5];
    vec4 shadow;        // number of cascades; metres to which they reach; strength; texels along a map
    uvec4 clusters;     // lamp clusters across, up and deep; number of suns
    vec4 clusterDepths; // scale and offset from log2(depth) to a layer of clusters; w: number of lamps
    mat4 toLampShadow[4];
    vec4 lampShadow;    // texels along a lamp's map
    vec4 lamp[5];       // usually the player's own lamp, for software rendering; laid out like `Lamp`
    mat4 toBefore;      // from positions relative to the eye to the last frame's picture
    vec4 shift;         // this frame's offset within a pixel, as shares of the picture
    // The room that polished things mirror. First: where its picture was taken; w: its coarsest mip, or 0 if
    // there is no room. Then the room's axes: dot(axis, (position, 1)) is -1 to 1 inside
    vec4 room[4];
    vec4 lead;          // the mean direction of the suns, weighted by their brightness
    // Axes of the ground's map: east, north, up. w of the first two: the eye's place on it, in widths of its
    // finest layer
    vec4 groundAxes[3];
    vec4 groundSuns[2]; // towards the first two suns, along the axes of the ground's map
} view;

struct DrawRecord {
    vec4 x, y, z;   // rows of the matrix from the object's space to positions relative to the eye
    uint values;    // index of its first value in `drawValues`
    uint lightMask;
    uint colour;    // a display colour that multiplies the vertex colours
    // From the lowest bit: 24 bits for its first bone + 1, or 0; the two flags below; six bits for its sides
    // that face a lit room
    uint more;
};
const uint RecordShadowless = 1u << 24, RecordLine = 1u << 25;

layout(std430, binding = 0) readonly buffer DrawRecords { DrawRecord drawRecords[]; };
layout(std430, binding = 1) readonly buffer DrawValues { uvec4 drawValues[]; };
layout(std140, binding = 1) uniform GlobalBlock { uvec4 globalValues[1024]; };

// With software rendering, a draw call has one set of values, in a uniform block: it is read ten times as
// fast as a buffer.
#if defined(SIMPLE) && defined(FRAGMENT_STAGE)
layout(std140, binding = 3) uniform ThingBlock { uvec4 thingValues[32]; };
vec4 DrawValue(uint i) { return uintBitsToFloat(thingValues[i]); }
#else
uint valuesAt = 0u; // where the values of this draw begin
vec4 DrawValue(uint i) { return uintBitsToFloat(drawValues[valuesAt + i]); }
#endif
#ifdef SIMPLE
// For software rendering: the lamps that may light a thing. Each lamp's colour is mixed from two, so pixels
// add up two shares; adding red, green and blue would take them twice as long. w of the first colour: how
// bright the room's walls are; w of the second: the first lamp that pixels read. In rooms, the first eleven
// places are for lamps that shine in all directions: their light is computed for each vertex, and by pixels
// only where faces are large. Spots follow.
layout(std140, binding = 2) uniform LampSet {
    vec4 lampColours[2];
    // Three vectors for each lamp: its position and 1 / range²; its shares of the two colours, scale and
    // offset of a spot's cosine; its direction
    vec4 lampSet[3 * 15];
};

// Returns the share of such a lamp's light that arrives, divided by the length of `way`, so that `way`
// needn't be normalised. `range` is the lamp's 1 / range², and `near` becomes 1 / length.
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

// Returns -0.5 to 0.5, evenly distributed over a picture's pixels, with neighbours that differ. Hides the
// steps in dark gradients.
float Dither(vec2 pixel) { return fract(52.9829189 * fract(dot(pixel, vec2(0.06711056, 0.00583715)))) - 0.5; }
