// Combines this frame with earlier ones. Each frame samples other places within the pixels, so edges become
// smooth, and a picture with few pixels is refined to the screen's resolution.
#include "include/eye.glsl"
@use picture
@value texture _MainTex = black // this frame's light
@value texture _Before = black  // the result of the last frame
@value texture _Depth = black   // metres along the view
// How far things have moved, as shares of the picture; x is above 2 where only the eye has moved
@value texture _Moves = black
// parameters: x: 1 if `_Before` can be used; otherwise, as in a camera's first frame, 0

// Dims bright light, which would outweigh everything else.
vec3 Dimmed(vec3 light) { return light / (1 + max(light.r, max(light.g, light.b)) * view.time.z); }
vec3 Undimmed(vec3 dim) { return dim / max(1 - max(dim.r, max(dim.g, dim.b)) * view.time.z, 1e-3); }

// Reads the last frame with a smooth curve through its texels, in five taps. Straight lines between them
// would blur a little more with each frame.
vec3 Before(vec2 uv) {
    vec2 size = vec2(textureSize(_Before, 0)), at = uv * size - 0.5, base = floor(at), f = at - base;
    vec2 w0 = f * (-0.5 + f * (1 - 0.5 * f)), w1 = 1 + f * f * (1.5 * f - 2.5), w2 = f * (0.5 + f * (2 - 1.5 * f)), w3 = f * f * (0.5 * f - 0.5);
    vec2 middle = (base + 0.5 + w2 / (w1 + w2)) / size, low = (base - 0.5) / size, high = (base + 2.5) / size;
    vec2 inner = w1 + w2;
    vec4 sum = vec4(texture(_Before, middle).rgb, 1) * (inner.x * inner.y);
    sum += vec4(texture(_Before, vec2(middle.x, low.y)).rgb, 1) * (inner.x * w0.y) + vec4(texture(_Before, vec2(middle.x, high.y)).rgb, 1) * (inner.x * w3.y);
    sum += vec4(texture(_Before, vec2(low.x, middle.y)).rgb, 1) * (w0.x * inner.y) + vec4(texture(_Before, vec2(high.x, middle.y)).rgb, 1) * (w3.x * inner.y);
    return max(sum.rgb / sum.a, 0.0);
}

vec4 Pixel() {
    ivec2 last = textureSize(_MainTex, 0) - 1;
    vec2 size = vec2(last + 1), at = (uv + view.shift.xy) * size, finer = min(vec2(textureSize(_Before, 0)) / size, 2.0);
    ivec2 middle = ivec2(floor(at)), front = clamp(middle, ivec2(0), last);
    vec3 sum = vec3(0), mean = vec3(0), squares = vec3(0);
    float whole = 0, nearest = 1e30;
    for (int y = -1; y <= 1; y++) {
        for (int x = -1; x <= 1; x++) {
            ivec2 texel = clamp(middle + ivec2(x, y), ivec2(0), last);
            vec3 light = Dimmed(max(texelFetch(_MainTex, texel, 0).rgb, 0.0));
            vec2 away = (vec2(middle + ivec2(x, y)) + 0.5 - at) * finer;
            float weight = exp(-2.3 * dot(away, away)), depth = texelFetch(_Depth, texel, 0).r;
            sum += light * weight, whole += weight;
            mean += light / 9, squares += light * light / 9;
            if (depth < nearest) nearest = depth, front = texel; // an edge moves with the thing in front
        }
    }
    vec2 moved = texelFetch(_Moves, front, 0).xy;
    if (moved.x > 2) moved = MovedByEye(uv, nearest);
    vec2 from = uv - moved;
    vec3 now = sum / whole;
    if (parameters.x == 0 || any(lessThan(from, vec2(0))) || any(greaterThan(from, vec2(1)))) return vec4(Undimmed(now), 1);

    // Earlier colours unlike any near this pixel are ghosts, or belong to what hid this place until now. They
    // are moved into the range of the colours round the pixel.
    vec3 spread = sqrt(max(squares - mean * mean, 0.0)) * 1.25 + 0.002, before = Dimmed(Before(from)), off = before - mean;
    vec3 out_ = abs(off) / spread;
    before = mean + off / max(max(out_.x, max(out_.y, out_.z)), 1.0);
    float pixels = length(moved * vec2(textureSize(_Before, 0)));
    float share = (0.08 + 0.08 * smoothstep(0.5, 12.0, pixels)) * clamp(whole, 0.15, 1.0);
    return vec4(Undimmed(mix(before, now, share)), 1);
}
