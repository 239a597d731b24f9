#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "engine/scene/SceneObject.h"

#include <optional>
#include <unordered_map>
#include <vector>

namespace engine {
class Camera;
class Renderer;
} // namespace engine
class VaelWorld;

/// Leaves out of the picture what lies below the horizon of this small moon, and parts too small to be seen.
/// On the world's object; comes with the first thing that is tracked.
class VaelHorizonCulling final : public Component {
    COMPONENT(VaelHorizonCulling);

public:
    /// Hides and shows an object from now on. Call it again after its parts have changed. `reach` is at least
    /// how many metres it extends from its place. What is below `except` is left alone.
    static void Track(VaelWorld& world, SceneObject& root, float reach = 0,
                      const SceneObject* except = nullptr);

    int Tracked() const { return int(views.size()); }
    int Hidden() const { return hidden; }           ///< objects below the horizon
    int SmallHidden() const { return smallHidden; } ///< parts of the others

    void LateUpdate();

protected:
    void OnDisabled() override;

private:
    struct Part {
        Ref<Renderer> renderer;
        float size; ///< half the diagonal of its box
    };
    struct View {
        Ref<SceneObject> root;
        Ref<const SceneObject> except;
        float reach = 0;
        std::vector<Part> parts;
        bool hidden = false;
        std::vector<Ref<Renderer>> switchedOff; ///< parts may leave the object meanwhile
    };
    /// The smallest parts that a viewer still gets to see.
    struct SmallParts {
        DVec3 eye;
        float ratio, nearest;
    };

    /// Relative to the world's centre; none without a camera.
    std::optional<Vec3> Eye() const;
    bool Behind(const View& view, Vec3 eye) const;
    static void SetHidden(View& view, bool hide);
    static int HideSmall(const View& view, const SmallParts& small);
    static void ShowAll(View& view);

    std::unordered_map<const SceneObject*, View> views;
    double next = 0; ///< unscaled time
    bool overview = false;
    int hidden = 0, smallHidden = 0;
};
