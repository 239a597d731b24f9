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

/// The wall in a station's hall on which all tools hang, as this computer's player sees it: tools that they
/// don't own are grey, and those on their tool belt are missing. On the wall's model.
class VaelSupplyWall final : public Component {
    COMPONENT(VaelSupplyWall);

public:
    /// Makes a tool that was just bought hop off its hook and back.
    void Celebrate(std::string_view tool);

    void LateUpdate();

protected:
    void OnCreated() override;

private:
    /// A tool on the wall. The smallest tools hang there twice; the second one is the spare, and always
    /// stays.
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
        float hop = 0;  ///< how much of its hop is left, from 1 to 0
    };
    void Resolve();
    void Show(Copy& copy, bool owned);
    std::shared_ptr<Material> Greyed(const std::shared_ptr<Material>& full);

    std::vector<Copy> copies;
    std::map<const Material*, std::shared_ptr<Material>> greyed; ///< grey copies of the tools' materials
    double nextLook = 0;
};
