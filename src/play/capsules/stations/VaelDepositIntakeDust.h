#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

#include <string>
#include <vector>

namespace engine {
class LineRenderer;
class Mesh;
class MeshRenderer;
} // namespace engine
struct IntakeDustData;

/// The dust in a selling kiosk's mouth: a heap that grows with the dust in the station's tray, and is sucked
/// away when that is sold.
class VaelDepositIntakeDust final : public Component {
    COMPONENT(VaelDepositIntakeDust);

public:
    /// The heap shrinks between these frames of a sale.
    static constexpr float FullFrame = 128, GoneFrame = 182;

    std::shared_ptr<const IntakeDustData> data;

    /// Shows the heap between sales. `fill` is how full the mouth is, 0 to 100.
    void Fill(float fill);
    /// Shows a frame of a sale. `from` is how full the mouth was when it began, 0 to 100.
    void Suck(float frame, float from);
    void Clear();

private:
    void OnCreated() override;
    void MakeEffects();
    float Surface(size_t place, float top) const;
    float Filled(size_t place, float fill, float wipe) const;
    float Emptied(size_t place, float state) const;
    template <class F> void Shape(bool shown, F&& height);
    void ShowEffects(float frame, float from);

    std::shared_ptr<Mesh> mesh;
    Ref<MeshRenderer> heap;
    std::vector<Ref<MeshRenderer>> swirls, clumps;
    std::vector<Ref<LineRenderer>> streaks;
    float shownFill = -1, shownFrame = -1; ///< −1 for the one that isn't shown
};
