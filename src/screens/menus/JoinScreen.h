#pragma once
#include "ui/frontend/FrontScreen.h"

#include <array>

/// Lists the public crews, and leads to the page where a friend's crew code is entered.
class JoinScreen final : public FrontScreen {
    COMPONENT(JoinScreen, FrontScreen);

protected:
    void OnOpened() override;
    void OnClosed() override;
    void Build() override;
    void Refresh() override;
    void ReadKeys() override;

private:
    static constexpr int Rows = 9;
    struct View {
        Ref<SimpleRow> row;
        Ref<Text> tag;
    };
    void Join(int index);

    std::array<View, Rows> views;
    /// `empty` is shown in place of an empty list. `status` says how joining a crew goes, or what went wrong.
    Ref<Text> empty, status;
};
