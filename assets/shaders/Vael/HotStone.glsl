// A block fresh from the press. While it cools, it glows less at its edges and where it has a crust.
#include "include/paint.glsl"
#include "include/noise.glsl"
@value colour _BaseColor = 0.48 0.47 0.46 1
@value colour _UnderColor = 0.42 0.42 0.43 1
@value float _Smoothness = 0.15
@value float _Metallic = 0
@value float _Wear = 0.7
@value float _Dusty = 1
@value light _EmissionColor = 0 0 0 0

void FillSurface(inout Surface s) {
    FillPaint(s, Paint(_BaseColor.rgb, _UnderColor.rgb, _Smoothness, _Metallic, _Wear, _Dusty, _GrainSize, vec3(0)));
    float crust = smoothstep(0.3, 0.62, 0.7 * Noise(s.objectPosition * 34) + 0.3 * Noise(s.objectPosition * 95));
    float heat = mix(1.0, 0.08, crust) * (1 - 0.6 * min(s.vertexColour.g, 1.0));
    s.glow = _EmissionColor.rgb * (heat * mix(vec3(1), vec3(1, 0.6, 0.5), crust));
}
