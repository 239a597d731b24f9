// Repeatable hashes, and random numbers and smooth noise from 0 to 1.

uint Hash(uint x) {
    x = x * 747796405u + 2891336453u;
    x = ((x >> ((x >> 28) + 4u)) ^ x) * 277803737u;
    return (x >> 22) ^ x;
}
uint Hash(uvec2 p) { return Hash(p.x + Hash(p.y)); }
uint Hash(uvec3 p) { return Hash(p.x + Hash(p.y + Hash(p.z))); }

float Random(uint hash) { return float(hash >> 8) / 16777216.0; }
float Random(ivec2 cell) { return Random(Hash(uvec2(cell))); }
float Random(ivec3 cell) { return Random(Hash(uvec3(cell))); }
vec3 Random3(ivec3 cell) {
    uint h = Hash(uvec3(cell));
    return vec3(Random(h), Random(Hash(h + 1u)), Random(Hash(h + 2u)));
}

float Noise(vec2 p) {
    ivec2 cell = ivec2(floor(p));
    vec2 f = p - floor(p), t = f * f * f * (f * (f * 6 - 15) + 10);
    return mix(mix(Random(cell), Random(cell + ivec2(1, 0)), t.x), mix(Random(cell + ivec2(0, 1)), Random(cell + ivec2(1, 1)), t.x), t.y);
}

float Noise(vec3 p) {
    ivec3 cell = ivec3(floor(p));
    vec3 f = p - floor(p), t = f * f * f * (f * (f * 6 - 15) + 10);
    vec4 near = vec4(Random(cell), Random(cell + ivec3(1, 0, 0)), Random(cell + ivec3(0, 1, 0)), Random(cell + ivec3(1, 1, 0)));
    vec4 far = vec4(Random(cell + ivec3(0, 0, 1)), Random(cell + ivec3(1, 0, 1)), Random(cell + ivec3(0, 1, 1)), Random(cell + ivec3(1, 1, 1)));
    vec4 row = mix(near, far, t.z);
    return mix(mix(row.x, row.y, t.x), mix(row.z, row.w, t.x), t.y);
}

// Returns the mean of several octaves of noise. Each has about half the size of the one before, and counts
// half as much.
float Fractal(vec3 p, int octaves) {
    float sum = 0, strength = 0.5, whole = 0;
    for (int i = 0; i < octaves; i++) {
        sum += Noise(p) * strength;
        whole += strength;
        strength *= 0.5;
        p = p * 2.03 + 17.1;
    }
    return sum / whole;
}
float Fractal(vec2 p, int octaves) { return Fractal(vec3(p, 0.5), octaves); }
