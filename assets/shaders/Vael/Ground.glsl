// The moon's ground: dust on rock.
#include "include/noise.glsl"
@draw faces=both
@value float _UncutSurface = 0
@value float _ShownDetail = 1
@value vec3 _ChunkCentre

@vertex
void MoveVertex(inout Vertex v) {
    if (_UncutSurface > 0) v.position += v.extra.xyz * (1 - _ShownDetail);
}

@fragment
void FillSurface(inout Surface s) {
    float crater = s.vertexColour.r, rim = s.vertexColour.g, dust = s.vertexColour.b;
    s.colour = mix(vec3(0.23, 0.225, 0.22), vec3(0.36, 0.35, 0.34), dust) * (1 - 0.12 * crater + 0.15 * rim);
    s.dust = 1;
}
