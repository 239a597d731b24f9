#include "screens/hud/prompt/PromptCards.h"
#include "engine/graphics/Camera.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/Group.h"
#include "play/player/stats/VaelPlayerStats.h"
#include "rules/numbers/CanvasOrders.h"
#include "rules/places/MoonPlace.h"
#include "screens/hud/notice/VaelHudNotice.h"
#include "screens/hud/popup/VaelMoneyPopup.h"
#include "screens/mobile/VaelTouchControls.h"
#include "ui/kit/UiKit.h"

namespace {
constexpr float Spacing = 58;    // from the middle of one card to the middle of the next
constexpr float Top = -75;       // of the column, from the middle of the picture
constexpr float AboveFoot = 282; // a long column shrinks to leave this much for notices and the tool belt
constexpr float Smallest = 0.6f;
constexpr float BelowRoof = 6, AboveBelt = 157;
} // namespace

void PromptCards::OnStart() {
    prompts = Object().Get<Prompts>();
    prompts->Noticed.Add(this, &PromptCards::Notice);
    prompts->Gained.Add(this, &PromptCards::ShowGain);
    canvas = UiKit::Canvas(Object(), "Prompts", canvasOrder::Prompts);
    canvas->SetTakesPointer(false);
    stack = VaelUiKey::Child<Element>(canvas, "Cards");
    stack->SetPlace({.position = {0, Top}, .size = Vec2(0)});
    stack->Object().GetOrAdd<Group>();
    if (auto* stats = Object().Get<VaelPlayerStats>()) stats->FadeWithHud(*canvas);
}

void PromptCards::Notice(std::string_view text, float seconds) {
    if (auto* notice = VaelHudNotice::For(*this)) notice->Show(text, seconds);
}

void PromptCards::ShowGain(DVec3 at, std::string_view words, bool money) {
    VaelMoneyPopup::Spawn(at, MoonPlace::UpAt(at), words, money);
}

void PromptCards::LateUpdate() {
    if (!prompts) return;
    const auto& wanted = prompts->Cards();
    while (cards.size() < wanted.size()) {
        auto number = float(cards.size());
        cards.emplace_back(stack, "Card " + std::to_string(cards.size()),
                           VaelActionPromptCard::Place - Vec2(0, Top + number * Spacing));
    }
    // A long column of cards shrinks before it covers notices.
    float half = canvas->Size().y / 2, height = Spacing * std::max(float(wanted.size()), 1.0f),
          scale = Clamp((half + Top - AboveFoot) / height, Smallest, 1.0f);
    stack->Object().Get<Group>()->SetAlpha(1 - VaelTouchControls::HiddenByOptions());
    stack->SetScale(scale);
    stack->SetPosition({0, FindTop(height * scale)});
    float width = 0;
    for (size_t i = 0; i < cards.size(); i++) {
        if (i >= wanted.size()) {
            cards[i].Hide();
            continue;
        }
        const Prompts::Card& card = wanted[i];
        cards[i].Show({.key = card.key ? std::optional(card.key->Label()) : std::nullopt,
                       .title = card.title,
                       .progress = card.progress,
                       .ready = card.ready,
                       .done = card.done});
        width = std::max(width, cards[i].NaturalWidth());
    }
    for (VaelActionPromptCard& card : cards) card.SetMinWidth(width);
}

/// Returns the column's top. It is lower than usual if the cards would cover something that the player reads,
/// but never so low that they cover a notice.
float PromptCards::FindTop(float height) const {
    const Camera* eyes = Camera::Main();
    if (!eyes || !prompts->Roof()) return Top;
    auto* notice = VaelHudNotice::For(*this);
    float half = canvas->Size().y / 2, foot = notice && notice->Showing() ? AboveFoot : AboveBelt,
          lowest = foot + height - half,
          roof = canvas->FromScreen(Vec2(eyes->WorldToScreen(*prompts->Roof()))).y - half - BelowRoof;
    return std::min(Top, std::max(roof, lowest));
}
