// The moon on screens with a night sky. It turns in the sun, and a ring round it fills up with `_Progress`.
@use canvas
@value texture _VaelMap = normal // from `VaelMap`
@value float _VaelSize = 0.64    // the moon's width as a share of the square
@value float _RingRadius = 0.79
@value float _RingWidth = 0      // 0: no ring
@value float _Progress = 0
@value float _Angle = 0
@value colour _RingColor = 1 0.48 0.18 1

vec3 Ground(vec2 on, float texel) {
    vec3 out_ = vec3(on, sqrt(max(1 - dot(on, on), 0.0)));
    float east = atan(out_.x, out_.z) + _Angle, north = asin(clamp(out_.y, -1.0, 1.0));
    vec3 ground = textureLod(_VaelMap, vec2(east / 6.2831853 + 0.5, north / 3.1415927 + 0.5), 0.0).rgb;
    vec2 slope = (ground.xy - 0.5) * 4;
    vec3 along = normalize(vec3(out_.z, 0, -out_.x)), up = cross(out_, along);
    vec3 normal = normalize(out_ - (along * slope.x + up * slope.y) * 0.35);
    float sun = max(dot(normal, normalize(vec3(-0.62, 0.42, 0.66))), 0.0);
    return vec3(0.95, 0.93, 0.90) * (0.5 + 0.5 * ground.z) * (0.025 + 1.05 * pow(sun, 0.7));
}

vec4 Pixel() {
    vec2 p = canvas.uv * 2 - 1;
    float far = length(p), texel = fwidth(p.x);
    float disc = 1 - smoothstep(_VaelSize - texel, _VaelSize + texel, far);
    vec4 result = disc > 0 ? vec4(Ground(p / _VaelSize, texel), disc) : vec4(0);
    if (_RingWidth > 0) {
        float ring = 1 - smoothstep(_RingWidth - texel, _RingWidth + texel, abs(far - _RingRadius));
        float around = fract(atan(p.x, p.y) / 6.2831853);
        vec4 colour = around < _Progress ? vec4(ToShown(_RingColor.rgb), 1) : vec4(1, 1, 1, 0.16);
        if (ring > 0) result = vec4(colour.rgb, ring * colour.a);
    }
    return result * canvas.colour;
}
