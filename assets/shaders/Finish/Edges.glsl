// Smooths jagged edges: finds them by brightness, and blends their pixels with those on the other side.
@use picture
@value texture _MainTex = black

float Brightness(vec3 c) { return dot(c, vec3(0.3, 0.59, 0.11)); }

vec4 Pixel() {
    vec2 texel = 1 / vec2(textureSize(_MainTex, 0));
    vec3 here = texture(_MainTex, uv).rgb;
    float b = Brightness(here);
    float n = Brightness(texture(_MainTex, uv + vec2(0, texel.y)).rgb), s = Brightness(texture(_MainTex, uv - vec2(0, texel.y)).rgb);
    float e = Brightness(texture(_MainTex, uv + vec2(texel.x, 0)).rgb), w = Brightness(texture(_MainTex, uv - vec2(texel.x, 0)).rgb);
    float low = min(b, min(min(n, s), min(e, w))), high = max(b, max(max(n, s), max(e, w)));
    if (high - low < max(0.05, high * 0.12)) return vec4(here, 1);

    // At a more or less horizontal edge, the pixel is blended with its neighbour above or below; at an
    // upright one, with its neighbour to the left or right.
    bool lies = abs(n + s - 2 * b) >= abs(e + w - 2 * b);
    vec2 along = lies ? vec2(texel.x, 0) : vec2(0, texel.y), across = lies ? vec2(0, texel.y) : vec2(texel.x, 0);
    float before = lies ? s : w, after = lies ? n : e;
    if (abs(before - b) > abs(after - b)) across = -across, after = before;
    float middle = (b + after) / 2, step = abs(after - b) / 4;

    // Walk along the edge towards both of its ends; near an end, the pixel takes more of its neighbour.
    float ends[2];
    bool falls[2];
    for (int side = 0; side < 2; side++) {
        float reach = 1, difference = 0;
        for (; reach < 12; reach += reach < 5 ? 1 : 2) {
            difference = Brightness(texture(_MainTex, uv + across * 0.5 + along * (side == 0 ? -reach : reach)).rgb) - middle;
            if (abs(difference) >= step) break;
        }
        ends[side] = reach;
        falls[side] = difference < 0;
    }
    int nearer = ends[0] < ends[1] ? 0 : 1;
    float shift = falls[nearer] != (b < middle) ? 0.5 - ends[nearer] / (ends[0] + ends[1]) : 0.0;
    // Single pixels and slanting edges have no straight part to follow, so a pixel that stands out from its
    // neighbours is blended anyway.
    float alone = abs((n + s + e + w) / 4 - b) / (high - low);
    shift = max(shift, 0.6 * smoothstep(0.2, 1.0, alone));
    return vec4(texture(_MainTex, uv + across * shift).rgb, 1);
}
