#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

#include <map>

namespace engine {
class Mesh;
class MeshRenderer;
} // namespace engine
class VaelCollectorInteriorGrade;

/// Keeps the light of a station's hall inside: its lamps light the hall's faces and what stands there, not
/// the building's outside. Use one object of this class for all buildings: they share their meshes, and it
/// remembers which meshes face the hall.
class VaelStationLighting {
public:
    void KeepInside(SceneObject& building);

private:
    /// Whether a part of a building faces into the hall. Apart from its edges, all of it faces one way: the
    /// model has separate parts for inside and outside.
    bool LooksIn(const MeshRenderer& part, const VaelCollectorInteriorGrade& hall);

    std::map<const Mesh*, bool> known;
};
