#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "engine/scene/SceneObject.h"

#include <vector>

namespace engine {
class Material;
class Renderer;
class Text;
} // namespace engine
class VaelDepositIntakeDust;
class VaelDustStation;

/// The kiosk that sells a station's dust: a button, a screen with figures, lamps, and an opening in which the
/// dust lies, its mouth. It shows what `WorldTrays` does. Vectors are in its own space.
class VaelDepositIntake final : public Component {
    COMPONENT(VaelDepositIntake);

public:
    static constexpr const char* Model = "Vael/DepositIntake/DepositIntake";

    Ref<SceneObject> button;
    Vec3 buttonPress{0}, buttonCentre{0}; ///< the direction in which it sinks; the middle of its face
    float pressDepth = 0.014f;
    Vec3 mouthCentre{0};
    /// The screen's lower left corner, its width and height as vectors, and the direction that it faces.
    Vec3 screenOrigin{0}, screenU{0}, screenV{0}, screenNormal{0};
    float figuresLeft = 0, figuresRight = 1;              ///< shares of the screen's width
    float kilogramsBaseline = 0.4f, moneyBaseline = 0.8f; ///< shares of the screen's height, from the top
    float digitHeight = 0.25f;                            ///< a share of the screen's height
    Ref<Renderer> screen;
    std::shared_ptr<Material> statusLamps, mouthLights;
    Ref<VaelDepositIntakeDust> dust;

    bool IsButton(DVec3 point) const;
    DVec3 ScreenFoot() const;

    void Update();

private:
    /// A figure on the screen that catches up with its true value.
    struct Figure {
        Ref<Text> text;
        double shown = -1;
        void Follow(double value, bool seen);
    };
    /// Lamps that glow brighter during a sale, and how they glow at rest.
    struct Lamps {
        std::shared_ptr<Material> material;
        Vec4 rest{0};
        void Glow(float times) const;
    };

    void OnStart() override;
    void MakeFigures();
    Lamps OwnLamps(const std::shared_ptr<Material>& shared);
    void ShowRun(float seconds);
    void Rest();
    void ShowFigures(float frame);
    void HearPress(int station);
    void Celebrate(int station, double kilograms, const Decimal& dollars);

    Ref<VaelDustStation> station;
    Vec3 buttonRest{0};
    Lamps status, mouth;
    Figure kilograms, money;
    double nextFigures = 0;
    float fill = 0, fillAtPress = 0;
    bool running = false, flowing = false;
};
