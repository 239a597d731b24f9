#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

/// Seats, a chess table and an air-hockey table. On their common root, which lies at the building's origin.
class VaelGameLounge final : public Component {
    COMPONENT(VaelGameLounge);

public:
    static constexpr const char* Model = "Vael/GameLounge/GameLounge";
};
