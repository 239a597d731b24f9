#pragma once
#include "ui/frontend/FrontScreen.h"

/// Where a friend's crew code is typed, pasted, or chosen letter by letter with a pad.
class CrewCodeScreen final : public FrontScreen {
    COMPONENT(CrewCodeScreen, FrontScreen);

public:
    static constexpr int Length = 6;

    CrewCodeScreen();

    /// What of a text may be a code: capitals and digits, six at most.
    static std::string CleanCode(std::string_view text);
    /// The code in a pasted text: an invitation has other words, too.
    static std::string FindCode(std::string_view text);

protected:
    void OnOpened() override;
    void OnClosed() override;
    void OnDestroyed() override { StopTyping(); }
    void Build() override;
    void Animate() override;

private:
    void Type(char32_t character);
    void Paste();
    void Join();
    void Turn(MoveDirection way); ///< as a pad's arrows do
    void GoOn();                  ///< as its A does: to the next letter, and from the last one into the crew
    void SetCode(std::string text);
    void ShowCode();
    void StopTyping();

    std::string code;
    bool offered = false; ///< it was found in the clipboard: what is typed takes its place
    int cursor = 0;       ///< the letter that a pad changes
    Ref<Text> field;
    Ref<SimpleChip> join;
    EventToken typing;
};
