// Replaces a broken shader that fills a picture.
@use picture

vec4 Pixel() { return vec4(1, 0, 0.9, 1); }
