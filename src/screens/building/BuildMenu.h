#pragma once
#include "Game.h"
#include "rules/building/BuildCards.h"
#include "ui/screen/Screen.h"
#include "ui/workshop/VaelWorkshopKit.h"

#include <array>

class VaelDepotBuilder;

/// The cards of all that can be built, by sections. Choosing one puts it into the player's hand. On his
/// object, beside the builder who asks for it.
class BuildMenu final : public Screen {
    COMPONENT(BuildMenu, Screen);
    BuildMenu();

    void Show(int section);
    int Section() const { return section; }

protected:
    void OnCreated() override;
    void Build() override;
    void Refresh() override;
    void ReadKeys() override;

private:
    void Choose(int kind);

    struct Card {
        BuildCard what;
        Ref<Element> place;
        VaelWorkshopKit::TagView tag;
    };
    static constexpr int Sections = int(std::size(BuildCard::Sections));

    Ref<VaelDepotBuilder> builder;
    std::vector<Card> cards;
    std::array<VaelWorkshopKit::TabView, Sections> tabs;
    Ref<Text> funds;
    int section = 0;
};
