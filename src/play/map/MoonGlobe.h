#pragma once
#include "Game.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/tasks/Task.h"
#include "play/map/SectionPicture.h"

class VaelWorld;
namespace engine {
class Texture;
}

/// The whole moon in miniature: its ground with the colours of its sections. All globes in the stations and
/// on the map take their mesh and material from the one `MoonGlobe` of their world. On the world's object.
class MoonGlobe final : public Component {
    COMPONENT(MoonGlobe);

public:
    static MoonGlobe& Of(VaelWorld& world);

    /// Gives a renderer the globe's mesh, of radius 1 and turned like the world, and its material. False
    /// while the globe isn't ready.
    bool Dress(MeshRenderer& renderer, bool large = false);
    /// Sets the direction to the globe's lamp, in the globe's own space, and how much its sections look like
    /// separate tiles, 0 to 1.
    static void Light(MeshRenderer& renderer, Vec3 lamp, float tiles);

    /// Brings the sections' colours and numbers up to date. Call it as often as you like.
    void Refresh();
    struct Counts {
        int clean = 0, begun = 0;
        int available = 1; ///< sections that have or had dust; at least 1
        int stations = 0;
        int revision = 0; ///< goes up when the look of any section has changed
    };
    const Counts& Sections() const { return counts; }
    SectionLook LookOf(int region) const;

private:
    void OnCreated() override;
    std::shared_ptr<Mesh> MakeMesh(int cells) const;
    void Count();
    void Paint(std::span<const int> changed);

    Ref<VaelWorld> world;
    std::shared_ptr<Mesh> small, large; ///< the second is finer, so that mountains show at its edge
    std::shared_ptr<Material> material;
    std::shared_ptr<Texture> picture;
    std::vector<SectionLook> looks; ///< as of the last count
    Task<std::vector<section_picture::Texel>> painting;
    bool outdated = false; ///< sections have changed since `painting` began
    Counts counts;
    double nextCount = 0; ///< unscaled time
};
