#include "screens/mobile/ads/HouseVendors.h"
#include "engine/core/Application.h"
#include "engine/core/Files.h"
#include "engine/core/Preferences.h"
#include "engine/ui/EventSystem.h"
#include "rules/numbers/CanvasOrders.h"
#include "screens/mobile/ads/HouseAdvert.h"
#include "services/session/VaelSession.h"
#include "ui/frontend/VaelSimpleDialog.h"
#include "ui/mobile/VaelSafeArea.h"

#include <fstream>

namespace {

class HouseNetwork final : public AdNetwork {
public:
    explicit HouseNetwork(std::string name) : name(std::move(name)) {}

    void SetConsent(bool) override {}
    void Start(std::string_view, bool, Answered done) override { done(""); }
    void Load(AdFormat, std::string_view, Answered done) override { done(""); }
    void Show(AdFormat format, AdEvents events) override {
        HouseAdvert::Show(name, format, std::move(events));
    }
    void ShowBanner(BannerPlace place, std::string_view, AdEvents) override;
    void HideBanner(BannerPlace place) override {
        if (auto& banner = banners[size_t(place)]) banner->Destroy();
    }

private:
    std::string name;
    Ref<SceneObject> banners[4];
};

void HouseNetwork::ShowBanner(BannerPlace place, std::string_view, AdEvents) {
    // All lengths are relative to the height of the strip that adverts have at the top of the screen.
    constexpr Vec2 Size{4.8f, 0.76f}, Narrow{3.2f, 0.76f}, Rectangle{3.4f, 2.9f};
    constexpr float Top = (1 - Size.y) / 2, Margin = 0.14f;
    SceneObject& object = SceneObject::Create("House banner");
    object.SurviveSceneChanges();
    banners[size_t(place)] = object;
    VaelSimpleKit kit;
    auto& canvas = UiKit::Canvas(object, "Banner", canvasOrder::Touch + 1);
    bool low = place == BannerPlace::Rectangle;
    float across = place == BannerPlace::Centre  ? 0.5f
                   : place == BannerPlace::Right ? 1
                                                 : 0,
          up = low ? 0 : 1;
    float strip = VaelSafeArea::BannerPixels() / canvas.ScaleFactor();
    Vec2 size = (low ? Rectangle : place == BannerPlace::Centre ? Size : Narrow) * strip;
    Image& plate = kit.Image(canvas, "Plate", nullptr, VaelSimpleKit::Ink());
    plate.GetElement().SetPlace({.lowAnchor = {across, up},
                                 .highAnchor = {across, up},
                                 .pivot = {across, up},
                                 .position = Vec2(Margin * (1 - 2 * across), low ? Margin : -Top) * strip,
                                 .size = size});
    Text& title = kit.Text(plate, "DUST NEVER SLEEPS.", size.x * 0.06f, size.y * 0.16f, size.x * 0.88f,
                           size.y * 0.42f, size.y * 0.34f, VaelSimpleKit::Cream(), kit.bold);
    title.SetWrap(false);
    title.SetAutoSize(10, size.y * 0.34f);
    kit.Text(plate, "Advertisement  /  " + name, size.x * 0.06f, size.y * 0.6f, size.x * 0.88f, size.y * 0.3f,
             size.y * 0.18f, VaelSimpleKit::Orange());
}

// ---- consent

constexpr const char* Kept = "Vael.HouseConsent"; // "yes" or "no"; missing until the player has answered

void Ask(VaelSimpleDialog& dialog, Answered done) {
    auto answer = [done](const char* text) {
        return [done, text] {
            Preferences::SetText(Kept, text);
            Preferences::Save();
            done("");
        };
    };
    dialog.Show({.question = "May adverts be shown?",
                 .meaning = "Then the game also tells its makers how it is played. Either way you can change "
                            "your mind in the menu, under PRIVACY OPTIONS.",
                 .accept = "ALLOW",
                 .cancel = "REFUSE",
                 .yes = answer("yes"),
                 .no = answer("no")});
    EventSystem::Select(nullptr); // so that neither answer stands out
}

Routine AskInTheMenu(VaelSimpleDialog& dialog, Answered done) {
    // Until the menu opens, the splash screen is the topmost one.
    co_await Until{[] { return VaelSession::InMenu() && dynamic_cast<FrontScreen*>(Screen::Topmost()); }};
    Ask(dialog, done);
}

class HouseConsent final : public ConsentForm {
public:
    void Update(Answered done) override { done(""); }
    bool Given() const override { return Preferences::GetText(Kept) == "yes"; }
    void ShowIfRequired(Answered done) override {
        if (Preferences::Has(Kept)) return done("");
        VaelSimpleDialog& dialog = Dialog();
        dialog.Run(AskInTheMenu(dialog, std::move(done)));
    }
    bool OptionsRequired() const override { return Preferences::Has(Kept); }
    void ShowOptions(Answered done) override { Ask(Dialog(), std::move(done)); }

private:
    static VaelSimpleDialog& Dialog() {
        static Ref<VaelSimpleDialog> dialog;
        if (dialog) return *dialog;
        SceneObject& object = SceneObject::Create("House consent");
        object.SurviveSceneChanges();
        dialog = object.Add<VaelSimpleDialog>();
        return *dialog;
    }
};

// ---- statistics

class HouseSink final : public EventSink {
public:
    explicit HouseSink(std::string name) : name(std::move(name)) {}

    void Allow(bool) override {}
    void Send(std::string_view event, const Texts& parameters) override {
        const std::string& folder = Application::Facts().dataFolder;
        files::CreateFolder(folder);
        std::ofstream log(folder + "/events.log", std::ios::app);
        log << name << ' ' << event;
        for (auto& [key, text] : parameters) log << ' ' << key << '=' << text;
        log << '\n';
    }

private:
    std::string name;
};

} // namespace

std::unique_ptr<Vendors> HouseVendors() {
    auto vendors = std::make_unique<Vendors>();
    vendors->consent = std::make_unique<HouseConsent>();
    vendors->firstNetwork = std::make_unique<HouseNetwork>("first network");
    vendors->secondNetwork = std::make_unique<HouseNetwork>("second network");
    vendors->firstSink = std::make_unique<HouseSink>("first");
    vendors->secondSink = std::make_unique<HouseSink>("second");
    return vendors;
}
