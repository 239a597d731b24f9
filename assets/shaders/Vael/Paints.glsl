// Many paints in one draw: the first texture coordinate selects a column of a table. Vertices read the table,
// because each pixel would need four samples.
@draw fills-picture=on // walls and floors of bases fill the picture
@warm REVEAL
// Rows: colour and smoothness, undercoat and metal, glow and grain size, wear and dust
@value texture _Paints = black

@vertex
layout(location = 13) flat out vec4 outPaint[4];

void MoveVertex(inout Vertex v) {
    int at = int(v.uv.x * textureSize(_Paints, 0).x);
    for (int i = 0; i < 4; i++) outPaint[i] = texelFetch(_Paints, ivec2(at, i), 0);
    // From afar, a window shows a lit room, or is dark glass if there is none behind it.
    uint behind = v.normal.z > 0 ? 32u : 16u;
    if (v.uv.y > 0.5 && (drawRecords[inRecord].more >> 26 & behind) == 0) {
        outPaint[0] = vec4(0.012, 0.014, 0.017, 0.8);
        outPaint[2].rgb = vec3(0);
    }
}

@fragment
#include "include/paint.glsl"
layout(location = 13) flat in vec4 inPaint[4];

// Distant windows have no see-through panes. Returns the colour that stands for the lit room behind one: its
// opposite wall, between floor and ceiling.
vec3 RoomBehind(Surface s) {
    float rise = -dot(s.toEye, view.up.xyz), ahead = max(abs(dot(s.toEye, s.flatNormal)), 0.1);
    float height = s.objectPosition.y + 5 * rise / ahead, soft = s.pixel + 0.02;
    vec3 wall = vec3(0.4, 0.345, 0.27) * (0.62 + 0.16 * height);
    vec3 seen = mix(vec3(0.05, 0.045, 0.04), wall, smoothstep(-soft, soft, height - 0.35));
    seen = mix(vec3(0.16, 0.135, 0.105), seen, smoothstep(-soft, soft, height));
    return mix(seen, vec3(0.5, 0.44, 0.35), smoothstep(-soft, soft, height - 3));
}

void FillSurface(inout Surface s) {
    vec4 colour = inPaint[0], under = inPaint[1], glow = inPaint[2], wear = inPaint[3];
    FillPaint(s, Paint(colour.rgb, under.rgb, colour.a, under.a, wear.x, wear.y, glow.a, glow.rgb));
    // Divided by the exposure, so that rooms look as bright by day as at night.
    if (s.uv.y > 0.5 && glow.r > 0) s.glow = RoomBehind(s) / view.time.z;
}
