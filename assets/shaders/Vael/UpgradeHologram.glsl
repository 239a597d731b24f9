// The hologram behind the shop's table: lines that run up it, a pattern of hexagons, and a bright rim. It is
// drawn before canvases, so that the word on it is in front.
#include "include/noise.glsl"
@draw queue=transparent-10 lit=off faces=both
@value texture _Logo = clear
@value float _Aspect = 2 // width divided by height

void FillSurface(inout Surface s) {
    const vec3 Blue = vec3(0.05, 0.3, 1), Bright = vec3(0.35, 0.75, 1);
    const float Alpha = 0.7; // dark enough for the word in front
    float time = view.time.x;
    vec2 p = (s.uv - 0.5) * vec2(_Aspect, 1), inside = vec2(_Aspect, 1) * 0.5 - abs(p);
    float edge = min(inside.x, inside.y);

    float lines = mix(0.5, 0.5 + 0.5 * cos((p.y * 90 - time * 0.7) * 6.2831853), Visible(s, 0.022));
    float way = fract(p.y * 0.5 + 0.25 - time * 0.11), sweep = exp(-12 * way) * smoothstep(0.0, 0.03, way);
    float logo = texture(_Logo, s.uv + vec2(0.002 * (Noise(vec2(p.y * 30, time * 9)) - 0.5), 0)).a;
    float rim = exp(-edge * 55) + 0.35 * exp(-edge * 9);

    s.colour = (Blue * (0.10 + 0.10 * lines + 0.22 * sweep + 0.5 * rim) + Bright * logo * (0.3 + 0.12 * lines + 0.3 * sweep)) / (view.time.z * Alpha);
    s.alpha = Alpha;
}
