#include "engine/graphics/gl/KeptLampMaps.h"
#include "engine/graphics/Material.h"

namespace engine {

// Matrices come from places relative to the eye. When the eye moves, rounding changes them a little.
bool KeptLampMaps::Caster::operator==(const Caster& other) const {
    constexpr float Same = 5e-4f; // up to this difference, roughly in metres, matrices count as equal
    if (mesh != other.mesh || revision != other.revision || shown != other.shown) return false;
    for (int i = 0; i < 4; i++) {
        Vec4 apart = glm::abs(toMap[i] - other.toMap[i]);
        if (std::max({apart.x, apart.y, apart.z, apart.w}) > Same) return false;
    }
    return true;
}

bool KeptLampMaps::Shows(int layer, const Mat4& toClip, int view, const FrameGatherer& gathered) {
    now.clear();
    bool alive = false; // whether something there may change its shape
    for (const GatheredItem& item : gathered.items) {
        if (!(item.views >> view & 1)) continue;
        alive |= item.material->HasKeyword("REVEAL");
        for (uint32_t i = 0; i < item.count; i++) {
            DrawRecord record = item.Record(i);
            alive |= (record.more & DrawRecord::Bones) != 0;
            now.push_back({item.mesh->Number(), item.mesh->VertexRevision() + item.mesh->IndexRevision(),
                           uint32_t(item.part) << 8 | item.level,
                           toClip * glm::transpose(Mat4(record.x, record.y, record.z, Vec4(0, 0, 0, 1)))});
        }
    }
    if (layers.size() <= size_t(layer)) layers.resize(size_t(layer) + 1);
    std::vector<Caster>& before = layers[size_t(layer)];
    // This entry distinguishes an empty map that was drawn from one that was never drawn.
    now.push_back({.mesh = 0, .revision = 0, .shown = 0, .toMap = Mat4(1)});
    if (!alive && now == before) return true;
    std::swap(before, now);
    return false;
}

} // namespace engine
