#include "rules/tools/HelmetLampTier.h"
#include "engine/maths/Scalar.h"
#include "services/text/VaelLoc.h"

namespace {

constexpr HelmetLampTier Tiers[HelmetLampTier::MaxLevel + 1] = {
    {VaelLoc::N("Surplus lamp"), 10, 38, 8, 8, 1, {1, 0.72f, 0.44f}, false},
    {VaelLoc::N("Work lamp"), 15, 46, 16, 13, 0.35f, {1, 0.82f, 0.6f}, false},
    {VaelLoc::N("LED lamp"), 21, 54, 26, 19, 0, {1, 0.92f, 0.8f}, true},
    {VaelLoc::N("Floodlamp"), 29, 64, 38, 27, 0, {0.98f, 0.97f, 0.94f}, true},
    {VaelLoc::N("Lunar beacon"), 40, 72, 50, 36, 0, {0.92f, 0.96f, 1}, true},
};

} // namespace

const HelmetLampTier& HelmetLampTier::Of(int level) { return Tiers[Clamp(level, 0, MaxLevel)]; }

std::string HelmetLampTier::Describe(int level) {
    const HelmetLampTier& tier = Of(level);
    const char* text = tier.flicker > 0.5f ? VaelLoc::N("{0}: {1:0} m beam, flickers")
                       : tier.flicker > 0  ? VaelLoc::N("{0}: {1:0} m beam, flickers now and then")
                                           : VaelLoc::N("{0}: {1:0} m beam, steady");
    return VaelLoc::F(text, VaelLoc::T(tier.name), tier.range);
}
