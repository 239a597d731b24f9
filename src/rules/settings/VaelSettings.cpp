#include "rules/settings/VaelSettings.h"
#include "engine/maths/Scalar.h"

float VaelSettings::CircuitMinutes() const { return radius * 2 * Pi / runSpeed / 60; }

void VaelSettings::Validate() {
    dustThicknessMin = Clamp(dustThicknessMin, 0.01f, 0.2f);
    dustThicknessMax = Clamp(dustThicknessMax, dustThicknessMin, 0.2f);
}
