// Lines, confetti and other flat things that light doesn't change.
@draw queue=transparent faces=both lit=off
@value colour _Color = 1 1 1 1
@value texture _MainTex = white

void FillSurface(inout Surface s) {
    vec4 colour = texture(_MainTex, s.uv) * _Color * s.vertexColour;
    s.colour = colour.rgb;
    s.alpha = colour.a;
}
