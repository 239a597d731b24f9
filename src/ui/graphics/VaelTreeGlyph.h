#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"
#include "rules/economy/VaelUpgradeTree.h"

/// The symbol of an upgrade, in lines of one colour, as large as fits into its element.
class VaelTreeGlyph final : public Graphic {
    COMPONENT(VaelTreeGlyph, Graphic);

public:
    void SetKind(VaelUpgradeTree::Glyph value);
    void SetStroke(float value); ///< the lines' width, as a share of half the symbol's size

private:
    void Fill(GraphicMesh& mesh) override;

    VaelUpgradeTree::Glyph kind = VaelUpgradeTree::Glyph::Core;
    float stroke = 0.1f;
};
