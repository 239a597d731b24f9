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
// Rock costs no look of its own: only the layer differs. `ragged` is how far this scale moves the border.
void AddTile(inout Fine fine, vec2 at, int scale, float ragged, float seen) {
    vec4 texel = texture(_GroundTiles, vec3(at, float(scale) + (fine.dust < 0.5 ? 3 : 0)), TileBias);
    fine.slope += TurnedBack(texel.xy * 4 - 2, TileTurns[scale]) * seen;
    fine.tone += (texel.z - 0.5) * seen;
    fine.dust += (1 - abs(2 * fine.dust - 1)) * ragged * (0.5 - texel.w) * seen;
}
#endif
