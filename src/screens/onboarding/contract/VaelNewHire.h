#pragma once
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "screens/onboarding/contract/ContractControls.h"
#include "screens/onboarding/contract/ContractWords.h"
#include "ui/screen/Screen.h"

#include <array>
#include <functional>
#include <optional>

/// What a player passes before the first shift in a new world: some lines under the stars, and the employment
/// contract, which they sign with their own hand. `HeldContract` keeps the answer until the world takes it.
/// In the main menu, on an object of its own.
class VaelNewHire final : public Screen {
    COMPONENT(VaelNewHire, Screen);

public:
    /// Before a shift in a save slot. True when there is something to sign first: `begin` runs once it is.
    static bool SignFirst(int slot, std::function<void()> begin);
    /// For a save slot, or `HeldContract::Crew`. `begin` follows the answer; `cancel` runs when the player
    /// goes back without one. Nothing happens while one shows.
    static void Show(int slot, std::function<void()> begin, std::function<void()> cancel);
    static bool Active();
    /// Closes it without an answer, and without `cancel`.
    static void Dismiss();
    /// As if the player had signed: for tests and pictures.
    static void Skip(int slot);

    VaelNewHire(int slot, std::function<void()> begin, std::function<void()> cancel);
    ~VaelNewHire() override;

    /// None before it lies there.
    VaelContractClipboard* Clipboard() { return clipboard && clipboard->Opened() ? &*clipboard : nullptr; }

protected:
    void OnOpened() override;
    void OnClosed() override;
    void OnDestroyed() override;
    void Build() override;
    void ReadKeys() override;
    bool Back() override;
    void Animate() override;

private:
    /// One of a slide's two texts.
    struct Words {
        Ref<Text> text;
        std::string words;
        float shown = 0; ///< 0 to 1
    };

    // The steps, in their order
    Routine Play();
    Routine ShowSlides();
    Routine Reveal(int line);
    Routine FadeSlide();
    Routine ShowContract();
    Routine StampIt();
    Routine HandOver();
    Routine EndWhenFaded();
    bool Hurried() const { return advance || skip; }
    void PlaceWords();

    const int slot;
    std::function<void()> begin, cancel;

    std::vector<ContractWords::Slide> slides;
    std::array<Words, 2> lines;
    std::optional<VaelContractClipboard> clipboard;
    std::optional<ContractControls> controls;
    Ref<Group> intro, paper;
    Ref<Image> view;
    Ref<SimpleChip> skipChip, backChip;
    float introShown = 1, paperShown = 0;
    RoutineHandle playing;
    bool advance = false, skip = false; ///< the player asks for the next line, or for the contract
    bool printing = false;              ///< the contract's pages, while the slides run
    bool answered = false, declined = false;
};
