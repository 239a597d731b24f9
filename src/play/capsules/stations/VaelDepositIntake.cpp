#include "play/capsules/stations/VaelDepositIntake.h"
#include "engine/core/Log.h"
#include "engine/core/NumberText.h"
#include "engine/core/Time.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Renderer.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "play/capsules/stations/VaelDepositIntakeDust.h"
#include "play/capsules/stations/VaelDustStation.h"
#include "play/player/prompts/Prompts.h"
#include "rules/numbers/Hundredths.h"
#include "rules/places/MoonPlace.h"
#include "services/audio/VaelAudioLibrary.h"
#include "services/audio/VaelOneShot.h"
#include "services/text/VaelFonts.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldTrays.h"
#include "world/economy/WorldMoney.h"

#include <cmath>

namespace {

// Frames of a sale. The button is pressed at 120, and the dust begins to flow at 126. At 182 it is gone, and
// is paid for. The lamps calm down from 184 on.
constexpr float FramesASecond = 24, PressFrame = 120, FlowFrame = 126, CalmFrame = 184;
constexpr float FullTray = 100; // kilograms that fill the mouth
constexpr float LeastFill = 47; // how full the mouth looks at least, of 100, once the screen shows any dust
constexpr float ButtonRadius = 0.12f;
constexpr float HeardWithin = 20;
constexpr float CanvasWidth = 1000; // units across the screen
// How often the large figures change per second, at most. Two changes can make a flash, and more than three
// flashes within a second can cause epileptic seizures.
constexpr double FiguresASecond = 6;

float FillFor(double kilograms) {
    return Hundredths(kilograms) > 0 ? LeastFill + (100 - LeastFill) * Clamp01(float(kilograms) / FullTray)
                                     : 0;
}

void Hear(const SceneObject& kiosk, VaelSound sound, float volume) {
    if (auto library = VaelOneShot::Library())
        VaelOneShot::Play(library->Clip(sound), kiosk.ExactPosition(), volume, 1, HeardWithin);
}

} // namespace

bool VaelDepositIntake::IsButton(DVec3 point) const {
    return glm::distance(point, DVec3(Object().PointToWorld(buttonCentre))) <
           double(ButtonRadius * Object().Scale().x);
}

DVec3 VaelDepositIntake::ScreenFoot() const {
    return DVec3(Object().PointToWorld(screenOrigin + screenU / 2.0f));
}

void VaelDepositIntake::OnStart() {
    station = Object().InParents<VaelDustStation>();
    if (button) buttonRest = button->LocalPosition();
    status = OwnLamps(statusLamps);
    mouth = OwnLamps(mouthLights);
    MakeFigures();
    if (!station || !station->world) return;
    station->world->trays.Pressed.Add(this, &VaelDepositIntake::HearPress);
    station->world->trays.Sold.Add(this, &VaelDepositIntake::Celebrate);
}

void VaelDepositIntake::HearPress(int at) {
    if (station && at == station->station) Hear(Object(), VaelSound::UiClick, 0.7f);
}

// Sales, and the dust between them

void VaelDepositIntake::Update() {
    if (!station || !station->world) return;
    const WorldTrays& trays = station->world->trays;
    double age = trays.RunAge(station->station);
    float frame = age < 0 ? 0 : PressFrame + float(age) * FramesASecond;
    if (age >= 0) {
        if (!running) {
            running = true;
            flowing = false;
            fillAtPress = fill;
        }
        ShowRun(float(age));
    } else {
        if (running) Rest();
        float target = FillFor(trays.Kilograms(station->station));
        fill = MoveTowards(fill, target, std::max(30.0f, 2.5f * std::abs(target - fill)) * Time::Delta());
        if (dust) dust->Fill(fill);
    }
    ShowFigures(frame);
}

void VaelDepositIntake::ShowRun(float seconds) {
    float frame = PressFrame + seconds * FramesASecond;
    float sunk = seconds < 0.125f ? seconds * 8 : 1 - Clamp01((seconds - 0.333f) * 4);
    if (button) button->SetLocalPosition(DVec3(buttonRest + buttonPress * (Smoothstep(sunk) * pressDepth)));
    status.Glow(seconds < 0.125f    ? 1 + 6 * Clamp01(seconds * 8)
                : frame < CalmFrame ? 4.75f + 2.25f * std::cos(2 * Pi * 3 * seconds)
                                    : 7 - 6 * Clamp01((frame - CalmFrame) / 4));
    mouth.Glow(1 + 0.8f * (frame < CalmFrame ? Clamp01((frame - FlowFrame) / 8)
                                             : 1 - Clamp01((frame - CalmFrame) / 10)));
    if (frame >= FlowFrame && !flowing) {
        flowing = true;
        Hear(Object(), VaelSound::VehicleDump, 0.6f);
    }
    if (dust) dust->Suck(frame, fillAtPress);
}

void VaelDepositIntake::Rest() {
    running = false;
    fill = 0;
    if (button) button->SetLocalPosition(DVec3(buttonRest));
    status.Glow(1);
    mouth.Glow(1);
    if (dust) dust->Clear();
}

void VaelDepositIntake::Celebrate(int at, double kilograms, const Decimal& dollars) {
    if (!station || at != station->station) return;
    DVec3 place(Object().PointToWorld(mouthCentre));
    place += DVec3(MoonPlace::UpAt(place) * (0.55f * Object().Scale().x));
    auto* hands = FindFirst<Prompts>();
    if (dollars <= 0) {
        if (hands) hands->Delivered(place, kilograms);
        return;
    }
    bool cents = dollars >= Decimal("0.01");
    if (hands)
        hands->Gained(place,
                      "+" + (cents ? WorldMoney::FormatMoney(dollars) : "$" + NumberText(dollars, "0.000")),
                      true);
    Hear(Object(), VaelSound::Purchase, 0.8f);
}

// Lamps

VaelDepositIntake::Lamps VaelDepositIntake::OwnLamps(const std::shared_ptr<Material>& shared) {
    if (!shared) return {};
    auto own = std::make_shared<Material>(*shared);
    for (Renderer* renderer : Object().AllInChildren<Renderer>())
        std::ranges::replace(renderer->materials, shared, own);
    return {own, own->GetVector("_EmissionColor")};
}

void VaelDepositIntake::Lamps::Glow(float times) const {
    if (material) material->Set("_EmissionColor", rest * times);
}

// The screen

void VaelDepositIntake::MakeFigures() {
    float wide = Length(screenU), high = Length(screenV);
    if (wide <= 0 || high <= 0) return;
    SceneObject& object = SceneObject::Create("Screen figures", &Object());
    Canvas& canvas = object.Add<Canvas>();
    canvas.SetInWorld(true);
    canvas.SetTakesPointer(false);
    Vec2 size(CanvasWidth, CanvasWidth * high / wide);
    object.Get<Element>()->SetSize(size);
    object.SetLocalPose(DVec3(screenOrigin + (screenU + screenV) / 2.0f + Normalize(screenNormal) * 0.004f),
                        Look(-screenNormal, screenV), Vec3(wide / CanvasWidth));

    auto add = [&](const char* name, float baseline, Colour top, Colour bottom, Colour edge, Colour depth) {
        constexpr float DigitShare = 0.7f; // height of a digit, in ems
        float letters = size.y * digitHeight / DigitShare;
        Element& place = Element::Create(name, &object);
        place.SetTopLeft(size.x * figuresLeft, size.y * baseline - letters,
                         size.x * (figuresRight - figuresLeft), letters * 2);
        Text& text = place.Object().Add<Text>();
        text.SetFont(VaelFonts::WorkshopHead());
        text.SetAutoSize(letters * 0.3f, letters);
        text.SetAlignment(AlignX::Left, AlignY::Baseline);
        text.SetWrap(false);
        text.SetTags(true);
        text.SetGradient(top, bottom);
        text.SetOutline(TextOutline{edge, 0.14f});
        text.SetShadow(TextShadow{depth, {0, -0.6f}, 0.3f, 0});
        return &text;
    };
    Colour white = Colour::Bytes(246, 249, 255);
    kilograms.text = add("Screen kilograms", kilogramsBaseline, white, white, Colour::Bytes(58, 84, 128),
                         Colour::Bytes(22, 36, 66));
    money.text = add("Screen money", moneyBaseline, Colour::Bytes(255, 211, 34), Colour::Bytes(246, 129, 16),
                     Colour::Bytes(206, 98, 0), Colour::Bytes(124, 48, 0));
}

void VaelDepositIntake::ShowFigures(float frame) {
    if (!kilograms.text) return;
    const WorldTrays& trays = station->world->trays;
    constexpr float Full = VaelDepositIntakeDust::FullFrame, Gone = VaelDepositIntakeDust::GoneFrame;
    double left = trays.Kilograms(station->station) -
                  trays.Selling(station->station) * double(Clamp01((frame - Full) / (Gone - Full)));
    left = std::max(left, 0.0);
    bool seen = !screen || screen->Seen();
    kilograms.Follow(left, seen);
    money.Follow(trays.Worth(station->station, left), seen);
    if (!seen && !kilograms.text->GetText().empty()) return;
    if (Time::Now() < nextFigures) return;
    nextFigures = Time::Now() + 1 / FiguresASecond;
    kilograms.text->SetText(Format("{}<space=.13em><size=45%><color=#F2EDE4DB>{}</color></size>",
                                   NumberText(double(Hundredths(kilograms.shown)) / 100, "#,0.00"),
                                   VaelLoc::T("KG")));
    // Rounded down, as in `FormatMoney`.
    money.text->SetText(NumberText(Decimal(money.shown).Floor(2), "#,0.00"));
}

void VaelDepositIntake::Figure::Follow(double value, bool seen) {
    double way = value - shown;
    double step = std::max(std::abs(way) * std::min(1.0, 3.5 * double(Time::Delta())), 0.01);
    if (shown < 0 || !seen || std::abs(way) < 0.005 || step >= std::abs(way))
        shown = value;
    else
        shown += way > 0 ? step : -step;
}
