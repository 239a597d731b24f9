#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

/// A small sign of thin lines that fills its element.
class VaelHudGlyph final : public Graphic {
    COMPONENT(VaelHudGlyph, Graphic);

public:
    enum class Symbol : uint8_t { Crew, Manual, Action, Save, Home, Exit };

    void SetIcon(Symbol value);

private:
    void Fill(GraphicMesh& mesh) override;

    Symbol symbol = Symbol::Action;
};
