#pragma once
#include "ui/frontend/FrontScreen.h"

/// A question with two answers, or a message with one, over everything else. It belongs to the object of the
/// screen that asks:
///
///     Object().GetOrAdd<VaelSimpleDialog>().Show({.question = …, .accept = …, .yes = [this] { … }});
///
/// It closes with either answer, unless the answer's action calls `Stay` or asks the next question.
class VaelSimpleDialog final : public FrontScreen {
    COMPONENT(VaelSimpleDialog, FrontScreen);

public:
    VaelSimpleDialog();

    /// The texts must already be translated.
    struct Question {
        std::string question, meaning;
        std::string accept, cancel; ///< if `accept` is empty, only `cancel` is shown
        std::function<void()> yes, no;
    };
    void Show(Question question);

    void SetMeaning(std::string_view text);
    /// While busy, it can't be answered.
    void SetBusy(bool on);
    /// Call this from within an answer to keep the question open.
    void Stay() { stays = true; }

private:
    void Build() override;
    bool Back() override;
    void Answer(bool yes);

    Question asked;
    Ref<Text> meaning;
    Ref<SimpleChip> accept, cancel;
    bool busy = false, stays = false;
};
