// The small moon over a collector's desk. Clean sections shine, and points of light show who and what is where: directions
// from the moon's middle, whose fourth number is 0 for none.
#include "include/noise.glsl"
@value colour _BaseColor = 0.5 0.49 0.48 1
@value texture _Sections = black // the moon unfolded to a square, see `VaelCollectorGlobe`
@value vec4 _Waypoint
@value vec4 _Aim
@value vec4 _Vehicles[8]
@value float _VehicleCount

vec2 Unfold(vec3 way) {
    way /= abs(way.x) + abs(way.y) + abs(way.z);
    vec2 at = way.y < 0 ? (1 - abs(way.zx)) * vec2(way.x < 0 ? -1 : 1, way.z < 0 ? -1 : 1) : way.xz;
    return at * 0.5 + 0.5;
}

float Point(vec4 place, vec3 way, float size) { return place.w * smoothstep(size, size * 0.7, distance(place.xyz, way)); }

void FillSurface(inout Surface s) {
    vec3 way = normalize(s.objectPosition);
    float clean = texture(_Sections, Unfold(way)).r, rim = pow(1 - abs(dot(s.normal, s.toEye)), 3.0);
    float seas = smoothstep(0.38, 0.62, Fractal(way * 2.3 + 5, 4)), hills = Fractal(way * 14, 3);
    s.colour = _BaseColor.rgb * (mix(0.3, 1.0, s.vertexColour.r) * mix(0.42, 1.0, seas) * (0.6 + 0.8 * hills));
    s.occlusion = s.vertexColour.r;
    s.smoothness = 0.15;
    s.glow = vec3(0.03, 0.12, 0.2) * rim + vec3(0.12, 0.75, 0.5) * clean;
    s.glow += vec3(2, 0.6, 0.05) * Point(_Waypoint, way, 0.035) + vec3(1.2, 1.4, 1.6) * Point(_Aim, way, 0.025);
    for (int i = 0; i < int(_VehicleCount); i++) s.glow += vec3(0.2, 0.7, 1.6) * Point(_Vehicles(i), way, 0.02);
}
