#include "play/leisure/board/VaelWhiteboard.h"
#include "engine/graphics/Material.h"
#include "engine/maths/Rotation.h"
#include "play/capsules/stations/VaelCollector.h"
#include "world/VaelWorld.h"
#include "world/leisure/WorldBoards.h"

namespace {

constexpr PixelBox Whole{0, 0, BoardInk::Width, BoardInk::Height};

std::shared_ptr<Texture> MakeTexture() {
    return std::make_shared<Texture>("Whiteboard ink", TextureInfo{.width = BoardInk::Width,
                                                                   .height = BoardInk::Height,
                                                                   .format = TextureFormat::Colour,
                                                                   .filter = TextureFilter::Trilinear,
                                                                   .mips = true,
                                                                   .anisotropy = 8,
                                                                   .keep = false});
}

} // namespace

// Where the board is

VaelWorld* VaelWhiteboard::World() const {
    const auto* building = Object().InParents<VaelCollector>();
    return building ? building->world.Get() : nullptr;
}

int VaelWhiteboard::Station() const {
    const auto* building = Object().InParents<VaelCollector>();
    return building ? building->Station() : -1;
}

DVec3 VaelWhiteboard::WorldCentre() const {
    return Object().ExactPosition() + DVec3(Object().Rotation() * centre);
}
Vec3 VaelWhiteboard::WorldNormal() const { return Normalize(Object().Rotation() * normal); }
Vec3 VaelWhiteboard::WorldUp() const { return Object().UpAxis(); }

DVec3 VaelWhiteboard::UVToWorld(Vec2 place) const {
    Vec2 off = (place - 0.5f) * BoardInk::Size;
    return WorldCentre() + DVec3(Cross(WorldNormal(), WorldUp()) * off.x + WorldUp() * off.y);
}

std::optional<Vec2> VaelWhiteboard::PlaceOn(const Camera::Ray& look) const {
    Vec3 out = WorldNormal(), away(WorldCentre() - look.origin);
    float towards = Dot(look.direction, out);
    if (towards > -1e-3f) return {}; // seen from behind
    Vec3 off = look.direction * (Dot(away, out) / towards) - away;
    Vec2 place = Vec2(Dot(off, Cross(out, WorldUp())), Dot(off, WorldUp())) / BoardInk::Size + 0.5f;
    bool on = place.x >= 0 && place.x <= 1 && place.y >= 0 && place.y <= 1;
    return on ? std::optional(place) : std::nullopt;
}

// What the board shows

void VaelWhiteboard::ShowPreview(std::vector<BoardInk::Point> points, const BoardLine::Ink& ink) {
    for (auto* shape : {&preview, &points}) {
        for (size_t i = 0; i < shape->size(); i++) BoardInk::LineTo(*shape, i).AddTo(stale);
    }
    preview = std::move(points);
    previewInk = ink;
}

void VaelWhiteboard::Update() {
    VaelWorld* world = World();
    if (!world || !surface) return;
    BoardInk* ink = world->boards.Find(Station());
    auto shown = ink ? ink->Shown() : nullptr;
    if (!shown && !texture && preview.empty()) return;
    std::vector<PixelBox> boxes = stale.Take();
    if (ink) std::ranges::copy(ink->TakeChanges(), std::back_inserter(boxes));
    if (!texture) {
        texture = MakeTexture();
        boxes = {Whole};
        auto material = std::make_shared<Material>(*surface->MaterialOf(0));
        material->Set("_BaseMap", texture);
        material->Set("_Smoothness", 0.0f);
        surface->SetMaterial(std::move(material));
    }
    for (const PixelBox& box : boxes) Upload(shown.get(), box.Common(Whole));
}

void VaelWhiteboard::Upload(const Picture* ink, const PixelBox& box) {
    if (box.Empty()) return;
    part.width = box.right - box.left;
    part.height = box.top - box.bottom;
    size_t row = size_t(part.width) * 4;
    part.bytes.assign(row * size_t(part.height), 255);
    for (int y = 0; ink && y < part.height; y++) {
        auto start = ink->bytes.begin() + (ptrdiff_t(box.bottom + y) * BoardInk::Width + box.left) * 4;
        std::copy_n(start, row, part.bytes.begin() + ptrdiff_t(row) * y);
    }
    Vec2 corner(box.left, box.bottom);
    auto line = [&](size_t i) {
        BoardLine line = BoardInk::LineTo(preview, i);
        return BoardLine{line.from - corner, line.to - corner, line.radius};
    };
    for (size_t i = 0; i < preview.size(); i++) {
        BoardLine before = line(i ? i - 1 : 0);
        line(i).Draw(part, {0, 0, part.width, part.height}, previewInk, i ? &before : nullptr);
    }
    texture->SetTexels(box.left, box.bottom, part.width, part.height, std::span<const uint8_t>(part.bytes));
}
