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

/// The dust in a selling kiosk's mouth: a heap as high as the station's tray is full, which is sucked away
/// when it is sold.
class VaelDepositIntakeDust final : public Component {
    COMPONENT(VaelDepositIntakeDust);

public:
    static constexpr float FullFrame = 128, GoneFrame = 182; ///< between which a run sucks the dust away

    std::shared_ptr<const IntakeDustData> data;

    void Fill(float fill);              ///< of 100, while nothing runs
    void Suck(float frame, float from); ///< a frame of a run that began with `from` in it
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
    float shownFill = -1, shownFrame = -1; ///< −1 for neither
};
