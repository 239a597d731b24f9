// The end of the Earth: a beam from the moon's rim heats it until its ground cracks, and it bursts. Lengths
// are in radii of the Earth; the beam comes from +x.
#include "include/noise.glsl"
#include "include/light-over.glsl"
@draw queue=transparent+10 blend=premultiplied faces=both lit=off
@value vec3 _Earth = 0 0 1
@value vec3 _From = 1 0 0 // the direction to where the beam leaves the moon
@value float _Size = 0.072
@value float _Beam = 0
@value float _Reach = 0
@value float _Heat = 0
@value float _Charge = 0
@value float _Blast = 0

float Ridge(vec3 p) { return 1 - abs(2 * Fractal(p, 4) - 1); }

vec3 Beam(vec2 at, float from) {
    float tip = mix(from, 0.9, _Reach), inside = smoothstep(tip - 0.06, tip + 0.06, at.x) * smoothstep(from + 0.15, from - 0.1, at.x);
    float flow = at.x * 5 + view.time.y * 26, wide = 0.8 + 0.3 * Noise(vec2(flow, 3));
    float thread = exp(-abs(at.y) / (0.03 * wide)), glow = exp(-abs(at.y) / 0.16);
    float wound = exp(-abs(at.y - 0.07 * sin(flow * 0.6)) / 0.018) + exp(-abs(at.y + 0.07 * sin(flow * 0.6)) / 0.018);
    float soft = smoothstep(tip - 0.1, tip + 0.1 + 0.9 * (1 - _Reach), at.x) * smoothstep(from + 0.15, from - 0.1, at.x);
    float hit = length(at - vec2(0.96, 0)) / (0.16 + 0.05 * wide);
    vec3 colour = vec3(1, 0.97, 0.9) * (2.6 * thread * inside) + vec3(0.35, 0.65, 1) * ((0.5 * glow + 0.7 * wound) * soft);
    return (colour + vec3(1, 0.8, 0.5) * (1.6 * smoothstep(0.85, 1.0, _Reach) * exp(-hit))) * _Beam;
}

// The ground chars outwards from the beam, until all of it is dark crust over fire. The sky shows the Earth
// as well: it stays visible where alpha is 0, and is hidden where alpha is 1.
vec4 Heat(vec2 at, float from) {
    vec3 globe = vec3(at, sqrt(max(1 - from * from, 0.0)));
    float away = length(globe - vec3(1, 0, 0)), ragged = Fractal(globe * 3 + 2, 4) - 0.5;
    float spread = _Heat * 2.9, reached = smoothstep(spread, spread - 0.55, away + 0.9 * ragged) * smoothstep(0.0, 0.05, _Heat);
    float front = exp(-abs(away + 0.9 * ragged - spread + 0.2) * 7) * smoothstep(0.0, 0.08, _Heat) * (1 - _Heat * 0.6);
    float crack = pow(Ridge(globe * 2.3 + 7), 9.0) + 0.6 * pow(Ridge(globe * 6 + 3), 12.0), limb = 0.35 + 0.65 * globe.z;
    vec3 crust = vec3(0.022, 0.012, 0.01) + vec3(0.5, 0.06, 0.006) * (smoothstep(0.4, 0.75, ragged + 0.5) * (0.15 + 0.5 * _Heat));
    vec3 colour = crust * limb * reached + vec3(2.2, 0.62, 0.07) * (crack * reached * (0.4 + 0.8 * _Heat)) + vec3(2.2, 0.8, 0.16) * front;
    // The beam lights the ground round the place that it hits.
    colour += vec3(0.3, 0.52, 0.95) * (_Beam * smoothstep(0.9, 1.0, _Reach) * (0.35 + 1.1 * (ragged + 0.5)) * exp(-away * 2.6) * (1 - 0.7 * reached));
    colour += vec3(1, 0.85, 0.65) * (2.6 * _Charge * (0.3 + crack));
    float edge = smoothstep(1.01, 0.98, from), halo = exp(-max(from - 1, 0.0) / (0.06 + 0.3 * _Charge)) * (1 - edge);
    return vec4(colour * edge + vec3(1, 0.36, 0.08) * (halo * (0.55 * _Heat * _Heat + 1.2 * _Charge)), reached * edge);
}

vec3 Blast(vec2 at, float from) {
    float left = 1 - _Blast, grown = 1 - exp(-3.2 * _Blast), angle = atan(at.y, at.x);
    // A cloud of fire that thins out and grows dark from its rim
    float size = 0.9 + 6.5 * grown;
    float rim = min(from / size, 1.0);
    // As on a ball, the pattern is denser near the rim.
    vec3 inCloud = vec3(at / size, sqrt(1 - rim * rim)) * 3.1 + vec3(11, 3, _Blast * 1.2);
    vec3 rolled = vec3(Noise(inCloud * 1.3), Noise(inCloud * 1.3 + 31), Noise(inCloud * 1.3 + 57)) - 0.5;
    float billows = Fractal(inCloud + 0.9 * rolled, 5) + 0.3 * exp(-5 * rim * rim), inside = from / (size * (0.55 + 0.7 * billows));
    float fire = smoothstep(1.0, 0.1, inside) * left * left * left, heat = clamp(left * left * 1.5 - inside * 0.9 + billows * 0.5, 0.0, 1.0);
    float folds = smoothstep(0.28, 0.72, billows);
    vec3 colour = mix(mix(vec3(0.35, 0.03, 0.008), vec3(1.5, 0.4, 0.05), smoothstep(0.0, 0.5, heat)), vec3(2.4, 1.7, 0.8), smoothstep(0.55, 1.0, heat)) * (fire * (0.06 + 1.5 * folds * folds));
    colour += vec3(2.5, 2.2, 1.8) * exp(-from / (0.5 + 2.5 * grown)) * exp(-_Blast * 14);
    colour += vec3(1.1, 0.42, 0.12) * (left * left * left * exp(-from / (0.5 + 1.6 * grown)));
    // A thin ring of light, seen at a slant, spreads as well
    vec2 tilted = vec2(dot(at, vec2(0.94, 0.34)), dot(at, vec2(-0.34, 0.94)) * 3.2);
    float ring = length(tilted) - 10 * (1 - exp(-4 * _Blast));
    colour += vec3(0.6, 0.8, 1.2) * (exp(-abs(ring) * 5) + 0.3 * exp(-max(-ring, 0.0) * 1.2) * step(ring, 0.0)) * left * left * left;
    // Pieces fly apart, each at its own speed
    for (int i = 0; i < 3; i++) {
        float lanes = 29 + 14 * float(i), lane = (angle / 6.2831853 + 0.5) * lanes;
        ivec2 cell = ivec2(floor(lane), i + 11);
        float fast = Random(cell), way = (0.4 + 10 * fast * sqrt(fast)) * grown, width = 0.02 + 0.05 * Random(cell + 50) * (1 - 0.6 * fast);
        float beside = (fract(lane) - 0.3 - 0.4 * Random(cell + 70)) * 6.2831853 / lanes * from, along = from - way;
        float tail = along < 0 ? exp(along * 7 / way) * smoothstep(0.2, 0.7, from / way) : exp(-along / width);
        colour += vec3(1.7, 0.85, 0.35) * exp(-beside * beside / (width * width)) * tail * left * left * step(0.5, Random(cell + 90)) * (0.35 + 0.65 * fast);
    }
    return colour * smoothstep(11.0, 8.0, from);
}

void FillSurface(inout Surface s) {
    vec3 way = -s.toEye, right = normalize(_From - _Earth * dot(_From, _Earth)), up = cross(_Earth, right);
    vec2 at = vec2(dot(way, right), dot(way, up)) / _Size;
    float from = length(at);
    vec4 heat = _Blast > 0 ? vec4(Blast(at, from), 0) : Heat(at, from) + vec4(Beam(at, dot(_From, right) / _Size), 0);
    ShineOver(s, heat.rgb, heat.a);
}
