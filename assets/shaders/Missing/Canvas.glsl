// Replaces a broken shader on a canvas.
@use canvas

vec4 Pixel() { return fract(dot(floor(gl_FragCoord.xy / 8), vec2(0.5))) > 0.25 ? vec4(1, 0, 0.9, 1) : vec4(0.3, 0, 0.3, 1); }
