#pragma once
#include "engine/resources/Resources.h"
#include "ui/theme/VaelUiTheme.h"

/// Gives this look to everything that is built from now on. A test that uses it must return to
/// `VaelUiTheme()` at its end.
inline void UseTheme(const VaelUiTheme& theme) {
    Resources::Register<VaelUiTheme>(VaelUiTheme::ResourcePath,
                                     [theme] { return std::make_shared<VaelUiTheme>(theme); });
    Resources::Unload<VaelUiTheme>(VaelUiTheme::ResourcePath);
    VaelUiTheme::ResetState();
}
