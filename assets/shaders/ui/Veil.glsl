// Darkens everything but a few soft holes. Lengths are in the units of its element.
@use canvas
@value vec4 _Hole0 = 0 0 0 0 // its middle, and half its size; a hole without a size isn't drawn
@value vec4 _Hole1 = 0 0 0 0
@value vec4 _Hole2 = 0 0 0 0
@value vec4 _Hole3 = 0 0 0 0
@value vec4 _Radii = 0 0 0 0 // radii of the holes' corners
@value float _Feather = 10

float Outside(vec4 hole, float radius) {
    if (hole.z <= 0) return 1;
    vec2 q = abs(canvas.uv - hole.xy) - hole.zw + radius;
    return clamp((min(max(q.x, q.y), 0.0) + length(max(q, vec2(0))) - radius) / _Feather, 0.0, 1.0);
}

vec4 Pixel() {
    float first = min(Outside(_Hole0, _Radii.x), Outside(_Hole1, _Radii.y)),
          second = min(Outside(_Hole2, _Radii.z), Outside(_Hole3, _Radii.w));
    return vec4(canvas.colour.rgb, canvas.colour.a * min(first, second));
}
