// Tests of the display that lies over the running game.
#include "TestGame.h"
#include "engine/core/Log.h"
#include "engine/graphics/FrameContents.h"
#include "engine/graphics/Mesh.h"
#include "engine/platform/Window.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Group.h"
#include "engine/ui/Text.h"
#include "play/building/tool/VaelDepotBuilder.h"
#include "play/capsules/stations/VaelCollector.h"
#include "play/capsules/stations/VaelDustStation.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/dev/FakeCrewmate.h"
#include "play/player/prompts/Prompts.h"
#include "play/tools/belt/VaelDustInventory.h"
#include "play/tools/belt/VaelToolbelt.h"
#include "play/vehicles/TestVehicle.h"
#include "play/vehicles/tricks/VaelTrickEffects.h"
#include "rules/building/StructureKinds.h"
#include "rules/regions/VaelRegions.h"
#include "screens/crew/VaelCrewNameTags.h"
#include "screens/hud/compass/VaelCompassRibbon.h"
#include "screens/hud/compass/VaelCompassServiceIcon.h"
#include "screens/hud/compass/VaelServiceCompass.h"
#include "screens/hud/panel/BuildView.h"
#include "screens/hud/popup/VaelMoneyPopup.h"
#include "screens/hud/scanner/VaelRegionScanner.h"
#include "screens/hud/scoreboard/VaelScoreboard.h"
#include "services/text/VaelLoc.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/sections/WorldSections.h"
#include "world/dust/strokes/ToolStroke.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldUpgrades.h"
#include "world/player/WorldScores.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldInventories.h"

#include <gtest/gtest.h>
#include <map>
#include <set>

namespace {

class HudGame : public TestGame {
public:
    HudGame() : TestGame(true) { Seconds(1); }

    /// All texts that are visible now, except for those on things in the world.
    std::vector<Text*> Texts() const {
        std::vector<Text*> shown;
        for (Canvas* canvas : FindAll<Canvas>()) {
            if (!canvas->IsRoot() || canvas->InWorld() || !canvas->Shown()) continue;
            for (Text* text : canvas->Object().AllInChildren<Text>(false)) {
                if (text->Running() && !text->GetText().empty() &&
                    Alpha(text->Object()) * text->GetColour().a > 0.01f)
                    shown.push_back(text);
            }
        }
        return shown;
    }
    bool Shows(std::string_view words) const {
        return std::ranges::any_of(
            Texts(), [&](Text* text) { return text->GetText().find(words) != std::string::npos; });
    }
    static float Alpha(const SceneObject& object) {
        float alpha = 1;
        for (const SceneObject* above = &object; above; above = above->Parent()) {
            if (auto* group = above->Get<Group>()) alpha *= group->Alpha();
        }
        return alpha;
    }

    VaelRegionScanner& scanner = *Player().Object().Get<VaelRegionScanner>();
    WorldSections& sections = World().sections;
};

TEST(GameHud, ShowsMoneyAndDust) {
    HudGame game;
    game.World().money.SetTeamDollars(10);
    game.Seconds(2);
    game.World().money.Add("local", Decimal("1000"));
    game.Frames(12);
    EXPECT_FALSE(game.Shows("1.01K")) << "money is counted up";
    game.Seconds(2);
    EXPECT_TRUE(game.Shows("1.01K"));

    game.World().inventories.Add("local", 0.257);
    game.Seconds(2);
    EXPECT_TRUE(game.Shows("0.25<"));
    game.World().inventories.Add("local", 1000);
    game.Seconds(1);
    EXPECT_TRUE(game.Shows("FULL"));
    VaelLoc::Choose("turkish");
    game.Seconds(1);
    EXPECT_TRUE(game.Shows("DİŞ FIRÇASI"));
}

TEST(GameHud, TellsWhatBecameOfTheDustInAFullContainer) {
    HudGame game;
    auto& prompts = *game.Player().Object().Get<Prompts>();
    for (bool told : {false, true}) {
        game.World().inventories.Add("local", 1000);
        game.Seconds(0.5);
        EXPECT_TRUE(game.Shows("FULL"));
        game.World().inventories.ChangeContainer("local", "toothbrush", -1000);
        if (told) prompts.Notice("Loaded 4 kg");
        game.Seconds(1);
        EXPECT_EQ(game.Shows("Loaded 4 kg"), told);
        EXPECT_FALSE(game.Shows("FULL"));
    }
}

// While a saved world is loading, no number may count up from 0, or down from 100 %.
TEST(GameHud, WaitsUntilTheWorldIsKnown) {
    HudGame game;
    game.World().money.SetTeamDollars(Decimal("999.99"));
    Scenes::LoadNow("VaelPrototype");
    std::set<std::string> written;
    bool seen = game.Await([&] {
        for (const char* panel : {"Personal wallet", "Section information"}) {
            for (Canvas* canvas : FindAll<Canvas>()) {
                if (canvas->Object().Name() != panel) continue;
                for (Text* text : canvas->Object().AllInChildren<Text>()) written.insert(text->GetText());
            }
        }
        return game.Shows("SECTOR");
    });
    ASSERT_TRUE(seen);
    EXPECT_TRUE(written.contains("999.99"));
    for (const char* wrong : {"0.00", "SECTION COMPLETE"}) EXPECT_FALSE(written.contains(wrong)) << wrong;
}

TEST(GameHud, TellsWhatIsBuiltWhileThePlayerHoldsTheTool) {
    HudGame game;
    auto& tool = *game.Player().Object().Get<VaelDepotBuilder>();
    game.World().inventories.GiveTool("local", "building_tool");
    ASSERT_TRUE(game.World().inventories.TryAssignTool("local", "building_tool", 0));
    game.Player().Object().Get<VaelToolbelt>()->SelectSlot(0);
    game.Seconds(1);
    EXPECT_TRUE(game.Shows("BUILDING TOOL") && !game.Shows("0.00<"));

    ASSERT_TRUE(tool.Place(structure::Foundation));
    game.Seconds(1);
    EXPECT_TRUE(game.Shows("SQUARE FOUNDATION") && game.Shows("Free place"));
    EXPECT_TRUE(game.Shows(BuildView::Capitals(BuildView::Split(tool.Hint()).step))) << tool.Hint();
    tool.Report("Wall removed  ·  $5 back");
    game.Frames(2);
    EXPECT_TRUE(game.Shows("WALL REMOVED") && game.Shows("$5 BACK"));
    tool.Close();
}

TEST(GameHud, TellsADriverWhatIsSwitchedOn) {
    HudGame game;
    TestVehicle vehicle(game, VaelPrototypeCatalog::RideOnSweeper);
    game.Seconds(1);
    game.Player().Teleport(vehicle.Position() + DVec3(game.Player().Up()));
    ASSERT_TRUE(vehicle->Enter(game.Player()));
    game.Seconds(1);
    EXPECT_TRUE(game.Shows("VEHICLE DUST") && game.Shows("SWEEPER OFF") && !game.Shows("LIGHTS"));
    game.Press(Key::L);
    game.Seconds(1);
    EXPECT_TRUE(game.Shows("SWEEPER OFF") && game.Shows("LIGHTS"));
    game.Press(Key::F);
    game.Seconds(1);
    EXPECT_FALSE(game.Shows("VEHICLE DUST") || game.Shows("LIGHTS"));
}

TEST(GameHud, TellsAPassengerHowFastItGoesAndHowToGetOut) {
    HudGame game;
    TestVehicle van(game, VaelPrototypeCatalog::CrewTransport);
    game.Seconds(1);
    ASSERT_TRUE(van->Board(game.Player()));
    game.Seconds(1);
    EXPECT_TRUE(game.Shows("KM/H") && game.Shows("Change view") && game.Shows("Exit"));
    game.Press(Key::F);
    game.Seconds(1);
    EXPECT_FALSE(game.Shows("KM/H"));
}

TEST(GameHud, CelebratesThePlayersSectorAndPaysForThoseNear) {
    HudGame game;
    const VaelRegions& regions = *game.sections.Regions();
    int here = game.scanner.FocusedRegion(), far = regions.Find(-game.Player().Up());
    ASSERT_TRUE(game.sections.IsOpen(here));
    EXPECT_TRUE(game.Shows(Format("SECTOR {:05}", here)) && game.Shows("0.0<"));

    game.sections.Commit(far, false, "local");
    game.Frames(30);
    EXPECT_FALSE(game.Shows("SECTION COMPLETE"));
    EXPECT_FALSE(game.Shows("+$"));

    game.sections.Commit(here, false, "local");
    game.Frames(30);
    EXPECT_TRUE(game.Shows("SECTION COMPLETE") && game.Shows("100<"));
    EXPECT_TRUE(game.Shows("+$"));
    EXPECT_TRUE(game.scanner.FocusedComplete());
    game.Seconds(3);
    EXPECT_EQ(FindFirst<VaelMoneyPopup>(), nullptr);
}

/// Returns where the scanner's lights with this name are, relative to the world's centre: the corners of the
/// border's mesh, or the foot of each light over dust.
std::vector<Vec3> Lights(std::string_view name) {
    const FrameContents& drawn = FrameContents::Current();
    std::vector<Vec3> places;
    for (const auto& single : drawn.singles) {
        if (single.mesh->name != name) continue;
        for (Vec3 position : single.mesh->Data().positions)
            places.emplace_back(DVec3(single.matrix[3]) + DVec3(position));
    }
    for (const auto& group : drawn.groups) {
        if (group.instances.mesh->name != name) continue;
        for (size_t i = 0; i < group.count; i++)
            places.emplace_back(group.instances.origin + DVec3(drawn.matrices[group.firstMatrix + i][3]));
    }
    return places;
}

TEST(GameHud, LightsTheSectorsBorderAndItsLastDust) {
    HudGame game;
    const VaelRegions& regions = *game.sections.Regions();
    // A section near the one where the player starts.
    int region = regions.Neighbour(regions.Neighbour(game.scanner.FocusedRegion(), 3), 3);
    Vec3 centre = regions.Centers()[size_t(region)];
    game.Player().Teleport(DVec3(centre * (game.World().ground.MeshGround(centre) + 1.2f)));
    game.Seconds(2);
    ASSERT_EQ(game.scanner.FocusedRegion(), region);
    EXPECT_GT(Lights("Sector border").size(), 100u);
    for (Vec3 place : Lights("Sector border")) {
        Vec3 inward = Normalize(place) + (centre - Normalize(place)) * 0.02f,
             outward = Normalize(place) - (centre - Normalize(place)) * 0.02f;
        EXPECT_TRUE(regions.Find(inward) == region && regions.Find(outward) != region);
    }
    EXPECT_TRUE(Lights("Last dust").empty());

    Vec3 along = Normalize(Cross(centre, Right)), across = Cross(along, centre);
    game.World().inventories.SetTrialEquipment(PlayerId::Host(), 1e6, 0);
    auto sweep = [&](float x) { // a lane 3 m wide
        for (float y = -15; y < 15; y += 0.25f) {
            auto at = [&](float way) {
                return Normalize(centre * 2000.0f + across * x + along * way) * 2000.0f;
            };
            ToolStroke stroke;
            stroke.inventory = PlayerId::Host();
            stroke.shape = {at(y), at(y + 0.25f), across, across, along, 3, 0.2f, 1, 0.035f};
            ASSERT_TRUE(game.World().strokes.Queue(stroke));
            game.Frames(1);
        }
    };
    for (float x = -14; x < 6; x += 2) sweep(x);
    game.Seconds(3);
    EXPECT_GT(game.scanner.FocusedProgress(), 0.75f);
    EXPECT_FALSE(Lights("Last dust").empty());
    for (Vec3 place : Lights("Last dust")) {
        EXPECT_EQ(regions.Find(place), region);
        EXPECT_GE(game.World().dust.RemainingAt(place), 0.5f);
    }
    // A strip only 30 cm wide keeps the section open, so it is marked, too.
    for (float x : {5.55f, 8.85f, 10.5f}) sweep(x);
    game.Seconds(3);
    EXPECT_FALSE(game.scanner.FocusedComplete());
    EXPECT_FALSE(Lights("Last dust").empty());

    game.Press(Key::G);
    game.Seconds(1);
    EXPECT_TRUE(Lights("Sector border").empty() && Lights("Last dust").empty());
    EXPECT_TRUE(game.Shows("CLEANED")) << "the compass stays";
    game.Press(Key::G);
    game.Seconds(1);
    EXPECT_FALSE(Lights("Sector border").empty());
}

TEST(Compass, KnowsWayAndDistanceOnTheMoon) {
    struct Case {
        DVec3 target;
        float bearing, distance;
    };
    constexpr float Radius = 2000, Quarter = Pi / 2 * Radius;
    for (const Case& place : {Case{{Radius, 0, 0}, 90, Quarter}, Case{{-Radius, 0, 0}, -90, Quarter},
                              Case{{0, 0, Radius}, 0, Quarter}, Case{{0, Radius + 500, 0}, 0, 0},
                              Case{{0, -Radius, 0}, 180, 2 * Quarter}}) {
        // The player looks ahead and down.
        auto found = VaelServiceCompass::GetNavigation({0, Radius, 0}, place.target, {0, -1, 1}, Radius);
        EXPECT_NEAR(found.bearing, place.bearing, 0.01f);
        EXPECT_NEAR(found.distance, place.distance, 0.1f);
    }
}

TEST(GameHud, PointsAtTheNearestStationAndAtCrewmates) {
    HudGame game;
    const VaelServiceCompass& compass = *game.Player().Object().Get<VaelServiceCompass>();
    const SceneObject& ribbon = *game.Player().Object().FindDeep("Compass ticks");
    auto markers = [&] { return ribbon.AllInChildren<VaelCompassServiceIcon>(false); };

    // A crewmate stands 30 degrees to the right of where the player looks.
    MoonPlace there = game.Player().Where();
    there.ahead = game.Player().Heading();
    there.Turn(30);
    VaelRemotePlayer& crewmate = VaelRemotePlayer::Spawn(game.World(), 77);
    CrewPose pose;
    pose.sections = 0;
    pose.position = Vec3(there.Offset({0, 0, 40}));
    crewmate.Receive(pose, 0);
    game.Seconds(1);
    EXPECT_TRUE(game.Shows("40 m"));
    auto isThere = [&](float degrees) {
        return std::ranges::any_of(markers(), [&](VaelCompassServiceIcon* icon) {
            return std::abs(icon->GetElement().Place().position.x - VaelCompassRibbon::PlaceOf(degrees)) < 4;
        });
    };
    EXPECT_TRUE(isThere(30));

    // The player turns towards the crewmate, and the compass turns along.
    float before = compass.HeadingDegrees();
    game.Player().Face(there.ahead, 0);
    game.Seconds(1);
    EXPECT_NEAR(WrapDegrees(compass.HeadingDegrees() - before), 30, 1);
    EXPECT_TRUE(isThere(0));
    crewmate.Object().Destroy();
    game.Seconds(1);
    EXPECT_FALSE(game.Shows("40 m"));

    // The compass also points at the station.
    const auto& station = *FindFirst<VaelCollector>()->receiver;
    game.Player().Face(Vec3(station.Object().ExactPosition() - game.Player().Object().ExactPosition()), 0);
    game.Seconds(1);
    EXPECT_TRUE(isThere(0));
}

TEST(GameHud, ShowsTheScoreboardWhileItsKeyIsHeld) {
    HudGame game;
    game.World().scores.AddKilograms(game.Player().UpgradePlayer(), 1234.56);
    game.Hold(Key::Tab);
    game.Seconds(1);
    EXPECT_TRUE(game.Shows("1,234.6") && game.Shows("PLAYER"));
    EXPECT_FALSE(game.Shows("SECTOR ")) << "the display gives way";
    game.LetGo(Key::Tab);
    game.Seconds(1);
    EXPECT_TRUE(game.Shows("SECTOR ") && !game.Shows("PLAYER"));
}

// More than three flashes within a second can cause epileptic seizures.
TEST(GameHud, FadesWhileAMenuDarkensTheGame) {
    HudGame game;
    const SceneObject& compass = *game.Player().Object().FindDeep("Compass HUD");
    auto alpha = [&] { return game.Alpha(compass); };
    game.Hold(Key::Escape);
    game.Frames(2);
    EXPECT_GT(alpha(), 0.5f) << "it fades while the menu darkens the game";
    game.Seconds(0.3);
    EXPECT_EQ(alpha(), 0);
    game.LetGo(Key::Escape);
    game.Frames(2);
    game.Hold(Key::Escape);
    game.Seconds(0.3);
    EXPECT_EQ(alpha(), 1) << "it doesn't wait for the end of the press";
    game.LetGo(Key::Escape);
}

TEST(GameHud, OpensTheScoreboardAtMostThreeTimesASecond) {
    HudGame game;
    const auto& scoreboard = *game.Player().Object().Get<VaelScoreboard>();
    int openings = 0;
    for (int i = 0; i < 60; i++) {
        bool was = scoreboard.IsOpen();
        i % 10 < 5 ? game.Hold(Key::Tab) : game.LetGo(Key::Tab);
        game.Frames(1);
        openings += scoreboard.IsOpen() && !was;
    }
    EXPECT_GE(openings, 1);
    EXPECT_LE(openings, 3);
}

TEST(GameHud, GivesWayToTheMapAndComesBackWhole) {
    HudGame game;
    game.World().upgrades.SetTreeLevels("local", {{"gear.belt", 2}});
    auto& belt = *game.Player().Object().Get<VaelToolbelt>();
    belt.SelectSlot(0);
    game.Player().CycleMapView();
    game.Seconds(1);
    for (Text* text : game.Texts()) {
        if (text->Object().InParents<Canvas>()->Object().Name() != "Map keys")
            ADD_FAILURE() << text->GetText();
    }
    EXPECT_TRUE(game.Shows("Map views")) << "nobody is lost up there";
    game.Press(Key::Escape);
    game.Seconds(1);
    EXPECT_TRUE(game.Shows("SECTOR ") && !game.Shows("Map views"));
    EXPECT_FALSE(game.Shows("RESUME")) << "that press led back";

    SceneObject& seat = SceneObject::Create("Seat", &game.World().Object());
    seat.SetPose(game.Player().Object().ExactPosition(), game.Player().Object().Rotation());
    game.Player().MountVehicle(seat);
    game.Player().CycleMapView();
    game.Seconds(1);
    EXPECT_TRUE(game.Shows("Map views")) << "nor is a driver";
    game.Press(Key::Escape);
    game.Player().LeaveVehicle(seat.ExactPosition());
    game.Seconds(1);

    // Alt releases the cursor, which can then select another slot.
    const Element& slot = *game.Player().Object().FindDeep("Slot 2")->Get<Element>();
    game.Hold(Key::LeftAlt);
    game.Frames(2);
    Vec2 pixel = slot.ToScreen(Vec2(0));
    Input::MoveMouse(pixel, pixel - Input::Mouse().position);
    game.Click();
    EXPECT_EQ(belt.SelectedIndex(), 1);
    game.LetGo(Key::LeftAlt);
    belt.SelectSlot(0);
}

TEST(GameHud, ForPicturesAllThatLiesOverTheWorldIsHidden) {
    HudGame game;
    SceneObject& player = game.Player().Object();
    MoonPlace here = game.Player().Where();
    VaelCrewNameTags::Create();
    FakeCrewmate friendly(game.World(), 77, "Anna");
    friendly.Stand(FakeCrewmate::Ground(game.World(), here.Offset({1, 0, 6}), -here.ahead));
    auto tell = [&] { // shows texts that come and go
        VaelMoneyPopup::Spawn(here.Offset({-1, 1, 5}), here.up, "+$25", true);
        player.Get<VaelTrickEffects>()->Announced({.words = "Backflip", .money = "+$50", .landed = true});
        game.World().progress.Save(true);
        for (int i = 0; i < 6; i++) {
            friendly.Tell();
            game.Frames(5);
        }
    };
    tell();
    for (const char* words : {"Anna", "+$25", "Backflip", "SAVING", "SECTOR "})
        EXPECT_TRUE(game.Shows(words)) << words;
    game.Press(Key::F5);
    tell();
    for (Text* text : game.Texts()) ADD_FAILURE() << text->GetText();
    game.Press(Key::F5);
    tell();
    EXPECT_TRUE(game.Shows("Anna") && game.Shows("SECTOR "));
    friendly.Leave();
    FindFirst<VaelCrewNameTags>()->Object().DestroyNow();
}

/// The rectangle in pixels that a text fills.
Rect Ink(const Text& text) {
    Rect box = text.Rect(), ink = text.Layout().ink;
    Vec2 low = text.GetElement().ToScreen({box.x + ink.x, box.Top() + ink.y}),
         high = text.GetElement().ToScreen({box.x + ink.Right(), box.Top() + ink.Top()});
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

/// Expects each text to be uncut, on the screen and clear of the others, and the fonts to have all its
/// letters.
void ExpectReadable(const HudGame& game, const std::string& where) {
    IVec2 screen = Window::Size();
    std::vector<Text*> texts = game.Texts();
    EXPECT_GT(texts.size(), 6u) << where;
    for (size_t i = 0; i < texts.size(); i++) {
        const Text& text = *texts[i];
        Rect ink = Ink(text);
        EXPECT_FALSE(text.Layout().cut) << where << text.GetText();
        EXPECT_TRUE(ink.x >= 0 && ink.y >= 0 && ink.Right() <= float(screen.x) &&
                    ink.Top() <= float(screen.y))
            << where << text.GetText();
        for (const TextLayout::Glyph& glyph : text.Layout().glyphs)
            EXPECT_NE(glyph.glyph, 0u) << where << "a letter is missing in " << text.GetText();
        for (size_t other = 0; other < i; other++) {
            Rect second = Ink(*texts[other]);
            bool apart = ink.Right() <= second.x || second.Right() <= ink.x || ink.Top() <= second.y ||
                         second.Top() <= ink.y;
            EXPECT_TRUE(apart) << where << text.GetText() << " covers " << texts[other]->GetText();
        }
    }
}

TEST(GameHud, IsReadableInEveryLanguageAndSize) {
    HudGame game;
    game.World().inventories.Add("local", 1000);
    game.World().money.SetTeamDollars(Decimal("-999999.99"));
    game.World().upgrades.SetTreeLevels("local", {{"gear.jetpack", 3}, {"gear.boots", 1}});
    ASSERT_TRUE(game.Player().SetGravityBoots(true));
    for (const char* language : {"english", "german", "japanese"}) {
        VaelLoc::Choose(language);
        for (IVec2 screen : {IVec2(1920, 1080), IVec2(800, 600), IVec2(3440, 1440)}) {
            Window::SetSize(screen);
            std::string where = Format("{}, {} wide: ", language, screen.x);
            game.Seconds(1);
            ExpectReadable(game, where);
            EXPECT_TRUE(game.Shows(VaelLoc::T("EARTH GRAVITY")));
            game.Hold(Key::Tab);
            game.Seconds(1);
            ExpectReadable(game, where + "scoreboard: ");
            game.LetGo(Key::Tab);
        }
    }
    Window::SetSize({1920, 1080});
}

TEST(GameHud, TheBuildingToolsNameKeepsOffTheBelt) {
    HudGame game;
    Window::SetSize({1440, 960});
    game.World().upgrades.SetTreeLevels("local", {{"gear.belt", 5}});
    game.World().inventories.GiveTool("local", "building_tool");
    ASSERT_TRUE(game.World().inventories.TryAssignTool("local", "building_tool", 0));
    game.Player().Object().Get<VaelToolbelt>()->SelectSlot(0);
    for (const VaelLoc::Language& language : VaelLoc::Languages) {
        VaelLoc::Choose(language.code);
        game.Seconds(0.5);
        std::string wanted = ToUpper(VaelLoc::T("Building tool"), VaelLoc::Culture());
        std::vector<Text*> texts = game.Texts();
        auto name = std::ranges::find_if(texts, [&](Text* text) { return text->GetText() == wanted; });
        ASSERT_NE(name, texts.end()) << wanted;
        auto* slot = FindObject("Slot 1")->Get<Element>();
        EXPECT_LT(Ink(**name).Right(), slot->ToScreen({slot->Rect().x, 0}).x) << wanted;
    }
    Window::SetSize({1920, 1080});
}

/// The revision number of each mesh that is drawn over the game. It changes whenever the mesh does.
std::map<const CanvasMesh*, uint64_t> Drawn() {
    std::map<const CanvasMesh*, uint64_t> revisions;
    for (const CanvasDraw& canvas : FrameContents::Current().canvases)
        revisions[canvas.mesh.get()] = canvas.mesh->revision;
    return revisions;
}

TEST(GameHud, IsDrawnAnewOnlyWhenSomethingHasChanged) {
    HudGame game;
    game.Seconds(3); // with empty containers, because the display would show dust that keeps moving
    auto before = Drawn();
    EXPECT_GT(before.size(), 3u);
    game.Seconds(1);
    EXPECT_EQ(Drawn(), before);
    game.World().money.Add("local", 5);
    game.Seconds(0.2);
    auto after = Drawn();
    EXPECT_EQ(std::ranges::count_if(after, [&](auto& mesh) { return before[mesh.first] != mesh.second; }), 1)
        << "the wallet alone";
}

} // namespace
