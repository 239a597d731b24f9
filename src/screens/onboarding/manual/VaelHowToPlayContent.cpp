#include "screens/onboarding/manual/VaelHowToPlayContent.h"
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "rules/building/BuildCards.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/economy/VaelUpgradeCatalog.h"
#include "rules/robots/RobotSpec.h"
#include "screens/economy/ShopKit.h"
#include "screens/onboarding/manual/PageLayout.h"
#include "services/crew/VaelOnline.h"
#include "services/input/TouchWords.h"
#include "services/text/VaelLoc.h"

using Layout = VaelHowToPlayContent::Layout;
using Pad = VaelInput::PadButton;

namespace {

bool PadUsed() { return VaelInput::UsingGamepad(); }

/// Makes a key's label bold and coloured, for use within a sentence.
std::string InText(const std::string& label) {
    return Format("<b><color={}>{}</color></b>", Layout::KeyHex, label);
}
std::string K(const VaelInput::Binding& key) { return InText(key.InWords()); }
std::string K(Pad button) { return InText(VaelInput::P(button)); }
/// Marks a key's label in words written by hand.
std::string InNote(const std::string& label) { return "<key>" + label + "</key>"; }

using Labels = std::vector<std::string>;
/// The labels for the device in use.
Labels Either(Labels keys, Labels pad) { return PadUsed() ? pad : keys; }
std::string Stick(bool left) {
    if (Application::Mobile()) return std::string(left ? VaelLoc::T("JOYSTICK") : VaelLoc::T("DRAG"));
    return std::string(left ? VaelLoc::T("LEFT STICK") : VaelLoc::T("RIGHT STICK"));
}

Layout::KeyLine SwitchTools() {
    return {Either({"1–6"}, {VaelInput::P(Pad::LB), VaelInput::P(Pad::RB)}),
            PadUsed() ? VaelLoc::T("Switch tools") : VaelLoc::T("Switch tools (or the wheel)")};
}

std::string WhatScanKeyDoes(const std::string& key) {
    return VaelLoc::F(
        "{0} hides or shows the edges of the sector you're in and the lights over its last dust.", key);
}

// ---- outside of the chapters

void InsideFrontCover(Layout& page) {
    std::string owner = VaelOnline::PersonaName();
    page.Space(70);
    page.Caps(VaelLoc::T("THIS FIELD MANUAL BELONGS TO"), 26, Layout::Navy);
    page.Space(6);
    page.Owner(owner.empty() ? VaelLoc::T("New hire") : std::string_view(owner));
    page.Caps(VaelLoc::T("POSITION"), 20);
    page.Para(VaelLoc::T("Junior Surface Hygiene Associate, Disposable Grade"), 26);
    page.Caps(VaelLoc::T("ISSUED BY"), 20);
    page.Logo(VaelLoc::T("Lunar Surface Division"), VaelLoc::T("Surface Hygiene, the Vael"));
    page.Caps(VaelLoc::T("IF FOUND"), 20);
    page.Para(VaelLoc::T("Return it to any LSD station. Or keep cleaning. Both count as work."), 40);
    page.Hand(VaelLoc::T("Read this before you touch anything. Especially the dust."), 40, -2);
    page.Hand(VaelLoc::T("- Management"), 40, 0);
    page.Stamp({page.x1 - 150, 1124}, -16, 250);
}

void Welcome(Layout& page) {
    page.Space(16);
    page.Heading(VaelLoc::T("Welcome to the Vael"), 56);
    page.Para(
        VaelLoc::T("Someone decided the Vael was too dusty. You have been hired to fix that. This manual "
                   "covers everything you need to know. Reading it is unpaid."),
        28);
    page.Caps(VaelLoc::T("CONTENTS"), 24, Layout::Navy);
    page.Contents();
}

void Notes(Layout& page) {
    page.Space(6);
    page.Caps(VaelLoc::T("NOTES"), 26, Layout::Navy);
    page.Space(10);
    page.Hand(VaelLoc::T("Day 1: got a toothbrush. Asked about a vacuum. Was told to show initiative."), 40,
              -1.5f);
    page.Space(30);
    page.Hand(VaelLoc::T("Day 12: the dust comes back if you think about it too hard."), 40, 1.5f,
              Colour::Bytes(60, 60, 70));
    page.Space(30);
    page.Hand(VaelLoc::T("Day 40: found a flag. Felt nothing. Then got paid. Felt something."), 40, -1);
    page.Space(30);
    page.Hand(VaelLoc::T("Do NOT lick the dust."), 52, -3, Layout::Red);
    page.Space(40);
    page.Hand(VaelLoc::T("Day 83: a robot waved at me. I think. I waved back. Nobody saw."), 40, 1);
}

void InsideBackCover(Layout& page) {
    page.Space(120);
    page.Caps(VaelLoc::T("END OF MANUAL"), 26, Layout::Navy);
    page.Space(20);
    page.Hand(VaelLoc::T("Back to work."), 96, -3);
    page.Space(40);
    page.Para(
        VaelLoc::T("Questions? Submit them in person to Human Resources, on Earth. Travel is at your own "
                   "expense."));
    page.Stamp({page.x0 + 190, 1104}, 12, 280);
}

// ---- 1 Controls

void ControlsLeft(Layout& page) {
    page.Opener(1, VaelLoc::T("Know your buttons. Management knows theirs."));
    page.Caps(VaelLoc::T("ON FOOT"), 22, Layout::Navy);
    page.Keys({
        {Either({"W", "A", "S", "D"}, {Stick(true)}), VaelLoc::C("walking", "Move")},
        {Either({"MOUSE"}, {Stick(false)}), VaelLoc::T("Look")},
        {{VaelInput::Jump.Label()}, VaelLoc::T("Jump (again in the air: jetpack)")},
        {{VaelInput::Use.Label()}, VaelLoc::T("Use the held tool")},
        {{VaelInput::Interact.Label()}, VaelLoc::T("Interact")},
        {{VaelInput::Action.Label()}, VaelLoc::T("Pick up, put down")},
        SwitchTools(),
        {{VaelInput::Capsule.Label()}, VaelLoc::T("Pack a dust capsule")},
        {{VaelInput::CycleView.Label()}, VaelLoc::T("Cycle camera")},
    });
}

void ControlsRight(Layout& page) {
    page.Space(6);
    page.Heading(VaelLoc::T("Menus and more"), 52);
    if (PadUsed()) {
        page.Keys({
            {{VaelInput::P(Pad::Up)}, VaelLoc::T("Map views (hold: helmet lamp)")},
            {{VaelInput::Scan.Label()}, VaelLoc::T("Region scan (hold: gravity boots)")},
            {{VaelInput::Scoreboard.Label()}, VaelLoc::T("Scoreboard (hold)")},
            {{VaelInput::Pause.Label()}, VaelLoc::T("Pause menu")},
        });
        return page.Stamp({(page.x0 + page.x1) / 2, (page.y + VaelHowToPlayPages::Height) / 2 - 60}, -14,
                          420);
    }
    page.Keys({
        {{VaelInput::Map.Label()}, VaelLoc::T("Map views")},
        {{VaelInput::HelmetLamp.Label()}, VaelLoc::T("Helmet lamp")},
        {{VaelInput::Scan.Label()}, VaelLoc::T("Region scan")},
        {{VaelInput::GravityBoots.Label()}, VaelLoc::T("Gravity boots")},
        {{VaelInput::Scoreboard.Label()}, VaelLoc::T("Scoreboard (hold)")},
        {{VaelInput::HowToPlay.Label()}, VaelLoc::T("This manual")},
        {{std::string(VaelLoc::T("ENTER"))}, VaelLoc::T("Write to your crew")},
        {{"F5"}, VaelLoc::T("Hide the HUD")},
        {{VaelInput::Pause.Label()}, VaelLoc::T("Pause menu")},
    });
}

// ---- 2 Your job

void JobLeft(Layout& page) {
    page.Opener(2, VaelLoc::T("Clean the Vael. All of it."));
    page.Para(
        VaelLoc::T("The Vael is covered in dust, and the Lunar Surface Division has decided that this is "
                   "unacceptable. You start with a toothbrush and no money."),
        22);
    page.Bullet(VaelLoc::T("The Vael is split into hexagonal sectors. Clean one completely for a bonus."));
    page.Bullet(VaelLoc::T(
        "The dust you sweep up fills the container on your tool. Take it to a station and sell it by "
        "the kilogram."));
    page.Bullet(
        VaelLoc::T("Spend the money on bigger tools, upgrades, machines and vehicles. Then clean faster."));
    page.Bullet(VaelLoc::T("The contract you signed binds us both. You a little more."));
    page.Space(10);
    page.Hand(VaelLoc::T("There are 163,842 sectors. Nobody has counted twice."), 38, -2);
}

void JobRight(Layout& page) {
    page.Space(4);
    page.Photo("astronaut", VaelLoc::T("New hire, day one. Still smiling."), -2.5f, 0.7f);
    page.Caps(VaelLoc::T("THE JOB IN FOUR STEPS"), 22, Layout::Navy);
    std::string_view steps[] = {VaelLoc::T("Sweep"), VaelLoc::T("Fill up"), VaelLoc::T("Sell"),
                                VaelLoc::T("Upgrade")};
    page.Loop(steps, VaelLoc::T("repeat"));
    page.StickyNote(VaelLoc::T("PRO TIP"), WhatScanKeyDoes(InNote(VaelInput::Scan.Label())));
}

// ---- 3 Cleaning

void CleaningLeft(Layout& page) {
    page.Opener(3, VaelLoc::T("The Vael won't clean itself. We checked."));
    page.Bullet(VaelLoc::F("Hold {0} to clean with the tool in your hand. {1} locks a brush's sweep angle.",
                           K(VaelInput::Use), K(VaelInput::RotationLock)));
    page.Bullet(
        VaelLoc::T("Every tool has its own dust container. When it's full, the tool stops picking up dust."));
    page.Bullet(VaelLoc::F(
        "Full? Press {0} to pack your dust into a dust capsule. Tap {0} to set it down, hold it to throw.",
        K(VaelInput::Capsule)));
    page.Bullet(VaelLoc::F("Aim at a capsule: {0} empties it into your tool, {1} picks it up.",
                           K(VaelInput::Interact), K(VaelInput::Action)));
    page.Space(6);
    page.Caps(VaelLoc::T("KEYS"), 22, Layout::Navy);
    page.Keys({
        {{VaelInput::Use.Label()}, VaelLoc::T("Clean")},
        {{VaelInput::Capsule.Label()}, VaelLoc::T("Pack a dust capsule")},
        {{VaelInput::Interact.Label()}, VaelLoc::T("Empty a capsule into your tool")},
        {{VaelInput::Action.Label()}, VaelLoc::T("Pick up, put down")},
        SwitchTools(),
    });
}

void CleaningRight(Layout& page) {
    page.Photo("cleaning", VaelLoc::T("One clean line. Only 163,841 sectors to go."), -2.5f, 0.5f);
    page.Caps(VaelLoc::T("THE TOOLS"), 22, Layout::Navy);
    page.Para(
        VaelLoc::T("Every tool cleans its own width and carries its own amount of dust. Better tools cost "
                   "more. The shop has them all."));
    std::vector<Layout::Ware> wares;
    for (const VaelToolOffer& offer : GameCatalog()->tools) {
        const VaelToolDefinition& tool = *offer.tool;
        wares.push_back({.icon = tool.icon,
                         .turn = tool.iconRotation,
                         .name = std::string(VaelLoc::T(tool.displayName)),
                         .size = tool.buildTool ? std::string() : VaelLoc::F("{0} kg", tool.containerKg),
                         .price = offer.purchaseDollars > 0 ? shop_text::Price(Decimal(offer.purchaseDollars))
                                                            : std::string(VaelLoc::T("yours"))});
    }
    page.Wares(wares);
    page.StickyNote(VaelLoc::T("PRO TIP"),
                    VaelLoc::T("A bigger tool has a bigger container. The toothbrush is a "
                               "starting point, not a lifestyle."));
}

// ---- 4 Getting paid

void PayLeft(Layout& page) {
    page.Opener(4, VaelLoc::T("Dust is money. Not much money. But money."));
    page.Bullet(VaelLoc::F(
        "At any station, hold {0} at the deposit intake to fill its tray. Press its button to sell "
        "it, by the kilogram.",
        K(VaelInput::Interact)));
    page.Bullet(VaelLoc::T("Every sector you finish pays a bonus. So does every flag you raise and every "
                           "lunar site you survey."));
    page.Bullet(VaelLoc::T("Your whole crew shares one wallet."));
    page.Bullet(VaelLoc::F(
        "In the Collector, aim at the supply wall and press {0}. Buy tools and suit gear there, and "
        "hang tools on your belt.",
        K(VaelInput::Interact)));
    page.Space(4);
    page.Photo("capsule", VaelLoc::T("Full capsule. Deposit it before it gets ideas."), 2, 0.62f);
}

void PayRight(Layout& page) {
    page.Space(10);
    page.Heading(VaelLoc::T("The upgrade matrix"), 52);
    page.Para(VaelLoc::F(
                  "Behind each station's service table stands the upgrade hologram. Aim at it and press {0}, "
                  "choose what you need, and install it.",
                  K(VaelInput::Interact)),
              22);
    page.Ticks({{VaelLoc::T("Containers"), VaelLoc::T("carry more dust")},
                {VaelLoc::T("Cleaning"), VaelLoc::T("wider, deeper heads")},
                {VaelLoc::T("Suit"), VaelLoc::T("faster, higher, a brighter lamp")},
                {VaelLoc::T("Logistics"), VaelLoc::T("capsules, quicker")},
                {VaelLoc::T("Economy"), VaelLoc::T("better pay")}});
    page.Photo("matrix", VaelLoc::T("The upgrade hologram. Looking is free."), -2, 0.72f);
    page.Stamp({page.x1 - 110, page.y - 140}, -18, 210);
}

// ---- 5 Building

void BuildingLeft(Layout& page) {
    page.Opener(5, VaelLoc::T("Everything here was built by someone like you. Mostly."));
    TouchWords::Describing() = TouchWords::Context::BuildTool;
    // This label is read before the context changes: on touch screens, the button has another name while a
    // piece is placed.
    std::string menu = VaelInput::P(Pad::LT);
    page.Bullet(VaelLoc::F(
        "Buy the building tool in the shop and put it in a slot. With it in hand, {0} opens the build menu.",
        K(VaelInput::Secondary)));
    TouchWords::Describing() = TouchWords::Context::Building;
    page.Bullet(
        Application::Mobile()
            ? VaelLoc::F("{0} places a piece, {1} and {2} turn it, {3} and {4} lift it. {5} is remove mode: "
                         "you get most of the cost back.",
                         K(Pad::RT), K(Pad::LB), K(Pad::RB), K(Pad::Up), K(Pad::Down), K(Pad::X))
        : PadUsed()
            ? VaelLoc::F("{0} places a piece, {1} and {2} turn it, the D-pad lifts it. {3} is remove mode: "
                         "you get most of the cost back.",
                         K(Pad::RT), K(Pad::LB), K(Pad::RB), K(Pad::X))
            : VaelLoc::F("{0} places a piece, the wheel turns it and Ctrl + wheel lifts it. {1} is remove "
                         "mode: you get most of the cost back.",
                         K(VaelInput::Use), K(VaelInput::Remove)));
    page.Bullet(VaelLoc::F(
        "Foundations only go on hexes you've cleaned completely or, with {0}, on any clean ground.",
        PadUsed() ? K(Pad::Right) : InText("F")));
    page.Space(4);
    page.Caps(VaelLoc::T("KEYS"), 22, Layout::Navy);
    if (PadUsed()) {
        return page.Keys({{{menu}, VaelLoc::T("Build menu")},
                          {{VaelInput::P(Pad::RT)}, VaelLoc::T("Place")},
                          {{VaelInput::P(Pad::LB), VaelInput::P(Pad::RB)}, VaelLoc::T("Rotate")},
                          {{VaelInput::P(Pad::X)}, VaelLoc::T("Remove mode")}});
    }
    std::string wheel(VaelLoc::T("WHEEL"));
    page.Keys({{{VaelInput::Secondary.Label()}, VaelLoc::T("Build menu")},
               {{VaelInput::Use.Label()}, VaelLoc::T("Place")},
               {{wheel}, VaelLoc::T("Rotate")},
               {{std::string(VaelLoc::T("CTRL")), wheel}, VaelLoc::T("Height")},
               {{VaelInput::Belts.Label()}, VaelLoc::T("Belts")},
               {{VaelInput::Remove.Label()}, VaelLoc::T("Remove mode")}});
}

void BuildingRight(Layout& page) {
    page.Space(10);
    page.Heading(VaelLoc::T("Dust that moves itself"), 48);
    page.Para(
        VaelLoc::F("A packager takes your dust ({0}) and sends it down its belt in capsules. Run belts to a "
                   "station's intakes and the dust sells itself.",
                   K(VaelInput::Interact)),
        14);
    page.Para(VaelLoc::T("Belts can split and merge."));
    page.Heading(VaelLoc::T("Production"), 40);
    page.Para(
        VaelLoc::T(
            "Production machines turn dust into vael sand and vael stone, which sell for more. They need "
            "solar power nearby."),
        20);
    page.Photo("outpost", VaelLoc::T("Belts, panels, a packager. Management calls it a start."), 2, 0.7f);
}

// ---- 6 Robots

void RobotsLeft(Layout& page) {
    page.Opener(6, VaelLoc::T("They never ask for a raise."));
    page.Bullet(VaelLoc::T("Robot vacuums clean the hexes around their dock while you're busy. Better robots "
                           "cover more ground."));
    page.Bullet(
        VaelLoc::T("A robot brings its dust home, and the dock packs it into capsules onto a belt. No "
                   "belt? The dock fills up and the robot waits."));
    page.Bullet(VaelLoc::F("Aim at a dock and press {0} to see how it's doing, or to switch it off.",
                           K(VaelInput::Interact)));
    page.Space(10);
    std::vector<Layout::Ware> docks;
    for (const BuildCard& card : BuildCard::All()) {
        const RobotSpec* robot = RobotSpec::Of(card.kind);
        if (!robot) continue;
        docks.push_back({.icon = card.Picture(0),
                         .name = std::string(VaelLoc::T(card.name)),
                         .size = robot->roams ? std::string(VaelLoc::T("all hexes"))
                                              : VaelLoc::F("{0} hexes", robot->Hexes()),
                         .price = shop_text::Price(BuildCatalogue::Find(card.kind)->priceDollars)});
    }
    page.Wares(docks);
    page.Bullet(
        VaelLoc::T("The O.R.V.E.L.T. goes wherever there is dust, and shoots it home. Put up a capsule "
                   "catcher, and stand beside it, not on it."));
}

void RobotsRight(Layout& page) {
    page.Space(10);
    page.Photo("robot", VaelLoc::T("A robot dock. Its robot is out working. Allegedly."), -2, 0.7f);
    page.Caps(VaelLoc::T("ROBOT CHECKLIST"), 22, Layout::Navy);
    page.Boxes({{VaelLoc::T("Build a dock"), VaelLoc::T("Services tab")},
                {VaelLoc::T("Run a belt"), VaelLoc::T("to a station's intakes")},
                {VaelLoc::T("Switch it on"), {}},
                {VaelLoc::T("Take the credit"), {}}});
    page.StickyNote(VaelLoc::T("PRO TIP"), VaelLoc::T("Robots only work while somebody is within 350 m."),
                    Layout::Blue, -2);
}

// ---- 7 Vehicles

void VehiclesLeft(Layout& page) {
    page.Opener(7, VaelLoc::T("Faster than a toothbrush. Slightly."));
    page.Bullet(VaelLoc::F(
        "Build a garage and press {0} at the terminal inside to buy a vehicle. Each player buys their "
        "own, with the crew's money.",
        K(VaelInput::Interact)));
    page.Bullet(
        VaelLoc::T("Bigger vehicles clean wider and carry more dust in their hoppers. Some carry people and "
                   "capsules instead."));
    page.Bullet(
        VaelLoc::T("Upgrade each vehicle at its garage: speed, hopper, boost, cruise control, suction and "
                   "lights."));
    page.Bullet(VaelLoc::T("Stop on a garage's collector pad and the hopper empties into its silo."));
    page.Space(10);
    page.Hand(VaelLoc::T("Drive carefully. The nearest mechanic is on Earth."), 38, -2);
}

void VehiclesRight(Layout& page) {
    page.Space(4);
    page.Photo("rideon", VaelLoc::T("Seats one. Cleans a lot."), -2, 0.62f);
    TouchWords::Describing() = TouchWords::Context::Vehicle;
    page.Caps(VaelLoc::T("DRIVING"), 22, Layout::Navy);
    page.Keys({
        {{VaelInput::Drive.Label()}, VaelLoc::T("Get in, get out")},
        {Either({"W", "S"}, {VaelInput::P(Pad::RT), VaelInput::P(Pad::LT)}),
         VaelLoc::T("Drive, brake and reverse")},
        {Either({"A", "D"}, {Stick(true)}), VaelLoc::T("Steer")},
        {{VaelInput::Boost.Label()}, VaelLoc::T("Boost (steer to drift)")},
        {{VaelInput::Work.Label()}, VaelLoc::T("Cleaning on, off")},
        {{VaelInput::Cruise.Label()}, VaelLoc::T("Cruise control (upgrade)")},
        {Either({std::string(VaelLoc::T("WHEEL"))}, {VaelInput::P(Pad::Left), VaelInput::P(Pad::Right)}),
         VaelLoc::T("Suction (upgrade)")},
        {{VaelInput::Cargo.Label()}, VaelLoc::T("Load, unload capsules")},
        {{VaelInput::Flip.Label()}, VaelLoc::T("Hold: back on your wheels")},
    });
    page.Hand(Application::Mobile() ? VaelLoc::T("In the air the joystick flips and spins you. Tricks pay!")
              : PadUsed()           ? VaelLoc::T("In the air the left stick flips and spins you. Tricks pay!")
                          : VaelLoc::F("In the air {0} and {1} flip you, {2} and {3} spin you. Tricks pay!",
                                       InNote("W"), InNote("S"), InNote("A"), InNote("D")),
              36, -1.5f);
}

// ---- 8 Exploring

void ExploringLeft(Layout& page) {
    page.Opener(8, VaelLoc::T("It's a big Vael. We measured it."));
    page.Bullet(VaelLoc::T("There are four stations: North (where you start), East, West and South."));
    page.Bullet(WhatScanKeyDoes(K(VaelInput::Scan)));
    page.Bullet(
        VaelLoc::F("{0} lifts the camera for a survey view, then the whole Vael.", K(VaelInput::Map)));
    page.Bullet(VaelLoc::T("Each station's main console holds the Vael map: orange is untouched, blue is "
                           "started, green is done. Place waypoints there for your crew."));
    std::string lamp =
        PadUsed() ? InText(VaelLoc::F("hold {0}", VaelInput::P(Pad::Up))) : K(VaelInput::HelmetLamp);
    page.Bullet(
        VaelLoc::F("Nights are dark. {0} switches your helmet lamp on; upgrades make it brighter.", lamp));
    page.StickyNote(VaelLoc::T("PRO TIP"),
                    VaelLoc::T("Lost? The compass at the top always knows the nearest station."),
                    Layout::Blue, -2);
}

void ExploringRight(Layout& page) {
    page.Space(10);
    page.Heading(VaelLoc::T("Things to find"), 52);
    page.Para(VaelLoc::F("Flags lie tangled all over the Vael, one for every country. Hold {0} at one to "
                         "untangle it and raise it.",
                         K(VaelInput::Interact)),
              14);
    page.Para(
        VaelLoc::F("Lunar sites are real landers, rovers and crash sites. Hold {0} at one to survey it.",
                   K(VaelInput::Interact)),
        20);
    page.Photo("lander", VaelLoc::T("A real lander. Please don't sweep it."), -2.5f, 0.74f);
    page.Hand(VaelLoc::T("The map counts what you've found."), 38, -1);
}

// ---- 9 Crew

void CrewLeft(Layout& page) {
    page.Opener(9, VaelLoc::T("Many hands make light work. And more dust."));
    page.Bullet(VaelLoc::F(
        "Clean together on the host's Vael. Start with {0} and share the code from the pause menu.",
        VaelLoc::T("CODE ONLY")));
    page.Bullet(VaelLoc::T("Money and waypoints are shared. Tools, upgrades and vehicles are your own."));
    page.Bullet(VaelLoc::F("Hold {0} for the scoreboard.", K(VaelInput::Scoreboard)));
    if (!PadUsed()) {
        page.Bullet(VaelLoc::F("Press {0} to write to your crew. Their helmets read it out loud. Choose your "
                               "words.",
                               InText(std::string(VaelLoc::T("ENTER")))));
    }
    page.Bullet(VaelLoc::T("The radio in the Collector plays for everybody. The volume is yours alone."));
    page.Photo("bunks", VaelLoc::T("Quiet hours are whenever Management sleeps."), -2, 0.62f);
}

void CrewRight(Layout& page) {
    page.Space(10);
    page.Heading(VaelLoc::T("Off duty"), 52);
    page.Para(VaelLoc::T("Lockers change your suit and visor. The whiteboard is for plans, or doodles. The "
                         "lounge has chess and air hockey."),
              16);
    page.Para(VaelLoc::T("The bunks are for lying down. The Vael keeps turning while you do."), 16);
    page.Para(VaelLoc::T("Coffee is free. It is also the only benefit."), 20);
    page.Photo("whiteboard", VaelLoc::T("Team meeting. Attendance is mandatory."), 2, 0.8f);
}

using Chapter = VaelHowToPlayContent::Chapter;
constexpr Chapter AllChapters[] = {
    {VaelLoc::N("Controls"), Colour::Bytes(58, 70, 86), ControlsLeft, ControlsRight},
    {VaelLoc::N("Your job"), Colour::Bytes(234, 117, 36), JobLeft, JobRight},
    {VaelLoc::N("Cleaning"), Colour::Bytes(247, 190, 52), CleaningLeft, CleaningRight},
    {VaelLoc::N("Getting paid"), Colour::Bytes(120, 196, 92), PayLeft, PayRight},
    {VaelLoc::N("Building"), Colour::Bytes(52, 196, 222), BuildingLeft, BuildingRight},
    {VaelLoc::N("Robots"), Colour::Bytes(70, 120, 220), RobotsLeft, RobotsRight},
    {VaelLoc::N("Vehicles"), Colour::Bytes(150, 100, 210), VehiclesLeft, VehiclesRight},
    {VaelLoc::N("Exploring"), Colour::Bytes(232, 84, 104), ExploringLeft, ExploringRight},
    {VaelLoc::N("Crew"), Colour::Bytes(214, 92, 160), CrewLeft, CrewRight},
};

} // namespace

std::span<const Chapter> VaelHowToPlayContent::Chapters() { return AllChapters; }

const std::vector<VaelHowToPlayContent::Page>& VaelHowToPlayContent::Pages() {
    static const std::vector<Page> pages = [] {
        std::vector<Page> all{{.endpaper = true, .draw = InsideFrontCover}, {.draw = Welcome}};
        for (const Chapter& chapter : AllChapters) {
            int number = int(&chapter - AllChapters) + 1;
            all.push_back({.chapter = number, .draw = chapter.left});
            all.push_back({.chapter = number, .draw = chapter.right});
        }
        all.push_back({.draw = Notes});
        all.push_back({.endpaper = true, .draw = InsideBackCover});
        return all;
    }();
    return pages;
}

void VaelHowToPlayContent::DrawCover(Layout& page) {
    page.CoverTitle(VaelLoc::T("FIELD MANUAL"), VaelLoc::T("LUNAR SURFACE DIVISION"));
}

std::string VaelHowToPlayContent::Name(int chapter) {
    if (chapter < 1 || chapter > int(std::size(AllChapters))) return {};
    return std::string(VaelLoc::T(AllChapters[chapter - 1].name));
}

const Colour& VaelHowToPlayContent::ColourOf(int chapter) { return AllChapters[chapter - 1].colour; }
