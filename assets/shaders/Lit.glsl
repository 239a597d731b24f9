// A plain surface without wear or dust: signs, small lamps, flags and other simple things.
@warm REVEAL
@value float _SrcBlend = 1
@value float _DstBlend = 0
@value float _ZWrite = 1
@value colour _BaseColor = 1 1 1 1
@value light _EmissionColor = 0 0 0 0
@value vec4 _BaseMap_ST = 1 1 0 0
@value float _Smoothness = 0.2
@value float _Metallic = 0
@value float _BumpScale = 1
@value texture _BaseMap = white
@value texture _BumpMap = normal
@value texture _EmissionMap = white

void FillSurface(inout Surface s) {
    vec2 uv = s.uv * _BaseMap_ST.xy + _BaseMap_ST.zw;
    // Derivatives are taken of `s.uv` alone: software renderers may lack the draw's values in helper pixels,
    // which lie next to a triangle.
    vec2 right = dFdx(s.uv) * _BaseMap_ST.xy, up = dFdy(s.uv) * _BaseMap_ST.xy;
    vec4 base = textureGrad(_BaseMap, uv, right, up) * _BaseColor * s.vertexColour;
    s.colour = base.rgb;
    s.alpha = base.a;
    s.normal = MappedNormal(s, textureGrad(_BumpMap, uv, right, up).rgb, _BumpScale);
    s.smoothness = _Smoothness;
    s.metallic = _Metallic;
    s.glow = _EmissionColor.rgb * textureGrad(_EmissionMap, uv, right, up).rgb;
}
