#include "play/capsules/stations/VaelDepositIntakeDust.h"
#include "engine/graphics/LineRenderer.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "play/capsules/stations/IntakeDustData.h"
#include "rules/numbers/LightBits.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr const char *HeapMaterial = "Vael/Materials/DustFill", *ClumpMaterial = "Vael/Materials/Dust";
constexpr float Near = 0.01f; // changes of fill or frame below this aren't drawn
constexpr float NoWipe = -1e9f;

// Returns the lower of two heights, with a smooth change where they are about equal.
float SoftMin(float a, float b, float blend) {
    float h = std::max(blend - std::abs(a - b), 0.0f) / blend;
    return std::min(a, b) - blend * h * h / 4;
}

template <class R> R& Show(R& renderer) {
    renderer.options.castShadows = CastShadows::Off;
    renderer.options.lightMask = light_bit::Indoors;
    renderer.SetEnabled(false);
    return renderer;
}

// A funnel from its wide end to the ring; the texture's v runs along it.
MeshData Funnel(const IntakeDustData::Swirl& swirl) {
    constexpr int Rings = 14, Sides = 36;
    MeshData funnel;
    for (int ring = 0; ring <= Rings; ring++) {
        float s = float(ring) / Rings, radius = Lerp(swirl.radiusOut, swirl.radiusIn, std::pow(s, 0.8f));
        for (int side = 0; side <= Sides; side++) {
            float u = float(side) / Sides, turn = u * 2 * Pi;
            Vec3 out(std::cos(turn), std::sin(turn), 0);
            funnel.positions.push_back(out * radius + Forward * (swirl.length * (1 - s)));
            funnel.normals.push_back(out);
            funnel.uvs.push_back({u, s});
        }
    }
    for (uint32_t ring = 0; ring < Rings; ring++) {
        for (uint32_t side = 0; side < Sides; side++) {
            uint32_t a = ring * (Sides + 1) + side, b = a + Sides + 1;
            funnel.indices.insert(funnel.indices.end(), {a, a + 1, b + 1, a, b + 1, b});
        }
    }
    return funnel;
}

MeshData Lump() {
    MeshData lump = Mesh::Sphere()->Data();
    for (Vec3& p : lump.positions) p *= 1 + 0.18f * std::sin(6.2f * p.x) * std::cos(5.4f * p.y);
    return lump;
}

Vec3 OnWay(const std::vector<Vec3>& way, float share) {
    float at = Clamp01(share) * float(way.size() - 1);
    size_t i = std::min(size_t(at), way.size() - 2);
    Vec3 a = way[i], b = way[i + 1], before = way[i > 0 ? i - 1 : 0],
         after = way[std::min(i + 2, way.size() - 1)];
    float t = at - float(i), t2 = t * t, t3 = t2 * t;
    return a * (1.5f * t3 - 2.5f * t2 + 1) + b * (-1.5f * t3 + 2 * t2 + 0.5f * t) +
           before * (-0.5f * t3 + t2 - 0.5f * t) + after * (0.5f * t3 - 0.5f * t2);
}

} // namespace

void VaelDepositIntakeDust::OnCreated() {
    if (!data || data->heap.empty()) return;
    MeshData grid;
    for (const auto& place : data->heap) {
        grid.positions.push_back({place.x, place.floor, place.z});
        grid.normals.push_back(Up);
    }
    uint32_t columns = uint32_t(data->columns);
    for (uint32_t row = 0; row + 1 < uint32_t(data->rows); row++) {
        for (uint32_t column = 0; column + 1 < columns; column++) {
            uint32_t a = row * columns + column, b = a + columns;
            grid.indices.insert(grid.indices.end(), {a, b, a + 1, a + 1, b, b + 1});
        }
    }
    mesh = std::make_shared<Mesh>("Intake dust heap", std::move(grid));
    Bounds box = mesh->Box();
    box.high.y += 1;
    mesh->SetBox(box);
    SceneObject& object = SceneObject::Create("Dust heap", &Object());
    heap = Show(object.Add<MeshRenderer>(mesh, Resources::Load<Material>(HeapMaterial)));
    MakeEffects();
    Fill(0);
}

void VaelDepositIntakeDust::MakeEffects() {
    for (const auto& swirl : data->swirls) {
        SceneObject& object = SceneObject::Create("Suction swirl", &Object());
        object.SetLocalPosition(DVec3(data->ring));
        auto material = std::make_shared<Material>("Vael/Swirl");
        auto& renderer =
            Show(object.Add<MeshRenderer>(std::make_shared<Mesh>("Suction swirl", Funnel(swirl)), material));
        renderer.values.Set("_Arms", swirl.arms);
        renderer.values.Set("_Twist", swirl.twist);
        swirls.push_back(renderer);
    }
    for (const auto& streak : data->streaks) {
        LineRenderer& line = Show(SceneObject::Create("Air streak", &Object()).Add<LineRenderer>());
        line.SetMaterial(std::make_shared<Material>("Line"));
        line.inWorld = false;
        line.capVertices = 2;
        line.width = streak.width;
        line.widths = {0.1f, 1, 0.4f};
        line.startColour = line.endColour = Colour{0.9f, 0.92f, 1, 0.35f};
        streaks.push_back(line);
    }
    auto lump = std::make_shared<Mesh>("Dust clump", Lump());
    for (size_t i = 0; i < data->clumps.size(); i++)
        clumps.push_back(Show(SceneObject::Create("Dust clump", &Object())
                                  .Add<MeshRenderer>(lump, Resources::Load<Material>(ClumpMaterial))));
}

// Heights

float VaelDepositIntakeDust::Surface(size_t place, float top) const {
    return std::max(top, data->heap[place].floor);
}

float VaelDepositIntakeDust::Filled(size_t place, float fill, float wipe) const {
    const auto& p = data->heap[place];
    if (fill <= 0) return p.floor;
    float most = wipe == NoWipe ? 1e9f : p.floor - 0.01f + (p.z - wipe) * 2;
    const std::vector<float>& tips = data->pourTips;
    auto poured = [&](float tip) { return SoftMin(p.full, tip + p.cone, data->blend); };
    if (fill < 10) return Lerp(p.floor, Surface(place, std::min(poured(tips.front()), most)), fill / 10);
    float at = Clamp(fill / 10 - 1, 0.0f, float(tips.size() - 1));
    size_t i = std::min(size_t(at), tips.size() - 2);
    float heap = Surface(place, std::min(poured(Lerp(tips[i], tips[i + 1], at - float(i))), most));
    return Lerp(heap, Surface(place, std::min(p.full, most)), Clamp01((fill - 90) / 10));
}

float VaelDepositIntakeDust::Emptied(size_t place, float state) const {
    const auto& p = data->heap[place];
    float heights[] = {Surface(place, p.full), Surface(place, p.pulled), Surface(place, p.tongue), p.floor};
    size_t i = std::min(size_t(std::max(state, 0.0f)), size_t(2));
    return Lerp(heights[i], heights[i + 1], Clamp01(state - float(i)));
}

template <class F> void VaelDepositIntakeDust::Shape(bool shown, F&& height) {
    heap->SetEnabled(shown);
    if (!shown) return;
    std::vector<Vec3> positions = mesh->Data().positions;
    for (size_t i = 0; i < positions.size(); i++) positions[i].y = height(i);
    mesh->SetPositions(std::move(positions));
    mesh->RecalculateNormals();
}

// What is shown

void VaelDepositIntakeDust::Fill(float fill) {
    fill = Clamp(fill, 0.0f, 100.0f);
    if (!heap || (shownFrame < 0 && std::abs(fill - shownFill) < Near)) return;
    shownFill = fill;
    shownFrame = -1;
    Shape(fill > 0, [&](size_t place) { return Filled(place, fill, NoWipe); });
    heap->values.Set("_DustMapping", 0.0f);
    ShowEffects(-1, 0);
}

void VaelDepositIntakeDust::Suck(float frame, float from) {
    if (!heap || std::abs(frame - shownFrame) < Near) return;
    shownFrame = frame;
    shownFill = -1;
    if (from >= 99.9f) {
        float state = data->emptying.At(frame);
        Shape(state < 2.999f, [&](size_t place) { return Emptied(place, state); });
    } else {
        // If the mouth wasn't full, the heap vanishes from the back to the front.
        float gone = Smoothstep(FullFrame, GoneFrame, frame), left = (1 - gone) * from;
        float reach = data->heap.back().z + 0.3f, wipe = Lerp(-0.3f, reach, gone);
        Shape(gone < 1 && left > 0, [&](size_t place) { return Filled(place, left, wipe); });
    }
    Mat4 space = Inverse(Object().WorldMatrix());
    space[3].z += data->flow.At(frame);
    heap->values.Set("_DustMapping", 1.0f);
    heap->values.Set("_DustSpace", space);
    ShowEffects(frame, from);
}

void VaelDepositIntakeDust::Clear() {
    shownFill = shownFrame = -1;
    Fill(0);
}

void VaelDepositIntakeDust::ShowEffects(float frame, float from) {
    auto [begins, full, fades, gone] = data->effects;
    float strength =
        frame < 0 ? 0
                  : Clamp01((frame - begins) / (full - begins)) * Clamp01((gone - frame) / (gone - fades));
    for (size_t i = 0; i < swirls.size(); i++) {
        swirls[i]->SetEnabled(strength > 0);
        swirls[i]->values.Set("_Show", strength * data->swirls[i].strength);
        swirls[i]->values.Set("_Phase", data->swirls[i].spin * frame);
    }
    for (size_t i = 0; i < streaks.size(); i++) {
        const auto& streak = data->streaks[i];
        float head = streak.head.At(frame), tail = streak.tail.At(frame);
        bool shown = frame >= 0 && head > tail + 0.001f;
        streaks[i]->SetEnabled(shown);
        constexpr int Points = 10;
        streaks[i]->points.clear();
        for (int point = 0; shown && point <= Points; point++)
            streaks[i]->points.push_back(OnWay(streak.way, Lerp(tail, head, float(point) / Points)));
    }
    float fullness = Clamp01(from / 100);
    for (size_t i = 0; i < clumps.size(); i++) {
        const auto& clump = data->clumps[i];
        float share = (frame - clump.first) / (clump.last - clump.first);
        bool shown = frame >= 0 && share >= 0 && share <= 1 &&
                     float(i) < float(clumps.size()) * (0.3f + 0.7f * fullness);
        clumps[i]->SetEnabled(shown);
        if (!shown) continue;
        SceneObject& object = clumps[i]->Object();
        object.SetLocalPose(DVec3(OnWay(clump.way, share)), Euler({-23 * frame, 14 * frame, 0}),
                            Vec3(clump.size * (1 - 0.5f * share)));
    }
}
