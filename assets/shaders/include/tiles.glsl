// The ground's fine shape, from tiles that are painted ahead of time (`GroundTiles.h`): each as dust and as
// the rock below.
@value texture-array _GroundTiles

const vec3 TileWidths = vec3(126, 18, 2.07); // metres
// Each size is turned by another angle, so that the eye finds no repetition.
const vec2 TileTurns[3] = vec2[](vec2(0.7986, 0.6018), vec2(1, 0), vec2(0.2756, 0.9613));
// How strongly the tones of each size show: the finest most, so that grain stays visible when the sun is
// behind the viewer. Wide ones would look smeared.
const vec3 ToneShares = vec3(0.7, 0.9, 1.9);
// Added to the mip level, so that a finer one is read. A mip of exactly the right size blurs surfaces seen at
// a low angle.
#ifdef SIMPLE
const float TileBias = -0.7;
#else
const float TileBias = -0.35;
#endif

struct Fine {
    vec2 slope; // on the plane onto which the tiles are laid
    float tone; // 0 on average; bright places have more
    float dust; // 1: dust, 0: rock. Dust stays longest in hollows.
};

vec2 Turned(vec2 v, vec2 turn) { return vec2(v.x * turn.x - v.y * turn.y, v.x * turn.y + v.y * turn.x); }
vec2 TurnedBack(vec2 v, vec2 turn) { return vec2(v.x * turn.x + v.y * turn.y, v.y * turn.x - v.x * turn.y); }

#ifndef VERTEX_STAGE
// Adds a tile of one size. `ragged` is how far its heights move the border between dust and rock, `seen` how
// much of it is visible.
void AddTexel(inout Fine fine, vec4 texel, int scale, float ragged, float seen) {
    // Where dust meets rock, wide shapes fade, or a line would show there.
    float whole = scale < 2 ? min(abs(fine.dust - 0.5) * 4, 1.0) * seen : seen;
    fine.slope += TurnedBack(texel.xy * 4 - 2, TileTurns[scale]) * whole;
    fine.tone += (texel.z - 0.5) * whole * ToneShares[scale];
    fine.dust += (1 - abs(2 * fine.dust - 1)) * ragged * (0.5 - texel.w) * seen;
}
// Returns the place in the texture: dust has its first three layers, rock the other three. So rock costs no
// extra sample.
vec3 OnLayer(Fine fine, vec2 at, int scale) { return vec3(at, float(scale) + (fine.dust < 0.5 ? 3 : 0)); }
#if defined(NO_ANISOTROPY) && !defined(SIMPLE)
// Takes several samples where a pixel covers a long, narrow strip of a tile, as on ground seen at a low
// angle. A graphics card does so automatically.
vec4 TexelAlong(vec3 at, vec2 right, vec2 above) {
    float x = right.x * right.x + above.x * above.x, y = right.y * right.y + above.y * above.y, both = right.x * right.y + above.x * above.y;
    float half_ = (x + y) / 2, apart = length(vec2((x - y) / 2, both)), long_ = half_ + apart;
    vec2 way = x > y ? vec2(long_ - y, both) : vec2(both, long_ - x);
    float length_ = sqrt(long_), width = sqrt(max(half_ - apart, long_ / 256));
    way *= length_ / max(length(way), 1e-12);
    int looks = int(clamp(ceil(length_ / width), 1.0, 12.0));
    float mip = log2(max(length_ / float(looks), width) * 1024) + TileBias;
    vec4 sum = vec4(0);
    for (int i = 0; i < looks; i++) sum += textureLod(_GroundTiles, vec3(at.xy + way * ((float(i) + 0.5) / float(looks) - 0.5), at.z), mip);
    return sum / float(looks);
}
#else
vec4 TexelAlong(vec3 at, vec2 right, vec2 above) { return textureGrad(_GroundTiles, at, right * exp2(TileBias), above * exp2(TileBias)); }
#endif
void AddTile(inout Fine fine, vec2 at, int scale, float ragged, float seen) {
#if defined(NO_ANISOTROPY) && !defined(SIMPLE)
    vec4 texel = TexelAlong(OnLayer(fine, at, scale), dFdx(at), dFdy(at));
#else
    vec4 texel = texture(_GroundTiles, OnLayer(fine, at, scale), TileBias);
#endif
    AddTexel(fine, texel, scale, ragged, seen);
}
#endif
