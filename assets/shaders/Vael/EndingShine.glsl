// The clean moon is polished like a dark gem: its real ground mirrors the sun, the galaxy, the Earth and the
// Earth's end.
#include "include/moon.glsl"
#include "include/noise.glsl"
#include "include/light-over.glsl"
@draw queue=transparent+800 blend=premultiplied depth-test=off faces=both lit=off
@value texture _MoonLook = clear // from `MoonPictures`
@value vec3 _Centre = 0 0 1 // the moon's centre, relative to the eye
@value float _Radius = 2000
@value float _Shine = 0
@value float _Glow = 0 // strength of the halo beyond the moon's rim
// A light that runs across the moon. xyz: its direction, 1 / the moon's radius long; w: where it is, in radii
// from the middle
@value vec4 _Sweep = 0 0 0 -10
// Where the first such light is, in radii from the middle: behind it the moon is polished.
@value float _Wiped = 2
@value vec3 _Sun = 0 1 0
@value vec3 _Earth = 0 0 1
// The Earth's end: strength of the beam, of the heat, of the charge before the blast, and of the blast's
// light
@value vec4 _Fate = 0 0 0 0

// Reads `_MoonLook` at a place on the moon. The texels that a pixel covers are computed here, because
// neighbouring faces of the cube aren't neighbours in the picture.
vec4 LookAt(vec3 ball, vec3 right, vec3 above) {
    int face = FaceOf(ball);
    vec2 here = PlaceInPicture(PlaceOnFace(ball, face), face);
    vec2 x = PlaceInPicture(PlaceOnFace(ball + right, face), face) - here, y = PlaceInPicture(PlaceOnFace(ball + above, face), face) - here;
    return textureGrad(_MoonLook, here, x, y) * 2 - vec4(1, 1, 0, 0);
}

// The Earth is almost behind the moon, where a ball would mirror it too thin to be seen. So its image is
// moved towards the eye and made wider.
vec3 EarthMirrored(vec3 way, vec3 toEye) {
    vec3 side = normalize(_Earth - toEye * dot(_Earth, toEye)), middle = toEye * -0.1 + side * 0.995, up = cross(side, toEye);
    vec2 at = vec2(dot(way, cross(up, middle)), dot(way, up)) / 0.42;
    float from = length(at) + 4 * step(dot(way, middle), 0.0), disc = smoothstep(1.04, 0.94, from), there = 1 - step(1e-4, _Fate.w);
    vec3 burst = vec3(1.9, 0.72, 0.2) * (_Fate.w * exp(-acos(clamp(dot(way, middle), -1.0, 1.0)) * (0.8 + 2 * _Fate.w)));
    vec3 air = mix(vec3(0.1, 0.3, 0.9), vec3(1, 0.4, 0.1), _Fate.y) * exp(-max(from - 1, 0.0) * 5) * (0.3 + 0.7 * _Fate.y + _Fate.z);
    if (disc * there == 0) return air * there + burst;
    vec3 globe = vec3(at, sqrt(max(1 - from * from, 0.0)));
    float clouds = smoothstep(0.45, 0.75, Fractal(globe * vec3(2.2, 5, 3) + 1.3, 5)), land = smoothstep(0.5, 0.56, Fractal(globe * 2 + 23, 4));
    vec3 colour = mix(mix(vec3(0.015, 0.1, 0.5), vec3(0.09, 0.12, 0.05), land), vec3(1, 1.05, 1.1), clouds) * (0.15 + 0.95 * globe.z);
    colour += vec3(0.15, 0.4, 1.1) * pow(1 - globe.z, 2.0);
    colour = mix(colour, vec3(1.5, 0.36, 0.05) * (0.15 + 1.3 * clouds), _Fate.y) + vec3(2, 1.7, 1.3) * _Fate.z;
    return mix(air, colour, disc) + burst;
}

vec3 Mirrored(vec3 way, vec3 toEye) {
    // The galaxy runs over the ball in a wide arc.
    vec3 side = normalize(_Earth - toEye * dot(_Earth, toEye)), above = cross(toEye, side), pole = normalize(above * 0.6 + side * 0.55 + toEye * 0.5);
    float off = dot(way, pole) + 0.3 * (Fractal(way * 1.7 + 9, 3) - 0.5), clouds = Fractal(way * 4.5 + 5, 5);
    float core = exp(-off * off * 90), haze = exp(-off * off * 9), dust = smoothstep(0.45, 0.62, clouds) * exp(-off * off * 300);
    vec3 colour = vec3(0.05, 0.09, 0.2) * (clouds * clouds) + vec3(0.1, 0.24, 0.75) * (haze * (0.25 + 1.3 * clouds * clouds)) + vec3(0.95, 0.93, 1) * (core * (0.25 + 1.6 * clouds * clouds) * (1 - 0.6 * dust));
    float sun = max(dot(way, _Sun), 0.0);
    colour += vec3(1, 0.95, 0.86) * (0.07 * pow(sun, 4.0) + 0.6 * pow(sun, 50.0) + 4 * pow(sun, 400.0) + 20 * pow(sun, 2500.0));
    return colour + EarthMirrored(way, toEye);
}

// Returns the ground's normal, computed from the same picture as in `Ground`. `steep` multiplies its slopes.
vec3 Leaning(vec3 ball, vec2 look, float steep) {
    int face = FaceOf(ball);
    vec2 rise = look * abs(look) * (2 * steep);
    vec3 slope = FaceAlong[face] * rise.x + FaceAcross[face] * rise.y;
    return normalize(ball - slope + ball * dot(slope, ball));
}

// Returns the share of the pixels round this one that show the moon, which softens its rim.
float MoonShare() {
    float share = 0;
    for (int i = 0; i < 9; i++)
        share += step(SolidIn(clamp(ivec2(gl_FragCoord.xy) + ivec2(i % 3 - 1, i / 3 - 1), ivec2(0), ivec2(view.size.xy) - 1)), 1e8);
    return share / 9;
}

void FillSurface(inout Surface s) {
    vec3 way = -s.toEye;
    float far = SolidAt(gl_FragCoord.xy * view.size.zw), away = length(_Centre), size = asin(clamp(_Radius / away, 0.0, 1.0));
    float off = acos(clamp(dot(way, _Centre) / away, -1.0, 1.0)) / size; // 1 at the rim
    float moon = off < 1.3 ? MoonShare() : 0.0; // no mountain reaches higher
    float pixel = away / _Radius * length(dFdx(way));

    vec3 halo = vec3(0.4, 0.66, 1) * (_Glow * (0.34 * exp(-14 * max(off - 1, 0.0)) + 0.07 * exp(-4 * max(off - 1, 0.0)))) * smoothstep(1.65, 1.2, off);
    vec3 colour = vec3(0);
    float wiped = 0;
    if (moon > 0) {
        // Next to the rim, the sky counts as being as far away as the moon's centre.
        float reach = far > 1e8 ? dot(_Centre, view.forward.xyz) : far;
        vec3 at = way * (reach / dot(way, view.forward.xyz)) - _Centre, ball = normalize(at), toEye = -_Centre / away;
        float facing = max(dot(ball, s.toEye), 0.08);
        vec3 right = normalize(cross(vec3(0, 1, 0.01), ball)), above = cross(ball, right);
        vec4 look = LookAt(ball, right * pixel, above * pixel), dents = LookAt(ball, right * pixel * 3.5, above * pixel * 3.5);
        vec3 rough = Leaning(ball, look.xy, 1), normal = Leaning(ball, mix(dents.xy, look.xy, 0.35), 0.5);
        normal = normalize(normal + s.toEye * max(0.06 - dot(normal, s.toEye), 0.0));

        float edge = 1 - clamp(dot(normal, s.toEye), 0.0, 1.0), mirror = (0.6 + 0.6 * edge * edge * edge) * (0.5 + 0.5 * _Shine);
        float lit = dot(rough, _Sun), sun = smoothstep(-0.2, 0.9, lit) * max(0.2 + 0.8 * lit, 0.0);
        vec3 rock = mix(vec3(0.02, 0.024, 0.034), vec3(0.042, 0.044, 0.05), clamp(look.z - 0.4, 0.0, 1.0)) * look.z;
        colour = rock * (vec3(0.08, 0.1, 0.14) + vec3(1.6, 1.5, 1.4) * sun);
        colour += Mirrored(reflect(way, normal), toEye) * mirror;
        // At the rim, as bright as the halo that begins there
        colour += vec3(0.4, 0.66, 1) * (0.42 * _Glow * pow(edge, 5.0));
        // The light where the beam leaves the ground, and that of the blast
        vec3 foot = normalize(_Earth - toEye * dot(_Earth, toEye));
        float from = distance(ball, foot);
        colour += vec3(0.45, 0.7, 1) * (_Fate.x * (0.9 * exp(-from * 12) + 0.12 * exp(-from * 3)));
        colour += vec3(1.7, 0.75, 0.28) * (_Fate.w * (rock * 5 + 0.1) * smoothstep(-0.25, 0.9, dot(rough, normalize(_Earth + foot * 0.8))));
        // A light that runs round a ball appears on it as an arc, which mountains bend.
        float across = dot(at + (normal - ball) * _Radius * 0.25, _Sweep.xyz) + 0.5 * facing - 0.25, band = across - _Sweep.w;
        wiped = smoothstep(0.03, -0.03, across - _Wiped);
        colour = colour * wiped + vec3(0.95, 0.97, 1) * (1.3 * exp(-band * band * (band > 0 ? 2500 : 500)) + 0.3 * exp(-abs(band) * (band > 0 ? 20 : 6)));
    }
    ShineOver(s, colour * moon + halo * (1 - moon), moon * wiped);
}
