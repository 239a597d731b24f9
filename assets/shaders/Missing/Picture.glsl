// Replaces a broken shader that draws into a picture.
@use picture

vec4 Pixel() { return vec4(1, 0, 0.9, 1); }
