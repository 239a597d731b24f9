#pragma once
#include "ui/frontend/FrontScreen.h"

/// The page where players type or paste a friend's crew code, or choose it letter by letter with a pad.
class CrewCodeScreen final : public FrontScreen {
    COMPONENT(CrewCodeScreen, FrontScreen);

public:
    static constexpr int Length = 6;

    CrewCodeScreen();

    /// The part of a text that may be a code: its letters from A to Z, as capitals, and its digits, six at
    /// most.
    static std::string CleanCode(std::string_view text);
    /// Finds the code in a pasted text, because an invitation also contains other words.
    static std::string FindCode(std::string_view text);

protected:
    void OnOpened() override;
    void OnClosed() override;
    void OnDestroyed() override { StopTyping(); }
    void Build() override;
    void Animate() override;

private:
    void AddLetters(VaelSimpleKit& kit);
    void Type(char32_t character);
    void Paste();
    void Join();
    void Turn(MoveDirection way); ///< what a pad's arrows do
    void GoOn();                  ///< what a pad's A does: goes to the next letter, or joins after the last
    void SetCode(std::string text);
    void ShowCode();
    void StopTyping();

    std::string code;
    bool offered = false; ///< the code was found in the clipboard on opening, so typing replaces it
    int cursor = 0;       ///< the letter that a pad changes
    Ref<Text> field;
    Ref<SimpleChip> join;
    EventToken typing;
};
