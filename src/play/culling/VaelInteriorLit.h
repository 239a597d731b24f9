#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

/// Marks a moving object's renderers with the kind of room that the object is in, so that the lamps in that
/// room light it, and in a hall the sun doesn't. Checks this five times per second.
class VaelInteriorLit final : public Component {
    COMPONENT(VaelInteriorLit);

public:
    /// Gives the object this component when it has none.
    static void Track(SceneObject& object);
    enum class Room : uint8_t { None, Hall, Garage, Built }; ///< players make the rooms of kind `Built`
    /// Marks all renderers of an object and its children, even inactive ones, as being in this kind of room.
    static void Mark(const SceneObject& root, Room room);
    static Room RoomAt(DVec3 point);
    Room In() const { return room; } ///< at the last check

    void LateUpdate();

private:
    void OnEnabled() override;
    void OnDisabled() override;

    Room room = Room::None;
    double nextCheck = 0; ///< unscaled time
};
