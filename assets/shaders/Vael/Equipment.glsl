// A used surface: paint, plastic, metal, rubber, cloth or stone. `Paints` draws many of them at once.
#include "include/paint.glsl"
@warm REVEAL
@value colour _BaseColor = 1 1 1 1
@value colour _UnderColor = 0.42 0.42 0.43 1 // where the surface is worn away
@value float _Smoothness = 0.4
@value float _Metallic = 0
@value float _Wear = 1
@value float _Dusty = 1
@value light _EmissionColor = 0 0 0 0

void FillSurface(inout Surface s) {
    FillPaint(s, Paint(_BaseColor.rgb, _UnderColor.rgb, _Smoothness, _Metallic, _Wear, _Dusty, _GrainSize, _EmissionColor.rgb));
}
