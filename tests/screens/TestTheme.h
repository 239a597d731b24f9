#pragma once
#include "engine/resources/Resources.h"
#include "ui/theme/VaelUiTheme.h"

/// What is built from now on has this look. A test that sets one goes back to `VaelUiTheme()` at its end.
inline void UseTheme(const VaelUiTheme& theme) {
    Resources::Register<VaelUiTheme>(VaelUiTheme::ResourcePath,
                                     [theme] { return std::make_shared<VaelUiTheme>(theme); });
    Resources::Unload<VaelUiTheme>(VaelUiTheme::ResourcePath);
    VaelUiTheme::ResetState();
}
