#pragma once
#include "services/crew/VaelLobby.h"
#include "ui/frontend/FrontScreen.h"

#include <array>

/// The page where a shift begins: the player chooses one of five worlds, and who may join it.
class StartScreen final : public FrontScreen {
    COMPONENT(StartScreen, FrontScreen);

public:
    using Privacy = VaelLobby::Privacy;

    void Play();

    /// What the menu says about a slot, in one line.
    static std::string SlotLine(int slot);
    static std::string PlayTime(double seconds);
    static std::string LastPlayed(int64_t ticks);
    static std::string Regions(int count);

protected:
    void OnOpened() override;
    void OnClosed() override; ///< gives up founding a crew if the player leaves meanwhile
    void Build() override;
    void Refresh() override;
    void Animate() override;
    void ReadKeys() override;

private:
    struct Slot {
        Ref<SimpleRow> row;
        Ref<Text> detail;
        bool used = false;
    };
    void ShowSlots();
    void Choose(int slot);
    void Click(int slot);
    void ChoosePrivacy(Privacy choice);
    void StepPrivacy(int step);
    void RequestDelete();
    bool MayDelete() const;
    void FinishStart();

    std::array<Slot, 5> slots;
    Ref<SimpleSegments> whoJoins;
    Ref<Text> note;
    Ref<SimpleChip> play, remove;
    Ref<Element> deleteHint;
    int chosen = 1, lastClicked = 0;
    double lastClick = 0;
    Privacy privacy = Privacy::Closed;
    bool starting = false; ///< a crew is being founded for the shift
};
