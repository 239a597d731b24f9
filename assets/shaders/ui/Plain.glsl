// A plain colour over much of the window, without the work that letters and sprites need.
@use canvas

vec4 Pixel() { return canvas.colour; }
