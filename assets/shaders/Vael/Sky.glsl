// The sky above the moon, in parts (`SkyParts.h`): stars, the haze of our galaxy, the sun, and the Earth,
// which hides them.
#include "include/noise.glsl"
@draw queue=sky blend=alpha
@global float _VaelNightDim
@value choice _SkyPart = 0 1 2 3 // stars, galaxy, sun, Earth
// Red: how far inland, 0.5 on the coast; green: plants; blue: city lights; alpha: ice
@value texture _Earth = black
@value texture _Galaxy = black // its haze, round the whole sky and up to 27° to each side of its plane
@value float _Coarse = 0       // 1: the settings make the picture less than 0.8 times as wide as the window
// Above 1 while the eye is in a lit room at night: the stars and the galaxy are then drawn brighter, or they
// would be lost in the room's windows.
@value float _ThroughWindow = 1
@value float _EarthRotation
@value vec3 _EarthDirection = 0 0 1
@value float _EarthAngularRadius = 0.072
@value vec3 _EarthLightDirection = 0 1 0
@value vec3 _SunDirection = 0 1 0
@value float _SunAngularRadius = 0.0096
@value colour _SunColor = 1 1 1 1
@value float _SunBrightness = 8

// The Earth's axis is parallel to the moon's.
const vec3 EarthAxis = vec3(-0.62171, 0.73608, 0.26769);


@vertex
float PixelAngle() { return 2 * view.size.w / length(vec3(view.toClip[0].y, view.toClip[1].y, view.toClip[2].y)); }

// Returns a corner of the square on which a disc in the sky is drawn.
vec3 OnDisc(vec3 middle, vec2 corner, float radius) {
    vec3 right = normalize(cross(EarthAxis, middle)), up = cross(middle, right);
    return middle + (right * corner.x + up * corner.y) * radius;
}

void MoveVertex(inout Vertex v) {
    if (_SkyPart == 0) { // a star is a point, which becomes a triangle a few pixels wide here
        vec3 right = vec3(view.toView[0].x, view.toView[1].x, view.toView[2].x), up = vec3(view.toView[0].y, view.toView[1].y, view.toView[2].y);
        v.shift = (right * v.uv.x + up * v.uv.y) * (PixelAngle() * v.extra.y * 1e6);
        // In a picture with few pixels, a star between them would cover four and look like a blob. So it is
        // moved to the middle of one.
        if (_Coarse > 0) {
            DrawRecord record = drawRecords[inRecord];
            vec4 p = vec4(v.position, 1), at = view.toClip * vec4(dot(record.x, p), dot(record.y, p), dot(record.z, p), 1);
            vec2 pixel = (at.xy / at.w * 0.5 + 0.5) * view.size.xy, aside = floor(pixel) + 0.5 - pixel;
            v.extra.x *= 1.3;
            v.shift = v.shift * 0.7 + (right * aside.x + up * aside.y) * (PixelAngle() * at.w);
        }
    } else if (_SkyPart == 2) {
        v.position = OnDisc(_SunDirection, v.uv, sin(_SunAngularRadius) + 2 * PixelAngle());
    } else if (_SkyPart == 3) {
        v.position = OnDisc(_EarthDirection, v.uv, sin(_EarthAngularRadius) * 1.1 + 2 * PixelAngle());
    }
}

@fragment
struct Globe {
    vec3 normal;
    vec2 place; // longitude and latitude as shares of the picture
    vec3 local; // the normal, in a space that turns with the Earth
};

Globe EarthAt(vec3 normal) {
    vec3 start = normalize(cross(EarthAxis, vec3(0, 0, 1))), quarter = cross(start, EarthAxis);
    float angle = atan(dot(normal, quarter), dot(normal, start)) / 6.2831853 - _EarthRotation;
    float up = clamp(dot(normal, EarthAxis), -1.0, 1.0), across = sqrt(1 - up * up);
    vec2 way = vec2(cos(angle * 6.2831853), sin(angle * 6.2831853)) * across;
    return Globe(normal, vec2(fract(angle), asin(up) / 3.14159265 + 0.5), vec3(way.x, up, way.y));
}

float CloudsAt(vec3 local) {
    vec3 bent = local + 0.22 * (vec3(Noise(local * 2.6), Noise(local * 2.6 + 31), Noise(local * 2.6 + 57)) - 0.5);
    float swirl = Fractal(bent * vec3(3, 5.5, 3) + 9, 5), fine = Fractal(bent * vec3(9, 14, 9), 4);
    // More clouds near the equator and towards the poles than over the deserts between them
    float belt = 0.07 * cos(local.y * 9.5) + 0.1 * smoothstep(0.45, 0.75, abs(local.y));
    return smoothstep(0.49, 0.74, swirl * 0.72 + fine * 0.28 + belt);
}

vec3 EarthColour(Globe at, vec3 toEye, vec3 toSun, float airLit, float behind, float pixel) {
    vec4 map = textureLod(_Earth, at.place, log2(max(pixel * 82, 1.0)));
    float ragged = Fractal(at.local * 22, 3) - 0.5;
    float land = smoothstep(-0.06, 0.06, map.r - 0.5 + ragged * 0.09);
    float green = clamp(map.g + ragged * 0.7, 0.0, 1.0), clouds = CloudsAt(at.local), ice = smoothstep(0.35, 0.6, map.a + ragged * 0.3);
    if (at.local.y < 0) ice *= land; // in the south, the map also has ice on the open sea

    vec3 sea = mix(vec3(0.008, 0.028, 0.085), vec3(0.02, 0.085, 0.13), smoothstep(0.15, 0.5, map.r));
    vec3 ground = mix(vec3(0.36, 0.24, 0.13), vec3(0.045, 0.085, 0.03), smoothstep(0.15, 0.75, green));
    vec3 surface = mix(mix(sea, ground, land), vec3(0.7, 0.74, 0.78), ice);

    float sun = dot(at.normal, toSun), facing = clamp(dot(at.normal, toEye), 0.0, 1.0);
    vec3 light = vec3(1.05, 1, 0.95) * smoothstep(-0.06, 0.22, sun) * max(sun + 0.08, 0.0);
    light *= mix(vec3(1, 0.75, 0.58), vec3(1), smoothstep(-0.02, 0.25, sun));
    vec3 shown = mix(surface, vec3(0.82), clouds) * light;

    // The sea mirrors the sun, which its waves spread widely.
    float mirror = max(dot(at.normal, normalize(toSun + toEye)), 0.0), wet = (1 - land) * (1 - ice) * (1 - clouds);
    shown += vec3(1, 0.9, 0.75) * (wet * smoothstep(0.0, 0.1, sun) * (0.07 * pow(mirror, 24.0) + 0.12 * pow(mirror, 160.0)));

    // Air scatters blue light, most where the view passes through much of it.
    float air = 0.06 + 0.5 * pow(1 - facing, 2.5);
    shown = mix(shown, vec3(0.16, 0.36, 0.95) * (smoothstep(-0.12, 0.5, sun) * airLit), air);

    // The Earth's night side is a faint disc, not a hole in the stars, because the moon reflects light onto
    // it. Next to a bright day side it is hard to see.
    float night = smoothstep(0.02, -0.12, sun);
    vec3 faint = mix(surface, vec3(0.5), clouds) * vec3(0.55, 0.75, 1.15) * (mix(0.02, 0.09, behind) * (0.4 + 0.6 * facing));
    return shown * 2.1 + faint + vec3(1, 0.62, 0.28) * (map.b * night * (1 - 0.8 * clouds) * 0.04);
}


vec4 EarthOn(vec3 way, float pixel) {
    vec3 right = normalize(cross(EarthAxis, _EarthDirection)), up = cross(_EarthDirection, right), toSun = _EarthLightDirection;
    float size = sin(_EarthAngularRadius), width = pixel / size;
    vec2 onEarth = vec2(dot(way, right), dot(way, up)) / size;
    float from = length(onEarth), earth = 1 - smoothstep(1 - width, 1 + width * 0.3, from);
    vec2 onDisc = onEarth / max(from, 1.0);
    vec3 normal = normalize(right * onDisc.x + up * onDisc.y - _EarthDirection * sqrt(max(1 - dot(onDisc, onDisc), 0.0)));
    // With the sun behind the Earth, its air is a crescent towards the sun, not a complete ring.
    vec2 side = vec2(dot(toSun, right), dot(toSun, up));
    float towards = 0.5 + 0.5 * dot(side, onEarth) / max(length(side) * from, 1e-3), behind = smoothstep(0.3, 0.9, dot(toSun, _EarthDirection));
    float airLit = mix(1.0, 1.4 * towards * towards * towards, behind);
    vec3 globe = EarthColour(EarthAt(normal), -_EarthDirection, toSun, airLit, behind, width);
    // The Earth's air shines beyond its edge, towards the sun.
    float shine = smoothstep(0.0, 0.6, dot(normal, toSun)) * airLit, halo = exp(-max(from - 1, 0.0) / 0.018) * shine;
    vec3 air = vec3(0.12, 0.3, 0.9) * min(shine * 4, 1.0);
    // Near the sun, light that grazes the Earth's edge dazzles.
    float crescent = behind * towards * towards * towards * exp(-abs(from - 1) / max(0.012, width));
    air += vec3(1.2, 1.5, 1.9) * crescent;
    globe += vec3(1.2, 1.5, 1.9) * crescent;
    halo = max(halo, min(2 * crescent, 1.0));
    float alpha = max(earth, halo * 0.9);
    return vec4(mix(air, globe, earth) / view.time.z, alpha); // equally bright on the screen at any exposure
}

void FillSurface(inout Surface s) {
    vec3 way = -s.toEye;
    // Eyes that see sunlit ground aren't adapted to the dark, so stars are fainter by day.
    float pixel = max(length(dFdx(way)), length(dFdy(way))), eyes = 0.8 + 0.6 * _VaelNightDim;
    if (_SkyPart == 0) {
        float fall = max(1 - dot(s.uv, s.uv), 0.0);
        s.colour = s.vertexColour.rgb * (s.extra.x * eyes * sqrt(_ThroughWindow / view.time.z));
        // A bright star is a spark with a faint rim, not a disc.
        float core = fall * fall * fall, glint = core * core;
        s.alpha = mix(core, 0.85 * glint * glint * glint + 0.1 * core, smoothstep(0.15, 1.0, s.extra.x));
    } else if (_SkyPart == 1) {
        s.colour = texture(_Galaxy, s.uv).rgb * (0.056 * _ThroughWindow);
    } else if (_SkyPart == 2) {
        s.colour = _SunColor.rgb * _SunBrightness;
        s.alpha = 1 - smoothstep(_SunAngularRadius - pixel, _SunAngularRadius + pixel, length(way - _SunDirection));
    } else {
        vec4 earth = EarthOn(way, pixel);
        s.colour = earth.rgb;
        s.alpha = earth.a;
    }
}
