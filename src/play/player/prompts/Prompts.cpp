#include "play/player/prompts/Prompts.h"
#include "engine/physics/Collider.h"
#include "play/player/walker/VaelWalker.h"

VaelWalker& Prompts::Player() const { return *Object().Get<VaelWalker>(); }

bool Prompts::Pressed(const Key&, std::string_view, bool) { return false; }
bool Prompts::Held(const Key&, std::string_view, float) { return false; }
bool Prompts::HeldFor(float, const Key&, std::string_view) { return false; }
void Prompts::Say(std::string_view) {}
bool Prompts::Free(const Key&) const { return true; }
SceneObject* Prompts::ThingBefore(float reach) const {
    return target.collider && target.distance <= reach ? &target.collider->Object() : nullptr;
}
void Prompts::Notice(std::string_view text, float seconds) { Noticed(text, seconds); }
void Prompts::Update() {}
