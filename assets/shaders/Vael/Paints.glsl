// Many paints in one draw: the first texture coordinate picks a column of a table.
#include "include/paint.glsl"
@draw fills-picture=on // walls and floors of bases do
@warm REVEAL
@value texture _Paints = black // rows: colour and smoothness, what lies under it and metal, glow and size of the grain, wear and dust

void FillSurface(inout Surface s) {
    int at = int(s.uv.x * textureSize(_Paints, 0).x);
    vec4 colour = texelFetch(_Paints, ivec2(at, 0), 0), under = texelFetch(_Paints, ivec2(at, 1), 0);
    vec4 glow = texelFetch(_Paints, ivec2(at, 2), 0), wear = texelFetch(_Paints, ivec2(at, 3), 0);
    FillPaint(s, Paint(colour.rgb, under.rgb, colour.a, under.a, wear.x, wear.y, glow.a, glow.rgb));
}
