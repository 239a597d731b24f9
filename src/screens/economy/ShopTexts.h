#pragma once
#include "engine/core/Decimal.h"
#include "engine/core/NumberText.h"
#include "services/text/VaelLoc.h"
#include "world/economy/WorldMoney.h"

#include <string>

/// What shops say about money.
namespace shop_text {

/// "$1,200", or with cents when there are some.
inline std::string Price(const engine::Decimal& dollars) {
    return dollars == dollars.Floor() ? "$" + engine::NumberText(dollars, "#,0")
                                      : "$" + engine::NumberText(dollars.Floor(2), "#,0.00");
}
/// Without a sign: a coin stands before it.
inline std::string Funds(const engine::Decimal& dollars) {
    return engine::NumberText(dollars.Floor(2), "#,0.00");
}
inline std::string TooLittle(const engine::Decimal& missing) {
    return VaelLoc::F("You need {0} more.", Price(missing));
}

} // namespace shop_text
