#pragma once
#include "engine/ui/Canvas.h"
#include "play/player/prompts/Prompts.h"
#include "screens/hud/prompt/VaelActionPromptCard.h"

/// Shows what the player can do now, and with which keys, in a column of cards below the middle of the
/// picture. Also shows the messages from `Prompts`. On the player's object.
class PromptCards final : public Component {
    COMPONENT(PromptCards);

public:
    void LateUpdate();

private:
    void OnStart() override;
    void Notice(std::string_view text, float seconds);
    void ShowGain(DVec3 at, std::string_view words, bool money);
    float FindTop(float height) const;

    Ref<Prompts> prompts;
    Ref<Canvas> canvas;
    Ref<Element> stack;
    std::vector<VaelActionPromptCard> cards;
};
