// The fine structure of a surface: a small tile projected along the object's three axes, so that no shape
// needs texture coordinates.
@value texture _GrainMap = normal // red, green: slopes, 0.5 where level; blue: tone; alpha: wear
@value float _GrainSize = 0.3     // metres that a tile covers
@value float _GrainHeight = 1

struct Grain {
    vec3 slope;       // of the surface's height, in the object's space
    float tone, wear; // 0 to 1; `wear` is highest where paint wears off first
};

// Makes a value of the draw call valid in helper pixels, too, by taking it from a neighbour. It must be
// positive. Helper pixels lie next to a triangle and only serve to find slopes. Software renderers that draw
// without `SIMPLE` don't load values from buffers there.
float ForHelpers(float value) {
#ifdef SIMPLE
    return value; // uniform blocks are valid in helper pixels, too
#endif
    vec2 way = 1 - 2 * mod(floor(gl_FragCoord.xy), 2.0); // the direction to the other pixel of the pair
    value = max(value, value + dFdxFine(value) * way.x);
    return max(value, value + dFdyFine(value) * way.y);
}

Grain GrainAt(Surface s, float size) {
    vec3 p = s.objectPosition / ForHelpers(size), facing = abs(s.objectNormal);
#ifdef SIMPLE // one sample, from the side that the surface faces most
    bool fromX = facing.x >= max(facing.y, facing.z), fromY = !fromX && facing.y >= facing.z;
    vec4 texel = texture(_GrainMap, fromX ? p.zy : fromY ? p.xz : p.xy);
    vec2 lean = (texel.xy * 2 - 1) * _GrainHeight;
    return Grain(fromX ? vec3(0, lean.yx) : fromY ? vec3(lean.x, 0, lean.y) : vec3(lean, 0), texel.z, texel.w);
#else
    facing *= facing;
    facing *= facing;
    facing /= facing.x + facing.y + facing.z;
    vec4 x = texture(_GrainMap, p.zy), y = texture(_GrainMap, p.xz), z = texture(_GrainMap, p.xy);
    vec2 a = x.xy * 2 - 1, b = y.xy * 2 - 1, c = z.xy * 2 - 1;
    vec2 more = x.zw * facing.x + y.zw * facing.y + z.zw * facing.z;
    return Grain((vec3(0, a.y, a.x) * facing.x + vec3(b.x, 0, b.y) * facing.y + vec3(c, 0) * facing.z) * _GrainHeight, more.x, more.y);
#endif
}

// The normal of a surface with bumps of this slope. Works on any mesh, even one that bends.
vec3 BumpedNormal(Surface s, vec3 slope) {
    vec3 right = dFdx(s.position), up = dFdy(s.position), face = cross(right, up);
    float area = dot(face, s.flatNormal);
    vec3 lean = cross(dot(slope, dFdx(s.objectPosition)) * up - dot(slope, dFdy(s.objectPosition)) * right, s.flatNormal);
    // In coarse levels of detail, a box's side may carry the normals of its top. `area` is then almost 0, and
    // without a minimum only the bumps would decide the normal.
    return normalize(max(abs(area), 0.3 * length(face)) * s.flatNormal - sign(area) * lean);
}

// Returns less smoothness where the surface turns within a pixel; otherwise highlights would sparkle.
float CalmSmoothness(Surface s, float smoothness) {
    vec3 right = dFdx(s.flatNormal), up = dFdy(s.flatNormal);
    float rough = 1 - smoothness, wide = rough * rough;
    return 1 - sqrt(sqrt(min(wide * wide + min(0.7 * (dot(right, right) + dot(up, up)), 0.2), 1.0)));
}
