// The dust in capsules, hoppers and other containers. With `_DustMapping`, its texture isn't stretched when
// the dust's level changes: `_DustSpace` then converts places in the world to places in the container.
// Otherwise the mesh's own space is used.
#include "include/grain.glsl"
@value texture _BaseMap = white
@value mat4 _DustSpace
@value float _DustMapping = 0
@value float _TileSize = 0.25 // metres

// In large tanks a small texture would look like wallpaper, so a larger, turned copy of it breaks up the
// pattern.
vec3 Grains(vec2 place) {
    vec2 wide = mat2(0.8, 0.6, -0.6, 0.8) * place * 0.23;
    return mix(texture(_BaseMap, place).rgb, texture(_BaseMap, wide).rgb, 0.6);
}

void FillSurface(inout Surface s) {
    vec3 p = _DustMapping > 0 ? (_DustSpace * vec4(s.worldPosition, 1)).xyz : s.objectPosition;
    vec3 facing = abs(s.objectNormal);
    facing *= facing;
    facing /= facing.x + facing.y + facing.z;
    p /= ForHelpers(_TileSize);
    s.colour = Grains(p.zy) * facing.x + Grains(p.xz) * facing.y + Grains(p.xy) * facing.z;
    s.colour *= mix(0.6, 1.0, s.vertexColour.r);
    s.occlusion = s.vertexColour.r;
    // Light from above spreads inside the dust, so its sides aren't black.
    s.normal = normalize(s.normal + 0.8 * view.up.xyz);
    s.dust = 0.9;
    s.smoothness = 0.03;
}
