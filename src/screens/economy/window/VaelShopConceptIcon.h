#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

/// A line drawing of a kind of equipment that has no picture.
class VaelShopConceptIcon final : public Graphic {
    COMPONENT(VaelShopConceptIcon, Graphic);

public:
    enum Symbol {
        Brush,
        Rake,
        Scraper,
        Rotary,
        Vacuum,
        Magnet,
        Scanner,
        Grabber,
        Rover,
        Hauler,
        Crawler,
        Tanker,
        Loader,
        Belt,
        Backpack,
        Capsule,
        Power,
        Crate,
        Workbench,
        Module,
        Antenna
    };
    void SetKind(Symbol value);

private:
    void Fill(GraphicMesh& mesh) override;

    Symbol kind = Brush;
};
