#pragma once
#include "engine/ui/Canvas.h"
#include "play/player/prompts/Prompts.h"
#include "screens/hud/prompt/VaelActionPromptCard.h"

/// Shows below the middle of the picture what the player can do now, one card to a key, and passes on what
/// `Prompts` says to them. On the player's object.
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
