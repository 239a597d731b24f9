#pragma once
#include "Game.h"
#include "engine/maths/Colour.h"
#include "engine/scene/SceneObject.h"
#include "rules/records/VaelRadioState.h"

#include <memory>
#include <vector>

class RadioDisplay;
class VaelWorld;
namespace engine {
class MeshRenderer;
}

/// The radio set of a base. Its speakers and lamps follow the music, its needle shows how much of the queue
/// has played, and its display what plays. On the model, whose parts it finds by their names; it does without
/// those that are missing.
class VaelRadioStation final : public Component {
    COMPONENT(VaelRadioStation);

public:
    static constexpr const char* Model = "Vael/Radio/RadioStation";
    /// The name of the object that marks where in a building the set stands. The object's +z points to the
    /// listener.
    static constexpr const char* SpotName = "Radio table spot";

    VaelRadioStation();
    ~VaelRadioStation() override;

    /// Where its sound comes from.
    SceneObject& Speaker() const { return speaker ? *speaker : Object(); }
    void LateUpdate();

private:
    struct Cone {
        Ref<SceneObject> part;
        Vec3 rest;
    };

    void OnCreated() override;
    void Animate(const VaelRadioState& radio, const VaelRadioState::Moment& moment);
    static void Glow(MeshRenderer* lamp, const Colour& colour, float strength);

    Ref<VaelWorld> world;
    Ref<SceneObject> speaker, anchor, needle;
    std::vector<Cone> cones;
    std::vector<Ref<MeshRenderer>> lamps;
    Ref<MeshRenderer> body, beacon;
    Quat needleRest{1, 0, 0, 0};
    std::unique_ptr<RadioDisplay> display;
};
