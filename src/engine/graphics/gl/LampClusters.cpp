#include "engine/graphics/gl/LampClusters.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Environment.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/gl/GlShaders.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"

#include <algorithm>
#include <bit>

namespace engine {
namespace {

// Depths in metres between which the view is cut into slices. Whatever is nearer or farther counts as part of
// the first or last slice.
constexpr float NearestSlice = 0.5f, FarthestSlice = 2000;

struct Found {
    const Light* light;
    Vec3 position;
    float importance;
};

LampData DataOf(const Light& light, Vec3 position) {
    LampData data;
    data.position = Vec4(position, 1 / (light.range * light.range));
    data.direction = Vec4(light.Object().ForwardAxis(), std::bit_cast<float>(light.mask));
    data.colour = light.colour.Linear() * light.intensity;
    data.cone = Vec4(0, 1, 0, 0);
    data.shadow = Vec4(-1, 0, 0, light.besideEye ? 1 : 0);
    if (light.kind == Light::Kind::Spot) {
        float outer = std::cos(std::min(light.angle, 179.0f) * DegreesToRadians / 2);
        float inner = std::cos(std::min(light.innerAngle, light.angle * 0.99f) * DegreesToRadians / 2);
        data.cone.x = 1 / std::max(inner - outer, 1e-4f);
        data.cone.y = -outer * data.cone.x;
    }
    return data;
}

// Turns the player's own lamp into one of a room's lamps. It shines from farther back, so that near things
// don't get too bright.
LampData AmongOthers(LampData worn) {
    constexpr float Behind = 3, Strength = 3.5f; // metres behind the lamp; factor of its brightness
    float range = 1 / std::sqrt(worn.position.w) + Behind;
    worn.position = Vec4(Vec3(worn.position) - Vec3(worn.direction) * Behind, 1 / (range * range));
    worn.colour *= Strength;
    return worn;
}

/// Two colours from which those of all lamps are mixed: the first lamp's, and the one that differs most.
struct MixedColours {
    Vec3 first{1}, second{0};

    MixedColours(std::span<const LampData> round, std::span<const LampData> spots) {
        constexpr float Same = 1e-3f;
        float most = Same;
        const LampData* lead = round.empty() ? spots.data() : round.data();
        if (round.empty() && spots.empty()) return;
        first = Even(lead->colour);
        for (auto list : {round, spots}) {
            for (const LampData& lamp : list) {
                Vec3 colour = Even(lamp.colour);
                float apart = LengthSquared(colour - first * (Dot(colour, first) / Dot(first, first)));
                if (apart > most) {
                    most = apart;
                    second = colour;
                }
            }
        }
    }
    Vec2 SharesOf(Vec3 colour) const {
        float aa = Dot(first, first), ab = Dot(first, second), bb = Dot(second, second),
              area = aa * bb - ab * ab;
        float a = Dot(colour, first), b = Dot(colour, second);
        Vec2 shares = bb > 0 ? Vec2(a * bb - b * ab, b * aa - a * ab) / area : Vec2(a / aa, 0);
        return shares.y < 0 ? Vec2(a / aa, 0) : shares.x < 0 ? Vec2(0, b / bb) : shares;
    }

private:
    static Vec3 Even(Vec4 colour) { return Vec3(colour) / std::max({colour.r, colour.g, colour.b, 1e-6f}); }
};

/// Removes the nearest lamp with `besideEye` from the list and returns it, or a dark one if there is none.
/// Usually it is the player's own: crewmates' lamps are farther from the eye.
LampData TakeWorn(std::vector<Found>& lamps) {
    auto nearest = std::ranges::min_element(lamps, {}, [](const Found& lamp) {
        return std::pair(!lamp.light->besideEye, LengthSquared(lamp.position));
    });
    if (nearest == lamps.end() || !nearest->light->besideEye) return {};
    LampData worn = DataOf(*nearest->light, nearest->position);
    lamps.erase(nearest);
    return worn;
}

/// Returns how bright a room's walls look in the light of these lamps.
float Brightness(std::span<const LampData> lamps) {
    constexpr float Paint = 0.25f; // the share of light that the walls reflect
    Vec3 middle(0);
    for (const LampData& lamp : lamps) middle += Vec3(lamp.position) / float(lamps.size());
    float sum = 0;
    for (const LampData& lamp : lamps) {
        float squared = LengthSquared(Vec3(lamp.position) - middle);
        sum += lamp.colour.g * std::max(1 - squared * lamp.position.w, 0.0f) / (squared + 4);
    }
    return sum * Paint;
}

} // namespace

void LampClusters::Gather(const Camera& camera, Suns shining) {
    suns = shining;
    lamps.clear();
    balls.clear();
    sets.clear();
    setsFor.clear();
    inCells.clear();
    shadowMaps.clear();
    toSpots.clear();
    roundShadows = 0;
    worn = {};
    cells.assign(Across * High * Deep, glm::uvec2(0));
    depthScale = float(Deep) / std::log2(FarthestSlice / NearestSlice);
    depthOffset = -std::log2(NearestSlice) * depthScale;

    std::vector<Found> found;
    DVec3 eye = camera.Object().ExactPosition();
    auto planes = camera.Planes();
    view = planes;
    ForEachRunning<Light>([&](Light& light) {
        if (light.kind == Light::Kind::Sun || light.intensity <= 0 || light.range <= 0) return;
        Vec3 position(light.Object().ExactPosition() - eye);
        bool seen = std::all_of(planes.begin(), planes.end(),
                                [&](Vec4 p) { return Dot(Vec3(p), position) + p.w > -light.range; });
        if (seen)
            found.push_back(
                {&light, position, light.intensity * light.range / std::max(Length(position), 1.0f)});
    });
    if (CurrentGraphicsSettings().simple) worn = TakeWorn(found);
    std::sort(found.begin(), found.end(),
              [](const Found& a, const Found& b) { return a.importance > b.importance; });
    found.resize(std::min(found.size(), size_t(std::max(CurrentGraphicsSettings().mostLamps, 0))));

    std::vector<Ball> seen;
    Quat toView = Inverse(camera.Object().Rotation());
    for (const Found& lamp : found) {
        lamps.push_back(DataOf(*lamp.light, lamp.position));
        if (lamp.light->shadows != LightShadows::Off && camera.shadows && !CurrentGraphicsSettings().simple)
            AddShadow(*lamp.light, lamp.position, lamps.back());
        Ball ball{lamp.position, lamp.light->range};
        if (lamp.light->kind == Light::Kind::Spot &&
            lamp.light->angle < 90) { // a ball round the cone is smaller
            float along =
                lamp.light->range / (2 * std::pow(std::cos(lamp.light->angle * DegreesToRadians / 2), 2.0f));
            ball = {lamp.position + Vec3(lamps.back().direction) * along, along};
        }
        balls.push_back(ball);
        seen.push_back({toView * ball.centre, ball.radius});
    }
    if (!lamps.empty() && !CurrentGraphicsSettings().simple) Sort(camera, seen);
}

bool LampClusters::Reach(const GatheredItem& item, Counts counts) const {
    const Bounds& box = item.mesh->Box();
    Vec3 middle = box.Centre(), half = box.Extents();
    for (uint32_t i = 0; i < item.count; i++) {
        DrawRecord r = item.Record(i);
        if (r.more & DrawRecord::Bones) return !balls.empty(); // bones may move its vertices out of its box
        auto place = [&](const Vec4& row) { return Dot(Vec3(row), middle) + row.w; };
        auto size = [&](const Vec4& row) { return Dot(glm::abs(Vec3(row)), half); };
        Vec3 centre(place(r.x), place(r.y), place(r.z)), extents(size(r.x), size(r.y), size(r.z));
        for (size_t k = 0; k < balls.size(); k++) {
            Vec3 away = glm::max(glm::abs(centre - balls[k].centre) - extents, Vec3(0));
            if ((std::bit_cast<uint32_t>(lamps[k].direction.w) & r.lightMask) &&
                Length(away) < balls[k].radius * counts.part)
                return true;
        }
    }
    return false;
}

LampClusters::ThingLight LampClusters::LightOn(const GatheredItem& item) {
    constexpr size_t Few = 4;
    // In daylight, a lamp's light only shows on the ground and its rocks within this share of its range, and
    // on the ground only within this many metres from the eye.
    constexpr float SeenByDay = 0.4f, SeenWithin = 40;
    const Shader::State& state = item.material->DrawState();
    using Lamps = GatheredItem::Lamps;
    Counts counts;
    if (state.fewLamps)
        counts = {Lerp(1.0f, SeenByDay, suns.daylight), Lerp(FarthestSlice, SeenWithin, suns.daylight)};
    bool reached = item.lamps == Lamps::All, byPlace = item.lamps == Lamps::ByPlace;
    uint64_t seen = ~0ull;
    // The ground fills half of the picture, so it gets only those lamps that light the part in view.
    if (state.ground) {
        if (!reached) seen = byPlace && Reach(item, counts) ? SeenOn(item, counts) : 0;
        bool dark = byPlace ? worn.colour == Vec4(0) : item.lamps == Lamps::None;
        if (!seen && dark) return {ViewWay::NoLamp};
    }
    SetFor things{.mask = item.Record(0).lightMask, .most = state.fewLamps ? Few : LampSet::Most};
    // A thing is in a room if no sun may shine on it. At night there may be no sun at all. Only things in the
    // room near the eye count as inside then: otherwise, everything would need other programs at once.
    uint32_t outside = suns.mask ? suns.mask : ~Environment::Current().room.lightMask;
    things.inRoom = !(things.mask & outside) && !state.fewLamps;
    things.largeFaces = things.inRoom && HasLargeFaces(item);
    if (!things.inRoom && !state.ground && !reached && !Reach(item, counts)) return {ViewWay::OneLamp};
    things.seen = state.fewLamps ? seen : SeenOn(item, counts);
    auto known = std::find(setsFor.begin(), setsFor.end(), things);
    if (known == setsFor.end()) {
        sets.push_back(MakeSet(things));
        known = setsFor.insert(setsFor.end(), things);
    }
    return {things.inRoom ? ViewWay::Room : 0, uint16_t(known - setsFor.begin())};
}

// Most lamps of a building are round the corner from the walls that the eye sees, and most lamps on a piece
// of ground are far from the part in view. But each one costs time in every pixel, so this leaves them out.
uint64_t LampClusters::SeenOn(const GatheredItem& item, Counts counts) const {
    constexpr float Large = 3;              // log2 of the least radius in metres, except for ground
    constexpr uint32_t MostIndices = 6'000; // with more, this would take longer than it saves
    MeshData::Part range = item.mesh->Range(item.part, item.level);
    DrawRecord r = item.Record(0);
    const Shader::State& state = item.material->DrawState();
    bool small = item.size < Large, thin = state.faces == Faces::Both;
    if ((!state.ground && (small || thin)) || item.count > 1 || range.count > MostIndices || item.bothFaces ||
        (r.more & DrawRecord::Bones))
        return ~0ull;
    const MeshData& data = item.mesh->Data();
    auto corner = [&](uint32_t i) {
        Vec4 p(data.positions[data.indices[range.first + i]], 1);
        return Vec3(glm::dot(r.x, p), glm::dot(r.y, p), glm::dot(r.z, p));
    };
    uint64_t shining = 0;
    for (size_t i = 0; i < std::min<size_t>(lamps.size(), 64); i++)
        if (std::bit_cast<uint32_t>(lamps[i].direction.w) & r.lightMask) shining |= 1ull << i;
    uint64_t unseen = shining;
    for (uint32_t i = 0; i < range.count && unseen; i += 3) {
        Vec3 a = corner(i), b = corner(i + 1), c = corner(i + 2);
        Vec3 face = Cross(b - a, c - a) * (item.mirrored ? -1.0f : 1.0f);
        if (Dot(face, a) < 0) LookAt(a, b, c, Normalize(face), counts, unseen);
    }
    return shining & ~unseen;
}

void LampClusters::LookAt(Vec3 a, Vec3 b, Vec3 c, Vec3 face, Counts counts, uint64_t& unseen) const {
    // Metres from a triangle's middle to its farthest corner. Smaller triangles aren't divided any further.
    constexpr float Small = 1.5f;
    // Sine of the angle at which bumps on a triangle may still face a lamp that is behind it.
    constexpr float Bumps = 0.3f;
    Vec3 middle = (a + b + c) / 3.0f;
    float radius = std::max({Distance(a, middle), Distance(b, middle), Distance(c, middle)});
    if (Length(middle) - radius > counts.within ||
        std::ranges::any_of(view, [&](Vec4 p) { return Dot(Vec3(p), middle) + p.w < -radius; }))
        return;
    uint64_t shine = 0;
    for (uint64_t left = unseen; left; left &= left - 1) {
        int i = std::countr_zero(left);
        const LampData& lamp = lamps[size_t(i)];
        Vec3 way = Vec3(lamp.position) - middle;
        float away = Length(way), nearest = std::max(away - radius, 0.0f);
        float cone = lamp.cone.y * away - lamp.cone.x * Dot(way, Vec3(lamp.direction));
        if (nearest * nearest * lamp.position.w < counts.part * counts.part &&
            Dot(face, way) > -Bumps * (away + radius) &&
            cone > -radius * (lamp.cone.x + std::abs(lamp.cone.y)))
            shine |= 1ull << i;
    }
    if (radius < Small) unseen &= ~shine;
    if (radius < Small || !shine) return;
    Vec3 ab = (a + b) / 2.0f, bc = (b + c) / 2.0f, ca = (c + a) / 2.0f;
    for (auto [p, q, s] : {std::array{a, ab, ca}, {ab, b, bc}, {ca, bc, c}, {ab, bc, ca}})
        LookAt(p, q, s, face, counts, unseen);
}

bool LampClusters::HasLargeFaces(const GatheredItem& item) {
    constexpr float Large = 4.5f; // an edge's length in metres; most lamps are this far from what they light
    if (2 * std::exp2(item.size) < Large) return false;
    const Mesh& mesh = *item.mesh;
    Edge& edge = edges[{mesh.Slot(), item.part, item.level}];
    if (edge.mesh != mesh.Number() || edge.vertices != mesh.VertexRevision() ||
        edge.indices != mesh.IndexRevision()) {
        edge = {mesh.Number(), mesh.VertexRevision(), mesh.IndexRevision()};
        const std::vector<Vec3>& positions = mesh.Data().positions;
        MeshData::Part part = mesh.Range(item.part, item.level);
        const uint32_t* corners = mesh.Data().indices.data() + part.first;
        for (uint32_t i = 0; i < part.count; i++) {
            uint32_t next = i % 3 == 2 ? i - 2 : i + 1;
            edge.length = std::max(edge.length, Distance(positions[corners[i]], positions[corners[next]]));
        }
    }
    DrawRecord r = item.Record(0);
    float scale = 0;
    for (int axis = 0; axis < 3; axis++)
        scale = std::max(scale, Length(Vec3(r.x[axis], r.y[axis], r.z[axis])));
    return edge.length * scale > Large;
}

// Collects the most important lamps that shine on these things, up to a limit.
LampSet LampClusters::MakeSet(const SetFor& things) const {
    std::vector<LampData> round, spots;
    uint64_t seenRound = 0, seenSpots = 0; // a bit for each lamp in these lists
    auto add = [&](const LampData& lamp, bool seen) {
        bool shines = std::bit_cast<uint32_t>(lamp.direction.w) & things.mask, spot = lamp.cone.x != 0;
        std::vector<LampData>& to = spot ? spots : round;
        bool full = things.inRoom ? to.size() == (spot ? LampSet::SpotsInRoom : LampSet::RoundInRoom)
                                  : round.size() + spots.size() == things.most;
        if (!shines || full) return;
        (spot ? seenSpots : seenRound) |= uint64_t(seen) << to.size();
        to.push_back(lamp);
    };
    if (things.inRoom && worn.colour != Vec4(0)) add(AmongOthers(worn), true);
    // A room's own lamps come before those that crewmates wear: otherwise, walls would flicker as crewmates
    // pass.
    for (bool ofCrew : {false, true}) {
        for (size_t i = 0; i < lamps.size(); i++) {
            bool isWorn = things.inRoom && lamps[i].shadow.w > 0;
            if (isWorn == ofCrew) add(lamps[i], i >= 64 || (things.seen >> i & 1));
        }
    }

    LampSet set;
    MixedColours colours(round, spots);
    size_t at = 0;
    auto put = [&](const std::vector<LampData>& list, uint64_t seen) {
        for (size_t i = 0; i < list.size(); i++) {
            if (!(seen >> i & 1)) continue;
            const LampData& lamp = list[i];
            set.lamps[at++] = {lamp.position,
                               Vec4(colours.SharesOf(Vec3(lamp.colour)), lamp.cone.x, lamp.cone.y),
                               Vec4(Vec3(lamp.direction), 0)};
        }
    };
    if (things.inRoom) at = LampSet::RoundInRoom - size_t(std::popcount(seenRound));
    set.colours[0] = Vec4(colours.first, Brightness(round));
    set.colours[1] =
        Vec4(colours.second, float(things.largeFaces || !things.inRoom ? at : LampSet::RoundInRoom));
    put(round, seenRound);
    put(spots, seenSpots);
    return set;
}

void LampClusters::AddShadow(const Light& light, Vec3 position, LampData& data) {
    float texels = float(CurrentGraphicsSettings().lampShadowAtlas / 2);
    if (light.kind == Light::Kind::Spot && toSpots.size() < size_t(MostSpots)) {
        float spread = std::tan(std::min(light.angle, 150.0f) * DegreesToRadians / 2);
        int layer = int(toSpots.size());
        AddMap(light, position, glm::mat3_cast(light.Object().Rotation()), spread, layer);
        // From -1..1 to 0..1 across the map
        Mat4 half = glm::transpose(
            Mat4(Vec4(0.5f, 0, 0, 0.5f), Vec4(0, 0.5f, 0, 0.5f), Vec4(0, 0, 1, 0), Vec4(0, 0, 0, 1)));
        toSpots.push_back(half * shadowMaps.back().toClip);
        data.shadow = Vec4(float(layer), light.shadowStrength, 2 * spread / texels, data.shadow.w);
    } else if (light.kind == Light::Kind::Point && roundShadows < MostRound) {
        // Half the width of what a map shows, at a distance of 1 m from the lamp. With 1, a map would show
        // exactly a quarter turn; the rest is for soft shadows at the edges.
        constexpr float Spread = 1.04f;
        int first = MostSpots + 6 * roundShadows++;
        // In the order in which `RoundShadow` in `include/lighting.glsl` finds them: towards +x, -x, +y, -y,
        // +z, -z
        for (int side = 0; side < 6; side++) {
            Vec3 forward(0), up = side / 2 == 1 ? Forward : Up;
            forward[side / 2] = side % 2 == 0 ? 1 : -1;
            AddMap(light, position, Mat3(Cross(up, forward), up, forward), Spread, first + side);
        }
        data.shadow = Vec4(float(first), light.shadowStrength, 2 * Spread / texels, data.shadow.w);
        data.cone.z = light.shadowNear;
        data.cone.w = 0.5f / Spread;
    }
}

// `axes` are right, up and forward of the map's view. `spread` is half the width of what it sees at a
// distance of 1 m.
void LampClusters::AddMap(const Light& light, Vec3 position, const Mat3& axes, float spread, int layer) {
    auto row = [&](Vec3 axis, float scale) { return Vec4(axis * scale, -Dot(axis, position) * scale); };
    Vec4 x = row(axes[0], 1 / spread), y = row(axes[1], 1 / spread), w = row(axes[2], 1);
    Vec4 near(0, 0, 0, light.shadowNear), far(0, 0, 0, light.range);
    shadowMaps.push_back({layer,
                          glm::transpose(Mat4(x, y, near, w)),
                          {{w + x, w - x, w + y, w - y, w - near, far - w},
                           6,
                           light.casterMask & light.mask,
                           0,
                           spread * light.range / float(CurrentGraphicsSettings().lampShadowAtlas)}});
}

void LampClusters::Sort(const Camera& camera, const std::vector<Ball>& seen) {
    Mat4 projection = camera.ProjectionMatrix();
    struct Box {
        uint32_t low[3], high[3]; // both ends are included
    };
    std::vector<Box> boxes;
    for (const Ball& ball : seen) {
        float nearest = std::max(ball.centre.z - ball.radius, 1e-3f),
              farthest = std::max(ball.centre.z + ball.radius, nearest);
        auto slice = [&](float depth) {
            return uint32_t(std::clamp(std::log2(depth) * depthScale + depthOffset, 0.0f, float(Deep - 1)));
        };
        Box box{{0, 0, slice(nearest)}, {0, 0, slice(farthest)}};
        for (int axis = 0; axis < 2; axis++) {
            // Dividing by the nearest and the farthest depth gives bounds that surely contain the ball on the
            // picture.
            float scale = projection[axis][axis], low = ball.centre[axis] - ball.radius,
                  high = ball.centre[axis] + ball.radius;
            if (!camera.orthographicHeight) {
                low = std::min(low / nearest, low / farthest);
                high = std::max(high / nearest, high / farthest);
            }
            float cellCount = float(axis == 0 ? Across : High);
            auto cell = [&](float at) {
                return uint32_t(std::clamp((at * scale * 0.5f + 0.5f) * cellCount, 0.0f, cellCount - 1));
            };
            box.low[axis] = cell(low);
            box.high[axis] = cell(high);
        }
        boxes.push_back(box);
    }
    auto forEachCell = [&](auto&& body) {
        for (uint32_t lamp = 0; lamp < boxes.size(); lamp++) {
            const Box& box = boxes[lamp];
            for (uint32_t z = box.low[2]; z <= box.high[2]; z++) {
                for (uint32_t y = box.low[1]; y <= box.high[1]; y++) {
                    for (uint32_t x = box.low[0]; x <= box.high[0]; x++)
                        body(cells[(z * High + y) * Across + x], lamp);
                }
            }
        }
    };
    forEachCell([](glm::uvec2& cell, uint32_t) { cell.y++; });
    uint32_t end = 0;
    for (glm::uvec2& cell : cells) {
        cell.x = end;
        end += cell.y;
        cell.y = 0;
    }
    inCells.resize(end);
    forEachCell([&](glm::uvec2& cell, uint32_t lamp) { inCells[cell.x + cell.y++] = lamp; });
}

} // namespace engine
