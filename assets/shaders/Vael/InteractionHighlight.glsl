// An outline round a thing: its back faces, moved outwards.
@draw queue=transparent lit=off faces=back
@value colour _Color = 1 0.7 0.23 1
@value float _Width = 0.006 // metres near the eye; farther away, it is 0.2 % of the distance

@vertex
void MoveVertex(inout Vertex v) {
    DrawRecord record = drawRecords[inRecord];
    vec4 place = vec4(v.position, 1);
    float away = length(vec3(dot(record.x, place), dot(record.y, place), dot(record.z, place)));
    vec3 normal = vec3(dot(record.x.xyz, v.normal), dot(record.y.xyz, v.normal), dot(record.z.xyz, v.normal));
    v.shift += normal * inversesqrt(max(dot(normal, normal), 1e-12)) * max(_Width, away * 0.002);
}

@fragment
void FillSurface(inout Surface s) {
    s.colour = _Color.rgb / view.time.z;
    s.alpha = _Color.a;
}
