// Fills a picture in place of a shader that is broken.
@use picture

vec4 Pixel() { return vec4(1, 0, 0.9, 1); }
