#include "screens/mobile/ads/HouseAdvert.h"
#include "engine/core/Culture.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "rules/numbers/CanvasOrders.h"
#include "ui/frontend/VaelSimpleKit.h"

namespace {

constexpr float FullAfter = 3; // seconds until the reward, or until the advert that greets players closes
constexpr float Left = 140;    // left end of the texts, in canvas units

struct Slogan {
    const char *title, *line;
};
constexpr Slogan Slogans[] = {
    {"DUST NEVER SLEEPS.", "Neither does the supply wall: the new brooms are in."},
    {"ONE FULL LOAD, ON THE HOUSE.", "Watch to the end, and it is yours."},
    {"ONE FULL LOAD, ON THE HOUSE.", "Watch to the end, and it is yours."},
    {"GOOD TO SEE YOU BACK.", "The kettle is on, and your broom stands by the door."}};

} // namespace

HouseAdvert::HouseAdvert() {
    closedBy = nullptr;
    shade = 1;
    hidesBanner = true;
    order = canvasOrder::Adverts + 1;
}

void HouseAdvert::Show(std::string network, AdFormat format, AdEvents events) {
    SceneObject& object = SceneObject::Create("House advert");
    object.SurviveSceneChanges();
    auto& advert = object.Add<HouseAdvert>();
    advert.network = std::move(network);
    advert.format = format;
    advert.events = std::move(events);
    advert.began = Time::Unscaled();
    advert.Open();
    advert.events.opened();
    advert.events.paid(0.001, "USD");
}

void HouseAdvert::Build() {
    VaelSimpleKit kit;
    auto& backdrop = VaelUiKey::Child<Element>(Root(), "Sky");
    backdrop.Stretch();
    sky = backdrop.Object().GetOrAdd<VaelNightSky>();
    sky->Place({0.74f, 0.52f}, 0.56f);
    Stage().Object().MoveToBack(); // draws the stage above the sky
    const Slogan& slogan = Slogans[size_t(format)];
    kit.Caption(Stage(), Format("ADVERTISEMENT  /  {}", ToUpper(network)), Left, 430, 900)
        .SetColour(VaelSimpleKit::Orange());
    Text& title = kit.Text(Stage(), slogan.title, Left, 474, 900, 96, 72, VaelSimpleKit::Cream(), kit.bold,
                           AlignX::Left, AlignY::Midline);
    title.SetWrap(false);
    title.SetAutoSize(40, 72);
    kit.Text(Stage(), slogan.line, Left, 590, 900, 40, 26, VaelSimpleKit::Soft());
    note = kit.Text(Stage(), "", Left, 664, 900, 40, 26, VaelSimpleKit::Cream(), kit.bold);
    kit.Chip(
        Stage(), "CLOSE", Left, 740, 60, 24, [this] { Close(); }, {}, true);
}

void HouseAdvert::Refresh() {
    float left = FullAfter - float(Time::Unscaled() - began);
    bool pays = format == AdFormat::Rewarded || format == AdFormat::RewardedInterstitial;
    if (pays) note->SetText(left > 0 ? Format("Yours in {}", int(left) + 1) : "It is yours.");
    if (left > 0) return;
    if (pays && !std::exchange(rewarded, true)) events.rewarded();
    if (format == AdFormat::AppOpen) Close();
}

void HouseAdvert::Animate() { sky->Progress(Clamp01(float(Time::Unscaled() - began) / FullAfter)); }

void HouseAdvert::OnClosed() {
    events.closed();
    Object().Destroy();
}
