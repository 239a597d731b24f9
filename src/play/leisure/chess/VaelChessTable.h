#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

/// A chess table. White sits at +z.
class VaelChessTable final : public Component {
    COMPONENT(VaelChessTable);

public:
    Ref<SceneObject> pieceTemplates; ///< its children are the twelve kinds, "white pawn" to "black king"
};
