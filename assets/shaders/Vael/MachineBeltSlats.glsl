// The short belt inside a machine: a flat strip on which slats run along the object's +z.
#include "include/grain.glsl"
@value float _SlatPitch = 0.082 // metres from slat to slat
@value float _SlatEnd = 1.6     // length of the strip in metres; its middle is at z = 0
@value float _SlatPhase = 0     // how far the slats have moved, in metres
@value colour _BaseColor = 0.17 0.17 0.18 1

void FillSurface(inout Surface s) {
    // `place` runs from -0.5 to 0.5 within each slat.
    float at = (s.objectPosition.z + _SlatEnd * 0.5 - _SlatPhase) / _SlatPitch, place = fract(at) - 0.5;
    float soft = min(s.pixel / _SlatPitch, 0.5), gap = smoothstep(0.42 - soft, 0.46 + soft, abs(place)) * (1 - soft);
    Grain grain = GrainAt(s, 0.12);
    s.colour = _BaseColor.rgb * (0.8 + 0.4 * grain.tone) * (1 - 0.85 * gap);
    s.smoothness = 0.35 * (1 - gap);
    s.occlusion = s.vertexColour.r * (1 - 0.7 * gap);
    // A slat is slightly round.
    if (s.objectNormal.y > 0.5) s.normal = BumpedNormal(s, vec3(0, 0, -0.5 * place * (1 - 2 * soft)));
}
