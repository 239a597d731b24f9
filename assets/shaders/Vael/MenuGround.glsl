// The moon behind the main menu: dust like that of the real ground, on a plain that nobody cleans.
#include "include/tiles.glsl"

void FillSurface(inout Surface s) {
    vec2 at = s.worldPosition.xz;
    float wide = 1 - smoothstep(0.4, 2.5, s.pixel), near = 1 - smoothstep(0.02, 0.08, s.pixel);
    Fine fine = Fine(vec2(0), 0.0, 1.0);
    AddTile(fine, Turned(at, TileTurns[0]) / TileWidths.x, 0, 0, wide);
    AddTile(fine, Turned(at, TileTurns[1]) / TileWidths.y, 1, 0, 1);
    AddTile(fine, Turned(at, TileTurns[2]) / TileWidths.z, 2, 0, near);

    s.colour = vec3(0.236, 0.225, 0.208) * max(1 + fine.tone * 1.1, 0.2);
    vec3 bumps = vec3(fine.slope.x, 0, fine.slope.y);
    s.normal = normalize(s.flatNormal - (bumps - s.flatNormal * dot(bumps, s.flatNormal)));
    // Where the sun only grazes a dip, grains too small to be drawn still catch some of it.
    vec3 sun = view.suns[0].direction.xyz;
    float lit = dot(s.normal, sun);
    s.normal = normalize(s.normal + sun * (0.5 * (sqrt(lit * lit + 0.03) - lit)));
    s.smoothness = 0.05;
    s.dust = 1;
}
