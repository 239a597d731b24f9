// The marks of boots and tyres round the player, read from the map in which `DustPrintMap` keeps them.
@global texture _VaelPrintMap = black
@global vec4 _VaelPrintAnchor // the map's middle in the world; w: 0 while there is no map
@global vec4 _VaelPrintEast   // one axis of the map; w: 1 / its width in metres
@global vec4 _VaelPrintNorth  // the other axis; w: 1 / the map's width in texels
// Of a full mark: its depth in metres, how much it darkens the dust, and its rim's height as a share of the
// depth
@global vec4 _VaelPrintParams

struct Print {
    float pressed; // how deep a mark is, 0 to 1
    vec3 slope;    // of the dust's surface
};

#ifndef SIMPLE
float PrintHeight(vec2 at, float lod) {
    float pressed = textureLod(_VaelPrintMap, at + 0.5, lod).r;
    // Dust that is pressed out of a mark forms a soft rim round it.
    float around = textureLod(_VaelPrintMap, at + 0.5, lod + 3).r;
    return _VaelPrintParams.x * (_VaelPrintParams.z * smoothstep(0.0, 0.35, around) * (1 - pressed) - pressed);
}
#endif

Print PrintAt(Surface s, float pixel) {
    vec3 way = s.worldPosition - _VaelPrintAnchor.xyz;
    vec2 at = vec2(dot(way, _VaelPrintEast.xyz), dot(way, _VaelPrintNorth.xyz)) * _VaelPrintEast.w;
    float edge = (1 - smoothstep(0.42, 0.49, max(abs(at.x), abs(at.y)))) * _VaelPrintAnchor.w;
    float texel = _VaelPrintNorth.w, metres = texel / max(_VaelPrintEast.w, 1e-6), lod = max(log2(pixel / metres), 0.0);
    float pressed = textureLod(_VaelPrintMap, at + 0.5, lod).r;
#ifndef SIMPLE
    vec2 across = vec2(PrintHeight(at + vec2(texel, 0), lod) - PrintHeight(at - vec2(texel, 0), lod),
                       PrintHeight(at + vec2(0, texel), lod) - PrintHeight(at - vec2(0, texel), lod)) / (2 * max(metres, 1e-6));
    return Print(pressed * edge, clamp(_VaelPrintEast.xyz * across.x + _VaelPrintNorth.xyz * across.y, -2.0, 2.0) * edge);
#else
    float height = -_VaelPrintParams.x * pressed;
    // The slope follows from how the height changes from pixel to pixel, so a single sample is enough.
    vec3 right = dFdx(s.position), above = dFdy(s.position), acrossAbove = cross(above, s.flatNormal), acrossRight = cross(s.flatNormal, right);
    float area = dot(right, acrossAbove);
    vec3 slope = (dFdx(height) * acrossAbove + dFdy(height) * acrossRight) / (abs(area) > 1e-12 ? area : 1e-12);
    return Print(pressed * edge, clamp(slope, -2.0, 2.0) * edge);
#endif
}
