// The moon, turning in the sun, and round it a ring that fills up.
@use canvas
@value texture _MainTex = white    // how bright its ground is, by longitude and latitude
@value texture _NormalMap = normal // east and north
@value texture _DustMap = white
@value float _VaelSize = 0.64      // all as shares of the square
@value float _RingRadius = 0.79
@value float _RingWidth
@value float _Progress
@value float _Angle

vec4 Pixel() {
    vec2 at = canvas.uv * 2 - 1;
    float away = length(at), pixel = length(vec2(dFdx(at.x), dFdy(at.x)));
    vec2 onDisc = at / _VaelSize;
    vec3 up = vec3(onDisc, sqrt(max(1 - dot(onDisc, onDisc), 0)));

    vec3 axis = normalize(vec3(0.26, 0.95, -0.15)), east = normalize(cross(axis, up) + 1e-5), north = cross(up, east);
    vec3 start = normalize(cross(axis, vec3(0, 0, 1))), quarter = cross(axis, start);
    float turn = atan(dot(up, quarter), dot(up, start)) + _Angle;
    vec2 place = vec2(turn / 6.2831853, asin(clamp(dot(up, axis), -1, 1)) / 3.14159265 + 0.5);
    vec2 lean = textureLod(_NormalMap, place, 0).xy * 2 - 1;
    vec3 normal = normalize(up + (east * lean.x + north * lean.y) * 1.4);
    float ground = textureLod(_MainTex, place, 0).r * mix(0.55, 1, textureLod(_DustMap, place, 0).r);

    vec3 sun = normalize(vec3(-0.72, 0.42, 0.5));
    float lit = max(dot(normal, sun), 0) * smoothstep(-0.02, 0.12, dot(up, sun));
    vec3 moon = vec3(1, 0.98, 0.95) * (ground * 1.25 * lit) + vec3(0.1, 0.14, 0.22) * (0.12 * ground * (0.3 + 0.7 * up.z));
    float disc = 1 - smoothstep(_VaelSize - pixel, _VaelSize + pixel, away);
    vec4 result = vec4(ToShown(moon), disc);

    if (_RingWidth > 0) {
        float ring = 1 - smoothstep(_RingWidth - pixel, _RingWidth + pixel, abs(away - _RingRadius));
        float way = fract(atan(at.x, at.y) / 6.2831853 + 1); // clockwise from the top
        float soft = pixel / (6.2831853 * _RingRadius);
        float filled = _Progress >= 1 ? 1 : 1 - smoothstep(_Progress - soft, _Progress + soft, way);
        vec4 line = mix(vec4(1, 1, 1, 0.14), vec4(1, 0.66, 0.2, 1), _Progress > 0 ? filled : 0);
        result = mix(result, vec4(line.rgb, line.a), ring);
    }
    return result * canvas.colour;
}
