// The moon behind the main menu: dust as on the real ground, on a plain that nobody cleans.
#include "include/relief.glsl"

void FillSurface(inout Surface s) {
#ifndef DEPTH_ONLY
    vec2 right = dFdx(s.position).xz, above = dFdy(s.position).xz;
    float narrow = max(min(length(right), length(above)), 1e-4);
    float pixel = sqrt(narrow * max(length(right), length(above)));
    Relief relief = Relief(vec2(0), 0, 1);
    AddDust(relief, s.worldPosition.xz, length(right) > length(above) ? right : above, narrow, pixel);
    AddCraters(relief, s.worldPosition.xz, pixel);

    s.colour = vec3(0.232, 0.227, 0.220) * (1 + relief.tone * 0.22);
    vec3 bumps = vec3(relief.slope.x, 0, relief.slope.y);
    s.normal = normalize(s.flatNormal - (bumps - s.flatNormal * dot(bumps, s.flatNormal)));
    // Where the sun only skims a dip, grains too small to be drawn still catch some of it.
    vec3 sun = view.suns[0].direction.xyz;
    float lit = dot(s.normal, sun);
    s.normal = normalize(s.normal + sun * (0.5 * (sqrt(lit * lit + 0.03) - lit)));
    s.occlusion = clamp(relief.open, 0, 1);
    s.smoothness = 0.05;
    s.dust = 1;
#endif
}
