@use picture
@value texture _MainTex = black

vec4 Pixel() { return texture(_MainTex, uv); }
