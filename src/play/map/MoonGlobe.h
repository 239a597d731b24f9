#pragma once
#include "Game.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/tasks/Task.h"
#include "play/map/SectionPicture.h"

class VaelWorld;
namespace engine {
class Texture;
}

/// The whole moon in miniature: its ground with the colours of its sections. The globes in the stations and
/// on the map all use the one of their world. On the world's object.
class MoonGlobe final : public Component {
    COMPONENT(MoonGlobe);

public:
    static MoonGlobe& Of(VaelWorld& world);

    /// Gives a renderer the globe's mesh, of radius 1 and turned like the world, and its material. False
    /// while the globe isn't ready.
    bool Dress(MeshRenderer& renderer, bool large = false);
    /// Sets where the globe's lamp shines from, as a direction in its own space, and how much of each section
    /// shows as a tile of its own, 0 to 1.
    static void Light(MeshRenderer& renderer, Vec3 lamp, float tiles);

    /// Brings the sections' colours and numbers up to date. Whatever shows them may call it as often as it
    /// likes.
    void Refresh();
    struct Counts {
        int clean = 0, begun = 0;
        int available = 1; ///< that have or had dust; never 0
        int stations = 0;
        int revision = 0; ///< differs after each change
    };
    const Counts& Sections() const { return counts; }
    SectionLook LookOf(int region) const;

private:
    void OnCreated() override;
    std::shared_ptr<Mesh> MakeMesh(int cells) const;
    void Count();
    void Paint(std::span<const int> changed);

    Ref<VaelWorld> world;
    std::shared_ptr<Mesh> small, large; ///< the second is for views with mountains at its rim
    std::shared_ptr<Material> material;
    std::shared_ptr<Texture> picture;
    std::vector<SectionLook> looks; ///< as counted last
    Task<std::vector<section_picture::Texel>> painting;
    bool outdated = false; ///< sections changed while it was being painted
    Counts counts;
    double nextCount = 0; ///< unscaled time
};
