#include "rules/leisure/HockeyTable.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"

#include <utility>

namespace {

using Table = HockeyTable;

// Shares of the speed that are left after a bounce
constexpr float RailBounce = 0.85f, MalletBounce = 0.8f;
// Metres per second. A puck in a goal moves on at `IntoGoal` at least, and a mallet returns to its place at
// `RestSpeed` when nobody plays there, or the crewmate has gone silent. If a crewmate's puck suddenly changes
// its velocity by more than `AudibleHit`, it counts as struck.
constexpr float FastestPuck = 4.5f, IntoGoal = 0.4f, RestSpeed = 1;
constexpr float PlayerSpeed = 6, ComputerSpeed = 1.7f;
constexpr float AudibleHit = 0.7f;
constexpr float Drag = 0.35f;         // per second: how fast the puck loses its speed
constexpr float HeardMalletRate = 18; // per second: how fast a crewmate's mallet nears its reported place
// Seconds. The longer a glide, the more slowly a mallet follows its target, or the drawn puck the real one.
constexpr float PlayerGlide = 0.035f, ComputerGlide = 0.1f, ShownGlide = 0.05f;
constexpr float LongestFrame = 0.1f;
constexpr int MostTicks = 24, TicksASecond = 240; // steps of the simulation in a frame, and per second
// Seconds: from a goal to the next serve; from a win to the next game; for how long a crewmate's puck moves
// on without news; and after how much silence a crewmate is taken to be gone.
constexpr double ServeSeconds = 1.2, WinSeconds = 4, GuessSeconds = 0.4, SilentSeconds = 1.5;

// Metres. A mallet rests at `RestAt`, a puck is served at `ServeAt` and counts as a goal beyond `Scores`, all
// measured along the table from its middle. `Mouth` is half the width in which a puck can enter a goal. A
// puck and a mallet touch when their middles are `Touching` apart.
constexpr float RestAt = 0.8f, ServeAt = 0.45f;
constexpr float Mouth = Table::GoalHalf - Table::PuckRadius / 2;
constexpr float Scores = Table::HalfLength + 1.6f * Table::PuckRadius;
constexpr float Touching = Table::PuckRadius + Table::MalletRadius;
constexpr float HandOverBeyond = 0.02f; // metres past the middle line at which a crewmate takes over the puck
constexpr float Leap = 0.5f; // metres; a puck that moves farther at once, as for a serve, is drawn as jumping

float SideSign(int side) { return side ? 1.0f : -1.0f; }
float SignOf(float x) { return x < 0 ? -1.0f : 1.0f; }
Vec2 Signs(Vec2 v) { return {SignOf(v.x), SignOf(v.y)}; }

/// How far a point lies beyond the centre of the nearest corner's arc, along both axes.
Vec2 BeyondCorner(Vec2 at) {
    return glm::abs(at) - Vec2(Table::HalfLength - Table::Corner, Table::HalfWidth - Table::Corner);
}

/// A critically damped spring with a speed limit, which never goes past its target.
Vec2 Follow(Vec2 at, Vec2 target, Vec2& speed, float smoothSeconds, float seconds, float fastest) {
    float omega = 2 / smoothSeconds, x = omega * seconds;
    float fade = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    Vec2 off = at - target;
    float limit = fastest * smoothSeconds;
    if (Length(off) > limit) off *= limit / Length(off);
    Vec2 goal = at - off, push = (speed + off * omega) * seconds;
    speed = (speed - push * omega) * fade;
    Vec2 next = goal + (off + push) * fade;
    if (Dot(target - at, next - target) <= 0) return next;
    speed = Vec2(0);
    return target;
}

} // namespace

HockeyTable::HockeyTable() {
    Serve(0);
    puck.owner = -1;
    for (int side : {0, 1})
        mallets[size_t(side)].at = mallets[size_t(side)].target = {SideSign(side) * RestAt, 0};
}

// Who plays

int HockeyTable::LocalSide() const {
    return players[0] == Player::Local ? 0 : players[1] == Player::Local ? 1 : -1;
}

void HockeyTable::SetPlayers(Player left, Player right) {
    int before = LocalSide();
    std::array<Player, 2> old = std::exchange(players, {left, right});
    int local = LocalSide();
    if (local < 0) {
        if (before >= 0) puck.owner = -1;
        return;
    }
    size_t other = size_t(1 - local);
    bool joins = local != before;
    if (joins && players[other] == Player::Crewmate) {
        // The crewmate's messages set the puck and the score.
        puck.owner = -1;
        puckHeardAt = Never;
        return;
    }
    if (joins || old[other] != players[other]) NewGame(joins ? local : int(other));
}

bool HockeyTable::Still() const {
    if (players[0] != Player::Nobody || players[1] != Player::Nobody || HearsCrewmate()) return false;
    return serveAt == Never && newGameAt == Never && Mallet(0) == Vec2(-RestAt, 0) &&
           Mallet(1) == Vec2(RestAt, 0);
}

bool HockeyTable::Runs() const {
    int local = LocalSide();
    return local >= 0 && (players[size_t(1 - local)] != Player::Crewmate || puck.owner == local);
}

// The game

void HockeyTable::NewGame(int first) {
    newGameAt = Never;
    score = {};
    Serve(first);
    if (LocalSide() >= 0) Decided();
}

void HockeyTable::Serve(int side) {
    serveAt = Never;
    puck = {.turn = uint16_t(puck.turn + 1), .owner = int8_t(side), .at = {SideSign(side) * ServeAt, 0}};
    shownOff = Vec2(0);
}

/// While a crewmate's computer simulates the puck and sends news of it, only that computer serves. Otherwise
/// two clocks would start two games.
void HockeyTable::MayServe() {
    if (!Runs() && HearsCrewmate()) return;
    if (newGameAt != Never && clock >= newGameAt) return NewGame(server);
    if (serveAt == Never || clock < serveAt) return;
    Serve(server);
    if (Runs()) Decided();
}

void HockeyTable::Goal(int scorer) {
    if (score.Winner() >= 0) return;
    score.goals[size_t(scorer)]++;
    puck.velocity = Vec2(0);
    server = 1 - scorer;
    if (score.Winner() >= 0)
        newGameAt = clock + WinSeconds;
    else
        serveAt = clock + ServeSeconds;
    Scored(scorer);
}

void HockeyTable::Step(float seconds) {
    clock += double(seconds);
    for (int side : {0, 1}) {
        if (Plays(side) == Player::Computer) Aim(side);
    }
    MayServe();
    float span = std::min(seconds, LongestFrame);
    int ticks = std::min(int(std::ceil(span * TicksASecond)), MostTicks);
    Vec2 before = puck.at;
    for (int i = 0; i < ticks; i++) Tick(span / float(ticks));
    Ease(span, before);
    turned = FloorMod(turned + Length(puck.velocity) * 90 * span, 360.0f);
}

void HockeyTable::Tick(float seconds) {
    MoveMallet(0, seconds);
    MoveMallet(1, seconds);
    // After a hand-over the puck waits here until the other side reports it, so that the defender has the
    // full time to react.
    if (Runs())
        MovePuck(seconds);
    else if (clock < puckHeardAt + GuessSeconds && puckHeardAt > handedOver)
        Guess(seconds);
}

// Mallets

Vec2 HockeyTable::Reach(int side, Vec2 point) {
    constexpr float Nearest = 1.1f * MalletRadius;
    float sign = SideSign(side);
    Vec2 at(sign * Clamp(sign * point.x, Nearest, HalfLength - MalletRadius),
            Clamp(point.y, MalletRadius - HalfWidth, HalfWidth - MalletRadius));
    Vec2 beyond = BeyondCorner(at);
    float room = Corner - MalletRadius;
    if (beyond.x <= 0 || beyond.y <= 0 || Length(beyond) <= room) return at;
    return at + Signs(at) * (Normalize(beyond) * room - beyond);
}

void HockeyTable::MoveMallet(int side, float seconds) {
    MalletState& mallet = mallets[size_t(side)];
    Vec2 before = mallet.at, rest(SideSign(side) * RestAt, 0);
    if (Plays(side) == Player::Local) {
        mallet.at = Follow(before, mallet.target, mallet.glide, PlayerGlide, seconds, PlayerSpeed);
    } else if (Plays(side) == Player::Computer) {
        mallet.at = Follow(before, mallet.target, mallet.glide, ComputerGlide, seconds, ComputerSpeed);
    } else if (clock < mallet.heardAt + SilentSeconds) {
        mallet.at += (mallet.heard - before) * engine::Ease(HeardMalletRate, seconds);
    } else {
        float way = Distance(rest, before), step = RestSpeed * seconds;
        mallet.at = way <= step ? rest : before + (rest - before) * (step / way);
    }
    mallet.velocity = (mallet.at - before) / seconds;
}

/// Moves the opponent's mallet. It guards the goal while the puck is in the other half or out of play, and
/// against a fast puck that the mallet isn't behind. Otherwise it strikes the puck towards the other goal.
void HockeyTable::Aim(int side) {
    constexpr float BehindPuck = 0.0688f, Around = 0.02f, Slow = 0.6f;
    float sign = SideSign(side);
    if (sign * puck.at.x <= 0 || serveAt != Never || puck.inGoal)
        return Steer(side, {sign * 0.84f, Clamp(puck.at.y * 0.55f, -0.24f, 0.24f)});
    Vec2 goal(-sign * 1.1f, random::Range(-0.05f, 0.05f));
    Vec2 strike = puck.at - Normalize(goal - puck.at) * BehindPuck;
    bool comesFromBehind = std::abs(strike.x) >= std::abs(Mallet(side).x) + Around;
    if (comesFromBehind && Length(puck.velocity) >= Slow)
        return Steer(side, {sign * 0.86f, Clamp(puck.at.y, -0.25f, 0.25f)});
    Steer(side, strike);
}

// The puck

void HockeyTable::MovePuck(float seconds) {
    if (serveAt != Never || score.Winner() >= 0) return;
    Vec2 &at = puck.at, &velocity = puck.velocity;
    at += velocity * seconds;
    if (puck.inGoal) {
        float sign = SignOf(at.x);
        if (sign * velocity.x < IntoGoal) velocity.x = sign * IntoGoal;
        at.y = Clamp(at.y, PuckRadius - GoalHalf, GoalHalf - PuckRadius);
        if (std::abs(at.x) > Scores) Goal(at.x < 0 ? 1 : 0);
        return;
    }
    bool mouth = std::abs(at.y) < Mouth;
    if (mouth && std::abs(at.x) > HalfLength - PuckRadius) {
        puck.inGoal = true;
        return;
    }
    if (Contain(at, velocity, mouth)) Bounced(Hit::Rail, Length(velocity));
    PushPuck(mallets[0]);
    PushPuck(mallets[1]);
    Contain(at, velocity, std::abs(at.y) < Mouth); // a mallet may have pressed it into a rail
    velocity *= std::exp(-Drag * seconds);
    if (float speed = Length(velocity); speed > FastestPuck) velocity *= FastestPuck / speed;
    HandOver();
}

void HockeyTable::PushPuck(const MalletState& mallet) {
    Vec2 way = puck.at - mallet.at;
    if (Dot(way, way) >= Touching * Touching || Dot(way, way) < 1e-8f) return;
    way = Normalize(way);
    puck.at = mallet.at + way * Touching;
    float speed = Dot(puck.velocity - mallet.velocity, way);
    if (speed >= 0) return;
    puck.velocity -= way * (speed * (1 + MalletBounce));
    Bounced(Hit::Mallet, -speed);
}

/// Hands the puck over once it is in the other half, if a crewmate plays there.
void HockeyTable::HandOver() {
    int local = LocalSide(), other = 1 - local;
    if (local < 0 || Plays(other) != Player::Crewmate || SideSign(other) * puck.at.x <= HandOverBeyond)
        return;
    puck.owner = int8_t(other);
    puck.turn++;
    handedOver = clock;
    Decided();
}

bool HockeyTable::Contain(Vec2& at, Vec2& velocity, bool mouth) {
    constexpr float Room = Corner - PuckRadius;
    constexpr Vec2 Rails(HalfLength - PuckRadius, HalfWidth - PuckRadius);
    Vec2 beyond = BeyondCorner(at);
    if (beyond.x > 0 && beyond.y > 0 && !mouth) {
        float deep = Length(beyond) - Room;
        if (deep <= 0) return false;
        Vec2 out = Normalize(beyond) * Signs(at);
        at -= out * deep;
        float speed = Dot(out, velocity);
        if (speed > 0) velocity -= out * (speed * (1 + RailBounce));
        return speed > 0;
    }
    bool bounced = false;
    for (int axis : {0, 1}) {
        if (std::abs(at[axis]) <= Rails[axis] || (axis == 0 && mouth)) continue;
        float sign = SignOf(at[axis]);
        at[axis] = sign * Rails[axis];
        if (velocity[axis] * sign <= 0) continue;
        velocity[axis] *= -RailBounce;
        bounced = true;
    }
    return bounced;
}

/// Moves a crewmate's puck on, from where it was last reported to where it should be by now.
void HockeyTable::Guess(float seconds) {
    puck.at += puck.velocity * seconds;
    if (!puck.inGoal) {
        if (Contain(puck.at, puck.velocity, false)) Bounced(Hit::Rail, Length(puck.velocity));
        return;
    }
    puck.at.x = Clamp(puck.at.x, -Scores, Scores);
    puck.at.y = Clamp(puck.at.y, PuckRadius - GoalHalf, GoalHalf - PuckRadius);
}

/// Keeps the drawn puck from jumping when a crewmate simulates it: it glides on, and eases towards its
/// reported place.
void HockeyTable::Ease(float seconds, Vec2 before) {
    if (!Runs()) shownOff += before + puck.velocity * seconds - puck.at;
    shownOff *= std::exp(-seconds / ShownGlide);
    if (Length(shownOff) > Leap) shownOff = Vec2(0);
    Vec2 shown = ShownPuck(), any(0);
    Contain(shown, any, std::abs(shown.y) < Mouth);
    shown.x = Clamp(shown.x, -Scores, Scores);
    shownOff = shown - puck.at;
}

// With crewmates

bool HockeyTable::HearsCrewmate() const { return clock < puckHeardAt + SilentSeconds; }

void HockeyTable::HearMallet(int side, Vec2 at) {
    if (Plays(side) == Player::Local || Plays(side) == Player::Computer) return;
    MalletState& mallet = mallets[size_t(side)];
    mallet.heard = Reach(side, at);
    mallet.heardAt = clock;
}

bool HockeyTable::Counts(const Puck& told) const {
    if (!Runs() && !HearsCrewmate()) return true;
    auto newer = int16_t(told.turn - puck.turn);
    if (newer != 0) return newer > 0;
    return told.owner == puck.owner ? !Runs() : told.owner == 0;
}

void HockeyTable::Take(const Puck& told) {
    if (told.turn != puck.turn || told.owner != puck.owner)
        serveAt = Never;
    else if (float hit = Distance(told.velocity, puck.velocity); hit > AudibleHit)
        Bounced(Hit::Mallet, hit / 2); // the crewmate has struck it meanwhile
    shownOff += puck.at - told.at;
    puck = told;
    puckHeardAt = clock;
}

void HockeyTable::HearPuck(const Puck& told) {
    if (Counts(told)) Take(told);
}

void HockeyTable::HearServe(const Puck& told, const Score& goals) {
    // A later report of the same puck may have arrived first. Such reports contain no score, so it is still
    // taken from this message.
    if (told.turn != puck.turn || told.owner != puck.owner || !HearsCrewmate()) {
        if (!Counts(told)) return;
        Take(told);
    }
    score = goals;
    newGameAt = goals.Winner() >= 0 ? clock + WinSeconds : Never;
}

void HockeyTable::HearGoal(const Score& goals, int scorer) {
    if (Runs() || goals == score) return;
    score = goals;
    server = 1 - scorer;
    if (goals.Winner() >= 0)
        newGameAt = clock + WinSeconds;
    else
        serveAt = clock + ServeSeconds;
    Scored(scorer);
}
