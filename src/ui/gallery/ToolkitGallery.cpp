#include "ui/gallery/ToolkitGallery.h"
#include "engine/core/Time.h"
#include "engine/graphics/Texture.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/ElementClip.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Stack.h"
#include "services/input/VaelInput.h"
#include "services/text/VaelLoc.h"
#include "ui/graphics/VaelPolygonGraphic.h"
#include "ui/graphics/VaelRadialGlow.h"
#include "ui/graphics/VaelSlant.h"
#include "ui/graphics/VaelUiDraw.h"
#include "ui/graphics/VaelUiDustSurface.h"
#include "ui/graphics/VaelUiGlyph.h"
#include "ui/scroll/VaelSmoothScroll.h"
#include "ui/workshop/VaelWorkshopPress.h"

namespace {

using Kit = VaelWorkshopKit;
using State = Selectable::State;

constexpr float Left = 64, Top = 150, Gap = 28, Column = 580;

/// Shows a button as it looks in the given state, even with no pointer over it.
void Pose(Button& button, State state) {
    constexpr float Scales[] = {1, 1.04f, 0.94f, 1.04f, 1};
    const StateColours colours = *button.Colours();
    const Colour tints[] = {colours.normal, colours.highlighted, colours.pressed, colours.selected,
                            colours.disabled};
    button.SetColours({});
    button.Object().Get<Image>()->SetTint(tints[int(state)]);
    auto& press = *button.Object().Get<VaelWorkshopPress>();
    press.SetEnabled(false);
    press.focus->SetEnabled(state == State::Selected);
    button.Object().Get<Element>()->SetScale(Scales[int(state)]);
}

} // namespace

void ToolkitGallery::Build() {
    kit = VaelWorkshopKit();
    Element& stage = Stage();
    kit.Head(stage, VaelLoc::T("UPGRADES"), Left, 52, 800, 60, 64);
    AddLanguages(stage);
    AddButtons(stage);
    AddList(stage);
    AddTexts(stage);
    AddMeters(stage);
    AddPictures(stage);
    kit.KeyRow(stage, []() -> Kit::Hints {
        return {{{VaelInput::Interact.Label()}, VaelLoc::T("Equip")},
                {{std::string(VaelInput::Pick("A", "LB")), std::string(VaelInput::Pick("D", "RB"))},
                 VaelLoc::T("UPGRADES")},
                {{VaelInput::Back.Label()}, VaelLoc::T("Back")}};
    });
}

void ToolkitGallery::AddLanguages(Element& stage) {
    languages.clear();
    float x = 1290;
    for (const char* code : {"english", "german", "japanese"}) {
        languages.push_back(
            kit.Tab(stage, VaelLoc::Find(code)->name, x, Top - 32, [code] { VaelLoc::Choose(code); }));
        Kit::MarkTab(languages.back(), VaelLoc::Code() == code);
        x += languages.back().rect->Place().size.x + 6;
    }
}

void ToolkitGallery::AddButtons(Element& stage) {
    Element& plate = kit.Plate(stage, "Buttons", Left, Top, Column, 470, true);
    float y = 46;
    for (State state :
         {State::Normal, State::Highlighted, State::Pressed, State::Selected, State::Disabled}) {
        bool works = state != State::Disabled;
        Button& buy = kit.Button(plate, "", "E", 34, y, 312, 60, nullptr);
        Kit::SetButton(buy, VaelLoc::F("INSTALL  {0}", "$450"), works);
        Pose(buy, state);
        Button& back = kit.Button(plate, "", "", 374, y + 4, 172, 52, nullptr, false);
        Kit::SetButton(back, VaelLoc::T("BACK"), works);
        Pose(back, state);
        y += 80;
    }
}

void ToolkitGallery::AddList(Element& stage) {
    constexpr float Width = Column, Height = 330;
    Element& plate = kit.Plate(stage, "List", Left, Top + 470 + Gap, Width, Height);
    Element& board = kit.Pegboard(plate, 20, 22, Width - 60, Height - 44);
    Element& window = kit.Rect(board, "Window", 8, 8, Width - 76, Height - 60);
    window.Object().GetOrAdd<ElementClip>().SetRadius(8);
    window.Object().GetOrAdd<Image>().SetColour({0, 0, 0, 0}); // invisible, but receives the mouse wheel
    Element& content = kit.Rect(window, "Content", 0, 0, 0, 0);
    content.SetPlace({.lowAnchor = {0, 1}, .highAnchor = {1, 1}, .pivot = {0.5f, 1}, .size = {0, 0}});
    auto& stack = content.Object().GetOrAdd<Stack>();
    stack.padding = {24, 8, 24, 8};
    stack.spacing = {0, 8};

    const char* names[] = {"Toothbrush", "Nail brush",    "Hand brush",      "Household broom",
                           "Wide broom", "Building tool", "Extra wide broom"};
    rows.clear();
    int i = 0;
    for (const char* name : names) {
        Element& lift = kit.LiftRect(content, 0, 0, 470, 56);
        Image& label = kit.Label(lift, 0, 0, 0, 0);
        label.GetElement().Stretch();
        Text& text = kit.Text(lift, VaelLoc::T(name), 18, 0, 210, 56, 21, Kit::Cream(), nullptr, AlignX::Left,
                              AlignY::Midline);
        text.SetWrap(false);
        Element& pips = kit.Pips(lift, 240, 22, 5);
        auto [button, hover] = kit.Clickable(lift, [this, i] { chosen = i; });
        Kit::TagView tag = kit.Tag(lift);
        tag.rect->SetPlace(
            {.lowAnchor = {1, 0.5f}, .highAnchor = {1, 0.5f}, .pivot = {1, 0.5f}, .position = {-10, 0}});
        Kit::SetTag(tag, "$" + std::to_string(40 * (i + 1)));
        Kit::MarkTag(tag, i < 3);
        rows.push_back({lift, label, text, pips, hover});
        i++;
    }
    auto& view = window.Object().GetOrAdd<ScrollView>();
    view.SetContent(&content);
    auto& glide = window.Object().GetOrAdd<VaelSmoothScroll>();
    view.SetBar(&kit.Thumb(plate, Width - 24, 30, Height - 60, &glide));
}

void ToolkitGallery::AddTexts(Element& stage) {
    Element& plate = kit.Plate(stage, "Texts", Left + Column + Gap, Top, 590, 400);
    kit.Caps(plate, VaelLoc::T("CONTAINERS"), 32, 28, 400);
    kit.Head(plate, VaelLoc::T("Dust Compactor"), 32, 64, 520, 60, 44);
    kit.Text(plate, VaelLoc::T("Packs collected dust tighter: every tool's container holds more."), 32, 122,
             526, 90, 21, Kit::Soft());
    kit.Text(plate, VaelLoc::F("{0} container capacity, all tools", "+15%"), 32, 216, 526, 60, 19,
             Kit::Muted());
    kit.Coin(plate, 32, 306, 56);
    Text& money = kit.Head(plate, "$1,480", 98, 296, 160, 76, 44, {}, AlignX::Left, AlignY::CapLine);
    Kit::GoldText(money);
    const char* sprites[] = {"tag", "tag green", "tag red"};
    float x = 262;
    for (const char* sprite : sprites) {
        Kit::TagView tag = kit.Tag(plate);
        tag.rect->SetTopLeft(x, 314, 0, 0);
        Kit::SetTag(tag, "$45");
        if (sprite != sprites[0]) Kit::MarkTag(tag, sprite == sprites[1]);
        x += tag.rect->Place().size.x + 6;
    }
}

void ToolkitGallery::AddMeters(Element& stage) {
    Element& plate = kit.Plate(stage, "Meters", Left + Column + Gap, Top + 400 + Gap, 590, 400, true);
    struct {
        const char* name;
        float share;
        Colour colour;
    } bars[] = {{"SUIT", 1, Kit::Green()},
                {"CLEANING", 0.62f, Kit::Orange()},
                {"LOGISTICS", 0.01f, Kit::Cyan()},
                {"ECONOMY", 0, Kit::Red()}};
    float y = 48;
    for (auto& bar : bars) {
        kit.Caps(plate, VaelLoc::T(bar.name), 32, y, 140, 13);
        Kit::SetBar(&kit.Bar(plate, 180, y, 250, 18, bar.colour), bar.share);
        Kit::SetPips(kit.Pips(plate, 456, y + 3, 6), int(bar.share * 5 + 0.5f), 5);
        y += 38;
    }
    auto dust = Resources::Load<Texture>("Loading/loading_dust");
    float x = 32;
    for (float level : {0.06f, 0.45f, 0.97f}) {
        for (float corner : {-1.0f, 8.0f}) {
            float width = corner < 0 ? 100 : 60;
            Image& back = kit.Image(plate, "Gauge", corner < 0 ? "hud slot" : "hud container", Colour());
            back.SetMode(Image::Mode::Sliced);
            back.GetElement().SetTopLeft(x, 226, width, corner < 0 ? 100 : 120);
            Element& inside = kit.Rect(back, "Dust", 0, 0, 0, 0);
            inside.Stretch(corner < 0 ? 5 : 2);
            auto& fill = inside.Object().GetOrAdd<VaelUiDustFill>();
            fill.texture = dust;
            fill.corner = corner;
            fill.level = level;
            fill.tile = 70;
            Element& top = kit.Rect(back, "Surface", 0, 0, 0, 0);
            top.Stretch(corner < 0 ? 5 : 2);
            auto& line = top.Object().GetOrAdd<VaelUiDustSurface>();
            line.fill = fill;
            line.SetAlpha(0.7f);
            x += width + 10;
        }
    }
}

void ToolkitGallery::AddPictures(Element& stage) {
    Element& plate = kit.Plate(stage, "Pictures", Left + Column + 590 + 2 * Gap, Top, 566, 828);
    const char* sprites[] = {"slot",  "slot chosen", "hud slot", "hud slot chosen",
                             "gauge", "hud spinner", "knob",     "screw"};
    for (int i = 0; i < 8; i++) {
        Image& picture = kit.Image(plate, "Sprite", sprites[i], Colour());
        float size = i < 5 ? 112 : 64;
        picture.GetElement().SetPlace({.lowAnchor = {0, 1},
                                       .highAnchor = {0, 1},
                                       .position = {91 + 128 * float(i % 4), -96 - 132 * float(i / 4)},
                                       .size = Vec2(i == 7 ? 32 : size)});
    }
    kit.Board(plate, 30, 300, 506);
    float x = 34;
    for (auto shape : {VaelUiGlyph::Shape::Power, VaelUiGlyph::Shape::Check, VaelUiGlyph::Shape::Cross,
                       VaelUiGlyph::Shape::Robot, VaelUiGlyph::Shape::Hex}) {
        auto& glyph = kit.Rect(plate, "Glyph", x, 340, 72, 72).Object().GetOrAdd<VaelUiGlyph>();
        glyph.SetShape(shape);
        glyph.SetColour(Kit::Cream());
        x += 106;
    }
    x = 34;
    for (float progress : {0.0f, 0.4f, 1.0f}) {
        auto& cell = kit.Rect(plate, "Cell", x, 440, 110, 110).Object().GetOrAdd<VaelPolygonGraphic>();
        auto corners = VaelUiDraw::Hexagon(Vec2(0), 52);
        cell.SetPoints({corners.begin(), corners.end()});
        cell.Set(Kit::LabelIdle(), Kit::Soft(), 4, Kit::Green(), progress);
        x += 126;
    }
    kit.Rect(plate, "Glow", 410, 436, 130, 118).Object().GetOrAdd<VaelRadialGlow>().SetColour(Kit::Orange());

    auto& slant = kit.Rect(plate, "Slant", 0, 0, 566, 828).Object().GetOrAdd<VaelSlant>();
    slant.SetLook({.band = {.top = 590,
                            .bottom = 680,
                            .leftTop = 70,
                            .leftBottom = 40,
                            .rightTop = 530,
                            .rightBottom = 500},
                   .texture = Resources::Load<Texture>("Vael/UI/MenuDust"),
                   .tile = 420,
                   .stops = {{590, 1}, {680, 0.55f}},
                   .feather = 1.2f});
    kit.Head(plate, VaelLoc::T("SECTOR COMPLETE"), 0, 635, 566, 0, 40, Kit::Cream(), AlignX::Centre,
             AlignY::Top);
    x = 34;
    for (const char* box : {"hud container", "hud container full", "inset"}) {
        Kit::Place(kit.Sliced(plate, "Box", box, Colour()).GetElement(), x, 716, 158, 72);
        x += 170;
    }
    auto dust = Resources::Load<Texture>("Loading/loading_dust");
    globe = kit.Rect(plate, "Globe", 384, 722, 60, 60).Object().GetOrAdd<VaelUiGlobe>();
    globe->texture = dust;
    belt = kit.Rect(plate, "Textured", 454, 730, 68, 44).Object().GetOrAdd<VaelUiTexturedPanel>();
    belt->texture = dust;
}

void ToolkitGallery::Animate() {
    globe->Turn(float(Time::Unscaled() * 0.5));
    belt->Shift({float(Time::Unscaled() * 0.2), 0});
    for (Kit::TabView& tab : languages) Kit::MarkTab(tab, tab.front);
    for (int i = 0; i < int(rows.size()); i++) {
        Row& row = rows[size_t(i)];
        bool isChosen = i == chosen, over = row.hover->Over();
        Kit::MarkLabel(row.plate, row.name, isChosen, over);
        Kit::SetPips(*row.pips, i % 5 + 1, 5, isChosen);
        Kit::Lift(row.lift, isChosen, over);
    }
}

void RegisterToolkitGallery() {
    Scenes::Register("Gallery/Toolkit", [](SceneLoad&) -> Routine {
        SceneObject::Create("toolkit").Add<ToolkitGallery>();
        co_return;
    });
}
