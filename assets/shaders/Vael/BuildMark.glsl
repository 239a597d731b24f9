// Marks made of light, such as arrows where belts can be joined. They are as bright by day as by night.
@draw queue=transparent faces=both lit=off depth-bias=1
@value colour _BaseColor = 1 1 1 1

void FillSurface(inout Surface s) {
    vec4 colour = _BaseColor * s.vertexColour;
    s.colour = colour.rgb / view.time.z;
    s.alpha = colour.a;
}
