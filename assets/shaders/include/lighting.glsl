// Light on a surface: suns, lamps and ambient light.

struct Lamp {
    vec4 position;  // relative to the eye; w: 1 / range²
    vec4 direction; // of a spot's light; w: the bits of the lamp's mask
    vec4 colour;    // multiplied by the intensity
    // xy: scale and offset of a spot's cosine; zw, only for lamps with six maps: the distance at which
    // shadows begin, and the share of a map that 1 m covers at a distance of 1 m
    vec4 cone;
    // Its first map, or -1; strength; a texel's width at a distance of 1 m, in metres; 1 for a lamp worn
    // beside the eye, and for headlights
    vec4 shadow;
};
layout(std430, binding = 3) readonly buffer Lamps { Lamp lamps[]; };
// For each cluster the index of its first entry in `lampsInCluster`, and the number of its lamps
layout(std430, binding = 4) readonly buffer Clusters { uvec2 clusters[]; };
layout(std430, binding = 5) readonly buffer LampsInCluster { uint lampsInCluster[]; };

layout(binding = 0) uniform sampler2DArrayShadow sunShadows;
layout(binding = 1) uniform sampler2DArrayShadow lampShadows;
layout(binding = 3) uniform samplerCube roomLook;

// The light on a surface. `diffuse` is still to be multiplied by the surface's colour and alpha; `specular`
// hardly fades with alpha.
struct Light {
    vec3 diffuse, specular;
};

// A point in a shadow map: its place there, and how its depth changes along the surface.
struct ShadowPoint {
    vec3 at;
    vec2 slope;
};

// Returns the share of light that reaches the point, softened over a few of the map's texels.
float SoftShadow(sampler2DArrayShadow map, float texels, ShadowPoint p, float layer) {
#if SOFTNESS == 0
    return texture(map, vec4(p.at.xy, layer, p.at.z));
#else
    // Texels count less the farther away they are. One bilinear tap between two neighbours reads both, each
    // with its weight.
    vec2 inTexels = p.at.xy * texels - 0.5, f = fract(inTexels), base = floor(inTexels) + 0.5;
#if SOFTNESS == 1
    const int Taps = 2;
    vec2 weights[Taps] = vec2[](3 - 2 * f, 1 + 2 * f);
    vec2 places[Taps] = vec2[]((2 - f) / weights[0] - 1, f / weights[1] + 1);
    const float Sum = 4;
#else
    const int Taps = 3;
    vec2 weights[Taps] = vec2[](3 - 2 * f, vec2(5), 1 + 2 * f);
    vec2 places[Taps] = vec2[]((2 - f) / weights[0] - 2, (2 + f) / 5, f / weights[2] + 2);
    const float Sum = 9;
#endif
    float lit = 0;
    for (int y = 0; y < Taps; y++) {
        for (int x = 0; x < Taps; x++) {
            vec2 tap = (base + vec2(places[x].x, places[y].y)) / texels;
            lit += weights[x].x * weights[y].y * texture(map, vec4(tap, layer, p.at.z + dot(tap - p.at.xy, p.slope)));
        }
    }
    return lit / (Sum * Sum);
#endif
}

// Finds a point in a cascade's map. Its slope comes from the triangle's own normal; otherwise the surface
// would shade itself. For the same reason the point is lifted off the surface by about a texel, and by more
// in the distance, where the ground's large faces would show as dark patches.
ShadowPoint PlaceInShadow(Surface s, float lift, int cascade) {
    mat4 m = view.toShadow[cascade];
    vec3 x = vec3(m[0].x, m[1].x, m[2].x), y = vec3(m[0].y, m[1].y, m[2].y), z = vec3(m[0].z, m[1].z, m[2].z);
    float facing = max(dot(s.face, z) / dot(z, z), 1e-6);
    vec3 position = s.position + s.flatNormal * (lift * view.shadowLifts[cascade].x + 0.006 * max(length(s.position) - 40, 0.0));
    return ShadowPoint((m * vec4(position, 1)).xyz, clamp(-vec2(dot(s.face, x) / dot(x, x), dot(s.face, y) / dot(y, y)) / facing, -4.0, 4.0));
}

// Returns the point for which the sun's shadow maps are read. With the sun behind the player, their body
// would always shade the tool in their hand. So, for anything within about 1 m of the eye, that point is
// beyond the player's body, towards the sun. Rooms are an exception.
vec3 PastOwnBody(Surface s, vec3 toSun) {
    return s.position + toSun * (s.room > 0 ? 0.0 : view.shadowLifts[0].y * (1 - smoothstep(1.0, 1.4, length(s.position))));
}

#ifdef SIMPLE
// Returns whether a place is outside a shadow map, to a side or along the sun's direction. `at` is relative
// to the map's middle.
bool Beside(vec3 at) { return max(abs(at.x), max(abs(at.y), abs(at.z))) > 0.49; }

// Takes one sample of a map. The four pixels of a square each sample a little to their own side along the
// surface, and share the results: edges get as soft as with four samples. Where a pixel is wider than 1.5
// texels, it samples for itself.
float SharedLook(vec3 at, float layer) {
    vec3 x = dFdx(at), y = dFdy(at);
    vec2 texels = vec2(max(abs(x.x), abs(x.y)), max(abs(y.x), abs(y.y))) * view.shadow.w;
    // Close up, the four samples are a texel apart. Farther away they are 1.5 texels apart, or slanting edges
    // would look like a saw.
    vec2 share = min(texels * max(1 - texels, 0.67), 1.0), side = fract(gl_FragCoord.xy * 0.5) * 2 - 1;
    vec2 aside = side / max(share, 1e-3) - side;
    at += x * aside.x + y * aside.y + 0.5;
    float lit = texture(sunShadows, vec4(at.xy, layer, at.z));
    side -= side * share;
    lit -= side.x * dFdxFine(lit);
    return lit - side.y * dFdyFine(lit);
}
#endif

#ifdef SHADES_BY_VERTEX
float SunShadow(Surface s, vec3 toSun) {
    vec3 at = inShades[0];
    bool beside = Beside(at);
    at = beside ? inShades[1] : at;
    float layer = beside ? 1 : 0;
    beside = Beside(at);
    at = beside ? inShades[2] : at;
    layer = beside ? 2.0 : layer;
    float lit = SharedLook(at, layer);
    return Beside(at) ? 1.0 : mix(1.0, lit, view.shadow.z);
}
#elif defined(SIMPLE)
// Takes one sample of the finest map that contains the place.
float SunShadow(Surface s, vec3 toSun) {
    s.position = PastOwnBody(s, toSun);
    float facing = dot(s.flatNormal, toSun), lift = 0.6 + sqrt(max(1 - facing * facing, 0.0)), layer = 0;
    vec3 at = (view.toShadow[0] * vec4(s.position + s.flatNormal * (lift * view.shadowLifts[0].x), 1)).xyz - 0.5;
    vec3 far = s.position + s.flatNormal * (0.006 * max(length(s.position) - 40, 0.0));
    for (int i = 1; i < 3; i++) {
        vec3 next = (view.toShadow[i] * vec4(far + s.flatNormal * (lift * view.shadowLifts[i].x), 1)).xyz - 0.5;
        bool beside = Beside(at) && view.shadow.x > float(i);
        at = beside ? next : at;
        layer = beside ? float(i) : layer;
    }
    float lit = SharedLook(at, layer);
    return Beside(at) ? 1.0 : mix(1.0, lit, view.shadow.z);
}
#else
float SunShadow(Surface s, vec3 toSun) {
    int count = int(view.shadow.x);
    s.position = PastOwnBody(s, toSun);
    float facing = dot(s.flatNormal, toSun), lift = 0.2 + sqrt(max(1 - facing * facing, 0.0));
    for (int cascade = 0; cascade < count; cascade++) {
        ShadowPoint point = PlaceInShadow(s, lift, cascade);
        vec2 edge = abs(point.at.xy * 2 - 1);
        float border = max(edge.x, edge.y);
        if (border >= 0.98 || abs(point.at.z - 0.5) > 0.49) continue; // outside the map, or beyond its depth
        float lit = SoftShadow(sunShadows, view.shadow.w, point, cascade);
        // The next, coarser map takes over without a visible line.
        float next = smoothstep(0.88, 0.98, border);
        if (next > 0 && cascade + 1 < count) {
            lit = mix(lit, SoftShadow(sunShadows, view.shadow.w, PlaceInShadow(s, lift, cascade + 1), cascade + 1), next);
        }
        float fade = smoothstep(view.shadow.y * 0.9, view.shadow.y, length(s.position));
        return mix(1.0, mix(lit, 1.0, fade), view.shadow.z);
    }
    return 1;
}
#endif

// Returns how much more a surface reflects when seen at a low angle, 0 to 1.
float Grazing(float cosine) {
    float x = 1 - cosine, x2 = x * x;
    return x2 * x2 * x;
}

// Returns the brightness of loose dust. It reflects light back to where it came from: a full moon is bright
// up to its edge. The parameters are cosines: of the angles from the normal to the light and to the eye, and
// of the angle between these two.
float DustShine(float facing, float seen, float back) {
    return 2 * facing / (facing + 0.45 + 0.55 * seen) * (0.6 + 0.18 * back * back);
}

void AddLight(inout Light sum, Surface s, vec3 toLight, vec3 colour) {
    float facing = dot(s.normal, toLight);
    if (facing <= 0) return;
    // `up` and `grazing` are the cosines from the direction midway between light and eye to the normal and to
    // the light. They need the exact length of `between`: if it were worked out from `back`, polished
    // things would sparkle when seen against the light.
    vec3 between = toLight + s.toEye;
    float squared = max(dot(between, between), 1e-6), middle = inversesqrt(squared), back = 0.5 * squared - 1;
    float towards = dot(s.normal, s.toEye), seen = max(towards, 1e-3);
    float up = clamp((facing + towards) * middle, 0.0, 1.0), grazing = 0.5 * squared * middle;

    float diffuse = mix(facing, DustShine(facing, seen, max(back, 0.0)), s.dust);

    float rough = 1 - s.smoothness, a = max(rough * rough, 0.002), a2 = a * a;
    float d = up * up * (a2 - 1) + 1;
    float visible = 0.5 / (facing * sqrt(seen * seen * (1 - a2) + a2) + seen * sqrt(facing * facing * (1 - a2) + a2));
    vec3 mirror = mix(vec3(0.04), s.colour, s.metallic);
    vec3 fresnel = mirror + (1 - mirror) * Grazing(grazing);

    sum.diffuse += colour * diffuse * (1 - s.metallic);
    sum.specular += colour * fresnel * (a2 / (d * d) * visible * facing * (1 - s.dust));
}

vec3 Ambient(vec3 direction) {
    float height = dot(direction, view.up.xyz);
    return mix(view.ambient[1].rgb, height > 0 ? view.ambient[0].rgb : view.ambient[2].rgb, abs(height));
}

// Returns what a surface reflects of its surroundings: the ground below the horizon, the sky above.
vec3 Surroundings(vec3 direction, float rough) {
    float spread = 0.02 + rough;
    return mix(view.ambient[2].rgb, view.ambient[0].rgb, smoothstep(-spread, spread, dot(direction, view.up.xyz)));
}

// Returns a point's place in one of the six maps of a lamp that shines in all directions, then its depth and
// the number of that map: towards +x, -x, +y, -y, +z, -z. `way` leads from the lamp to the point.
vec4 RoundShadow(Lamp lamp, vec3 way) {
    vec3 far = abs(way);
    bool x = far.x >= max(far.y, far.z), y = !x && far.y >= far.z;
    float forward = x ? way.x : y ? way.y : way.z, side = forward < 0 ? -1 : 1;
    vec2 at = x ? vec2(-side * way.z, way.y) : y ? vec2(-side * way.x, way.z) : vec2(side * way.x, way.y);
    return vec4(at * (lamp.cone.w / abs(forward)) + 0.5, lamp.cone.z / abs(forward), (x ? 0 : y ? 2 : 4) + (side < 0 ? 1 : 0));
}

#ifdef ROOM
// Returns what a simple room looks like in a direction: a pale ceiling with its lamps, walls, and a dark
// floor.
vec3 PlainRoom(vec3 direction, float rough) {
    float height = dot(direction, view.up.xyz), spread = 0.06 + rough;
    float shade = 0.2 + 0.25 * smoothstep(-spread, spread, height + 0.25) + 0.3 * smoothstep(-spread, spread, height - 0.45);
    return lampColours[0].rgb * lampColours[0].w * (shade + 1.5 * (1 - rough) * smoothstep(spread, 0.0, abs(height - 0.8)));
}
#endif

// Returns the light that a place in a room gets from a direction. Alpha is 0 where there is no room.
vec4 RoomMirrored(vec3 position, vec3 direction, float rough) {
#ifdef ROOM
    return vec4(PlainRoom(direction, rough), 1);
#elif !defined(SIMPLE)
    if (view.room[0].w > 0) {
        vec4 p = vec4(position, 1);
        vec3 at = vec3(dot(view.room[1], p), dot(view.room[2], p), dot(view.room[3], p));
        vec3 way = vec3(dot(view.room[1].xyz, direction), dot(view.room[2].xyz, direction), dot(view.room[3].xyz, direction));
        float inside = 1 - max(abs(at.x), max(abs(at.y), abs(at.z)));
        if (inside > 0) {
            vec3 side = mix(vec3(-1), vec3(1), greaterThan(way, vec3(0))), walls = (side - at) / (way + side * 1e-5);
            vec3 seen = position + direction * min(walls.x, min(walls.y, walls.z)) - view.room[0].xyz;
            return vec4(textureLod(roomLook, seen, sqrt(clamp(rough, 0.0, 1.0)) * view.room[0].w).rgb, smoothstep(0.0, 0.05, inside));
        }
    }
#endif
    return vec4(0);
}

float LampShadow(Lamp lamp, Surface s, vec3 toLamp, float distance) {
    float facing = dot(s.flatNormal, toLamp), lift = 0.3 + 2.4 * sqrt(max(1 - facing * facing, 0.0)), layer = lamp.shadow.x;
    vec3 position = s.position + s.flatNormal * (lift * lamp.shadow.z * distance);
    vec4 at;
    if (lamp.cone.w > 0) {
        at = RoundShadow(lamp, position - lamp.position.xyz);
        layer += at.w;
    } else {
        at = view.toLampShadow[int(layer)] * vec4(position, 1);
        at /= at.w;
    }
    return mix(1.0, SoftShadow(lampShadows, view.lampShadow.x, ShadowPoint(at.xyz, vec2(0)), layer), lamp.shadow.y);
}

// `sunlit` is how brightly the sun lights the surface, 0 to 1.
void AddLamp(inout Light sum, Surface s, Lamp lamp, bool shadowed, float sunlit) {
    vec3 way = lamp.position.xyz - s.position;
    float squared = max(dot(way, way), 1e-6), part = min(squared * lamp.position.w, 1.0);
    vec3 toLamp = way * inversesqrt(squared);
    float cone = clamp(dot(-toLamp, lamp.direction.xyz) * lamp.cone.x + lamp.cone.y, 0.0, 1.0);
    // The light falls with the square of the distance, and smoothly to zero at the lamp's range.
    float fall = (1 - part * part) * (1 - part * part), strength = cone * cone * fall / max(squared, 0.01);
    if (lamp.shadow.w > 0) {
        // A lamp beside the eye would wash out all relief and dazzle at close range. So its light comes from
        // farther to the side, is more even, has a soft rim, and fades in sunlight.
        strength = 3 * fall / (squared + 5);
        strength /= 1 + 0.28 * view.time.z * strength * max(lamp.colour.r, max(lamp.colour.g, lamp.colour.b));
        // Some light spills onto the tool in the player's hand. It ends sooner on ground and rocks, which on
        // a hillside may be nearer to the eye than the tool's far end.
#ifdef FEW_LAMPS
        const float away = 0.6;
#else
        const float away = 0.3;
#endif
        float beam = cone * cone * (3 - 2 * cone) * (0.4 + 0.6 * cone), spilled = 0.9 - away * squared;
        strength *= max(beam, spilled) * (1 - 0.95 * sunlit);
        toLamp = normalize(toLamp + 0.55 * vec3(view.toView[0].x, view.toView[1].x, view.toView[2].x));
    }
#ifndef SIMPLE
    if (strength > 0 && lamp.shadow.x >= 0 && shadowed) strength *= LampShadow(lamp, s, toLamp, sqrt(squared));
#endif
    AddLight(sum, s, toLamp, lamp.colour.rgb * strength);
}

#ifdef SIMPLE
#ifndef ONE_LAMP
// Returns a lamp's light on a surface, without highlights, as shares of the two colours in `LampSet`.
vec2 Shine(Surface s, vec4 position, vec4 share, vec4 direction) {
    vec3 way = position.xyz - s.position;
    float near, fall = FallOfLamp(way, position.w, near), cone = clamp(share.w - dot(way, direction.xyz) * near * share.z, 0.0, 1.0);
    return share.xy * (fall * cone * cone * max(dot(s.normal, way), 0.0));
}

void AddLampSet(inout Light sum, Surface s) {
    vec2 shares = vec2(0);
#ifdef ROOM
    shares = inLamps.xy * max(1 + dot(inLampsLean, s.normal - s.flatNormal), 0.0);
#endif
    int i = int(lampColours[1].w);
    // An empty lamp follows the last one. The loop tests at its end: if it tested first, software renderers
    // would compute the empty lamp as well.
    do {
        shares += Shine(s, lampSet[3 * i], lampSet[3 * i + 1], lampSet[3 * i + 2]);
        i++;
    } while (lampSet[3 * i].w > 0);
    sum.diffuse += (lampColours[0].rgb * shares.x + lampColours[1].rgb * shares.y) * (1 - s.metallic);
}
#endif

#ifndef ROOM
void AddLamps(inout Light sum, Surface s, uint mask, bool shadowed, float sunlit) {
    Lamp worn = Lamp(view.lamp[0], view.lamp[1], view.lamp[2], view.lamp[3], vec4(-1, 0, 0, 1)); // beside the eye
    worn.colour.rgb *= float((floatBitsToUint(worn.direction.w) & mask) != 0);
    AddLamp(sum, s, worn, shadowed, sunlit);
#ifndef ONE_LAMP
    AddLampSet(sum, s);
#endif
}
#endif
#else
void AddLamps(inout Light sum, Surface s, uint mask, bool shadowed, float sunlit) {
    if (view.clusterDepths.w == 0) return;
    float depth = max(dot(view.forward.xyz, s.position), 1e-3);
    uint slice = uint(clamp(log2(depth) * view.clusterDepths.x + view.clusterDepths.y, 0.0, float(view.clusters.z - 1)));
    uvec2 tile = min(uvec2(gl_FragCoord.xy * view.size.zw * vec2(view.clusters.xy)), view.clusters.xy - 1);
    uvec2 range = clusters[(slice * view.clusters.y + tile.y) * view.clusters.x + tile.x];
    for (uint i = 0; i < range.y; i++) {
        Lamp lamp = lamps[lampsInCluster[range.x + i]];
        if ((floatBitsToUint(lamp.direction.w) & mask) != 0) AddLamp(sum, s, lamp, shadowed, sunlit);
    }
}
#endif

// Returns how brightly a distant light lights a surface, 0 to 1. The Earth's hardly counts, nor does a sun
// that only grazes it.
float Brightness(Surface s, Sun sun, float arrives) {
    return smoothstep(0.5, 2.0, arrives * sun.colour.g * max(dot(s.normal, sun.direction.xyz), 0.0));
}

#if defined(GROUND) && defined(SIMPLE)
// All ground, even swept rock, is lit like loose dust, which reflects no surroundings.
Light LightOn(Surface s, uint mask, bool shadowed) {
    Light sum = Light(Ambient(s.normal), vec3(0));
    float sunlit = 0;
#ifndef NO_SUN
    Sun sun = view.suns[0], other = view.suns[1];
    float arrives = mix(1.0, mix(1.0, s.sunlight, view.shadow.z) * SunShadow(s, sun.direction.xyz), sun.direction.w);
    arrives *= clamp(dot(s.flatNormal, sun.direction.xyz) * 8 + 0.2, 0.0, 1.0);
    float seen = max(dot(s.normal, s.toEye), 0.0);
    sum.diffuse += sun.colour.rgb * (arrives * DustShine(max(dot(s.normal, sun.direction.xyz), 0.0), seen, max(dot(sun.direction.xyz, s.toEye), 0.0)));
    sum.diffuse += other.colour.rgb * DustShine(max(dot(s.normal, other.direction.xyz), 0.0), seen, max(dot(other.direction.xyz, s.toEye), 0.0));
    sunlit = Brightness(s, sun, arrives);
#endif
#ifndef NO_LAMP
    AddLamps(sum, s, mask, shadowed, sunlit);
#endif
    return sum;
}
#else
Light LightOn(Surface s, uint mask, bool shadowed) {
    Light sum = Light(vec3(0), vec3(0));
    float sunlit = 0;
#ifdef ROOM // where no sunlight reaches
    AddLampSet(sum, s);
#elif defined(SIMPLE) && !defined(NO_SUN)
    // The first distant light counts in full, the second one without highlights.
    Sun sun = view.suns[0], other = view.suns[1];
    float arrives = mix(1.0, s.sunlight, view.shadow.z * sun.direction.w) * clamp(dot(s.flatNormal, sun.direction.xyz) * 8 + 0.2, 0.0, 1.0);
    arrives *= float((floatBitsToUint(sun.colour.w) & mask) != 0);
    float unshaded = SunShadow(s, sun.direction.xyz);
    arrives *= shadowed && sun.direction.w > 0 ? unshaded : 1.0;
    AddLight(sum, s, sun.direction.xyz, sun.colour.rgb * arrives);
    sunlit = Brightness(s, sun, arrives);
    float shine = max(dot(s.normal, other.direction.xyz), 0.0) * (1 - s.metallic) * float((floatBitsToUint(other.colour.w) & mask) != 0);
    sum.diffuse += other.colour.rgb * shine;
#elif !defined(SIMPLE)
    for (uint i = 0; i < view.clusters.w; i++) {
        Sun sun = view.suns[i];
        if ((floatBitsToUint(sun.colour.w) & mask) == 0) continue;
        // Only one distant light casts shadows. The others would shine through roofs, so a room's own light
        // replaces them.
        float arrives = sun.direction.w > 0 ? mix(1.0, s.sunlight, view.shadow.z) : 1 - clamp(s.room, 0.0, 1.0);
        // Bumps may face the sun on a surface that doesn't. No light comes through it, so the surface must
        // face the sun as well.
        float above = clamp(dot(s.flatNormal, sun.direction.xyz) * 8 + 0.2, 0.0, 1.0);
        if (above > 0 && sun.direction.w > 0 && shadowed) arrives *= SunShadow(s, sun.direction.xyz);
        if (above * arrives > 0) AddLight(sum, s, sun.direction.xyz, sun.colour.rgb * (arrives * above));
        if (sun.direction.w > 0) sunlit = Brightness(s, sun, arrives * above);
    }
#endif
#ifndef ROOM
    AddLamps(sum, s, mask, shadowed, sunlit);
#endif

    vec3 mirror = mix(vec3(0.04), s.colour, s.metallic);
    float seen = max(dot(s.normal, s.toEye), 0.0), rough = 1 - s.smoothness;
    vec3 fresnel = mirror + (max(vec3(s.smoothness), mirror) - mirror) * Grazing(seen);
    // In a lit room, the walls and the floor reflect light even onto surfaces that face none of its lamps.
    vec4 thrownBack = RoomMirrored(s.position, s.normal, 1);
    sum.diffuse += (Ambient(s.normal) + 0.35 * thrownBack.rgb * thrownBack.a) * (1 - s.metallic) * s.occlusion;
    vec3 way = reflect(-s.toEye, s.normal);
    vec4 room = RoomMirrored(s.position, way, rough);
    sum.specular += mix(Surroundings(way, rough), room.rgb, room.a) * fresnel * (1 - 0.6 * rough) * s.occlusion * (1 - s.dust);
    return sum;
}
#endif
