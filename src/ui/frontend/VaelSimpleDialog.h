#pragma once
#include "ui/frontend/FrontScreen.h"

/// A question with two answers, or a message with one, over everything else. It belongs to the object of the
/// screen that asks:
///
///     Object().GetOrAdd<VaelSimpleDialog>().Show({.question = …, .accept = …, .yes = [this] { … }});
///
/// It closes with either answer, unless an action keeps it open with `Stay`.
class VaelSimpleDialog final : public FrontScreen {
    COMPONENT(VaelSimpleDialog, FrontScreen);

public:
    VaelSimpleDialog();

    /// Texts come translated.
    struct Question {
        std::string question, meaning;
        std::string accept, cancel; ///< a message has no `accept`
        std::function<void()> yes, no;
    };
    void Show(Question question);

    void SetMeaning(std::string_view text);
    /// While it waits for something, nobody can answer.
    void SetBusy(bool on);
    /// From within an answer: the question stays open.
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
