// The light that a wall's lit windows cast on the ground in front of it. It is drawn on a box round the space
// that they light, with +z pointing away from the wall.
#include "include/noise.glsl"
@draw queue=transparent blend=add lit=off
@value colour _Color = 0.62 0.52 0.38 1
@value float _HalfLength = 4 // half of the wall's length in metres

void FillSurface(inout Surface s) {
    // All vertices have the wall's normal.
    vec3 way = -s.toEye, up = normalize(s.worldPosition), outwards = s.flatNormal;
    vec3 beyond = way * (min(SolidAt(gl_FragCoord.xy * view.size.zw), 1e4) / dot(way, view.forward.xyz)) - s.position;
    vec3 at = s.objectPosition + vec3(dot(beyond, cross(up, outwards)), dot(beyond, up), dot(beyond, outwards));
    vec3 toWindow = vec3(0, 1.5 - at.y, -at.z);
    float squared = dot(toWindow, toWindow) + 0.2, near = inversesqrt(squared);
    // The ground counts as level here; a rock shouldn't stand out with ragged edges.
    float facing = max(toWindow.y * near, 0.0);
    float beside = 1 - smoothstep(_HalfLength - 0.8, _HalfLength + 1, abs(at.x));
    float reach = smoothstep(0.35, 0.8, at.z) * (1 - smoothstep(3.0, 6.0, at.z)) * (1 - smoothstep(0.3, 0.6, at.y));
    float stains = 0.6 + 0.5 * Noise(at.xz * 2.1) + 0.3 * Noise(at.xz * 13);
    s.colour = _Color.rgb * (stains * facing * at.z * near / squared * beside * reach);
    s.alpha = 1;
}
