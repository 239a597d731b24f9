#include "screens/mobile/TouchLayout.h"
#include "ui/theme/VaelUiTheme.h"

namespace {

using Pad = TouchButton::Pad;
using Symbol = TouchButton::Symbol;
using Shape = TouchButton::Shape;

/// But for the two that adjust something: their words are long.
constexpr TouchLayout WithDiscs(TouchLayout layout) {
    for (TouchLayout::Spot& spot : layout.buttons) {
        if (spot.pad != Pad::Left && spot.pad != Pad::Right) spot.shape = Shape::Disc;
    }
    return layout;
}

constexpr TouchLayout Usual{.buttons = {{{Pad::RT, Symbol::Use, {-145, 230}, 168, Shape::Disc},
                                         {Pad::A, Symbol::Jump, {-335, 130}, 124},
                                         {Pad::X, Symbol::Action, {-355, 315}, 110},
                                         {Pad::Y, Symbol::Hand, {-290, 475}, 112},
                                         {Pad::LT, Symbol::Lock, {-115, 455}, 106},
                                         {Pad::B, Symbol::Capsule, {-470, 470}, 98},
                                         {Pad::Left, Symbol::Action, {-520, 342}, 94},
                                         {Pad::Right, Symbol::Action, {-520, 218}, 94}}},
                            .stick = {330, 400},
                            .stickSize = 260,
                            .knobSize = 110,
                            .arrowSize = {84, 84},
                            .arrowGap = 64,
                            .arrowHeight = 110};
constexpr TouchLayout Round = WithDiscs(Usual);

} // namespace

const TouchLayout& TouchLayout::Current() { return VaelUiTheme::Current().hudRoundButtons ? Round : Usual; }
