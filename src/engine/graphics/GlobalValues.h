#pragma once
#include "engine/graphics/ShaderValues.h"

namespace engine {

/// The values that every shader may read, if it declares them with `@global`. Main thread only.
///
///     GlobalValues().Set("_VaelNightDim", 0.4f);
ShaderValues& GlobalValues();

} // namespace engine
