// Opens the game's screens in all languages, in a small window and in common ones, and checks that their
// texts can be read.
#include "Readable.h"
#include "TestGame.h"
#include "engine/core/Files.h"
#include "engine/core/Hash.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/Slider.h"
#include "play/building/tool/VaelDepotBuilder.h"
#include "play/economy/VaelSupplyWall.h"
#include "play/leisure/board/VaelWhiteboard.h"
#include "play/leisure/lounge/VaelGameLounge.h"
#include "play/leisure/lounge/VaelLoungePlayer.h"
#include "play/tools/belt/VaelToolbelt.h"
#include "play/tools/trials/VaelPrototypeEquipment.h"
#include "play/vehicles/TestVehicle.h"
#include "play/vehicles/garage/VaelGarage.h"
#include "rules/building/BuildCards.h"
#include "rules/building/StructureKinds.h"
#include "rules/regions/VaelRegions.h"
#include "screens/audio/VaelRadioMenu.h"
#include "screens/building/BuildMenu.h"
#include "screens/capsules/VaelStationTravel.h"
#include "screens/crew/VaelTalk.h"
#include "screens/dev/VaelDevPage.h"
#include "screens/economy/VaelSupplyWallScreen.h"
#include "screens/economy/VaelUpgradeTreeUI.h"
#include "screens/economy/window/VaelUpgradeShop.h"
#include "screens/leisure/BoardScreen.h"
#include "screens/leisure/VaelChessScreen.h"
#include "screens/leisure/VaelHockeyScreen.h"
#include "screens/leisure/VaelLockerLookUI.h"
#include "screens/map/VaelMapScreen.h"
#include "screens/menus/AstronautScreen.h"
#include "screens/menus/CrewCodeScreen.h"
#include "screens/menus/CrewScreen.h"
#include "screens/menus/JoinScreen.h"
#include "screens/menus/StartScreen.h"
#include "screens/menus/VaelPauseMenu.h"
#include "screens/menus/settings/KeyGuideScreen.h"
#include "screens/menus/settings/VaelSettingsScreen.h"
#include "screens/onboarding/contract/VaelNewHire.h"
#include "screens/robots/VaelRobotMenu.h"
#include "screens/vehicles/VaelGarageMenu.h"
#include "services/crew/VaelLobby.h"
#include "services/crew/VaelOnline.h"
#include "services/text/DiskTrouble.h"
#include "services/text/VaelLoc.h"
#include "ui/frontend/VaelSimpleDialog.h"
#include "ui/prompts/VaelKeyGlyph.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldStations.h"
#include "world/dust/sections/WorldSections.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldUpgrades.h"
#include "world/map/WorldWaypoints.h"
#include "world/player/HeldContract.h"
#include "world/tools/WorldInventories.h"
#include "world/vehicles/WorldVehicles.h"

#include <cerrno>
#include <set>

namespace {

class EveryScreen : public testing::TestWithParam<IVec2> {
protected:
    EveryScreen() {
        game.World().money.SetTeamDollars(Decimal("-999999.99"));
        game.World().upgrades.SetTreeLevels("local",
                                            {{"gear.belt", 4}, {"gear.jetpack", 3}, {"gear.boots", 1}});
        int slot = 0;
        for (const char* tool : {"extra_wide_broom", "building_tool"}) {
            game.World().inventories.GiveTool("local", tool);
            EXPECT_TRUE(game.World().inventories.TryAssignTool("local", tool, slot++));
        }
        Window::SetSize(GetParam());
    }
    ~EveryScreen() override {
        VaelLoc::Choose(VaelLoc::English);
        Window::SetSize({1920, 1080});
    }

    void Check(const SceneObject& object, std::string_view page, size_t least) {
        std::string where = Format("{}, {} wide, {}: ", VaelLoc::Code(), GetParam().x, page);
        std::vector<Text*> texts = readable::TextsOf(object);
        EXPECT_GE(texts.size(), least) << where;
        readable::Expect(texts, where);
        if (VaelLoc::IsEnglish()) readable::ExpectSize(texts, where, smallest);
    }
    template <class F> void InEveryLanguage(F&& check) {
        for (const VaelLoc::Language& language : VaelLoc::Languages) {
            VaelLoc::Choose(language.code);
            game.Frames(3);
            check();
        }
    }
    void Open(Screen& screen) {
        screen.Open();
        game.Frames(12);
    }
    void Close(Screen& screen) {
        screen.Close();
        game.Frames(12);
    }
    void CheckOpen(Screen& screen, std::string_view page, size_t texts = 2) {
        ASSERT_TRUE(screen.IsOpen()) << page;
        Check(*screen.Object().FindDeep(std::string(screen.Type().name)), page, texts);
    }
    /// Opens and checks the screens one after another.
    void CheckAll(std::initializer_list<Screen*> screens) {
        for (Screen* screen : screens) {
            Open(*screen);
            CheckOpen(*screen, screen->Type().name);
            Close(*screen);
        }
    }

    /// Takes the player to open ground, and builds a garage there.
    StructureId BuildGarage() {
        VaelWorld& world = game.World();
        world.money.SetTeamDollars(5000);
        game.Player().Teleport(game.Player().Where().Offset({0, 3, 90}));
        game.Land();
        MoonPlace here = game.Player().Where();
        for (float x = -36; x <= 36; x += 3) {
            for (float z = -36; z <= 36; z += 3)
                world.sections.Commit(world.sections.Regions()->Find(Vec3(Normalize(here.Offset({x, 0, z})))),
                                      true);
        }
        StructureId id;
        auto plan = world.structures.Plan({.kind = structure::Garage, .aim = Vec3(here.Offset({0, 0, 14}))});
        EXPECT_TRUE(plan && world.structures.Build("local", *plan, Vec3(here.position), &id));
        EXPECT_TRUE(game.Until([&] { return VaelGarage::Find(id) != nullptr; }));
        return id;
    }

    float smallest = 9.5f; ///< English texts must have a larger font size than this, in pixels
    TestGame game{true};
    SceneObject& me = game.Player().Object();
};

TEST_P(EveryScreen, CanBeReadOnFoot) {
    ASSERT_TRUE(game.Player().SetGravityBoots(true));
    game.World().inventories.Add("local", 1000);
    InEveryLanguage([&] {
        game.Seconds(0.5);
        Check(me, "display", 12);
    });
}

TEST_P(EveryScreen, CanBeReadWhileWriting) {
    VaelTalk::Create();
    VaelTalk::Heard("Ben",
                    "It lies beside the second press, where you left it when the siren went yesterday.");
    game.Press(Key::Enter);
    SceneObject& talk = FindFirst<VaelTalk>()->Object();
    InEveryLanguage([&] { Check(talk, "chat", 2); });
    talk.DestroyNow();
}

TEST_P(EveryScreen, CanBeReadWhileBuilding) {
    me.Get<VaelToolbelt>()->SelectSlot(1);
    auto& tool = *me.Get<VaelDepotBuilder>();
    InEveryLanguage([&] {
        ASSERT_TRUE(tool.Place(structure::PressureChamber));
        game.Seconds(0.5);
        Check(me, "placing", 8);
        ASSERT_TRUE(tool.LayBelts());
        game.Seconds(0.3);
        Check(me, "belts", 8);
        ASSERT_TRUE(tool.TakeDown());
        game.Seconds(0.3);
        Check(me, "removing", 6);
        tool.Close();
    });
}

TEST_P(EveryScreen, CanBeReadAtTheWheel) {
    TestVehicle vehicle(game, VaelPrototypeCatalog::RideOnSweeper);
    vehicle->factors.cruise = true;
    vehicle->factors.suction = 2;
    game.Seconds(1);
    game.Player().Teleport(vehicle.Position() + DVec3(game.Player().Up()));
    ASSERT_TRUE(vehicle->Enter(game.Player()));
    game.Press(Key::L);
    InEveryLanguage([&] {
        game.Seconds(0.5);
        Check(me, "dashboard", 12);
    });
}

TEST_P(EveryScreen, CanBeReadInMenus) {
    me.Get<VaelToolbelt>()->SelectSlot(1);
    me.GetOrAdd<VaelSupplyWallScreen>().wall = FindFirst<VaelSupplyWall>();
    InEveryLanguage([&] {
        auto& build = *me.Get<BuildMenu>();
        Open(build);
        for (size_t i = 1; i < BuildCard::Categories.size(); i++) {
            build.Show(int(i));
            game.Frames(3);
            CheckOpen(build, BuildCard::Categories[i]);
        }
        Close(build);
        // The garage's card has the longest note.
        ASSERT_TRUE(me.Get<VaelDepotBuilder>()->Place(structure::Garage));
        game.Frames(3);
        Open(build);
        CheckOpen(build, "garage's card");
        Close(build);
        me.Get<VaelDepotBuilder>()->Close();
        CheckAll({&me.GetOrAdd<VaelPauseMenu>(), &me.GetOrAdd<VaelSupplyWallScreen>(),
                  &me.GetOrAdd<VaelUpgradeTreeUI>()});
    });
}

TEST_P(EveryScreen, CanBeReadOnTheMap) {
    auto& map = me.GetOrAdd<VaelMapScreen>();
    for (int i = 0; i < 3; i++)
        game.World().waypoints.AddWaypoint(Vec3(game.Player().Where().Offset({0, 0, 900.0f * float(i)})));
    game.World().stations.Find(1);
    Vec2 middle = Vec2(GetParam()) / 2.0f;
    Input::MoveMouse(middle + Vec2(0, middle.y / 3), {1, 1});
    Open(map);
    game.Seconds(1.5);
    InEveryLanguage([&] {
        game.Seconds(0.5);
        CheckOpen(map, "map");
    });
    Close(map);
}

TEST_P(EveryScreen, CanBeReadInTheHall) {
    auto& player = *me.Get<VaelLoungePlayer>();
    VaelLoungeSpot* seat = FindFirst<VaelGameLounge>()->SpotOf(VaelLoungeSpot::Kind::ChessWhite);
    VaelLoungeSpot* end = FindFirst<VaelGameLounge>()->SpotOf(VaelLoungeSpot::Kind::HockeyLeft);
    auto& board = me.GetOrAdd<BoardScreen>();
    InEveryLanguage([&] {
        CheckAll({&me.GetOrAdd<VaelLockerLookUI>()});
        player.Take(*seat);
        game.Frames(12);
        CheckOpen(*me.Get<VaelChessScreen>(), "chess");
        game.Press(Key::Escape);
        game.Frames(12);
        ASSERT_FALSE(player.Spot());
        player.Take(*end);
        game.Frames(12);
        CheckOpen(*me.Get<VaelHockeyScreen>(), "hockey", 1);
        game.Press(Key::Escape);
        game.Frames(12);
        ASSERT_FALSE(player.Spot());
        board.Draw(*FindFirst<VaelWhiteboard>());
        game.Frames(12);
        CheckOpen(board, "whiteboard");
        Close(board);
    });
}

TEST_P(EveryScreen, CanBeReadInAGarage) {
    auto& menu = me.GetOrAdd<VaelGarageMenu>();
    menu.garage = BuildGarage();
    Open(menu);
    menu.ChooseVehicle(VaelPrototypeCatalog::RideOnSweeper);
    menu.Act();
    EXPECT_EQ(game.World().vehicles.All().size(), 1u) << menu.LastMessage();
    InEveryLanguage([&] {
        for (int page = 0; page < VaelGarageMenu::Pages; page++) {
            menu.ShowPage(VaelGarageMenu::Page(page));
            game.Frames(12);
            CheckOpen(menu, Format("garage, page {}", page));
        }
    });
    Close(menu);
}

TEST_P(EveryScreen, CanBeReadAtTheRadio) {
    using Op = VaelRadioOp;
    auto& menu = me.GetOrAdd<VaelRadioMenu>();
    for (int i = 0; i < 12; i++) menu.Do(Op::Add, 0, 0, 0, "elbow_grease");
    menu.Do(Op::SaveMix, 0);
    menu.Do(Op::SaveMix, 2, 0, 0, "<size=90>Work");
    menu.Do(Op::Reach, 1); // makes the menu show a long sentence
    InEveryLanguage([&] { CheckAll({&menu}); });
    menu.Do(Op::Clear);
    menu.Do(Op::Remove, menu.State().queue[0].uid);
    Open(menu);
    CheckOpen(menu, "silent radio");
    Close(menu);
}

TEST_P(EveryScreen, CanBeReadAtARobotDock) {
    VaelWorld& world = game.World();
    world.money.SetTeamDollars(5000);
    game.Player().Teleport(game.Player().Where().Offset({0, 3, 300}));
    game.Land();
    MoonPlace here = game.Player().Where();
    auto& menu = me.GetOrAdd<VaelRobotMenu>();
    auto plan = world.structures.Plan({.kind = structure::RobotDockMk2, .aim = Vec3(here.Offset({0, 0, 6}))});
    ASSERT_TRUE(plan && world.structures.Build("local", *plan, Vec3(here.position), &menu.dock));
    Open(menu);
    for (bool on : {false, true}) { // the robot is off, then it surveys, sets off and cleans
        menu.SetPower(on);
        InEveryLanguage([&] {
            game.Seconds(0.5);
            CheckOpen(menu, "robot dock");
        });
    }
    Close(menu);
}

TEST_P(EveryScreen, CanBeReadInTheShopWindow) {
    auto& window = *me.Get<VaelUpgradeShop>();
    auto& trials = *me.Get<VaelPrototypeEquipment>();
    smallest = 8; // only developers open it
    for (bool testing : {false, true}) {
        trials.testing = testing;
        Open(window);
        InEveryLanguage([&] {
            for (int category = 0; category < ShopOffer::Categories; category++) {
                window.SelectCategory(ShopOffer::Category(category));
                game.Frames(3);
                CheckOpen(window, Format("shop window, category {}", category));
            }
            window.ShowPage(true);
            game.Frames(3);
            CheckOpen(window, "inventory");
            window.ShowPage(false);
        });
        Close(window);
    }
    trials.testing = false;
}

TEST_P(EveryScreen, CanBeReadInSettings) {
    using Tab = VaelSettingsScreen::Tab;
    auto& settings = me.GetOrAdd<VaelSettingsScreen>();
    UnreadableFile unreadable("/home/somebody/.local/share/Halvane/Halvane/VaelSessions/slot-1/" +
                                  Sha256Hex("a world") + "/foundation_styles.vael",
                              EIO);
    InEveryLanguage([&] {
        Open(settings);
        for (Tab tab : {Tab::Audio, Tab::Video, Tab::Graphics, Tab::Controls, Tab::Language}) {
            settings.ShowTab(tab);
            game.Frames(3);
            CheckOpen(settings, Format("settings, page {}", int(tab)));
        }
        Close(settings);
        CheckAll({&me.GetOrAdd<KeyGuideScreen>(), &me.GetOrAdd<StartScreen>(), &me.GetOrAdd<JoinScreen>(),
                  &me.GetOrAdd<CrewCodeScreen>(), &me.GetOrAdd<AstronautScreen>()});
        auto& message = me.GetOrAdd<VaelSimpleDialog>();
        message.Show({.question = std::string(VaelLoc::T("The shift can't begin")),
                      .meaning = DiskTrouble(unreadable),
                      .cancel = std::string(VaelLoc::T("CLOSE"))});
        game.Frames(12);
        CheckOpen(message, "longest message");
        Close(message);
    });
    auto& developers = me.Add<VaelDevPage>();
    settings.OpenAt(Tab::Dev);
    game.Frames(12);
    CheckOpen(settings, "developers' page");
    Close(settings);
    developers.DestroyNow();
}

TEST_P(EveryScreen, CanBeReadByNewHires) {
    InEveryLanguage([&] {
        VaelNewHire::Show(HeldContract::Crew, nullptr, nullptr);
        auto& screen = *dynamic_cast<VaelNewHire*>(Screen::Topmost());
        game.Seconds(2.8);
        Check(screen.Object(), "first slide", 3);
        for (int i = 0; i < 60 && !screen.Clipboard(); i++) {
            game.Press(Key::Enter);
            game.Seconds(0.3);
        }
        ASSERT_TRUE(screen.Clipboard());
        game.Seconds(1);
        Check(screen.Object(), "contract", 3);
        while (!screen.Clipboard()->OnLastPage()) game.Press(Key::D);
        game.Seconds(1);
        Check(screen.Object(), "last page", 3);
        screen.Close();
        game.Seconds(0.5);
    });
}

TEST_P(EveryScreen, CanBeReadByCrews) {
    VaelOnline::GoOnline();
    ASSERT_TRUE(game.Await(VaelOnline::Initialized));
    VaelLobby::Create(VaelLobby::Privacy::CodeOnly, 4);
    ASSERT_TRUE(game.Await(VaelLobby::InLobby)) << VaelLobby::Status();
    InEveryLanguage([&] { CheckAll({&me.GetOrAdd<CrewScreen>(), &me.GetOrAdd<VaelPauseMenu>()}); });
    VaelOnline::ResetState();
    VaelLobby::ResetState();
}

TEST_P(EveryScreen, CanBeReadOnTheWayToAStation) {
    game.World().money.SetTeamDollars(10000);
    game.World().stations.Find(1);
    int station = 1;
    InEveryLanguage([&] {
        Answer went = VaelStationTravel::Go(game.Player(), station);
        ASSERT_TRUE(went) << went.Text();
        game.Frames(30);
        Check(*me.FindDeep("Teleport screen"), "travel", 1);
        ASSERT_TRUE(game.Until([&] { return bool(VaelStationTravel::CanGo(game.Player())); }));
        station = 1 - station;
    });
    game.Restart();
}

/// Uses screens with the keyboard alone, and with a gamepad alone.
class EveryButton : public EveryScreen {
protected:
    void Press(Key key, PadButton button, bool byPad) {
        if (!byPad) {
            game.Press(key);
            return game.Frames(12);
        }
        game.Pad(GamepadState().Press(button));
        game.Frames(3);
        game.Pad({});
        game.Frames(12);
    }

    /// The controls that the arrow keys can reach from the selected one.
    static std::set<Selectable*> Reached() {
        std::set<Selectable*> reached;
        SceneObject* selected = EventSystem::Selected();
        std::vector<Selectable*> next;
        if (selected) next.push_back(selected->Get<Selectable>());
        while (!next.empty()) {
            Selectable* control = next.back();
            next.pop_back();
            if (!control || !reached.insert(control).second) continue;
            // A slider uses the left and right keys itself.
            bool slides = control->Object().Get<Slider>() != nullptr;
            for (MoveDirection way :
                 {MoveDirection::Up, MoveDirection::Down, MoveDirection::Left, MoveDirection::Right}) {
                if (!slides || way == MoveDirection::Up || way == MoveDirection::Down)
                    next.push_back(control->Neighbour(way));
            }
        }
        return reached;
    }

    /// Expects all key symbols to show buttons of the gamepad, and none to show a key of the keyboard.
    static void ExpectPadKeys(const SceneObject& object, const std::string& where) {
        for (VaelKeyGlyph* key : object.AllInChildren<VaelKeyGlyph>(false)) {
            const std::string& name = key->Object().Get<Text>()->GetText();
            if (key->Running() && !name.empty())
                EXPECT_TRUE(VaelInput::GlyphForLabel(name)) << where << "there is no " << name;
        }
    }

    void Walk(Screen& screen, const std::string& page, const std::function<void()>& show = nullptr) {
        for (bool byPad : {false, true}) {
            std::string where = page + (byPad ? " by pad: " : " by keys: ");
            Open(screen);
            if (show) {
                show();
                game.Frames(3);
            }
            Press(Key::Down, PadButton::Down, byPad);
            std::set<Selectable*> reached = Reached();
            SceneObject* root = screen.Object().FindDeep(std::string(screen.Type().name));
            for (Selectable* control : root->AllInChildren<Selectable>(false)) {
                if (control->navigation == Navigation::None || !control->Usable() || !control->Running())
                    continue;
                auto* label = control->Object().InChildren<Text>();
                EXPECT_TRUE(reached.contains(control))
                    << where << control->Object().Name() << " " << (label ? label->GetText() : "");
            }
            if (byPad) ExpectPadKeys(*root, where);
            for (int i = 0; i < 3 && screen.IsOpen(); i++) Press(Key::Escape, PadButton::East, byPad);
            EXPECT_FALSE(screen.IsOpen()) << where << "there is no way back";
            EXPECT_FALSE(Screen::Topmost()) << where;
        }
        game.Seconds(1); // until the keyboard may take over from the gamepad
    }
};

TEST_P(EveryButton, IsReachedByKeysAndByPad) {
    me.GetOrAdd<VaelSupplyWallScreen>().wall = FindFirst<VaelSupplyWall>();
    for (Screen* screen : std::initializer_list<Screen*>{
             &me.GetOrAdd<VaelPauseMenu>(), &me.GetOrAdd<VaelSupplyWallScreen>(),
             &me.GetOrAdd<VaelUpgradeTreeUI>(), &me.GetOrAdd<VaelRadioMenu>(), &me.GetOrAdd<KeyGuideScreen>(),
             &me.GetOrAdd<StartScreen>(), &me.GetOrAdd<JoinScreen>(), &me.GetOrAdd<CrewCodeScreen>(),
             &me.GetOrAdd<AstronautScreen>()})
        Walk(*screen, std::string(screen->Type().name));

    auto& settings = me.GetOrAdd<VaelSettingsScreen>();
    for (int tab = 0; tab < int(VaelSettingsScreen::Tab::Dev); tab++)
        Walk(settings, Format("settings {}", tab), [&] { settings.ShowTab(VaelSettingsScreen::Tab(tab)); });

    auto& window = *me.Get<VaelUpgradeShop>();
    auto& trials = *me.Get<VaelPrototypeEquipment>();
    trials.testing = true;
    for (int category = 0; category < ShopOffer::Categories; category++)
        Walk(window, Format("shop window {}", category),
             [&] { window.SelectCategory(ShopOffer::Category(category)); });
    trials.testing = false;
    Walk(window, "inventory", [&] { window.ShowPage(true); });
    window.ShowPage(false);

    me.Get<VaelToolbelt>()->SelectSlot(1);
    auto& build = *me.Get<BuildMenu>();
    for (size_t i = 1; i < BuildCard::Categories.size(); i++)
        Walk(build, std::string(BuildCard::Categories[i]), [&] { build.Show(int(i)); });

    auto& garage = me.GetOrAdd<VaelGarageMenu>();
    garage.garage = BuildGarage();
    for (int page = 0; page < VaelGarageMenu::Pages; page++)
        Walk(garage, Format("garage {}", page), [&] { garage.ShowPage(VaelGarageMenu::Page(page)); });
}

TEST_P(EveryButton, IsNamedAsOnThePadInPlay) {
    auto& belt = *me.Get<VaelToolbelt>();
    auto& tool = *me.Get<VaelDepotBuilder>();
    auto check = [&](const char* where) {
        Press(Key::None, PadButton::RightStick, true);
        game.Frames(5);
        EXPECT_TRUE(VaelInput::UsingGamepad());
        ExpectPadKeys(me, where);
    };
    belt.SelectSlot(0);
    check("with a broom: ");
    belt.SelectSlot(1);
    check("with the building tool: ");
    tool.Place(structure::PressureChamber);
    check("placing: ");
    tool.LayBelts();
    check("laying belts: ");
    tool.TakeDown();
    check("taking down: ");
    tool.Close();
    TestVehicle vehicle(game, VaelPrototypeCatalog::RideOnSweeper);
    vehicle->factors.cruise = true;
    vehicle->factors.suction = 2;
    game.Seconds(1);
    game.Player().Teleport(vehicle.Position() + DVec3(game.Player().Up()));
    ASSERT_TRUE(vehicle->Enter(game.Player()));
    check("at the wheel: ");
}

TEST_P(EveryButton, BeginsATrialFromTheShopWindow) {
    auto& window = *me.Get<VaelUpgradeShop>();
    auto& trials = *me.Get<VaelPrototypeEquipment>();
    trials.testing = true;
    for (bool byPad : {false, true}) {
        Open(window);
        window.SelectCategory(ShopOffer::BaseEquipment);
        Close(window);
        Open(window);
        Press(Key::Down, PadButton::Down, byPad);
        Press(Key::Enter, PadButton::South, byPad);
        EXPECT_FALSE(window.IsOpen()) << (byPad ? "by pad" : "by keys");
        EXPECT_TRUE(Screen::Topmost()) << "he places it";
        while (Screen* top = Screen::Topmost()) Close(*top);
    }
    trials.testing = false;
}

INSTANTIATE_TEST_SUITE_P(On, EveryButton, testing::Values(IVec2(1920, 1080)));
INSTANTIATE_TEST_SUITE_P(On, EveryScreen,
                         testing::Values(IVec2(800, 600), IVec2(1920, 1080), IVec2(2560, 1080)));

} // namespace
