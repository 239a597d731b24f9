#pragma once
#include "engine/ui/Sprite.h"

#include <memory>

/// The small pictures of the whiteboard's toolbar and pen, painted once. All but the ring are white, so that
/// they can be tinted.
namespace board_icon {

using Sprite = std::shared_ptr<const engine::Sprite>;

const Sprite& Disc();
const Sprite& Ring();         ///< the outline of the pen; visible on any ink
const Sprite& Tool(int tool); ///< in the order of `BoardScreen::Tool`

} // namespace board_icon
