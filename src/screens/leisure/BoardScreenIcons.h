#pragma once
#include "engine/ui/Sprite.h"

#include <memory>

/// The small pictures of the whiteboard's toolbar, painted once. White, to be coloured.
namespace board_icon {

using Sprite = std::shared_ptr<const engine::Sprite>;

const Sprite& Disc();
const Sprite& Ring();         ///< round the pen; it can be seen on any ink
const Sprite& Tool(int tool); ///< in the order of `BoardScreen::Tool`

} // namespace board_icon
