#include "screens/onboarding/manual/VaelHowToPlay.h"
#include "engine/core/Application.h"
#include "engine/core/Time.h"
#include "engine/input/Mouse.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Image.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/onboarding/PageCurl.h"
#include "screens/hud/style/VaelHudStyle.h"
#include "screens/onboarding/manual/VaelHowToPlayContent.h"
#include "services/audio/VaelOneShot.h"
#include "services/input/VaelTouchPointer.h"
#include "services/text/VaelLoc.h"
#include "ui/graphics/VaelHudPanel.h"
#include "ui/graphics/VaelScoreboardGlass.h"
#include "ui/workshop/VaelWorkshopKit.h"
#include "world/VaelWorld.h"
#include "world/ground/WorldGround.h"

namespace {

constexpr float FieldOfView = 26;
constexpr float OpenSeconds = 0.5f, CloseSeconds = 0.3f, WheelSeconds = 0.18f;
// About how much of the window's width and height the open notebook fills at most.
constexpr float WidthShown = 0.92f, HeightShown = 0.87f;

using Pad = VaelInput::PadButton;
using Part = NotebookSheets::Part;

} // namespace

VaelHowToPlay::VaelHowToPlay() {
    closedBy = &VaelInput::HowToPlay;
    shade = 0; // `Build` adds frosted glass instead
    hidesBanner = true;
    fadeSeconds = CloseSeconds;
}
VaelHowToPlay::~VaelHowToPlay() = default;

// ---- beginning and end

void VaelHowToPlay::OnCreated() { walker = Object().Get<VaelWalker>(); }
void VaelHowToPlay::OnStart() { VaelHowToPlayPages::Prepare(); }
void VaelHowToPlay::OnDestroyed() {
    if (stage && stage->root) stage->root->Destroy();
}

bool VaelHowToPlay::CanOpen() const {
    return walker && walker->world && walker->world->ground.Ready() && !walker->MenuBlocked();
}

void VaelHowToPlay::Update() {
    if (IsOpen()) return;
    if (VaelInput::HowToPlay.Pressed() && Application::Focused() && CanOpen()) return Open();
    if (stage && stage->root->ActiveSelf() && Time::Unscaled() > closedAt + CloseSeconds) PutAway();
}

/// Releases the prints, which take up much memory.
void VaelHowToPlay::PutAway() {
    stage->root->SetActive(false);
    pages->Release();
    view->SetTexture(nullptr);
    stage->eye->target = nullptr;
}

void VaelHowToPlay::OnOpened() {
    if (!stage) MakeStage();
    stage->root->SetActive(true);
    // The stage's camera needs a picture to draw into, or it would draw over the game.
    if (view) stage->FitTo(*view);
    // The notebook opens at its cover, unless it was still closing.
    if (Time::Unscaled() > closedAt + CloseSeconds) book->sheets.LieAt(0);
    openedAt = Time::Unscaled();
    PlaySound("book_open", 0.7f);
}

void VaelHowToPlay::OnClosed() {
    closedAt = Time::Unscaled();
    PlaySound("book_close", 0.6f);
}

void VaelHowToPlay::MakeStage() {
    // The stage is at the moon's centre, where nothing else is drawn.
    stage.emplace("Field manual", FieldOfView);
    book.emplace(*stage->root, PaperStage::Layer);
    pages.emplace(*stage->root);
    book->sheets.Turned.Add(this, &VaelHowToPlay::SoundTurn);
}

void VaelHowToPlay::Build() {
    VaelWorkshopKit kit;
    auto& world = VaelUiKey::Child<VaelScoreboardGlass>(Root(), "Tinted world");
    world.SetFrosted(true);
    world.SetRadius(0);
    world.SetTint({{0.03f, 0.05f, 0.08f, 0.62f}, {0.02f, 0.035f, 0.06f, 0.78f}, {0, 0, 0, 0}});
    world.GetElement().Stretch(-4); // puts the pane's edge outside the window
    world.SetTakesPointer(true);    // the pointer can't reach what is below
    view = kit.Image(Root(), "Notebook", std::shared_ptr<const Sprite>(), Colour());
    view->GetElement().Stretch();
    view->SetTakesPointer(false);
    tipPlate = VaelHudStyle::Pill(Root(), "Name plate");
    tipPlate->SetAlpha(0.9f); // keeps the name readable in front of a page
    tip = kit.Head(Root(), "", 0, 0, 420, 40, 24);
    tip->GetElement().SetPlace(
        {.lowAnchor = {0, 0}, .highAnchor = {0, 0}, .pivot = {0, 1}, .size = {420, 40}});
    tip->SetTakesPointer(false);
    // The row of keys is at the bottom of the window, whatever the window's shape.
    Element& foot = kit.Rect(Root(), "Keys", 0, 0, UiKit::FrameW, 80);
    foot.SetPlace(
        {.lowAnchor = {0.5f, 0}, .highAnchor = {0.5f, 0}, .pivot = {0.5f, 0}, .size = {UiKit::FrameW, 80}});
    kit.KeyRow(
        foot,
        []() -> VaelWorkshopKit::Hints {
            if (Application::Mobile())
                return {{{std::string(VaelLoc::T("SWIPE"))}, VaelLoc::T("Turn the page")},
                        {{std::string(VaelLoc::T("TAP"))}, VaelLoc::T("A page or a tab")}};
            if (VaelInput::UsingGamepad()) {
                return {{{VaelInput::P(Pad::LB), VaelInput::P(Pad::RB)}, VaelLoc::T("Turn the page")},
                        {{VaelInput::P(Pad::LT), VaelInput::P(Pad::RT)}, VaelLoc::T("Chapters")},
                        {{VaelInput::P(Pad::B)}, VaelLoc::T("Close")}};
            }
            return {{{"A", "D"}, VaelLoc::T("Turn the page")},
                    {{VaelInput::Use.Label()}, VaelLoc::T("A page or a tab")},
                    {{VaelInput::HowToPlay.Label()}, VaelLoc::T("Close")}};
        },
        40);
    stage->FitTo(*view);
}

// ---- turning pages

void VaelHowToPlay::TurnTo(int spread) {
    spread = Clamp(spread, 0, book->sheets.LastSpread());
    if (spread != Spread()) book->sheets.TurnTo(spread);
}

void VaelHowToPlay::ReadKeys() {
    int chapters = int(VaelHowToPlayContent::Chapters().size());
    if (const Keyboard* keys = VaelInput::PlayKeyboard()) {
        auto any = [&](auto... key) { return (keys->Pressed(key) || ...); };
        if (any(Key::Home)) return TurnTo(1);
        if (any(Key::End)) return TurnTo(book->sheets.LastSpread());
        for (int i = 1; i <= std::min(chapters, 9); i++) {
            if (any(Key(int(Key::Digit0) + i))) return TurnTo(NotebookSheets::SpreadOf(i));
        }
        if (any(Key::A, Key::Left, Key::PageUp, Key::Backspace)) return TurnTo(Spread() - 1);
        if (any(Key::D, Key::Right, Key::PageDown, Key::Space)) return TurnTo(Spread() + 1);
    }
    int page =
        int(VaelInput::Pressed(Pad::RB) || VaelInput::Pressed(Pad::Right) || VaelInput::Pressed(Pad::A)) -
        int(VaelInput::Pressed(Pad::LB) || VaelInput::Pressed(Pad::Left));
    if (page) return TurnTo(Spread() + page);
    if (int step = int(VaelInput::Pressed(Pad::RT)) - int(VaelInput::Pressed(Pad::LT)))
        return TurnTo(NotebookSheets::SpreadOf(Clamp(std::max(Spread() - 1, 0) + step, 1, chapters)));
    if (int page = VaelTouchPointer::Swipe()) return TurnTo(Spread() + page);
    const Mouse* mouse = VaelInput::PlayMouse();
    if (mouse && mouse->notches != 0 && Time::Unscaled() >= nextWheel) {
        nextWheel = Time::Unscaled() + WheelSeconds;
        return TurnTo(Spread() + (mouse->notches < 0 ? 1 : -1));
    }
    if (!VaelTouchPointer::Tap() && !(mouse && mouse->left.Pressed())) return;
    if (pointed.part == Part::Tab) TurnTo(NotebookSheets::SpreadOf(pointed.chapter));
    if (pointed.part == Part::Left) TurnTo(Spread() - 1);
    if (pointed.part == Part::Right) TurnTo(Spread() + 1);
}

void VaelHowToPlay::ReadPointer() {
    pointed = {};
    tiltWanted = VaelInput::UsingGamepad() ? VaelInput::RightStick() * 0.35f : Vec2(0);
    const Mouse* mouse = VaelInput::PlayMouse();
    bool finger = VaelTouchPointer::Touching();
    if (IsOpen() && (finger || (mouse && !VaelInput::UsingGamepad()))) {
        Vec2 at = finger ? VaelTouchPointer::Position() : mouse->position;
        Camera::Ray ray = stage->RayThrough(at);
        const SceneObject& notebook = *book->root;
        pointed = book->sheets.Pick(notebook.PointToLocal(Vec3(ray.origin)),
                                    notebook.DirectionToLocal(ray.direction));
        tiltWanted = at / glm::max(engine::Canvas::ScreenSize(), Vec2(1)) - 0.5f;
        tip->GetElement().SetPosition(Root().FromScreen(at) + Vec2(32, 44));
    }
    bool named = pointed.part == Part::Tab;
    tip->SetText(
        named ? std::to_string(pointed.chapter) + "  ·  " + VaelHowToPlayContent::Name(pointed.chapter) : "");
    tipPlate->Object().SetActive(named);
    if (!named) return;
    constexpr Vec2 Margin{12, 0};
    auto place = tip->GetElement().Place();
    place.position -= Margin;
    place.size.x = tip->PreferredWidth() + 2 * Margin.x;
    tipPlate->GetElement().SetPlace(place);
}

// ---- how it is shown

void VaelHowToPlay::Animate() {
    stage->FitTo(*view);
    int left = 2 * Spread() - 2;
    printing =
        pages->Step(std::max(left, VaelHowToPlayPages::Cover), std::max(left, VaelHowToPlayPages::Cover) + 1);
    ReadPointer();
    book->sheets.Step(Time::Unscaled(), Time::UnscaledDelta(), pointed);
    book->Show(*pages);
    tilt = Lerp(tilt, tiltWanted, 4 * Time::UnscaledDelta());
    Present();
}

void VaelHowToPlay::Present() {
    double now = Time::Unscaled();
    // How far the notebook is below its place: 1 before opening, 0 once there. On opening it goes a little
    // too far, to below 0, and comes back.
    float away;
    if (IsOpen()) {
        float left = 1 - Clamp01(float(now - openedAt) / OpenSeconds);
        away = left * left * (2.2f * left - 1.2f);
    } else {
        away = Smoothstep(Clamp01(float(now - closedAt) / CloseSeconds));
    }
    // A closed notebook is centred on its cover, an open one on its rings.
    float closed = 1 - book->sheets.All().front().turned;
    book->root->SetLocalPose(
        {-0.5 * closed * notebook::CoverWidth, 0.0012 * std::sin(1.1 * now) - 0.02 * away, -0.32 * away},
        Euler({-30 * away - 4 * tilt.y, 4 * tilt.x, 6 * away - 1.5f * tilt.x}));

    float half = std::tan(FieldOfView / 2 * DegreesToRadians);
    float distance = std::max(book->sheets.OpenWidth() / 2 / (stage->eye->Aspect() * half * WidthShown),
                              notebook::CoverHeight / 2 / (half * HeightShown));
    Vec3 middle(0, 0, -0.008f), at = middle + Normalize(Vec3(0, 15, -7)) * distance;
    stage->eye->Object().SetLocalPose(DVec3(at), Look(middle - at, Forward));
}

// ---- sounds

void VaelHowToPlay::PlaySound(std::string_view name, float volume, float pitch) const {
    auto clip = Resources::Load<AudioClip>("Vael/HowToPlay/Audio/" + std::string(name));
    if (clip) VaelOneShot::Play(clip, {}, volume, pitch);
}

void VaelHowToPlay::SoundTurn(bool riffle) {
    double now = Time::Unscaled();
    if (now < nextSound) return;
    nextSound = now + (riffle ? 0.25 : 0.06);
    if (riffle) return PlaySound("riffle", 0.55f);
    static constexpr std::string_view Turns[] = {"page_turn_1", "page_turn_2", "page_turn_3"};

    PlaySound(Turns[random::Range(0, 3)], 0.6f, random::Range(0.94f, 1.08f));
}
