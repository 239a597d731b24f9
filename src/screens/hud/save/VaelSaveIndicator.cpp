#include "screens/hud/save/VaelSaveIndicator.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "play/player/stats/VaelPlayerStats.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/numbers/CanvasOrders.h"
#include "services/text/VaelLoc.h"
#include "ui/menukit/VaelMenuKit.h"
#include "ui/workshop/VaelWorkshopKit.h"
#include "world/VaelWorld.h"
#include "world/save/WorldProgress.h"

#include <cmath>

namespace {

constexpr float Left = 24, Top = 16, Height = 40, Pad = 16, Ring = 20, Gap = 10;
constexpr float FadeIn = 0.2f, FadeOut = 0.4f, MinShown = 1.5f; // seconds
constexpr float Turn = 320;                                     // degrees per second by which the ring turns

} // namespace

void VaelSaveIndicator::OnStart() {
    auto& canvas = VaelMenuKit::Canvas(&Object(), "Save indicator HUD", canvasOrder::SaveIndicator);
    auto& badge = VaelUiKey::Child<Element>(canvas, "Saving");
    badge.SetPlace({.lowAnchor = {0, 1},
                    .highAnchor = {0, 1},
                    .pivot = {0, 1},
                    .position = {Left, -Top},
                    .size = {160, Height}});
    box = badge;
    fade = badge.Object().GetOrAdd<Group>();
    fade->SetAlpha(0);
    fade->SetTakesPointer(false);

    VaelWorkshopKit kit;
    kit.Sliced(badge, "Backing", "hud container", {0, 0, 0, 0.55f}).GetElement().Stretch();
    kit.Sliced(badge, "Line", "hud container", Colour()).GetElement().Stretch();
    auto& spinner = kit.Image(badge, "Ring", "hud spinner", VaelWorkshopKit::Orange());
    spinner.SetTakesPointer(false);
    ring = spinner.GetElement();
    ring->SetPlace({.lowAnchor = {0, 0.5f},
                    .highAnchor = {0, 0.5f},
                    .position = {Pad + Ring / 2, 0},
                    .size = Vec2(Ring)});
    words = kit.Caps(badge, "", 0, 0, 200, 14, VaelWorkshopKit::Cream());
    words->SetWrap(false);
    words->SetAlignment(AlignX::Left, AlignY::Midline);
    words->GetElement().SetPlace({.lowAnchor = {0, 0.5f},
                                  .highAnchor = {0, 0.5f},
                                  .pivot = {0, 0.5f},
                                  .position = {Pad + Ring + Gap, 0},
                                  .size = {200, Height}});
}

void VaelSaveIndicator::OnDestroyed() { Follow(nullptr); }

void VaelSaveIndicator::Follow(VaelWorld* world) {
    if (followed == world) return;
    if (followed) followed->progress.SaveShown.Remove(this, &VaelSaveIndicator::OnSave);
    followed = world;
    if (world) world->progress.SaveShown.Add(this, &VaelSaveIndicator::OnSave);
}

void VaelSaveIndicator::OnSave(const Task<void>& shown) {
    save = shown;
    Show(VaelLoc::T("SAVING"), true);
}

void VaelSaveIndicator::Show(std::string_view text, bool busy) {
    // Continues from the current opacity.
    if (!std::exchange(showing, true)) shownAt = Time::Unscaled() - Opacity() * FadeIn;
    if (words->GetText() == text) return;
    words->SetText(text);
    words->SetColour(busy ? VaelWorkshopKit::Cream() : VaelWorkshopKit::Red());
    ring->Object().Get<Image>()->SetEnabled(busy);
    float width = std::ceil(words->PreferredWidth()) + 2;
    words->GetElement().SetWidth(width);
    box->SetWidth(Pad + Ring + Gap + width + Pad);
}

void VaelSaveIndicator::LateUpdate() {
    const VaelWalker* walker = Object().Get<VaelWalker>();
    Follow(walker ? walker->world.Get() : nullptr);
    if (!fade) return;
    double now = Time::Unscaled();
    if (followed && followed->progress.PendingSave().Failed()) {
        Show(VaelLoc::T("SAVE UNAVAILABLE"), false);
    } else if (followed && followed->progress.Late()) {
        Show(VaelLoc::T("THE DISK IS SLOW, STILL SAVING"), true);
    } else if (showing && (!save || save.Done()) && now >= shownAt + MinShown) {
        showing = false;
        hiddenAt = now;
    }
    float opacity =
        showing ? Clamp01(float(now - shownAt) / FadeIn) : 1 - Clamp01(float(now - hiddenAt) / FadeOut);
    if (VaelPlayerStats::DisplayHidden()) opacity = 0;
    fade->SetAlpha(opacity);
    if (opacity <= 0) return;
    Element::Placement place = ring->Place();
    place.turn = float(std::fmod(Turn * now, 360.0));
    ring->SetPlace(place);
}
