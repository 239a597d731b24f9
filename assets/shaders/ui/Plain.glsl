// A plain colour over much of the window: none of what letters and sprites need is worked out for it.
@use canvas

vec4 Pixel() { return canvas.colour; }
