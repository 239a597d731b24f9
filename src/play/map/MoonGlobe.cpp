#include "play/map/MoonGlobe.h"
#include "engine/core/Time.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshTools.h"
#include "engine/graphics/Texture.h"
#include "rules/places/VaelSurfaceUV.h"
#include "rules/regions/VaelRegions.h"
#include "world/VaelWorld.h"
#include "world/dust/sections/WorldSections.h"
#include "world/ground/WorldChunk.h"
#include "world/ground/WorldGround.h"

namespace {

constexpr double CountSeconds = 0.5;
// Up to this many changed sections are painted one by one. If there are more, the whole picture is painted.
constexpr size_t MostAtOnce = 300;
/// Vertices are rounded to this share of the radius. Otherwise chunks on two faces of the cube would differ
/// in the last bits where they meet, and the globe would have cracks there.
constexpr float Grain = 1 / 8192.0f;

} // namespace

MoonGlobe& MoonGlobe::Of(VaelWorld& world) { return world.Object().GetOrAdd<MoonGlobe>(); }

void MoonGlobe::OnCreated() { world = Object().Get<VaelWorld>(); }

// The globe's mesh and material

bool MoonGlobe::Dress(MeshRenderer& renderer, bool isLarge) {
    if (!world->ground.Ready()) return false;
    std::shared_ptr<Mesh>& mesh = isLarge ? large : small;
    if (!mesh) mesh = MakeMesh(isLarge ? 6 : 3);
    if (!material) {
        material = std::make_shared<Material>("Vael/MoonGlobe");
        if (auto look = world->ground.SurfaceMaterial()->GetTexture("_MoonLook"))
            material->Set("_MoonLook", look);
        if (picture) material->Set("_Sections", picture);
    }
    renderer.mesh = mesh;
    renderer.SetMaterial(material);
    renderer.options.castShadows = CastShadows::Off;
    renderer.options.receiveShadows = false;
    return true;
}

void MoonGlobe::Light(MeshRenderer& renderer, Vec3 lamp, float tiles) {
    renderer.values.Set("_Lamp", lamp);
    renderer.values.Set("_Tiles", tiles);
}

/// Joins the coarse meshes of all chunks, reduced to about `wanted` cells along each edge. Smaller details
/// are in the texture.
std::shared_ptr<Mesh> MoonGlobe::MakeMesh(int wanted) const {
    const VaelSettings& settings = world->settings;
    int cells = settings.coarseResolution, step = std::max((cells + wanted - 1) / wanted, 1);
    std::vector<int> samples;
    for (int i = 0; i < cells; i += step) samples.push_back(i);
    samples.push_back(cells);
    auto side = uint32_t(samples.size());

    MeshData data;
    for (const auto& chunk : world->ground.Chunks()) {
        auto base = uint32_t(data.positions.size());
        auto [face, column, row] = chunk->address;
        for (int y : samples) {
            for (int x : samples) {
                Vec3 point = chunk->shape.coarseVertices[size_t(y * (cells + 1) + x)] / settings.radius;
                Vec3 position = glm::round(point / Grain) * Grain;
                Vec2 place = (Vec2(x, y) / float(cells) + Vec2(column, row)) / float(settings.chunksPerFace);
                data.positions.push_back(position);
                data.normals.push_back(Normalize(position));
                data.uvs2.push_back(VaelSurfaceUV::Atlas(face, place.x, place.y));
                data.extra.emplace_back(face, 0, 0, 0);
            }
        }
        for (uint32_t i = 0; i + 1 < side; i++) {
            for (uint32_t j = 0; j + 1 < side; j++) {
                uint32_t v = base + i * side + j;
                data.indices.insert(data.indices.end(), {v, v + 1, v + side, v + 1, v + side + 1, v + side});
            }
        }
    }
    AddLevels(data);
    return std::make_shared<Mesh>("The whole moon", std::move(data));
}

// The colours and numbers of its sections

SectionLook MoonGlobe::LookOf(int region) const {
    const WorldSections& sections = world->sections;
    if (sections.IsStationGround(region)) return SectionLook::Station;
    switch (sections.State(region)) {
    case VaelRegionState::Completed:
        return SectionLook::Done;
    case VaelRegionState::Empty:
        return SectionLook::Bare;
    case VaelRegionState::Open:
        break;
    }
    return sections.IsTouched(region) ? SectionLook::Begun : SectionLook::Open;
}

void MoonGlobe::Refresh() {
    if (painting.Done()) {
        TextureInfo info{.width = section_picture::Width, .height = section_picture::Height, .keep = false};
        picture = std::make_shared<Texture>("Sections of the moon", info,
                                            std::as_bytes(std::span(painting.Result())));
        painting.Reset();
        if (material) material->Set("_Sections", picture);
    }
    if (Time::Unscaled() < nextCount || !world->ground.Ready()) return;
    nextCount = Time::Unscaled() + CountSeconds;
    Count();
}

void MoonGlobe::Count() {
    const WorldSections& sections = world->sections;
    looks.resize(sections.States().size(), SectionLook::Open);
    std::vector<int> changed;
    Counts now{.revision = counts.revision};
    for (size_t i = 0; i < looks.size(); i++) {
        SectionLook look = LookOf(int(i));
        now.begun += look == SectionLook::Begun;
        now.stations += look == SectionLook::Station;
        if (look != looks[i]) {
            looks[i] = look;
            changed.push_back(int(i));
        }
    }
    now.clean = sections.CompletedCount();
    now.available = std::max(int(looks.size()) - sections.EmptyCount(), 1);
    if (!changed.empty()) now.revision++;
    counts = now;
    if (Graphics::Drawing()) Paint(changed);
}

void MoonGlobe::Paint(std::span<const int> changed) {
    if (painting) {
        outdated |= !changed.empty();
    } else if (!picture || outdated || changed.size() > MostAtOnce) {
        outdated = false;
        painting = RunTask([regions = world->sections.Regions(), looks = looks] {
            return section_picture::PaintAll(*regions, looks);
        });
    } else {
        for (int region : changed) {
            for (const auto& patch : section_picture::PaintOne(*world->sections.Regions(), looks, region))
                picture->SetTexels(patch.x, patch.y, patch.width, patch.height, std::span(patch.texels));
        }
    }
}
