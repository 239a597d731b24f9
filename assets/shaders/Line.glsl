// Lines and flat marks in their own colours.
@draw queue=transparent faces=both lit=off
@value colour _Color = 1 1 1 1
@value texture _MainTex = white

void FillSurface(inout Surface s) {
    vec4 colour = texture(_MainTex, s.uv) * _Color * s.vertexColour;
    s.colour = colour.rgb;
    s.alpha = colour.a;
}
