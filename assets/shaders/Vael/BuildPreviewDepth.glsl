// Draws only the depth of a see-through thing, so that its own inner faces stay hidden.
@draw queue=transparent-10 blend=off lit=off colour-write=off depth-write=on

void FillSurface(inout Surface s) {}
