#include "TestGame.h"
#include "engine/core/Application.h"
#include "engine/platform/Window.h"
#include "engine/ui/Text.h"
#include "play/economy/VaelSupplyWall.h"
#include "play/tools/trials/VaelPrototypeEquipment.h"
#include "screens/economy/VaelCoinShop.h"
#include "screens/economy/VaelSupplyWallScreen.h"
#include "screens/economy/VaelUpgradeTreeUI.h"
#include "screens/economy/window/VaelUpgradeShop.h"
#include "services/text/VaelLoc.h"
#include "ui/screen/Screens.h"
#include "world/crew/WorldCrew.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldUpgrades.h"
#include "world/tools/WorldInventories.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

/// The game of a new player with the supply wall's shop open. They own only the toothbrush, and have
/// `dollars` to spend.
struct ShopGame : TestGame {
    const PlayerId id = PlayerId::Host();
    WorldInventories& inventories = World().inventories;
    VaelSupplyWallScreen& shop = Player().Object().GetOrAdd<VaelSupplyWallScreen>();

    explicit ShopGame(int dollars) : TestGame(true) {
        World().money.SetTeamDollars(dollars);
        shop.wall = FindFirst<VaelSupplyWall>();
        shop.Open();
        Frames(3);
    }
    ~ShopGame() {
        shop.Close();
        Frames(3);
    }
    void Point(std::string_view element) {
        const Element& card = *FindObject(element)->Get<Element>();
        Vec2 pixel = card.ToScreen(card.Rect().Centre());
        Input::MoveMouse(pixel, pixel - Input::Mouse().position);
        Frames(1);
    }
    void Drag(std::string_view from, std::string_view to) {
        Point(from);
        Input::SetMouseButton(MouseButton::Left, true);
        Frames(2);
        Point(to);
        Frames(2);
        Input::SetMouseButton(MouseButton::Left, false);
        Frames(2);
    }
    std::string Held() const { return inventories.HeldContainerId(id); }
};

} // namespace

TEST(SupplyWall, SellsTheSecondToolByKeys) {
    ShopGame game(20);
    EXPECT_EQ(game.Held(), "toothbrush");
    game.Press(Key::Right); // to the nailbrush
    game.Press(Key::Enter);
    EXPECT_TRUE(game.inventories.OwnsTool(game.id, "nailbrush"));
    EXPECT_EQ(game.World().money.Balance(), 15);
    EXPECT_EQ(game.Held(), "toothbrush") << "his one slot is taken";
    game.Press(Key::Enter);
    EXPECT_EQ(game.Held(), "nailbrush");
    game.Press(Key::Escape);
    EXPECT_FALSE(game.shop.IsOpen());
}

TEST(SupplyWall, SellsAndEquipsByMouse) {
    ShopGame game(100);
    game.Point("Tool hand_brush");
    game.Click();
    EXPECT_FALSE(game.inventories.OwnsTool(game.id, "hand_brush")) << "one click only chooses";
    game.Click();
    EXPECT_TRUE(game.inventories.OwnsTool(game.id, "hand_brush"));

    // The hand brush is dragged onto the belt, and off it again.
    game.Drag("Tool hand_brush", "Belt slot 1");
    EXPECT_EQ(game.Held(), "hand_brush");
    game.Drag("Belt slot 1", "Tool wide_broom");
    EXPECT_EQ(game.Held(), "");
}

TEST(SupplyWall, PressingTwiceAtOnceBuysOneLevel) {
    ShopGame game(9000);
    game.Point("Gear gear.jetpack");
    game.Click();
    auto& buy = *FindObject("Details")->InChildren<engine::Button>();
    for (int i = 0; i < 2; i++) {
        buy.Click();
        game.Frames(6);
    }
    EXPECT_EQ(game.World().money.Balance(), 8700);
    game.Seconds(0.5);
    game.Press(Key::Enter);
    game.Press(Key::Enter);
    EXPECT_EQ(game.World().money.Balance(), 7800);
}

TEST(SupplyWall, ClosedDuringADragItLeavesTheToolOnTheBelt) {
    ShopGame game(100);
    game.Point("Belt slot 1");
    Input::SetMouseButton(MouseButton::Left, true);
    game.Frames(2);
    game.Point("Tool wide_broom");
    const auto& picture = *FindObject("Dragged tool")->Get<engine::Image>();
    ASSERT_TRUE(picture.Enabled());
    game.Press(Key::Escape);
    EXPECT_FALSE(picture.Enabled());
    Input::SetMouseButton(MouseButton::Left, false);
    game.Frames(2);
    EXPECT_EQ(game.Held(), "toothbrush");
}

TEST(SupplyWall, ARightClickBuysNothingAndTakesToolsOffTheBelt) {
    ShopGame game(100);
    game.Point("Tool hand_brush");
    for (int i = 0; i < 2; i++) game.Click(MouseButton::Right);
    EXPECT_FALSE(game.inventories.OwnsTool(game.id, "hand_brush"));
    EXPECT_EQ(game.Held(), "toothbrush") << "another tool was meant";
    game.Point("Belt slot 1");
    game.Click(MouseButton::Right);
    EXPECT_EQ(game.Held(), "");
}

TEST(SupplyWall, SellsByPadAndSaysWhatIsMissing) {
    ShopGame game(10);
    auto press = [&](PadButton button) {
        game.Pad(GamepadState().Press(button));
        game.Frames(2);
        game.Pad({});
        game.Frames(2);
    };
    press(PadButton::Right);
    press(PadButton::South);
    EXPECT_TRUE(game.inventories.OwnsTool(game.id, "nailbrush"));
    press(PadButton::South);
    EXPECT_EQ(game.Held(), "nailbrush");
    press(PadButton::Right);
    press(PadButton::South);
    EXPECT_FALSE(game.inventories.OwnsTool(game.id, "hand_brush"));
    EXPECT_FALSE(game.shop.LastMessage().empty());
    EXPECT_EQ(game.World().money.Balance(), 5);
    for (const Text* text : Screen::Topmost()->Object().AllInChildren<Text>(false))
        EXPECT_NE(text->GetText(), "ENTER") << "a key that no gamepad has";
}

TEST(SupplyWall, WhoEarnsWhatIsMissingCanBuy) {
    ShopGame game(0);
    game.World().money.SetTeamDollars(Decimal("4.9954")); // payments for dust aren't rounded to cents
    game.Press(Key::Right);                               // to the nailbrush, which costs $5
    auto texts = Screen::Topmost()->Object().AllInChildren<Text>(false);
    EXPECT_TRUE(std::ranges::any_of(
        texts, [](const Text* text) { return text->GetText() == "You need $0.01 more."; }));
}

TEST(SupplyWall, TellsWhenTheHostRefusedAPurchase) {
    ShopGame game(20);
    game.Press(Key::Right);
    game.Press(Key::Enter);
    std::string bought = game.shop.LastMessage();
    game.World().crew.Refused(1);
    EXPECT_NE(game.shop.LastMessage(), bought);
    EXPECT_FALSE(game.shop.LastMessage().empty());
}

TEST(UpgradeMatrix, InstallsLevelsByKeys) {
    ShopGame game(1000);
    game.shop.Close();
    auto& tree = game.Player().Object().GetOrAdd<VaelUpgradeTreeUI>();
    tree.Open();
    game.Frames(3);
    game.Press(Key::Enter); // the first upgrade that can be bought is the toothbrush's container
    EXPECT_EQ(game.inventories.ContainerTier(game.id, "toothbrush"), 1);
    game.Press(Key::D); // to the cleaning branch
    Decimal before = game.World().money.Balance();
    game.Press(Key::Enter);
    EXPECT_LT(game.World().money.Balance(), before);
    EXPECT_EQ(game.World().upgrades.TreeLevelsOwned(game.id), 2);
    tree.Close();
    game.Frames(3);
}

TEST(UpgradeMatrix, APadGoesThroughItsBranchesAndTheAdvertsAreAway) {
    ShopGame game(1000);
    game.shop.Close();
    auto& tree = game.Player().Object().GetOrAdd<VaelUpgradeTreeUI>();
    tree.Open();
    game.Frames(3);
    EXPECT_TRUE(Screens::HideBanner());
    game.Pad(GamepadState().Press(PadButton::Right));
    game.Frames(2);
    game.Pad({});
    game.Frames(2);
    Decimal before = game.World().money.Balance();
    game.Pad(GamepadState().Press(PadButton::South));
    game.Frames(2);
    game.Pad({});
    game.Frames(2);
    EXPECT_LT(game.World().money.Balance(), before);
    EXPECT_EQ(game.inventories.ContainerTier(game.id, "toothbrush"), 0) << "that is in the first branch";
    tree.Close();
    game.Frames(3);
    EXPECT_FALSE(Screens::HideBanner());
}

TEST(Shops, NoTextIsCut) {
    ShopGame game(123456);
    auto& tree = game.Player().Object().GetOrAdd<VaelUpgradeTreeUI>();
    auto& window = *game.Player().Object().Get<VaelUpgradeShop>();
    for (const VaelLoc::Language& language : VaelLoc::Languages) {
        auto read = [&] {
            auto texts = Screen::Topmost()->Object().AllInChildren<Text>(false);
            EXPECT_GT(texts.size(), 30u);
            for (Text* text : texts)
                EXPECT_FALSE(text->Layout().cut) << language.code << ": " << text->GetText();
        };
        VaelLoc::Choose(language.code);
        for (Screen* screen : std::initializer_list<Screen*>{&game.shop, &tree, &window}) {
            screen->Open();
            game.Frames(3);
            read();
            if (screen != &game.shop) continue;
            for (const char* gear : {"Gear gear.belt", "Gear gear.jetpack", "Gear gear.boots"}) {
                game.Point(gear);
                Input::Click();
                game.Frames(3);
                read();
            }
        }
        window.Close();
        tree.Close();
    }
    VaelLoc::Choose("english");
}

TEST(SupplyWall, TeachesUntilTheFirstToolIsOnTheBelt) {
    ShopGame game(0);
    VaelSupplyWallScreen::WantsLesson = [] { return true; };
    game.Frames(5);
    EXPECT_FALSE(game.shop.LessonActive()) << "he has it already";
    game.shop.PutBack();
    game.Frames(30);
    EXPECT_TRUE(game.shop.LessonActive());
    game.shop.Select("toothbrush");
    game.shop.Primary();
    game.Frames(30);
    EXPECT_EQ(game.Held(), "toothbrush");
    EXPECT_FALSE(game.shop.LessonActive());

    game.shop.PutBack();
    game.Frames(30);
    GamepadState tilted{.leftStick = {1, 0}};
    for (const GamepadState& state :
         {GamepadState().Press(PadButton::Right), tilted.Press(PadButton::South)}) {
        game.Pad(state);
        game.Frames(2);
        game.Pad({});
        game.Frames(2);
    }
    EXPECT_EQ(game.Held(), "toothbrush") << "the pad can't move on to another tool";
    VaelSupplyWallScreen::WantsLesson = nullptr;
}

TEST(CoinShop, PaysOnlyForAnAdvertThatWasSeen) {
    TestGame game(true);
    auto& shop = game.Player().Object().GetOrAdd<VaelCoinShop>();
    const Decimal before = game.World().money.Balance(), reward = shop.AdReward();
    shop.Open();
    game.Frames(3);
    shop.WatchAd();
    EXPECT_FALSE(shop.Status().empty()) << "no adverts here";

    std::function<void()> seen;
    VaelCoinShop::ShowAdvert = [&](std::function<void()> rewarded) {
        seen = std::move(rewarded);
        return true;
    };
    shop.WatchAd();
    EXPECT_EQ(game.World().money.Balance(), before);
    ASSERT_TRUE(seen);
    seen();
    EXPECT_GT(reward, 0);
    EXPECT_EQ(game.World().money.Balance(), before + reward);
    VaelCoinShop::ShowAdvert = nullptr;
    shop.Close();
    game.Frames(3);
}

TEST(ShopWindow, SellsEquipsAndClearsByKeysAndMouse) {
    ShopGame game(60);
    game.shop.Close();
    game.Frames(3);
    auto& window = *game.Player().Object().Get<VaelUpgradeShop>();
    game.Player().Object().Get<VaelPrototypeEquipment>()->ShopAsked();
    game.Frames(3);
    ASSERT_TRUE(window.IsOpen());
    EXPECT_FALSE(FindObject("Offer Detail brush")) << "only in test mode";

    game.Press(Key::Down); // from the toothbrush to the nailbrush
    game.Press(Key::Enter);
    EXPECT_TRUE(game.inventories.OwnsTool(game.id, "nailbrush"));
    EXPECT_EQ(game.Held(), "toothbrush");
    game.Press(Key::Enter);
    EXPECT_EQ(game.Held(), "nailbrush");

    // A locked slot leads to the upgrade that unlocks it.
    game.Press(Key::Digit2);
    game.Press(Key::Enter);
    EXPECT_EQ(game.inventories.UnlockedSlots(game.id), 2);

    window.ShowPage(true);
    game.Frames(3);
    game.Drag("Owned toothbrush", "Assign slot 2");
    EXPECT_EQ(game.inventories.LoadoutToolId(game.id, 1), "toothbrush");
    game.Drag("Assign slot 1", "Assign slot 2");
    EXPECT_EQ(game.Held(), "nailbrush") << "they have changed places";
    EXPECT_EQ(game.inventories.LoadoutToolId(game.id, 0), "toothbrush");
    game.Press(Key::Delete);
    EXPECT_EQ(game.Held(), "");
    game.Press(Key::Escape);
    EXPECT_FALSE(window.IsOpen());
}

TEST(ShopWindow, OffersEverythingForTrialInTestMode) {
    ShopGame game(0);
    game.shop.Close();
    game.Frames(3);
    auto& window = *game.Player().Object().Get<VaelUpgradeShop>();
    auto& trials = *game.Player().Object().Get<VaelPrototypeEquipment>();
    trials.testing = true;
    window.Open();
    game.Frames(3);
    struct Page {
        ShopOffer::Category category;
        const char *first, *last;
    };
    for (auto [category, first, last] :
         {Page{ShopOffer::Tools, "Toothbrush", "Capsule grabber"},
          Page{ShopOffer::Vehicles, "Push sweeper", "Autonomous sweeper"},
          Page{ShopOffer::Containers, "Toothbrush container", "Folding cargo crate"},
          Page{ShopOffer::BaseEquipment, "Tool workbench", "Modular workshop"}}) {
        window.SelectCategory(category);
        EXPECT_TRUE(FindObject(std::string("Offer ") + first));
        EXPECT_TRUE(FindObject(std::string("Offer ") + last));
    }
    // The window opens again at the category that was shown last.
    window.Close();
    game.Frames(3);
    window.Open();
    game.Frames(3);
    game.Point("Offer Tool workbench");
    game.Click();
    game.Click();
    game.Frames(3);
    EXPECT_FALSE(window.IsOpen());
    EXPECT_TRUE(game.Player().Building()) << "he looks for a place";
    trials.ClearTests();
    game.Frames(3);
    window.Open();
    trials.testing = false;
    game.Seconds(0.5);
    EXPECT_FALSE(FindObject("Offer Modular workshop"));
    EXPECT_TRUE(FindObject("Offer Toothbrush"));
    window.Close();
    game.Frames(3);
}

TEST(CoinShop, OpensFromTheWalletOfTheMobileEdition) {
    Application::Facts().edition = Edition::Mobile;
    {
        TestGame game(true);
        for (const char* name : {"Get coins", "Personal wallet"}) {
            const Element& place = *FindObject(name)->Get<Element>();
            Vec2 pixel = place.ToScreen(place.Rect().Centre());
            game.Touch(1, pixel);
            game.Frames(2);
            game.Lift(1, pixel);
            game.Frames(2);
            auto* shop = dynamic_cast<VaelCoinShop*>(Screen::Topmost());
            ASSERT_TRUE(shop) << name;
            shop->Close();
            game.Frames(30);
        }
    }
    Application::Facts().edition = Edition::Desktop;
    Scenes::UnloadAll(); // the next test needs the display of the desktop edition
}
