// Casts the shadows of all surfaces that are whole and stand still in their object, and tells how far they move.
@pass MOVES
void FillSurface(inout Surface s) {}
