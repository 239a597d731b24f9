// Every surface shader is put into this file, which projects its vertices into the picture, and normally
// calls its `FillSurface` for each pixel and lights the result.
#include "include/frame.glsl"
// With this keyword any surface can end at a plane, for things that are being built or taken down.
@keyword REVEAL
@value float _RevealCut   // metres from the origin along the axis, at which the surface ends
@value vec4 _RevealOrigin // in the world
@value vec4 _RevealAxis
@value light _RevealGlow = 0.5 1.6 2.2 1 // light of the cut edge
@values
#if defined(SIMPLE) && defined(FILLS_PICTURE) && !defined(NO_SUN)
#define SHADES_BY_VERTEX
#endif

struct Vertex {
    vec3 position, normal; // in the object's space
    vec4 tangent;
    vec2 uv, uv2;
    vec4 extra, colour;
    vec3 shift;            // metres in the world by which the vertex is moved
};

struct Surface {
    // Set before `FillSurface` is called. Lengths are in metres. Directions are along the world's axes,
    // except `objectNormal`.
    vec3 position;       // relative to the eye
    vec3 worldPosition;
    vec3 objectPosition; // in the object's space, before bones move it
    vec3 objectNormal;
    vec3 toEye;
    vec3 flatNormal;     // of the mesh, on the side that faces the eye
    vec3 face;           // the normal of this triangle alone, on the same side
    vec4 tangent;
    vec2 uv, uv2;
    vec4 extra, vertexColour;
    bool front;
    float pixel;         // the longer side of a pixel on the surface, in metres
    float room;          // how brightly a room's lamps light it; 0 outside

    // To be filled in by `FillSurface`.
    vec3 colour;         // linear, the share of light that it reflects
    float alpha;
    vec3 normal;
    float smoothness, metallic;
    float dust;          // 1: lit like loose dust
    float occlusion;     // the share of ambient light that reaches it
    float sunlight;      // the share of sunlight that passes distant hills and the dust's edges
    vec3 glow;           // light of its own
};

layout(binding = 2) uniform sampler2D sceneDepth;

float SolidIn(ivec2 texel) {
    float depth = texelFetch(sceneDepth, texel, 0).r;
#ifdef SIMPLE // the texture holds the depth buffer, not metres
    depth = view.up.w > 0 ? view.forward.w - depth * (view.forward.w - view.eye.w) : depth > 0 ? view.eye.w / depth : 1e9;
#endif
    return depth;
}

// Returns the distance along the view, in metres, to the solid thing at a place in the picture, 0 to 1 on
// both axes. In views with perspective, it is more than 1e8 for the sky. Only for see-through things, which
// are drawn after the solid ones.
float SolidAt(vec2 place) { return SolidIn(ivec2(place * view.size.xy)); }

#ifdef VERTEX_STAGE

layout(location = 0) in vec3 inPosition;
layout(location = 1) in vec4 inNormal;
layout(location = 2) in vec4 inTangent;
layout(location = 3) in vec2 inUv;
layout(location = 4) in vec4 inColour;
layout(location = 5) in vec2 inUv2;
layout(location = 6) in vec4 inExtra;
layout(location = 7) in uvec4 inBones;
layout(location = 8) in vec4 inWeights;
layout(location = 9) in uint inRecord;

layout(std430, binding = 2) readonly buffer Bones { vec4 bones[]; }; // three rows of a matrix for each bone

layout(location = 0) out vec3 outPosition;
layout(location = 1) centroid out vec3 outNormal;
layout(location = 2) out vec4 outTangent;
layout(location = 3) out vec4 outUvs;
layout(location = 4) centroid out vec4 outColour;
layout(location = 5) out vec4 outExtra;
layout(location = 6) out vec3 outObjectPosition;
#ifdef SIMPLE
layout(location = 7) flat out uvec2 outMarks; // the record's light mask, and `more`
#else
layout(location = 7) flat out uint outRecord;
#endif
layout(location = 8) centroid out vec4 outObjectNormal; // w: light of the room's lamps
#ifdef MOVES // this pass draws how far things move over the picture
layout(location = 9) out vec4 outBefore;
#endif
#ifdef FROM_MAP
layout(location = 13) out vec3 outOnMap;       // metres from the eye, along the map's axes
layout(location = 15) out vec2 outStroke;      // place along the tool's path, 0 to 1, and metres to its side
// x: the cosine at which the first sun shines on the mesh, times 8, plus 0.2; y, z: the shares of the first
// two suns' light that other ground reflects onto it
layout(location = 14) out vec3 outGroundLight;

// Returns where a point is relative to the tool's path, as `outStroke` holds it. `TornBy` works out the same
// for each pixel.
vec2 OnStroke(vec3 position) {
    vec3 up = view.up.xyz, way = _VaelBrushTo.xyz - _VaelBrushFrom.xyz, at = position + (view.eye.xyz - _VaelBrushFrom.xyz);
    way -= up * dot(way, up);
    float whole = max(dot(way, way), 1e-6);
    return vec2(dot(at, way) / whole, dot(at, cross(up, way)) * inversesqrt(whole));
}

void PlaceOnMap(vec3 position, vec3 normal) {
    mat3 toMap = transpose(mat3(view.groundAxes[0].xyz, view.groundAxes[1].xyz, view.groundAxes[2].xyz));
    vec3 up = normalize(position + view.eye.xyz);
    outOnMap = toMap * position;
    outStroke = OnStroke(position);
#ifndef NO_SUN
    outGroundLight.x = dot(normal, view.suns[0].direction.xyz) * 8 + 0.2;
    for (int i = 0; i < 2; i++) outGroundLight[i + 1] = 0.25 * (1 - dot(normal, up)) * max(dot(view.suns[i].direction.xyz, up) + 0.05, 0.0);
#endif
}
#endif
#ifdef SHADES_BY_VERTEX
// The vertex's place in the sun's first three shadow maps, relative to the middle of each; -9 where there is
// no such map
layout(location = 10) out vec3 outShades[3];

// Points are lifted off their surface mostly towards the sun, not along its normal; otherwise the shadows of
// a low sun would end too early.
void FindShades(vec3 position, vec3 normal) {
    vec3 toSun = view.suns[0].direction.xyz;
    float facing = max(dot(normal, toSun), 0.0), lift = 0.6 + sqrt(max(1 - facing * facing, 0.0));
    vec3 way = (toSun + 0.25 * normal) * (lift / (facing + 0.25));
    vec3 far = position + normal * (0.006 * max(length(position) - 40, 0.0));
    for (int i = 0; i < 3; i++) {
        vec3 lifted = (i == 0 ? position : far) + way * view.shadowLifts[i].x;
        outShades[i] = view.shadow.x > float(i) ? (view.toShadow[i] * vec4(lifted, 1)).xyz - 0.5 : vec3(-9);
    }
}
#endif

#ifdef ROOM
layout(location = 20) out vec2 outLamps; // shares of the two colours in `LampSet`
layout(location = 21) out vec3 outLampsLean;

// The lamps that shine in all directions are far from most things in a room, so their light hardly changes
// between vertices. Pixels only compute how much more of it reaches a bump that leans towards them.
void FindLamps(vec3 position, vec3 normal) {
    outLamps = vec2(0);
    outLampsLean = vec3(0);
    for (int i = 0; i < 11; i++) {
        vec3 way = lampSet[3 * i].xyz - position;
        float near, fall = FallOfLamp(way, lampSet[3 * i].w, near), facing = max(dot(normal, way), 0.0);
        outLamps += lampSet[3 * i + 1].xy * (fall * facing);
        outLampsLean += way * (facing > 0 ? fall * (lampSet[3 * i + 1].x + lampSet[3 * i + 1].y) : 0.0);
    }
    outLampsLean /= max(outLamps.x + outLamps.y, 1e-4);
    if (lampColours[1].w < 11) outLamps = vec2(0); // then pixels compute these lamps' light
}
#endif

#ifdef MOVES_VERTICES
@shader vertex
#endif

// Returns how brightly a room's lamps light a vertex. `sides` has a bit for each side that faces the room:
// +x, -x, +y, -y, +z, -z; 63 for things inside. Eyes adapt to the room, so it looks as bright by day as at
// night.
float RoomLight(uint sides, Vertex v, vec3 normal) {
    // A wall's edges and openings have other normals, so their place along z counts as well.
    vec3 way = vec3(v.normal.xy, v.position.z + 0.3 * v.normal.z), least = vec3(0.5, 0.5, 0.01);
    bvec3 plus = greaterThan(way, least), minus = lessThan(way, -least);
    uint faces = uint(plus.x) | uint(minus.x) << 1 | uint(plus.y) << 2 | uint(minus.y) << 3 | uint(plus.z) << 4 | uint(minus.z) << 5;
    float shade = 0.9 + 0.2 * dot(normal, view.up.xyz);
    return sides == 63 || (sides & faces) != 0 ? shade / view.time.z : 0.0;
}

// Finds the matrix rows that put a vertex in its place: those of its thing, or of the bones that carry it.
void FindRows(DrawRecord record, out vec4 x, out vec4 y, out vec4 z) {
    x = record.x, y = record.y, z = record.z;
    uint firstBone = record.more & 0xffffffu;
    if (firstBone == 0) return;
    x = y = z = vec4(0);
    for (int i = 0; i < 4; i++) {
        uint bone = (firstBone - 1 + inBones[i]) * 3;
        x += bones[bone] * inWeights[i];
        y += bones[bone + 1] * inWeights[i];
        z += bones[bone + 2] * inWeights[i];
    }
}

void main() {
    DrawRecord record = drawRecords[inRecord];
#ifdef MOVES // this record holds the last frame's position; its `values` is the current record's index
    DrawRecord before = record;
    record = drawRecords[before.values];
#endif
    valuesAt = record.values;
    Vertex v = Vertex(inPosition, inNormal.xyz, inTangent, inUv, inUv2, inExtra, inColour, vec3(0));
#ifdef MOVES_VERTICES
    MoveVertex(v);
#endif
    vec4 x, y, z;
    FindRows(record, x, y, z);
    vec4 p = vec4(v.position, 1);
    vec3 position = vec3(dot(x, p), dot(y, p), dot(z, p)) + v.shift;
    // When a thing is stretched, its normals turn away from the direction of the stretch. So they need the
    // cofactors of its matrix.
    vec3 normal = vec3(dot(cross(y.xyz, z.xyz), v.normal), dot(cross(z.xyz, x.xyz), v.normal), dot(cross(x.xyz, y.xyz), v.normal));
    normal *= sign(dot(x.xyz, cross(y.xyz, z.xyz)));
    vec3 tangent = vec3(dot(x.xyz, v.tangent.xyz), dot(y.xyz, v.tangent.xyz), dot(z.xyz, v.tangent.xyz));

    // The tangent runs along the line; `extra` holds half the line's width, and the vertex's offsets along
    // and across it, as multiples of that half.
    if ((record.more & RecordLine) != 0) {
        vec3 toEye = view.up.w > 0 ? -view.forward.xyz : normalize(-position);
        vec3 along = normalize(tangent), across = cross(along, toEye);
        across *= inversesqrt(max(dot(across, across), 1e-8));
        position += (along * v.extra.y + across * v.extra.z) * v.extra.x;
        normal = toEye;
    }

    outPosition = position;
    outNormal = normal;
    outTangent = vec4(tangent, v.tangent.w);
    outUvs = vec4(v.uv, v.uv2);
    vec4 tint = unpackUnorm4x8(record.colour);
    outColour = v.colour * vec4(ToLinear(tint.rgb), tint.a);
    outExtra = v.extra;
    outObjectPosition = v.position;
    outObjectNormal = vec4(v.normal, RoomLight(record.more >> 26, v, normalize(normal)));
#ifdef SIMPLE
    outMarks = uvec2(record.lightMask, record.more);
#else
    outRecord = inRecord;
#endif
    gl_Position = view.toClip * vec4(position, 1);
#ifdef FROM_MAP
    PlaceOnMap(position, normalize(normal));
#endif
#ifdef SHADES_BY_VERTEX
    FindShades(position, normalize(normal));
#endif
#ifdef ROOM
    FindLamps(position, normalize(normal));
#endif
#ifdef MOVES
    FindRows(before, x, y, z);
    outBefore = view.toBefore * vec4(dot(x, p), dot(y, p), dot(z, p), 1);
#endif
}

#else

layout(location = 0) in vec3 inPosition;
// With several samples for each pixel, a pixel's middle may be outside the mesh, where normals and colours
// would go on beyond their last values: dark dots along edges. `centroid` reads them inside the mesh.
layout(location = 1) centroid in vec3 inNormal;
layout(location = 2) in vec4 inTangent;
layout(location = 3) in vec4 inUvs;
layout(location = 4) centroid in vec4 inColour;
layout(location = 5) in vec4 inExtra;
layout(location = 6) in vec3 inObjectPosition;
#ifdef SIMPLE
layout(location = 7) flat in uvec2 inMarks;
#else
layout(location = 7) flat in uint inRecord;
#endif
layout(location = 8) centroid in vec4 inObjectNormal;
#ifdef MOVES
layout(location = 9) in vec4 inBefore;
#endif
#ifdef SHADES_BY_VERTEX
layout(location = 10) in vec3 inShades[3];
#endif

#ifdef ROOM
layout(location = 20) in vec2 inLamps;
layout(location = 21) in vec3 inLampsLean;
#endif
#ifdef FROM_MAP
layout(location = 13) in vec3 inOnMap;
layout(location = 14) in vec3 inGroundLight;
layout(location = 15) in vec2 inStroke;
#endif

layout(location = 0) out vec4 result;
#ifdef INTO_MAP
layout(location = 1) out vec4 dustThere;
#endif

#include "include/lighting.glsl"
#include "include/tone.glsl"

// Returns the normal that a texel of a normal map stands for.
vec3 MappedNormal(Surface s, vec3 texel, float strength) {
    vec3 t = texel * 2 - 1;
    vec3 across = cross(s.flatNormal, s.tangent.xyz) * s.tangent.w;
    return normalize(s.tangent.xyz * t.x * strength + across * t.y * strength + s.flatNormal * t.z);
}

// Returns 1 while details of this size in metres can be seen, 0 before they would flicker between pixels.
float Visible(Surface s, float size) { return 1 - smoothstep(0.2, 0.6, s.pixel / size); }

// For see-through things: returns how far behind them the next solid thing is, in metres.
float Behind(Surface s) { return SolidIn(ivec2(gl_FragCoord.xy)) - dot(view.forward.xyz, s.position); }

@shader fragment

// Returns a factor for the light on a room's walls, floor and ceiling. It is highest near the light strips in
// the ceiling, which run along z, 2.6 m from its middle.
float NearStrips(uint sides, vec3 p, vec3 n) {
    if (sides == 0 || sides == 63) return 1; // not in a room, or a thing inside one
    float fromStrip = length(vec2(abs(p.x) - 2.6, max(abs(p.z) - 2.4, 0.0))), rim = max(abs(p.x), abs(p.z));
    float ceiling = 1 + 1.5 * exp(-1.1 * fromStrip), ground = 1.35 - 0.6 * smoothstep(1.6, 4.1, rim), wall = 0.55 + 0.32 * p.y;
    return n.y < -0.5 ? ceiling : n.y > 0.5 ? ground : wall;
}

#ifdef FROM_MAP
#include "include/ground-map.glsl"
#else
void main() {
#ifdef MOVES
    vec2 was = inBefore.xy / max(inBefore.w, 1e-4) * 0.5 + 0.5;
    result = vec4(gl_FragCoord.xy * view.size.zw - view.shift.xy - was, 0, 1);
    return;
#endif
#ifdef SIMPLE
    uvec2 marks = inMarks;
#else
    uvec2 marks = uvec2(drawRecords[inRecord].lightMask, drawRecords[inRecord].more);
    valuesAt = drawRecords[inRecord].values;
#endif

    Surface s;
    s.position = inPosition;
    s.worldPosition = inPosition + view.eye.xyz;
    s.objectPosition = inObjectPosition;
    s.objectNormal = inObjectNormal.xyz;
    s.toEye = view.up.w > 0 ? -view.forward.xyz : normalize(-inPosition);
    s.front = gl_FrontFacing;
    s.flatNormal = normalize(gl_FrontFacing ? inNormal : -inNormal);
    s.tangent = vec4(normalize(inTangent.xyz - s.flatNormal * dot(s.flatNormal, inTangent.xyz) + 1e-6), inTangent.w);
    s.uv = inUvs.xy;
    s.uv2 = inUvs.zw;
    s.extra = inExtra;
    s.vertexColour = inColour;
    // Take all derivatives before any `if`: a neighbour that skips a branch has no values there.
    s.pixel = max(length(dFdx(inPosition)), length(dFdy(inPosition)));
    s.face = normalize(cross(dFdx(inPosition), dFdy(inPosition)));
    if (dot(s.face, s.toEye) < 0) s.face = -s.face;
    s.room = inObjectNormal.w * NearStrips(marks.y >> 26, inObjectPosition, inObjectNormal.xyz);
    s.colour = vec3(1);
    s.alpha = 1;
    s.normal = s.flatNormal;
    s.smoothness = 0.2;
    s.metallic = s.dust = 0;
    s.occlusion = s.sunlight = 1;
    s.glow = vec3(0);
#ifdef REVEAL
    float below = _RevealCut - dot(s.worldPosition - _RevealOrigin.xyz, _RevealAxis.xyz);
    if (below < 0) discard;
#endif
    FillSurface(s);
#ifdef INTO_MAP
    vec2 lean = vec2(dot(s.normal, view.groundAxes[0].xyz), dot(s.normal, view.groundAxes[1].xyz));
    result = vec4(0.5 + 0.5 * lean, sqrt(s.colour.g * 2.5), s.sunlight) + Dither(gl_FragCoord.xy) / 255;
    dustThere = vec4(s.dust);
    return;
#endif
#ifdef REVEAL
    s.glow += _RevealGlow.rgb * (exp(-below * 40) / view.time.z);
#endif
#ifdef DEPTH_ONLY
    return;
#endif
#ifdef UNLIT
    result = vec4((s.colour + s.glow) * s.alpha, s.alpha);
#else
    Light light = LightOn(s, marks.x, (marks.y & RecordShadowless) == 0);
    light.diffuse += vec3(0.86, 0.74, 0.58) * (s.room * s.occlusion * (1 - s.metallic));
    // Clear glass still reflects light; only almost invisible things don't.
    result = vec4((s.colour * light.diffuse + s.glow) * s.alpha + light.specular * min(s.alpha * 4, 1.0), s.alpha);
#endif
#ifdef SHOWN
    float share = max(s.alpha, 0.05);
    result.rgb = QuickShown(result.rgb * (view.time.z / share)) * share + Dither(gl_FragCoord.xy) / 255;
#endif
}
#endif

#endif
