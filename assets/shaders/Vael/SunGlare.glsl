// How the sun dazzles the eye: a bright veil round it with fine rays, as strong as the share of the disc that
// is in view.
@draw queue=transparent+900 blend=add depth-test=off faces=both lit=off
@value vec3 _SunDirection = 0 1 0
@value float _SunAngularRadius = 0.0096
@value colour _SunColor = 1 1 1 1

@vertex
void MoveVertex(inout Vertex v) {
    vec3 right = normalize(cross(view.up.xyz + vec3(0, 0, 1e-3), _SunDirection)), up = cross(_SunDirection, right);
    float seen = 0;
    const int Taps = 24;
    for (int i = 0; i < Taps; i++) { // looks at points spread evenly over the disc
        float angle = float(i) * 2.39996, far = sqrt((float(i) + 0.5) / float(Taps)) * _SunAngularRadius;
        vec4 clip = view.toClip * vec4(_SunDirection + (right * cos(angle) + up * sin(angle)) * far, 1);
        vec2 place = clip.xy / clip.w * 0.5 + 0.5, outside = max(abs(place - 0.5) - 0.5, 0.0);
        // Nothing is known outside the picture; the glare fades as the sun leaves it.
        float solid = SolidAt(clamp(place, vec2(0), vec2(0.9999)));
        if (clip.w > 0 && solid > 1e8) seen += 1 - smoothstep(0.0, 0.12, max(outside.x, outside.y));
    }
    v.extra.x = seen / float(Taps);
    if (seen == 0) v.position = vec3(0); // collapses it, so that no pixel computes an invisible glare
}

@fragment
void FillSurface(inout Surface s) {
    vec3 way = -s.toEye;
    float away = length(way - _SunDirection) * 57.3;
    vec3 right = normalize(cross(view.up.xyz + vec3(0, 0, 1e-3), _SunDirection)), up = cross(_SunDirection, right);
    float turn = atan(dot(way, up), dot(way, right));
    // Rays of uneven length, as lashes and the lens make them
    float rays = 0.55 + 0.3 * cos(turn * 6 + 0.6) + 0.15 * cos(turn * 17 + 2) * cos(turn * 5);
    float veil = 1.7 / (away * away + 0.4) + 0.26 * rays * rays * exp(-away * 0.55);
    s.colour = mix(_SunColor.rgb, vec3(0.8, 0.9, 1), smoothstep(1.0, 8.0, away)) * (veil * s.extra.x * (1 - smoothstep(5.0, 15.0, away)));
}
