#include "play/map/landmarks/VaelLandmarkInteraction.h"
#include "engine/core/Time.h"
#include "play/audio/VaelPlayerAudio.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/map/VaelLandmarks.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/map/WorldLandmarks.h"

/// Texts for flags and for sites, before and while the key is held.
static constexpr const char* Titles[2][2] = {
    {VaelLoc::N("Hold to untangle the flag"), VaelLoc::N("Untangling the flag...")},
    {VaelLoc::N("Hold to survey the site"), VaelLoc::N("Surveying the site...")}};

float VaelLandmarkInteraction::Reach(const VaelWalker&) const {
    return VaelLandmarks::All()[size_t(landmark)].IsSite() ? SiteReach : FlagReach;
}

float VaelLandmarkInteraction::Progress() const {
    return offered + 1 >= Time::Frame() ? std::min(seconds / HoldSeconds, 1.0f) : 0;
}
bool VaelLandmarkInteraction::Held() const { return held + 1 >= Time::Frame(); }

void VaelLandmarkInteraction::Offer(Prompts& prompts) {
    constexpr float NoticeSeconds = 1.8f;
    const VaelLandmark& which = VaelLandmarks::All()[size_t(landmark)];
    if (world->landmarks.IsRaised(landmark))
        return prompts.Say(which.Name() + (which.IsSite() ? "  ·  " + std::string(which.Year()) : ""));

    if (Progress() == 0) seconds = 0;
    offered = Time::Frame();
    std::string_view title = Titles[which.IsSite()][VaelInput::Interact.Held()];
    if (!prompts.Held(VaelInput::Interact, VaelLoc::T(title), seconds / HoldSeconds)) return;
    held = offered;
    seconds += Time::Delta();
    if (seconds < HoldSeconds) return;
    seconds = 0;
    Answer raised = world->landmarks.TryRaise(prompts.Player().UpgradePlayer(), landmark);
    if (raised) return;
    prompts.Notice(raised.Text(), NoticeSeconds);
    if (auto* sounds = prompts.Object().Get<VaelPlayerAudio>()) sounds->PlayEffect(VaelSound::UiError, 0.5f);
}
