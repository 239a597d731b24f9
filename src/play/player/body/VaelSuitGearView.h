#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

#include <array>
#include <string_view>
#include <vector>

class VaelPlayerVisual;
class VaelSuitGearPiece;
namespace engine {
class Renderer;
}

/// Shows the jetpack and the gravity boots on an astronaut who has them: the boosts that are left, the
/// flames, and the boots' glow while they are on. Added by the astronaut's `VaelPlayerVisual`, on the same
/// object.
class VaelSuitGearView final : public Component {
    COMPONENT(VaelSuitGearView);

public:
    static constexpr const char* ModelPath = "Vael/SuitGear";

    void LateUpdate();

protected:
    void OnCreated() override;
    void OnDestroyed() override;

private:
    bool Build();
    void Attach(SceneObject& piece, const VaelSuitGearPiece& place, SceneObject& bone);
    void ShowFlames(bool thrusting);
    void FollowBody();

    struct Piece {
        Ref<SceneObject> object;
        Ref<Renderer> renderer;
        void Show(bool on) const;
        void Light(bool on) const;
    };
    struct Flame : Piece {
        Vec3 scale{1};
    };

    Ref<VaelPlayerVisual> visual;
    Ref<Renderer> body; ///< the astronaut's body; the gear is hidden, lit and shadowed like it
    std::vector<Piece> all;
    Piece jetpack;
    std::array<Piece, 4> pips;
    std::array<Piece, 2> boots, glows;
    std::array<Flame, 2> flames;

    bool built = false, wasThrusting = false;
    int shownBoosts = -1;
    bool shownGlow = false;
    float flame = 0; ///< size of the jetpack's flames, 0 to 1
};
