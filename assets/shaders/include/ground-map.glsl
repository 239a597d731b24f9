// Lights ground whose look is stored in a map (`GroundMap.h`). Vectors are along the map's axes: east, north
// and up. Only those in `s` are along the world's.

// Red and green: how far the ground's normal leans to the east and north, from -1 to 1 stored as 0 to 1.
// Blue: the square root of 2.5 times the ground's brightness. Alpha: the share of sunlight that passes the
// dust's edges
layout(binding = 4) uniform sampler2DArray groundSurface;
layout(binding = 5) uniform sampler2DArray groundDust; // 0 where the rock's own mesh is on top, otherwise 1
layout(binding = 6) uniform sampler2DArray groundStandIns;

const float GroundMapFinest = 2.56; // metres across the finest layer
const int GroundMapTexels = 1024, GroundMapLayers = 11;

// Returns 1 if the sun is at the horizon, where the smallest bumps cast long shadows, and 0 if it is higher
// than 15°.
float LowLight() {
#ifdef NO_SUN
    return 0;
#else
    return clamp(1 - 4 * view.groundSuns[0].z, 0.0, 1.0);
#endif
}

// Returns where `way` is in the map, and on which layer: one that reaches as far as `way`, with texels about
// as wide as the pixel. A float's exponent serves as its logarithm.
vec3 PlaceOnGroundMap(vec3 way, vec3 toEye, float dither) {
    vec3 right = dFdx(way), above = dFdy(way);
    vec2 at = way.xy / GroundMapFinest;
    float wide = sqrt(max(dot(right, right), dot(above, above)) * max(toEye.z, 0.02)) * (GroundMapTexels / GroundMapFinest);
    // Under a low sun, single bumps would flicker in the distance, so coarser layers are read.
    wide += 0.6 * LowLight() * wide;
    float size = max(wide * (0.8 + 0.5 * dither), max(max(abs(at.x), abs(at.y)) * 4.6, 1.0));
    int layer = min((floatBitsToInt(size) >> 23) - 127, GroundMapLayers - 1);
    // Where a layer isn't painted yet, a coarser one replaces it.
    vec2 there = at + vec2(view.groundAxes[0].w, view.groundAxes[1].w);
    ivec2 tile = ivec2(fract(there * intBitsToFloat((127 - layer) << 23)) * 8);
    layer += int(texelFetch(groundStandIns, ivec3(tile, layer), 0).r * 255 + 0.5);
    return vec3(there * intBitsToFloat((127 - layer) << 23), layer);
}

void main() {
    vec3 way = inOnMap.xyz, toEye = way * -inversesqrt(dot(way, way));
    float dither = Dither(gl_FragCoord.xy);
    vec3 place = PlaceOnGroundMap(way, toEye, dither);
    float dust = IsDustSheet ? textureLod(groundDust, place, 0.0).r : 1.0;
    if (dust < 0.3) discard;
    vec4 kept = textureLod(groundSurface, place, 0.0);
    // At the sheet's edge, the dark rock next to it is mixed in, and the shadow on that rock.
    if (IsDustSheet) kept.zw = vec2(kept.z + 0.22 * (1 - dust), 1);
    vec2 lean = kept.xy * 2.4 - 1.2; // steeper than stored, to make up for details finer than a texel
    vec3 normal = vec3(lean, sqrt(max(1 - dot(lean, lean), 0.0))), light = mix(view.ambient[1].rgb, view.ambient[0].rgb, normal.z);
    float bright = kept.z * kept.z * 0.4 * LeftByTool(inStroke), arrives = 0;
    Surface s;

#ifndef NO_SUN
    vec3 sun = view.groundSuns[0].xyz, other = view.groundSuns[1].xyz;
    // Where light only grazes a dip, grains too small to be drawn still catch some of it.
    vec2 lit = vec2(dot(normal, sun), dot(normal, other));
    // Towards the horizon and under a low sun, the mesh's slope counts instead of the stored one, because
    // single bumps would flicker.
    lit.x = mix(lit.x, inGroundLight.x * 0.125 - 0.025, clamp(LowLight() - 4 * toEye.z, 0.0, 1.0));
    vec2 facing = 0.5 * (lit + sqrt(lit * lit + 0.03));
    float seen = max(dot(normal, toEye), 0.0);
    arrives = mix(1.0, FarSunlight(inUvs.zw) * kept.w, view.shadow.z * view.suns[0].direction.w) * clamp(inGroundLight.x, 0.0, 1.0);
    arrives *= mix(1.0, SunShadow(s, sun), view.suns[0].direction.w);
    light += view.suns[0].colour.rgb * (arrives * DustShine(facing.x, seen, max(dot(sun, toEye), 0.0)) + inGroundLight.y);
    light += view.suns[1].colour.rgb * (DustShine(facing.y, seen, max(dot(other, toEye), 0.0)) + inGroundLight.z);
#endif
#ifndef NO_LAMP
    s.position = inPosition;
    s.toEye = normalize(-inPosition);
    s.normal = view.groundAxes[0].xyz * normal.x + view.groundAxes[1].xyz * normal.y + view.groundAxes[2].xyz * normal.z;
    s.flatNormal = s.normal;
    s.colour = vec3(bright);
    s.dust = 1;
    s.smoothness = 0.05;
    s.metallic = 0;
    Light lamps = Light(vec3(0), vec3(0));
    AddLamps(lamps, s, inMarks.x, true, Brightness(s, view.suns[0], arrives));
    light += lamps.diffuse;
#endif
    // Only brightness is stored: dark ground gets the tint of slate, bright ground that of dust.
    vec3 tint = vec3(0.92, 1, 1.16) + vec3(0.125, 0, -0.23) * clamp(bright * 8 - 0.6, 0.0, 1.0);
    result = vec4(QuickShown(light * tint * (bright * view.time.z)) + dither / 255, 1);
}
