// Casts the shadows of all surfaces that are whole and stand still in their object.
void FillSurface(inout Surface s) {}
