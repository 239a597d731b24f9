#include "play/audio/radio/RadioDisplay.h"
#include "engine/core/Time.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/ElementClip.h"
#include "play/audio/radio/RadioWords.h"
#include "play/audio/radio/VaelRadioPlayer.h"
#include "rules/audio/RadioTimeline.h"
#include "services/text/VaelLoc.h"
#include "ui/graphics/VaelHudPanel.h"
#include "ui/graphics/VaelRadioGlyph.h"
#include "ui/graphics/VaelUiCover.h"
#include "ui/graphics/VaelUiSpectrum.h"
#include "ui/menukit/VaelMenuKit.h"

namespace {

constexpr float Width = 1000, Margin = 44; // units of the canvas
constexpr float BeforeFace = 0.004f;       // metres from the anchor to the display
constexpr double WriteEvery = 0.5;         // longest time between updates of the texts, in seconds
constexpr Colour Live{0.36f, 0.82f, 0.57f, 1}, Back{0.035f, 0.06f, 0.11f, 1}, Dim{0.4f, 0.45f, 0.55f, 1};

using Sign = VaelRadioGlyph::Shape;

} // namespace

RadioDisplay::RadioDisplay(SceneObject& anchor) {
    constexpr float Flat = 0.3f; // a display's least height, as a share of its width
    Vec3 scale = anchor.Scale();
    float shape = scale.y / std::max(scale.x, 0.01f),
          height = shape < Flat ? Flat * Width : std::min(shape, 2.0f) * Width;
    SceneObject& object = SceneObject::Create("Radio screen", anchor.Parent());
    canvas = object.Add<Canvas>();
    canvas->SetInWorld(true);
    canvas->SetTakesPointer(false);
    object.Get<Element>()->SetSize({Width, height});
    Quat turn = anchor.LocalRotation();
    object.SetLocalPose(DVec3(anchor.LocalPosition() + turn * Forward * BeforeFace),
                        Look(-(turn * Forward), turn * Up), Vec3(anchor.LocalScale().x / Width));
    Build(object, height);
}

void RadioDisplay::Build(SceneObject& object, float height) {
    VaelMenuKit kit;
    kit.solid = true;
    float side = std::min(height - 260, 270.0f), x = side + 80;
    progressWidth = Width - x - Margin;
    auto label = [&](float left, float top, float width, float high, float size, const Colour& colour,
                     bool heavy = false) -> Text& {
        Text& text = kit.Label(object, "", left, top, width, high, size, colour, heavy);
        text.SetWrap(false);
        text.SetTags(true);
        return text;
    };
    auto sign = [&](float left, float top, float size) -> VaelRadioGlyph& {
        return kit.Rect(object, "Sign", left, top, size, size).Object().Add<VaelRadioGlyph>();
    };
    kit.Panel(object, "Screen", 0, 0, Width, height, Back, 0);
    Text& name = label(Margin, 30, 400, 50, 34, VaelMenuKit::Orange(), true);
    name.SetText("VAEL RADIO");
    name.SetCharacterSpacing(6);
    stateSign = sign(660, 34, 40);
    state = label(710, 32, 160, 46, 26, Live, true);
    reachSign = sign(880, 32, 44);
    repeatSign = sign(930, 32, 44);
    kit.Panel(object, "Rule", Margin, 92, Width - 2 * Margin, 2, {0.78f, 0.85f, 0.94f, 0.15f}, 0);

    // The cover and the spectrum change in every frame, so each has a canvas of its own.
    Element& frame = kit.Rect(object, "Cover", Margin, 120, side, side);
    frame.Object().Add<Canvas>();
    frame.Object().Add<ElementClip>();
    cover = kit.Rect(frame, "Art", 0, 0, side, side).Object().Add<VaelUiCover>();
    float barsY = side + 138;
    Element& row = kit.Rect(object, "Spectrum", Margin, barsY, Width - 2 * Margin, height - 74 - barsY);
    row.Object().Add<Canvas>();
    bars = kit.Rect(row, "Bars", 0, 0, row.RectSize().x, row.RectSize().y).Object().Add<VaelUiSpectrum>();
    bars->low = {0.13f, 0.62f, 0.86f, 1};
    bars->high = {1, 0.67f, 0.22f, 1};

    title = label(x, 118, progressWidth, 64, 50, VaelMenuKit::White());
    subtitle = label(x, 184, progressWidth, 40, 26, VaelMenuKit::Muted());
    count = label(x, 224, progressWidth, 36, 22, {0.55f, 0.65f, 0.78f, 1});
    float progressY = side + 52;
    kit.Panel(object, "Progress track", x, progressY, progressWidth, 12, {0.16f, 0.22f, 0.32f, 1}, 6);
    progress = kit.Panel(object, "Progress", x, progressY, 0, 12, VaelMenuKit::Orange(), 6);
    elapsed = label(x, progressY + 16, 200, 34, 24, VaelMenuKit::Muted());
    total = label(Width - Margin - 200, progressY + 16, 200, 34, 24, VaelMenuKit::Muted());
    upNext = label(Margin, height - 64, 540, 40, 24, VaelMenuKit::White());
    dj = label(600, height - 64, Width - Margin - 600, 40, 22, VaelMenuKit::Muted());
    for (const Ref<Text>& right : {total, dj}) right->SetAlignment(AlignX::Right, AlignY::Top);
}

void RadioDisplay::Hide() { canvas->Object().SetActive(false); }

void RadioDisplay::Show(const VaelRadioState& radio, const VaelRadioState::Moment& moment,
                        const VaelRadioPlayer* player) {
    canvas->Object().SetActive(true);
    const VaelRadioState::Entry* entry = radio::EntryAt(radio, moment.index);
    int32_t now = entry ? entry->uid : 0;
    if (radio.revision != revision || now != uid || Time::Unscaled() >= nextWriting) {
        revision = radio.revision;
        uid = now;
        nextWriting = Time::Unscaled() + WriteEvery;
        Write(radio, moment);
    }
    float length = entry ? std::max(radio::Length(entry->track), 1.0f) : 1;
    progress->GetElement().SetWidth(Clamp01(moment.position / length) * progressWidth);
    bool live = player && player->Playing();
    bars->Show(player ? player->Spectrum() : std::span<const float>());
    bars->SetAlpha(live ? 1 : 0.35f);
    cover->beat = player ? player->Bass() : 0;
}

void RadioDisplay::Write(const VaelRadioState& radio, const VaelRadioState::Moment& moment) {
    const VaelRadioState::Entry* entry = radio::EntryAt(radio, moment.index);
    const VaelRadioTrack* track = entry ? VaelRadioCatalog::Find(entry->track) : nullptr;
    title->SetText(track ? std::string_view(track->title) : VaelLoc::T("Nothing queued"));
    if (!track)
        subtitle->SetText(VaelLoc::T("Add tracks at the radio"));
    else
        subtitle->SetText(entry->by.empty() ? std::string(VaelLoc::T(track->artist))
                                            : radio::AddedBy(entry->by));
    count->SetText(entry ? VaelLoc::F("Track {0} of {1}", moment.index + 1, radio.queue.size()) : "");
    if (track) cover->Show(*track);

    const VaelRadioState::Entry* next =
        entry ? radio::EntryAt(radio, radio::Next(radio, moment.index, false)) : nullptr;
    const VaelRadioTrack* follows = next ? VaelRadioCatalog::Find(next->track) : nullptr;
    upNext->SetText(
        VaelLoc::F("<color=#FBB139>UP NEXT</color>   {0}", follows ? std::string_view(follows->title) : "-"));
    dj->SetText(radio.by.empty() ? "" : radio::LastChangeInShort(radio));
    elapsed->SetText(radio::Clock(moment.position));
    total->SetText(radio::Clock(track ? track->length : 1));
    WriteState(radio, moment);
}

void RadioDisplay::WriteState(const VaelRadioState& radio, const VaelRadioState::Moment& moment) {
    bool live = moment.playing && !moment.ended;
    const Colour& colour = live ? Live : VaelMenuKit::Muted();
    state->SetText(moment.ended ? VaelLoc::T("ENDED") : live ? VaelLoc::T("LIVE") : VaelLoc::T("PAUSED"));
    state->SetColour(colour);
    stateSign->Set(live ? Sign::Play : Sign::Pause, colour);
    reachSign->Set(radio.reach == VaelRadioReach::Collector ? Sign::Speaker : Sign::Broadcast,
                   VaelMenuKit::Muted());
    repeatSign->Set(radio.repeat == VaelRadioRepeat::One ? Sign::RepeatOne : Sign::Repeat,
                    radio.repeat == VaelRadioRepeat::Off ? Dim : VaelMenuKit::Orange());
}
