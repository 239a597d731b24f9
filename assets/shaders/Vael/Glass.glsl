// Windows, tanks and other glass: clear when looked at straight, a mirror at low angles, with some dust on
// top.
#include "include/grain.glsl"
@draw queue=transparent
@warm REVEAL
@value colour _BaseColor = 0.7 0.8 0.85 0.12
@value float _Smoothness = 0.93
@value float _Dusty = 1

void FillSurface(inout Surface s) {
    Grain grain = GrainAt(s, _GrainSize);
    float dust = smoothstep(0.3, 1.1, s.vertexColour.b * _Dusty + grain.tone * 0.6 - 0.1);
    float seen = abs(dot(s.normal, s.toEye)), rim = pow(max(1 - seen, 0.0), 3.0);
    s.colour = mix(_BaseColor.rgb, vec3(0.26), dust);
    s.alpha = mix(_BaseColor.a + 0.06 + 0.45 * rim, 0.75, dust * 0.6);
    s.smoothness = _Smoothness - dust * 0.5 - grain.wear * 0.06;
    s.occlusion = s.vertexColour.r;
}
