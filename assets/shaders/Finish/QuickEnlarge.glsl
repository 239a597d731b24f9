// `Enlarge` for software rendering, where filtered samples are slow: it reads single texels. Of the 4 × 4
// round a pixel, it leaves out the four in the corners, since they would hardly count.
@use picture
@value texture _MainTex = black

vec4 Pixel() {
    ivec2 last = textureSize(_MainTex, 0) - 1;
    vec2 at = uv * vec2(last + 1) - 0.5, base = floor(at), f = at - base;
    vec2 w0 = f * (-0.5 + f * (1 - 0.5 * f)), w3 = f * f * (0.5 * f - 0.5), w12 = 1 - w0 - w3;
    vec2 between = f * (0.5 + f * (2 - 1.5 * f)) / w12;
    ivec2 p1 = clamp(ivec2(base), ivec2(0), last), p0 = max(p1 - 1, 0), p2 = min(ivec2(base) + 1, last), p3 = min(p2 + 1, last);
#define AT(x, y) texelFetch(_MainTex, ivec2(x, y), 0).rgb
    vec3 left = mix(AT(p0.x, p1.y), AT(p0.x, p2.y), between.y), right = mix(AT(p3.x, p1.y), AT(p3.x, p2.y), between.y);
    vec3 below = mix(AT(p1.x, p0.y), AT(p2.x, p0.y), between.x), above = mix(AT(p1.x, p3.y), AT(p2.x, p3.y), between.x);
    vec3 middle = mix(mix(AT(p1.x, p1.y), AT(p2.x, p1.y), between.x), mix(AT(p1.x, p2.y), AT(p2.x, p2.y), between.x), between.y);
    vec3 sum = middle * (w12.x * w12.y) + (left * w0.x + right * w3.x) * w12.y + (below * w0.y + above * w3.y) * w12.x;
    sum /= w12.x * w12.y + (w0.x + w3.x) * w12.y + (w0.y + w3.y) * w12.x;
    vec3 low = min(middle, min(min(left, right), min(below, above))), high = max(middle, max(max(left, right), max(below, above)));
    return vec4(clamp(sum, low, high), 1);
}
