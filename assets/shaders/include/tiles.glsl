// The ground's fine shape, from tiles that are painted ahead of time (`GroundTiles.h`): each as dust and as the rock below.
@value texture-array _GroundTiles

const vec3 TileWidths = vec3(126, 18, 2.07); // metres
const vec2 TileTurns[3] = vec2[](vec2(0.7986, 0.6018), vec2(1, 0), vec2(0.2756, 0.9613)); // so that no eye finds a repetition
#ifdef SIMPLE
const float TileBias = -0.7; // one mip of the right size blurs what lies flat before the eye
#else
const float TileBias = -0.35;
#endif

struct Fine {
    vec2 slope; // on the plane onto which the tiles are laid
    float tone; // round 0
    float dust; // 1: dust, 0: rock. It stays longest in hollows.
};

vec2 Turned(vec2 v, vec2 turn) { return vec2(v.x * turn.x - v.y * turn.y, v.x * turn.y + v.y * turn.x); }
vec2 TurnedBack(vec2 v, vec2 turn) { return vec2(v.x * turn.x + v.y * turn.y, v.y * turn.x - v.x * turn.y); }

#ifndef VERTEX_STAGE
void AddTexel(inout Fine fine, vec4 texel, int scale, float ragged, float seen) {
    // Where one layer gives way to the other, wide shapes fade, or a line would show there.
    float whole = scale < 2 ? min(abs(fine.dust - 0.5) * 10, 1) * seen : seen;
    fine.slope += TurnedBack(texel.xy * 4 - 2, TileTurns[scale]) * whole;
    fine.tone += (texel.z - 0.5) * whole;
    fine.dust += (1 - abs(2 * fine.dust - 1)) * ragged * (0.5 - texel.w) * seen;
}
// Rock costs no look of its own: only the layer differs. `ragged` is how far this scale moves the border.
vec3 OnLayer(Fine fine, vec2 at, int scale) { return vec3(at, float(scale) + (fine.dust < 0.5 ? 3 : 0)); }
void AddTile(inout Fine fine, vec2 at, int scale, float ragged, float seen) {
    AddTexel(fine, texture(_GroundTiles, OnLayer(fine, at, scale), TileBias), scale, ragged, seen);
}
#endif
