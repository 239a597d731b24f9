#include "play/player/prompts/Prompts.h"
#include "engine/core/NumberText.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Collider.h"
#include "play/leisure/bunks/VaelBunkVolume.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/numbers/Hundredths.h"
#include "rules/numbers/Layers.h"
#include "services/text/VaelLoc.h"
#include "ui/kit/UiKit.h"
#include "world/building/StructureMark.h"

namespace {

constexpr float FarthestReach = 12; // metres

/// Whether a collider can be looked at. Triggers can't, unless an interaction belongs to them. On the layer
/// that rays usually leave out, only robots can: their `StructureMark` is that of their dock.
constexpr auto Counts = [](const Collider& collider) {
    const SceneObject& thing = collider.Object();
    if (thing.Layer() == layer::NeverHit && !StructureMark::Of(thing)) return false;
    return !collider.Trigger() || thing.InParents<Interaction>();
};

/// Several bindings may share a button, such as `Drive` and `Action`.
bool SameButton(const VaelInput::Binding& a, const VaelInput::Binding& b) {
    return VaelInput::UsingGamepad() ? a.Pad() == b.Pad() : a.KeyLabel() == b.KeyLabel();
}

} // namespace

VaelWalker& Prompts::Player() const { return *Object().Get<VaelWalker>(); }

// For interactions

bool Prompts::Free(const Key& key) const {
    return std::ranges::none_of(cards,
                                [&](const Card& card) { return card.key && SameButton(*card.key, key); });
}

bool Prompts::Take(const Key& key, Card card) {
    if (!Free(key)) return false;
    card.key = &key;
    if (VaelInput::UsingGamepad() && key.PadTaken()) { // the building tool uses this pad button
        card.title = VaelLoc::T("Hold another tool");
        card.ready = false;
    }
    cards.push_back(std::move(card));
    if (Screen::PressUsed()) return false;
    bool ready = cards.back().ready;
    if (!ready && key.Pressed()) UiKit::Sounds()(VaelSound::UiError, 0.5f);
    return ready;
}

bool Prompts::Pressed(const Key& key, std::string_view title, bool ready) {
    // While the building tool uses this key's pad button, the action moves to that of `Interact`, if it is
    // free.
    bool taken = VaelInput::UsingGamepad() && key.PadTaken() && Free(VaelInput::Interact);
    const Key& free = taken ? VaelInput::Interact : key;
    return Take(free, {.title = std::string(title), .ready = ready}) && free.Pressed();
}

bool Prompts::Held(const Key& key, std::string_view title, float progress, bool ready) {
    return Take(key, {.title = std::string(title), .progress = progress, .ready = ready}) && key.Held();
}

bool Prompts::HeldFor(float seconds, const Key& key, std::string_view title) {
    if (!Free(key)) return false;
    bool goesOn = hold.key == &key && hold.frame + 1 == Time::Frame();
    // If the key went down for something else, that press doesn't count here.
    if (!goesOn) hold = {.key = &key, .done = key.Held() && !key.Pressed()};
    hold.frame = Time::Frame();
    float lasted = key.HeldSeconds();
    bool held = Held(key, title, hold.done ? 0 : Clamp01(lasted / seconds));
    if (!held) hold.done = false;
    if (!held || hold.done) return false;
    return hold.done = lasted >= seconds;
}

void Prompts::Say(std::string_view text, bool done) {
    cards.push_back({.title = std::string(text), .done = done});
}

SceneObject* Prompts::ThingBefore(float reach) const {
    return target.collider && target.distance <= reach ? &target.collider->Object() : nullptr;
}

void Prompts::Notice(std::string_view text, float seconds) { Noticed(text, seconds); }

void Prompts::Delivered(DVec3 place, double kilograms) {
    int64_t hundredths = Hundredths(kilograms);
    double shown = hundredths > 0 ? double(hundredths) / 100 : double(Hundredths(kilograms * 10)) / 1000;
    Gained(place, "+" + VaelLoc::F("{0} kg", NumberText(shown, "0.###")), false);
}

// In every frame

void Prompts::Update() {
    cards.clear();
    roof.reset();
    asked.clear();
    VaelWalker& player = Player();
    // The press that got the player out of a vehicle does nothing else.
    bool gotOut = rides && !player.Mounted();
    rides = player.Mounted();
    if (gotOut || player.UIBlocked() || player.Building() || player.Knocked() || Time::Scale() <= 0) return;
    if (player.MayReach()) FindTarget();
    Offer(player.handsFilledBy);
    OfferThing();
    OfferOwn();
    target = {};
}

void Prompts::FindTarget() {
    const Camera* eyes = Player().viewCamera;
    if (!eyes) return;
    const SceneObject& from = eyes->Object();
    auto look = [&](RayHit& met, ColliderTest counts) {
        return RayCast(from.ExactPosition(), from.ForwardAxis(), FarthestReach, met,
                       {.layers = ~0u, .triggers = true}, counts);
    };
    if (!look(target, Counts)) target = {};

    // Whatever lies on a bed, such as a mug, is inside the space that offers the bed, and comes before it.
    const Collider* space = target.collider;
    if (!space || !space->Object().Get<VaelBunkVolume>()) return;
    RayHit within;
    if (look(within, [&](const Collider& one) { return &one != space && Counts(one); }) &&
        within.collider->Object().InParents<Interaction>() &&
        Distance(space->ClosestPoint(DVec3(within.point)), within.point) < 0.01f)
        target = within;
}

void Prompts::OfferThing() {
    auto* nearest = Before<Interaction>(FarthestReach);
    if (!nearest) return;
    std::vector<Ref<Interaction>> all;
    nearest->Object().ForEach<Interaction>([&](Interaction& one) { all.push_back(one); });
    for (auto& one : all) {
        if (one && target.distance <= one->Reach(Player())) Offer(one);
    }
}

void Prompts::OfferOwn() {
    std::vector<Ref<Interaction>> all;
    Object().ForEach<Interaction>([&](Interaction& one) { all.push_back(one); });
    for (auto& one : all) Offer(one);
}

void Prompts::Offer(Interaction* interaction) {
    if (!interaction || !interaction->Running() || Player().MenuBlocked()) return;
    if (std::ranges::any_of(asked, [&](auto& one) { return one == interaction; })) return;
    asked.push_back(interaction);
    interaction->Offer(*this);
}
