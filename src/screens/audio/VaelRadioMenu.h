#pragma once
#include "play/player/LocalPlayer.h"
#include "rules/audio/VaelRadioCommand.h"
#include "rules/records/VaelRadioState.h"
#include "screens/audio/RadioKit.h"
#include "screens/audio/RadioLibrary.h"
#include "screens/audio/RadioQueue.h"
#include "ui/screen/Screen.h"

class VaelUiCover;
class VaelUiSpectrum;

/// The window of the crew's radio: what is playing, the queue, all tracks and mixes, and settings that only
/// affect this player. It keeps none of the radio's state: it shows the world's, and sends commands. On the
/// player's object.
class VaelRadioMenu final : public Screen {
    COMPONENT(VaelRadioMenu, Screen);

public:
    const VaelRadioState& State() const;
    VaelRadioState::Moment Moment() const;
    void Do(VaelRadioOp op, int a = 0, int b = 0, float value = 0, std::string text = {});
    static int Seed(); ///< a random number for shuffling

protected:
    void Build() override;
    void Refresh() override;
    void Animate() override;
    void ReadKeys() override;
    void OnOpened() override;
    void OnClosed() override;
    bool Lasts() override { return WorldOf(*this) != nullptr; }

private:
    void BuildNowPlaying(RadioKit& kit, Element& window);
    void BuildTransport(RadioKit& kit, UiParent card);
    void BuildHeard(RadioKit& kit, Element& window);
    void BuildYou(RadioKit& kit, Element& window);
    engine::Button& Choice(RadioKit& kit, UiParent card, std::string_view label, std::string_view caption,
                           VaelRadioGlyph::Shape sign, float x, VaelRadioReach reach);
    void ShowTrack(const VaelRadioState& radio, const VaelRadioState::Moment& moment);
    void ShowControls(const VaelRadioState& radio, const VaelRadioState::Moment& moment);
    void ShowYou();
    void ShowTime();
    void Seek();
    void ShowSelection();

    Ref<Element> frame;
    Ref<VaelHudPanel> selection; ///< a frame round the control that the gamepad has selected
    Ref<VaelUiCover> cover;
    Ref<VaelUiSpectrum> bars;
    Ref<engine::Text> title, subtitle, elapsed, total, repeatWord, padKeys, lastChange, volumeValue, muteNote;
    Ref<engine::Slider> position, volume;
    RadioKit::RoundButton play, repeat, mute;
    Ref<engine::Button> everywhere, collector;
    RadioQueue queue;
    RadioLibrary library;

    /// Unscaled time. At `seekAt` the track jumps to where the player has moved the knob; 0 while they don't
    /// move it.
    double openedAt = 0, seekAt = 0;
    float soughtShare = 0; ///< place in the track to which the knob was moved, 0 to 1
};
