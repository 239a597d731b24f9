#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "rules/records/VaelRadioState.h"

class VaelHudPanel;
class VaelRadioGlyph;
class VaelRadioPlayer;
class VaelUiCover;
class VaelUiSpectrum;
namespace engine {
class Canvas;
class Text;
} // namespace engine

/// The display on a radio set: what plays, what follows, and who chose it. Owned by `VaelRadioStation`.
class RadioDisplay {
public:
    /// Puts the display on the front of `anchor`, whose scale is the display's width and height.
    explicit RadioDisplay(SceneObject& anchor);

    /// Updates the display. Call it in every frame in which the player may see it. `player` is
    /// `VaelRadioPlayer::Local()`, which may be null.
    void Show(const VaelRadioState& radio, const VaelRadioState::Moment& moment,
              const VaelRadioPlayer* player);
    void Hide();

private:
    void Build(SceneObject& object, float height);
    void Write(const VaelRadioState& radio, const VaelRadioState::Moment& moment);
    void WriteState(const VaelRadioState& radio, const VaelRadioState::Moment& moment);

    Ref<Canvas> canvas;
    Ref<Text> title, subtitle, count, elapsed, total, upNext, dj, state;
    Ref<VaelRadioGlyph> stateSign, reachSign, repeatSign;
    Ref<VaelUiCover> cover;
    Ref<VaelUiSpectrum> bars;
    Ref<VaelHudPanel> progress;
    float progressWidth = 0;

    int32_t revision = -1, uid = -1; ///< the radio's revision, and the entry, that the texts show
    double nextWriting = 0;          ///< unscaled time
};
