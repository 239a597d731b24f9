#pragma once
#include "engine/resources/Resources.h"
#include "ui/theme/VaelUiTheme.h"

/// Gives this look to all screens that are built from now on. A test that calls this must call it with
/// `VaelUiTheme()` at its end.
inline void UseTheme(const VaelUiTheme& theme) {
    Resources::Register<VaelUiTheme>(VaelUiTheme::ResourcePath,
                                     [theme] { return std::make_shared<VaelUiTheme>(theme); });
    Resources::Unload<VaelUiTheme>(VaelUiTheme::ResourcePath);
    VaelUiTheme::ResetState();
}
