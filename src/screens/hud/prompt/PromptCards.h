#pragma once
#include "engine/ui/Canvas.h"
#include "play/player/prompts/Prompts.h"
#include "screens/hud/prompt/VaelActionPromptCard.h"

/// Shows what the player can do now, below the middle of the picture, with one card for each key, and the
/// messages from `Prompts`. On the player's object.
class PromptCards final : public Component {
    COMPONENT(PromptCards);

public:
    void LateUpdate();

private:
    void OnStart() override;
    void Notice(std::string_view text, float seconds);
    void ShowGain(DVec3 at, std::string_view words, bool money);
    float FindTop(float lowest) const;

    Ref<Prompts> prompts;
    Ref<Canvas> canvas;
    Ref<Element> stack;
    std::vector<VaelActionPromptCard> cards;
};
