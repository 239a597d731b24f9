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

/// What a player sees before their first shift in a new world: a few lines under the stars, and the
/// employment contract, which they sign by hand. `HeldContract` keeps the answer until the world takes it. In
/// the main menu, on an object of its own.
class VaelNewHire final : public Screen {
    COMPONENT(VaelNewHire, Screen);

public:
    /// Call this before starting a shift in a save slot. Returns true if the player must sign first: then
    /// `begin` runs once they have answered.
    static bool SignFirst(int slot, std::function<void()> begin);
    /// Opens the screen for a save slot, or for `HeldContract::Crew`. `begin` runs after the answer; `cancel`
    /// runs if the player goes back without one. Does nothing while the screen is already open.
    static void Show(int slot, std::function<void()> begin, std::function<void()> cancel);
    static bool Active();
    /// Closes the screen without an answer and without calling `cancel`.
    static void Dismiss();
    /// Acts as if the player had signed, for tests and screenshots.
    static void Skip(int slot);

    VaelNewHire(int slot, std::function<void()> begin, std::function<void()> cancel);
    ~VaelNewHire() override;

    /// The clipboard once it is in view, otherwise null.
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
        float shown = 0; ///< opacity, 0 to 1
    };

    // The steps, in order, then helpers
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
    bool advance = false, skip = false; ///< the player wants the next line, or to go straight to the contract
    bool printing = false;              ///< once true, the clipboard prints its pages and moves
    bool answered = false, declined = false;
};
