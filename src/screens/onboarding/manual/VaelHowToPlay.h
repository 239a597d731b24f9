#pragma once
#include "engine/ui/Text.h"
#include "screens/onboarding/manual/VaelHowToPlayBook.h"
#include "screens/onboarding/manual/VaelHowToPlayPages.h"
#include "screens/onboarding/paper/PaperStage.h"
#include "ui/screen/Screen.h"

#include <optional>

class VaelHudPanel;
class VaelWalker;

/// The field manual: a notebook whose pages the player turns with keys, gamepad, mouse or finger. H opens and
/// closes it. On the player's object.
class VaelHowToPlay final : public Screen {
    COMPONENT(VaelHowToPlay, Screen);

public:
    VaelHowToPlay();
    ~VaelHowToPlay() override;

    bool CanOpen() const;
    /// The number of the open pair of pages; 0 while the notebook shows its cover.
    int Spread() const { return book ? book->sheets.Spread() : 0; }
    void TurnTo(int spread);
    /// Whether pages of the open manual are still being drawn into their textures.
    bool Printing() const { return printing; }

    void Update();

private:
    void OnCreated() override;
    void OnStart() override;
    void OnDestroyed() override;
    void OnOpened() override;
    void OnClosed() override;
    void Build() override;
    void ReadKeys() override;
    void Animate() override;

    void MakeStage();
    void PutAway();
    void ReadPointer();
    void Present();
    void PlaySound(std::string_view name, float volume, float pitch = 1) const;
    void SoundTurn(bool riffle);

    Ref<VaelWalker> walker;
    std::optional<PaperStage> stage;
    Ref<Image> view;
    Ref<Text> tip; ///< the chapter of the tab under the pointer
    Ref<VaelHudPanel> tipPlate;
    std::optional<VaelHowToPlayBook> book;
    std::optional<VaelHowToPlayPages> pages;
    NotebookSheets::Spot pointed;
    Vec2 tilt{0}, tiltWanted{0};
    /// Unscaled time. Until `nextWheel`, the mouse wheel turns no page; until `nextSound`, turning makes no
    /// sound.
    double openedAt = 0, closedAt = 0, nextWheel = 0, nextSound = 0;
    bool printing = false;
};
