// The paper, covers and pens of the field manual and the contract, under two lamps that stay with the reader,
// whatever the light on the moon is like.
#include "include/noise.glsl"
@draw lit=off shadow=off
@value colour _BaseColor = 1 1 1 1
@value texture _BaseMap = clear // what is printed on it
// Size and corner of the part of the print that is shown, as shares of the print. It may reach beyond the
// print.
@value vec4 _Window = 1 1 0 0
// The sheet's width and height, and the radius of its outer corners, in metres; w: 1 if the rings are on the
// left, -1 if on the right
@value vec4 _Plate = 0 0 0 0
@value float _Paper = 0
@value float _Holes = 0  // 1: with holes for the rings, 18.5 mm apart
@value float _Wash = 0   // how much paler a print is that shows through from behind, 0 to 1
// 1: the print rushes past, so it blurs and fades away. Sharp lines would flicker, which is dangerous for some
// readers.
@value float _Rush = 0
@value float _Cutoff = 0 // where the print's alpha is lower, nothing is drawn
@value float _Gloss = 20
@value float _Specular = 0.05

void FillSurface(inout Surface s) {
    // Take the derivatives before any pixel is discarded, because its neighbours need them.
    vec2 right = dFdx(s.uv) * _Window.xy, up = dFdy(s.uv) * _Window.xy;
    float fromRings = _Plate.w < 0 ? 1 - s.uv.x : s.uv.x;
    if (_Plate.z > 0) {
        vec2 inside = vec2(1 - fromRings, 0.5 - abs(s.uv.y - 0.5)) * _Plate.xy;
        vec2 corner = max(_Plate.z - inside, 0.0);
        if (dot(corner, corner) > _Plate.z * _Plate.z) discard;
    }
    vec3 colour = _BaseColor.rgb;
    if (_Paper > 0) {
        vec2 at = s.uv * _Plate.xy * 1000; // millimetres
#ifndef SIMPLE
        colour *= 0.985 + 0.03 * Noise(at * vec2(0.9, 3.1));
#endif
        float rule = abs(fract(at.y / 7) - 0.5) * 7;
        colour = mix(colour, vec3(0.42, 0.58, 0.74), 0.16 * (1 - smoothstep(0.08, 0.26, 3.5 - rule)));
        colour *= 1 - 0.42 * exp(-fromRings * 15); // the page curves down to the rings
    }
    if (_Holes > 0) {
        vec2 ring = vec2(fromRings * _Plate.x * 1000 - 5.5, mod((s.uv.y - 0.5) * _Plate.y * 1000 + 9.25, 18.5) - 9.25);
        colour *= mix(0.12, 1.0, smoothstep(2.3, 2.6, length(ring)));
    }
    if (_Rush > 0) {
        right = vec2(max(length(right), 0.1 * _Rush), 0);
        up = vec2(0, max(length(up), 0.1 * _Rush));
    }
    vec4 print = textureGrad(_BaseMap, s.uv * _Window.xy + _Window.zw, right, up);
    if (print.a < _Cutoff) discard;
    // Blended in linear light, thin strokes would be too pale, so their alpha is raised.
    colour = mix(colour, print.rgb, pow(print.a, 0.85) * (1 - _Wash) * pow(1 - _Rush, 3.0));

    mat3 fromEye = transpose(mat3(view.toView));
    vec3 key = normalize(fromEye * vec3(-0.5, 0.7, -0.55)), fill = normalize(fromEye * vec3(0.6, 0.2, -0.8));
    // A page in the air stays nearly as bright as one that lies, or it would flash.
    vec3 normal = normalize(mix(s.normal, fromEye * vec3(0, 0.42, -0.91), 0.8 * _Rush));
    vec3 light = vec3(0.29, 0.3, 0.32) + vec3(0.54, 0.52, 0.49) * max(dot(normal, key), 0.0) +
                 vec3(0.15, 0.17, 0.2) * max(dot(normal, fill), 0.0);
    float shine = pow(max(dot(normal, normalize(key + s.toEye)), 0.0), _Gloss);
    s.colour = colour * light * s.vertexColour.r + _Specular * shine;
}
