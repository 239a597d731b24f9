// The marks of boots and tyres round the player, from the map in which `DustPrintMap` keeps them.
@global texture _VaelPrintMap = black
@global vec4 _VaelPrintAnchor // the map's middle; w: 0 while there is no map
@global vec4 _VaelPrintEast   // its axes; w: one over its width in metres,
@global vec4 _VaelPrintNorth  // and one over its texels
@global vec4 _VaelPrintParams // metres that a mark is pressed in, how much light it takes, how high its rim is

struct Print {
    float pressed; // 0 to 1
    vec3 slope;    // of the dust's surface
};

// What is pressed out of a mark lies in a soft rim round it.
float PrintHeight(vec2 at, float lod) {
    float here = textureLod(_VaelPrintMap, at, lod).r;
#ifdef SIMPLE
    return -_VaelPrintParams.x * here;
#else
    float around = textureLod(_VaelPrintMap, at, lod + 3).r;
    return _VaelPrintParams.x * (_VaelPrintParams.z * smoothstep(0, 0.35, around) * (1 - here) - here);
#endif
}

Print PrintAt(vec3 worldPosition, float pixel) {
    vec3 way = worldPosition - _VaelPrintAnchor.xyz;
    vec2 at = vec2(dot(way, _VaelPrintEast.xyz), dot(way, _VaelPrintNorth.xyz)) * _VaelPrintEast.w;
    float edge = (1 - smoothstep(0.42, 0.49, max(abs(at.x), abs(at.y)))) * _VaelPrintAnchor.w;
    at += 0.5;
    float texel = _VaelPrintNorth.w, metres = texel / max(_VaelPrintEast.w, 1e-6), lod = max(log2(pixel / metres), 0), step = exp2(lod);
    float here = PrintHeight(at, lod);
    vec2 rise = vec2(PrintHeight(at + vec2(texel * step, 0), lod), PrintHeight(at + vec2(0, texel * step), lod)) - here;
    rise *= edge / max(metres * step, 1e-6);
#ifdef SIMPLE
    float pressed = -here / max(_VaelPrintParams.x, 1e-6);
#else
    float pressed = textureLod(_VaelPrintMap, at, lod).r;
#endif
    return Print(pressed * edge, _VaelPrintEast.xyz * rise.x + _VaelPrintNorth.xyz * rise.y);
}
