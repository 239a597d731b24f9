// The whole moon as a small ball with its own lamp: on the desks of the stations and on the map. Its ground
// comes from `MoonPictures`, in the colours of its sections.
#include "include/moon.glsl"
@draw lit=off shadow=off
@value texture _MoonLook = clear // from `MoonPictures`
@value texture _Sections = clear // rgb: colours; alpha: 0 at a section's border, 1 from 0.37 of its width on
@value vec3 _Lamp = 0 1 0        // towards the lamp, in the moon's own space
@value float _Tiles = 0          // how much sections look like separate tiles, 0 to 1
// 1: points of light are on the ball. The next values are their directions; w: 1, or 0 for no point
@value choice _Points = 0 1
@value vec4 _Waypoint
@value vec4 _Aim
@value vec4 _Vehicles[8]

@vertex
void MoveVertex(inout Vertex v) {
    int f = int(v.extra.x + 0.5); // the cube's face
    vec3 up = normalize(v.position);
    float high = dot(up, _Lamp);
    vec3 level = _Lamp - up * high;
    v.extra = vec4(dot(FaceAlong[f], level), dot(FaceAcross[f], level), high, 0);
}

@fragment
vec3 Point(vec4 place, vec3 way, float size, vec3 light) {
    return light * (place.w * smoothstep(size, size * 0.6, distance(place.xyz, way)));
}

void FillSurface(inout Surface s) {
    vec4 look = texture(_MoonLook, s.uv2) * 2 - vec4(1, 1, 0, 0), section = texture(_Sections, s.uv2);
    // Slopes are exaggerated, unless sections look like tiles.
    float lit = s.extra.z - dot(look.xy * abs(look.xy) * 2, s.extra.xy) * mix(1.7, 0.8, _Tiles);
    float light = mix(0.1, 0.3, _Tiles), edge = 1 - max(dot(s.flatNormal, s.toEye), 0.0);
    light += (1 - light) * smoothstep(-0.2, 1.2, lit);
    float tile = mix(0.85, smoothstep(0.22, 0.4, section.a), _Tiles);
    vec3 tint = section.rgb * section.rgb;
    vec3 colour = 0.255 * look.z * look.z * light * mix(vec3(0.75), 0.35 + tint * 2.6, tile);
    // Sections glow if they are begun, done or under a station.
    colour += tint * (0.14 * tile * step(section.r, section.g));
    colour += vec3(0.02, 0.15, 0.24) * edge * edge * edge;
    if (_Points == 1) {
        vec3 way = normalize(s.objectPosition);
        colour += Point(_Waypoint, way, 0.04, vec3(1.6, 0.5, 0.04)) + Point(_Aim, way, 0.03, vec3(1, 1.1, 1.2));
        for (int i = 0; i < 8; i++) colour += Point(_Vehicles(i), way, 0.025, vec3(0.15, 0.6, 1.3));
    }
    s.colour = colour * (1.35 / view.time.z); // as bright by day as at night
}
