// Draws the depth of surfaces whose own shaders neither cut holes nor move vertices: into shadow maps and,
// with software rendering, for large things before their colours. With the pass `MOVES`, it draws how far
// things have moved over the picture since the last frame.
@pass MOVES
void FillSurface(inout Surface s) {}
