#pragma once
#include "Game.h"
#include "rules/building/BuildCards.h"
#include "ui/workshop/VaelWorkshopKit.h"

class VaelWorld;
class VaelWorkshopPop;

/// The panel of the build menu that describes one kind of structure: what it does, how large it is, and what
/// it costs.
class BuildDetails {
public:
    void Build(VaelWorkshopKit& kit, Element& plate);
    void Show(const BuildCard& card, const VaelWorld& world);
    /// Updates the prices, and the reason why the structure can't be built now.
    void Refresh(const VaelWorld& world);
    int Kind() const { return card.kind; }

    /// Shows "$80", "$0.50 / m", or that it isn't available, coloured by whether the crew can afford it.
    static void SetPrice(const VaelWorkshopKit::TagView& tag, int kind, const VaelWorld& world);

private:
    void ShareRoom();

    BuildCard card;
    Ref<engine::Image> art;
    Ref<VaelWorkshopPop> pop;
    VaelWorkshopKit::TagView tag;
    Ref<engine::Image> socket;
    Ref<Element> lift;
    Ref<Text> category, name, note, footprint, height, price, status;
};
