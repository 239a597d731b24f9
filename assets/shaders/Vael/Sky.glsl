// The sky above the moon: the sun, the Earth, and the stars with their faint band.
#include "include/noise.glsl"
@draw queue=sky
@global float _VaelNightDim
@value texture _Earth = black // how far inside land, how green it is, its lamps, its ice
@value texture _Galaxy = black // its haze, all round and up to 0.45 to each side
@value float _EarthRotation
@value vec3 _EarthDirection = 0 0 1
@value float _EarthAngularRadius = 0.072
@value vec3 _EarthLightDirection = 0 1 0
@value vec3 _SkyX = 1 0 0
@value vec3 _SkyY = 0 1 0
@value vec3 _SkyZ = 0 0 1
@value vec3 _SunDirection = 0 1 0
@value float _SunAngularRadius = 0.0096
@value colour _SunColor = 1 1 1 1
@value float _SunBrightness = 8

// The sky in cells on the faces of a cube, at most one star in each. `share` of them have one; few are bright.
vec3 Stars(vec3 way, float cells, float share, float faintest, float pixel) {
    vec3 size = abs(way);
    int axis = size.x > size.y && size.x > size.z ? 0 : size.y > size.z ? 1 : 2;
    float along = size[axis];
    vec2 at = (axis == 0 ? way.yz : axis == 1 ? way.xz : way.xy) / along * cells;
    ivec3 cell = ivec3(floor(at), axis * 2 + int(way[axis] > 0) + int(cells) * 8);
    uint h = Hash(uvec3(cell)), place = Hash(h + 1u);
    vec2 aside = at - vec2(cell.xy) - mix(vec2(0.15), vec2(0.85), vec2(place & 0xffffu, place >> 16) / 65535);
    // A star has no size: it fills about a pixel, and a bright one a little more.
    float radius = pixel * cells / along, off = dot(aside, aside) / (radius * radius);
    if (off > 2.8 || Random(h) > share) return vec3(0);

    float bright = min(faintest * pow(max(Random(Hash(h + 2u)), 1e-4), -0.75), 2.5), heat = Random(Hash(h + 3u));
    float wide = 0.95 + 0.5 * min(bright, 1.4), fall = max(1 - off / (wide * wide), 0);
    vec3 tint = heat < 0.25 ? vec3(1, 0.8, 0.62) : heat < 0.7 ? vec3(1, 0.97, 0.93) : vec3(0.78, 0.87, 1);
    return tint * (bright * fall * fall);
}

// Towards the middle of our galaxy, away from its plane, and along it
const mat3 GalaxyAxes = mat3(vec3(0.7779, -0.3179, 0.5421), vec3(0.47, 0.8669, -0.166), vec3(-0.4172, 0.3839, 0.8238));

const vec3 EarthAxis = vec3(-0.62171, 0.73608, 0.26769); // that of the moon, about which the sun seems to turn

struct Globe {
    vec3 normal;
    vec2 place; // longitude and latitude as parts of the picture
    vec3 local; // on a globe that turns with the Earth
};

Globe EarthAt(vec3 normal) {
    vec3 start = normalize(cross(EarthAxis, vec3(0, 0, 1))), quarter = cross(start, EarthAxis);
    float angle = atan(dot(normal, quarter), dot(normal, start)) / 6.2831853 - _EarthRotation;
    float up = clamp(dot(normal, EarthAxis), -1, 1), across = sqrt(1 - up * up);
    vec2 way = vec2(cos(angle * 6.2831853), sin(angle * 6.2831853)) * across;
    return Globe(normal, vec2(fract(angle), asin(up) / 3.14159265 + 0.5), vec3(way.x, up, way.y));
}

float CloudsAt(vec3 local) {
    vec3 bent = local + 0.22 * (vec3(Noise(local * 2.6), Noise(local * 2.6 + 31), Noise(local * 2.6 + 57)) - 0.5);
    float swirl = Fractal(bent * vec3(3, 5.5, 3) + 9, 5), fine = Fractal(bent * vec3(9, 14, 9), 4);
    float belt = 0.07 * cos(local.y * 9.5) + 0.1 * smoothstep(0.45, 0.75, abs(local.y)); // the tropics' rain, the storms, clear deserts
    return smoothstep(0.49, 0.74, swirl * 0.72 + fine * 0.28 + belt);
}

vec3 EarthColour(Globe at, vec3 toEye, vec3 toSun, float pixel) {
    vec4 map = textureLod(_Earth, at.place, log2(max(pixel * 82, 1)));
    float ragged = Fractal(at.local * 22, 3) - 0.5;
    float land = smoothstep(-0.06, 0.06, map.r - 0.5 + ragged * 0.09);
    float green = clamp(map.g + ragged * 0.7, 0, 1), clouds = CloudsAt(at.local), ice = smoothstep(0.35, 0.6, map.a + ragged * 0.3);

    vec3 sea = mix(vec3(0.008, 0.028, 0.085), vec3(0.02, 0.085, 0.13), smoothstep(0.15, 0.5, map.r));
    vec3 ground = mix(vec3(0.36, 0.24, 0.13), vec3(0.045, 0.085, 0.03), smoothstep(0.15, 0.75, green));
    vec3 surface = mix(mix(sea, ground, land), vec3(0.7, 0.74, 0.78), ice);

    float sun = dot(at.normal, toSun), facing = max(dot(at.normal, toEye), 0);
    vec3 light = vec3(1.05, 1, 0.95) * smoothstep(-0.06, 0.22, sun) * max(sun + 0.08, 0);
    light *= mix(vec3(1, 0.55, 0.3), vec3(1), smoothstep(-0.02, 0.25, sun));
    vec3 shown = mix(surface, vec3(0.82), clouds) * light;

    // The sea mirrors the sun, far spread by its waves.
    float mirror = max(dot(at.normal, normalize(toSun + toEye)), 0), wet = (1 - land) * (1 - ice) * (1 - clouds);
    shown += vec3(1, 0.9, 0.75) * (wet * smoothstep(0, 0.1, sun) * (0.10 * pow(mirror, 30) + 0.5 * pow(mirror, 260)));

    // Air scatters blue light, most where one looks through much of it.
    float air = 0.06 + 0.5 * pow(1 - facing, 2.5);
    shown = mix(shown, vec3(0.16, 0.36, 0.95) * smoothstep(-0.12, 0.5, sun), air);

    float night = smoothstep(0.02, -0.12, sun);
    return shown * 2.1 + vec3(1, 0.62, 0.28) * (map.b * night * (1 - 0.8 * clouds) * 0.16);
}

void FillSurface(inout Surface s) {
    vec3 way = -s.toEye;
    float pixel = max(length(dFdx(way)), length(dFdy(way)));

    // The Earth hides what is behind it.
    vec3 right = normalize(cross(EarthAxis, _EarthDirection)), up = cross(_EarthDirection, right);
    float size = sin(_EarthAngularRadius), width = pixel / size;
    vec2 onEarth = vec2(dot(way, right), dot(way, up)) / size;
    float from = dot(way, _EarthDirection) > 0 ? length(onEarth) : 10;
    float earth = 1 - smoothstep(1 - width, 1 + width * 0.3, from);

    vec3 light = vec3(0);
    if (earth < 1) {
        vec3 fixedWay = vec3(dot(way, _SkyX), dot(way, _SkyY), dot(way, _SkyZ));
        vec3 galactic = fixedWay * GalaxyAxes;
        float height = galactic.y, crowd = exp(-height * height * 14);
        light += Stars(fixedWay, 24, 0.5, 0.075, pixel);
        light += Stars(fixedWay.yzx, 71, 0.35 + 0.45 * crowd, 0.03, pixel);
        vec2 inBand = vec2(atan(galactic.z, galactic.x) / 6.2831853, height / 0.9 + 0.5);
        if (abs(height) < 0.44) light += textureLod(_Galaxy, inBand, 0).rgb * 0.007;
        light *= 0.6 + _VaelNightDim; // eyes that see sunlit ground are not used to the dark

        float aside = length(way - _SunDirection);
        light += _SunColor.rgb * (_SunBrightness * (1 - smoothstep(_SunAngularRadius - pixel, _SunAngularRadius + pixel, aside)));
    }
    if (from < 1.3) {
        vec3 toSun = _EarthLightDirection;
        vec2 flat2 = onEarth / max(from, 1);
        vec3 normal = normalize(right * flat2.x + up * flat2.y - _EarthDirection * sqrt(max(1 - dot(flat2, flat2), 0)));
        light *= 1 - earth;
        vec3 globe = earth > 0 ? EarthColour(EarthAt(normal), -_EarthDirection, toSun, width) * earth : vec3(0);
        // Its air shines beyond the edge.
        float halo = exp(-max(from - 1, 0) / 0.018) * smoothstep(-0.25, 0.5, dot(normal, toSun));
        globe += vec3(0.12, 0.3, 0.9) * (halo * (1 - earth) * 0.9);
        light += globe / view.time.z; // it never dazzles
    }
    s.colour = light;
}
