#pragma once
#include "ui/frontend/FrontScreen.h"

#include <array>

/// The list of public crews that anybody may join, and the way to a friend's crew by its code.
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
    Ref<Text> empty, status; ///< what the list is waiting for, or why a crew can't be joined
};
