// The clean moon shines like polished metal: the sun, the Earth and a light that runs across it show in its real ground.
@draw queue=transparent+800 blend=add depth-test=off faces=both lit=off
@value vec3 _Centre = 0 0 1 // of the moon, from the eye
@value float _Radius = 2000
@value float _Shine = 0
@value float _Glow = 0      // beyond its rim
@value vec4 _Sweep = 0 0 0 -10 // across it, one over its radius long; where the light is, in radii
@value vec3 _Sun = 0 1 0
@value vec4 _Earth = 0 0 1 1   // w: it is still there

void FillSurface(inout Surface s) {
    vec3 way = -s.toEye;
    float far = SolidAt(gl_FragCoord.xy * view.size.zw);
    vec3 at = way * (min(far, 1e6) / dot(way, view.forward.xyz)) - _Centre;
    vec3 ball = normalize(at), ground = cross(dFdx(at), dFdy(at));
    ground *= sign(dot(ground, ball)) * inversesqrt(max(dot(ground, ground), 1e-12));
    float away = length(_Centre), size = asin(clamp(_Radius / away, 0, 1));
    float off = acos(clamp(dot(way, _Centre) / away, -1, 1)) / size; // 1 at the rim

    vec3 colour;
    if (far > 1e8) {
        colour = vec3(0.5, 0.72, 1) * (_Glow * (0.3 * exp(-9 * max(off - 1, 0)) + 0.05 * exp(-3 * max(off - 1, 0))));
        colour *= smoothstep(1.65, 1.3, off);
    } else {
        // Where derivatives cross the rim they mean nothing.
        vec3 normal = normalize(mix(ball, ground, 0.45 * smoothstep(0.3, 0.7, dot(ground, ball))));
        vec3 mirrored = reflect(way, normal);
        float rim = pow(1 - max(dot(ball, -way), 0), 3), sun = max(dot(mirrored, _Sun), 0);
        colour = vec3(0.6, 0.78, 1) * (0.02 + 0.55 * rim);
        colour += vec3(1, 0.95, 0.86) * (0.16 * pow(sun, 5) + 0.5 * pow(sun, 40) + 5 * pow(sun, 900));
        colour += vec3(0.25, 0.5, 1) * (0.5 * _Earth.w * smoothstep(0.985, 0.995, dot(mirrored, _Earth.xyz)));
        colour *= _Shine;
        float band = dot(at, _Sweep.xyz) - _Sweep.w;
        colour += vec3(0.95, 0.97, 1) * (0.5 * exp(-band * band * 90) + 0.16 * exp(-abs(band) * 8));
    }
#ifdef SHOWN
    colour *= 0.5;
#endif
    s.colour = colour / view.time.z;
    s.alpha = 1;
}
