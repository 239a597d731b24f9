#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

#include <vector>

/// A small symbol of thin lines that fills its element.
class VaelHudGlyph final : public Graphic {
    COMPONENT(VaelHudGlyph, Graphic);

public:
    enum class Symbol : uint8_t {
        Menu,
        Map,
        Scan,
        View,
        Crew,
        Manual,
        Hand,
        Lock,
        Action,
        Jump,
        Capsule,
        Left,
        Right,
        Tool,
        Use,
        Close,
        Save,
        Home,
        Exit
    };
    /// The symbol's lines as points in a square, from (0, 0) at the lower left to (1, 1) at the upper right.
    using Lines = std::vector<std::vector<Vec2>>;
    static Lines LinesOf(Symbol symbol);

    void SetIcon(Symbol value);

private:
    void Fill(GraphicMesh& mesh) override;

    Symbol symbol = Symbol::Action;
};
