// Casts the shadows of all surfaces that have no holes and don't move within their object, and records how far they move
// over the picture.
@pass MOVES
void FillSurface(inout Surface s) {}
