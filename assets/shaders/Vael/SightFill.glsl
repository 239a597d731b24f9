// What fills a machine behind its sight glass, up to a plane.
#include "include/grain.glsl"
@draw queue=cutout
@value colour _BaseColor = 0.5 0.49 0.48 1
@value vec4 _FillPlane = 0 0 0 0 // a place in the world is filled unless dot(_FillPlane, (place, 1)) < 0

void FillSurface(inout Surface s) {
    if (dot(_FillPlane, vec4(s.worldPosition, 1)) < 0) discard;
    Grain grain = GrainAt(s, 0.2);
    s.colour = _BaseColor.rgb * (0.8 + 0.4 * grain.tone);
    s.smoothness = 0.05;
    s.dust = 0.8;
    s.occlusion = s.vertexColour.r;
}
