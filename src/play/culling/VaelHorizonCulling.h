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

/// Hides objects below the horizon of this small moon, and parts of objects that are too small to be seen. On
/// the world's object; added with the first object that is tracked.
class VaelHorizonCulling final : public Component {
    COMPONENT(VaelHorizonCulling);

public:
    /// Hides an object from now on while it can't be seen. Call this again after its parts have changed. The
    /// object is taken to extend at least `reach` metres from its place. `except` and the objects under it in
    /// the tree are never hidden.
    static void Track(VaelWorld& world, SceneObject& root, float reach = 0,
                      const SceneObject* except = nullptr);

    int Tracked() const { return int(views.size()); }
    int Hidden() const { return hidden; }           ///< objects below the horizon
    int SmallHidden() const { return smallHidden; } ///< parts of other objects that are too small to be seen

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
        std::vector<Ref<Renderer>> switchedOff; ///< hidden parts, which may have left the object since
    };
    /// Parts are hidden whose `size` is below `ratio` times their distance from `eye`, and which are more
    /// than `nearest` metres away.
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
    double next = 0; ///< unscaled time of the next check
    bool overview = false;
    int hidden = 0, smallHidden = 0;
};
