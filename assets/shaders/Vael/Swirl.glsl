// Dust that is sucked into a pipe in spirals. Texture coordinate u runs round the swirl, v from its wide end
// to the pipe.
@draw queue=transparent lit=off depth-write=off shadow=off faces=both
@value float _Arms = 3
@value float _Twist = 1
@value float _Show = 0
@value float _Phase = 0

void FillSurface(inout Surface s) {
    float turn = s.uv.x * _Arms + s.uv.y * _Twist + _Phase;
    float wave = 0.5 + 0.5 * cos(turn * 6.2831853), arm = wave * wave * wave;
    float ends = smoothstep(0.0, 0.25, s.uv.y) * (1 - smoothstep(0.8, 1.0, s.uv.y));
    s.colour = vec3(0.5, 0.48, 0.46);
    s.alpha = arm * ends * _Show;
}
