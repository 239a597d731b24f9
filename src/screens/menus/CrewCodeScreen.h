#pragma once
#include "ui/frontend/FrontScreen.h"

/// Where a player types or pastes a friend's crew code, or chooses it letter by letter with a pad.
class CrewCodeScreen final : public FrontScreen {
    COMPONENT(CrewCodeScreen, FrontScreen);

public:
    static constexpr int Length = 6;

    CrewCodeScreen();

    /// The part of a text that may be a code: capitals and digits, six at most.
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
    void Type(char32_t character);
    void Paste();
    void Join();
    void Turn(MoveDirection way); ///< like a pad's arrows
    void GoOn();                  ///< like a pad's A: to the next letter, and from the last one into the crew
    void SetCode(std::string text);
    void ShowCode();
    void StopTyping();

    std::string code;
    bool offered = false; ///< found in the clipboard: typing replaces it
    int cursor = 0;       ///< the letter that a pad changes
    Ref<Text> field;
    Ref<SimpleChip> join;
    EventToken typing;
};
