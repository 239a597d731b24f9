#pragma once
#include "Game.h"
#include "engine/graphics/Renderer.h"
#include "engine/scene/SceneObject.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

class VaelWorld;
namespace engine {
class Material;
} // namespace engine

/// The wall of the collector's hall on which a copy of every tool hangs, as the player of this machine sees
/// it: what they don't own is grey, what they have on their belt is gone from its hook. On the wall's model.
class VaelSupplyWall final : public Component {
    COMPONENT(VaelSupplyWall);

public:
    /// Makes the tool hop off its hook, because it was just bought.
    void Celebrate(std::string_view tool);

    void LateUpdate();

protected:
    void OnCreated() override;

private:
    /// A copy of a tool. Of small ones two hang there, and the second always stays.
    struct Copy {
        std::string tool;
        bool spare = false;
        Ref<SceneObject> object;
        DVec3 rest;
        struct Part {
            Ref<Renderer> renderer;
            std::vector<std::shared_ptr<Material>> materials;
        };
        std::vector<Part> parts;
        bool owned = true, onBelt = false;
        float lift = 0; ///< metres off the wall
        float hop = 0;  ///< of its joy: from 1 to 0
    };
    void Resolve();
    void Show(Copy& copy, bool owned);
    std::shared_ptr<Material> Greyed(const std::shared_ptr<Material>& full);

    std::vector<Copy> copies;
    std::map<const Material*, std::shared_ptr<Material>> greyed; ///< of the tools' materials
    double nextLook = 0;
};
