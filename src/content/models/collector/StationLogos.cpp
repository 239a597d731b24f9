#include "content/kit/Bakery.h"
#include "content/models/collector/Collector.h"
#include "content/prompts/Drawing.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/resources/Resources.h"
#include "rules/capsules/VaelStationSites.h"

#include <cctype>

namespace {

constexpr int Width = 512, Height = 256;

// A dust capsule between lit strips, with the site's letter in its glass.
Picture Draw(char letter) {
    Drawing drawing(Width, Height);
    const Colour back = Colour::Bytes(26, 27, 31), white = Colour::Bytes(255, 244, 226),
                 orange = Colour::Bytes(240, 104, 14);
    Vec2 middle(Width / 2, Height / 2);
    drawing.Fill([](Vec2) { return -1.0f; }, back);
    auto box = [&](Vec2 low, Vec2 high, float round, Colour colour) {
        drawing.Fill([=](Vec2 p) { return Box(p, low, high, round); }, colour, low, high);
    };
    for (float side : {-1.0f, 1.0f}) {
        for (int i = 0; i < 3; i++) {
            float from = 84, to = 226 - 26 * float(std::abs(i - 1)), y = middle.y + 52 * float(i - 1);
            Vec2 a(middle.x + side * from, y - 11), b(middle.x + side * to, y + 11);
            box(glm::min(a, b), glm::max(a, b), 11, white);
        }
    }
    box(middle + Vec2(-62, -104), middle + Vec2(62, -78), 10, white);
    box(middle + Vec2(-50, -70), middle + Vec2(50, 62), 14, white);
    box(middle + Vec2(-62, 70), middle + Vec2(62, 84), 6, orange);
    box(middle + Vec2(-62, 88), middle + Vec2(62, 108), 10, white);
    drawing.Write(std::string_view(&letter, 1), middle + Vec2(0, -4), 84, back);
    return std::move(drawing.picture);
}

} // namespace

void RegisterStationLogos() {
    auto add = [](const VaelStationSites::Site& site) {
        std::string path = "Vael/Stations/" + std::string(site.key) + "_station_logo";
        char letter = char(std::toupper(site.key[0]));
        Resources::Register<Texture>(path, [=] { return std::make_shared<Texture>(path, Draw(letter)); });
    };
    add(VaelStationSites::North);
    for (const auto& site : VaelStationSites::Others) add(site);
    Resources::Register<Material>(StationLogo, [] {
        auto sign = std::make_shared<Material>("Lit");
        auto picture = Resources::Load<Texture>("Vael/Stations/north_station_logo");
        sign->Set("_BaseMap", picture);
        sign->Set("_EmissionMap", picture);
        sign->Set("_EmissionColor", Vec4(0.7f, 0.7f, 0.7f, 1));
        return sign;
    });
}
