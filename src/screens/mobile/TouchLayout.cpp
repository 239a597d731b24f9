#include "screens/mobile/TouchLayout.h"
#include "services/text/VaelLoc.h"
#include "ui/theme/VaelUiTheme.h"

namespace {

using Pad = TouchButton::Pad;
using Symbol = TouchButton::Symbol;
using Shape = TouchButton::Shape;

/// Makes all buttons round, except the two with long words, such as "SUCTION +".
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
constexpr TouchLayout Fan = WithDiscs({.buttons = {{{Pad::RT, Symbol::Use, {-204, 273}, 190},
                                                    {Pad::A, Symbol::Jump, {-401, 135}, 121},
                                                    {Pad::X, Symbol::Action, {-401, 298}, 121},
                                                    {Pad::Y, Symbol::Hand, {-238, 479}, 121},
                                                    {Pad::LT, Symbol::Lock, {-102, 425}, 121},
                                                    {Pad::B, Symbol::Capsule, {-383, 461}, 121},
                                                    {Pad::Left, Symbol::Action, {-520, 342}, 94},
                                                    {Pad::Right, Symbol::Action, {-520, 218}, 94}}},
                                       .stick = {254, 371},
                                       .stickSize = 272,
                                       .knobSize = 100,
                                       .arrowSize = {80, 101},
                                       .arrowGap = 51,
                                       .arrowHeight = 81.5f});

constexpr TouchLayout::Options Bar{.handle = {74, -64},
                                   .handleSize = {84, 92},
                                   .opens = Symbol::Right,
                                   .closes = Symbol::Left,
                                   .closesWord = VaelLoc::N("OPTIONS"),
                                   .corner = {132, -12},
                                   .buttonSize = {112, 84},
                                   .first = {69, -52},
                                   .step = {122, 0},
                                   .shape = Shape::Tile,
                                   .letters = 17};
constexpr TouchLayout::Options List{.handle = {95.5f, -72.5f},
                                    .handleSize = {107, 107},
                                    .opens = Symbol::Menu,
                                    .closes = Symbol::Close,
                                    .closesWord = VaelLoc::N("CLOSE"),
                                    .corner = {42, -140},
                                    .buttonSize = {232, 71},
                                    .first = {136, -55.5f},
                                    .step = {0, -80},
                                    .shape = Shape::Row,
                                    .letters = 23};

} // namespace

const TouchLayout& TouchLayout::Current() {
    const VaelUiTheme& theme = VaelUiTheme::Current();
    return theme.hudMockupLayout ? Fan : theme.hudRoundButtons ? Round : Usual;
}
const TouchLayout::Options& TouchLayout::CurrentOptions() {
    return VaelUiTheme::Current().hudOptionsList ? List : Bar;
}
