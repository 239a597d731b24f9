#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

/// The radio set of a base.
class VaelRadioStation final : public Component {
    COMPONENT(VaelRadioStation);

public:
    static constexpr const char* Model = "Vael/Radio/RadioStation";
    static constexpr const char* SpotName = "Radio table spot"; ///< in the building; +z to the listener

    /// Where its sound comes from.
    SceneObject& Speaker() const { return speaker ? *speaker : Object(); }

private:
    void OnCreated() override { speaker = Object().Find("Radio | speaker"); }

    Ref<SceneObject> speaker;
};
