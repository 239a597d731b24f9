#include "ui/theme/VaelUiTheme.h"
#include "engine/resources/Resources.h"

#include <algorithm>

namespace {
std::shared_ptr<const VaelUiTheme>& Shared() {
    static std::shared_ptr<const VaelUiTheme> theme;
    return theme;
}
} // namespace

const VaelUiTheme& VaelUiTheme::Current() {
    auto& theme = Shared();
    if (!theme) theme = Resources::Load<VaelUiTheme>(ResourcePath);
    if (!theme) theme = std::make_shared<VaelUiTheme>();
    return *theme;
}

void VaelUiTheme::ResetState() { Shared() = nullptr; }

VaelUiTheme::Picture VaelUiTheme::Find(const std::vector<KitSprite>& sprites, std::string_view key) {
    auto found =
        std::ranges::find_if(sprites, [&](const KitSprite& one) { return one.sprite && one.key == key; });
    return found == sprites.end() ? nullptr : found->sprite;
}

bool VaelUiTheme::IsHudIcon(const Texture* texture) const {
    return texture && std::ranges::any_of(hudIcons, [&](const KitSprite& one) {
               return one.sprite && one.sprite->texture.get() == texture;
           });
}
