#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

/// Marks a moving object's renderers while it is in a building, so that the lamps in there light it and not
/// the sun, and none of them lights what is outside. Looks five times a second.
class VaelInteriorLit final : public Component {
    COMPONENT(VaelInteriorLit);

public:
    /// Gives the object this component when it has none.
    static void Track(SceneObject& object);
    enum class Room : uint8_t { None, Hall, Garage, Built }; ///< the last: by players
    /// Sets the marks of everything below an object, also of what is switched off.
    static void Mark(const SceneObject& root, Room room);
    static Room RoomAt(DVec3 point);
    Room In() const { return room; } ///< where it was at its last look

    void LateUpdate();

private:
    void OnEnabled() override;
    void OnDisabled() override;

    Room room = Room::None;
    double nextCheck = 0; ///< unscaled time
};
