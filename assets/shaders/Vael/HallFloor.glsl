// Plates on a hall's floor, which give the eye a sense of scale. Their joints are computed for each pixel: as
// shapes, they would break into dashes.
#include "include/paint.glsl"
@value colour _BaseColor = 1 1 1 1
@value colour _UnderColor = 0.42 0.42 0.43 1 // where the surface is worn away
@value float _Smoothness = 0.4
@value float _Metallic = 0
@value float _Wear = 1
@value float _Dusty = 1
@value float _Plate = 2.4 // the width of a plate in metres
@value float _Joint = 0.03

void FillSurface(inout Surface s) {
    FillPaint(s, Paint(_BaseColor.rgb, _UnderColor.rgb, _Smoothness, _Metallic, _Wear, _Dusty, _GrainSize, vec3(0)));
    vec2 at = s.objectPosition.xz, pixel = max(abs(dFdx(at)) + abs(dFdy(at)), 1e-4);
    vec2 away = abs(fract(at / _Plate + 0.5) - 0.5) * _Plate;
    vec2 share = clamp((min(away + pixel / 2, _Joint / 2) - max(away - pixel / 2, -_Joint / 2)) / pixel, 0.0, 1.0);
    s.colour *= 1 - 0.8 * max(share.x, share.y);
}
