// Blurs each place of the picture along the path on which it has moved since the last frame. Things that move
// with the eye stay sharp, such as the player's vehicle, and so does whatever is close: tools in the hand and
// the work in front of them.
#include "include/eye.glsl"
@use picture
@value texture _MainTex = black
@value texture _Depth = black // metres along the view
// How far things have moved, as shares of the picture; x is above 2 where only the eye has moved
@value texture _Moves = black
// parameters: the share of the path that is blurred, the longest blur as a share of the picture, metres
// within which nothing blurs

vec4 Pixel() {
    float away = texture(_Depth, uv).r;
    vec2 moved = texelFetch(_Moves, ivec2(uv * vec2(textureSize(_Moves, 0))), 0).xy;
    moved = (moved.x > 2 ? MovedByEye(uv, away) : moved) * parameters.x;
    moved *= min(1.0, parameters.y / max(length(moved), 1e-6)) * smoothstep(parameters.z, 2 * parameters.z, away);

    const int Taps = 8;
    vec4 sum = texture(_MainTex, uv);
    float whole = 1;
    for (int i = 0; i < Taps; i++) {
        vec2 tap = uv + moved * ((float(i) + 0.5) / Taps - 0.5);
        // Close things don't smear over what is behind them.
        float weight = step(parameters.z, texture(_Depth, tap).r);
        sum += texture(_MainTex, tap) * weight;
        whole += weight;
    }
    return sum / whole;
}
