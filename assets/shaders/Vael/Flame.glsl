// The jet of a small rocket engine in a vacuum: brightest at the nozzle, thinning out towards the tip.
// Texture coordinate v runs from the nozzle, 0, to the tip, 1.
#include "include/noise.glsl"
@draw queue=transparent blend=add lit=off depth-write=off shadow=off
@value light _Core = 2.4 3.4 5 1
@value light _Edge = 3.2 0.9 0.25 1

void FillSurface(inout Surface s) {
    float along = s.uv.y, thick = pow(abs(dot(s.flatNormal, s.toEye)), 1.6);
    float stream = 0.7 + 0.6 * Noise(vec3(s.objectPosition.xz * 90, s.objectPosition.y * 22 + view.time.x * 40));
    float bright = thick * stream * (1 - along) * (1 - along);
    s.colour = vec3(0);
    s.glow = mix(_Core.rgb, _Edge.rgb, smoothstep(0.05, 0.55, along + 0.3 * (1 - thick))) * bright;
    s.alpha = 1;
}
