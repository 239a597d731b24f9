// Where places are in pictures of the whole moon: one tile for each cube face, three across and two high.

const vec3 FaceAxis[6] = vec3[](vec3(1, 0, 0), vec3(-1, 0, 0), vec3(0, 1, 0), vec3(0, -1, 0), vec3(0, 0, 1), vec3(0, 0, -1));
const vec3 FaceAlong[6] = vec3[](vec3(0, 0, -1), vec3(0, 0, 1), vec3(1, 0, 0), vec3(1, 0, 0), vec3(1, 0, 0), vec3(-1, 0, 0));
const vec3 FaceAcross[6] = vec3[](vec3(0, 1, 0), vec3(0, 1, 0), vec3(0, 0, -1), vec3(0, 0, 1), vec3(0, 1, 0), vec3(0, 1, 0));

int FaceOf(vec3 way) {
    vec3 size = abs(way);
    if (size.x >= size.y && size.x >= size.z) return way.x > 0 ? 0 : 1;
    if (size.y >= size.z) return way.y > 0 ? 2 : 3;
    return way.z > 0 ? 4 : 5;
}

// Returns where a direction meets the plane of a cube face: -1 to 1 along both axes on the face itself.
vec2 PlaceOnFace(vec3 way, int face) { return vec2(dot(way, FaceAlong[face]), dot(way, FaceAcross[face])) / dot(way, FaceAxis[face]); }

vec2 PlaceInPicture(vec2 onFace, int face) { return ((onFace * 0.5 + 0.5) * 0.95 + 0.025 + vec2(face % 3, face / 3)) / vec2(3, 2); }
