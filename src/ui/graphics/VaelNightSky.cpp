#include "ui/graphics/VaelNightSky.h"

#include "engine/core/Time.h"
#include "engine/graphics/Material.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"
#include "engine/platform/Window.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Element.h"
#include "engine/ui/Image.h"

namespace {

constexpr float VaelShare = 0.64f, RingShare = 0.79f, RingWidth = 0.011f; // of the picture's square
constexpr double Spin = 0.22;                                             // radians a second
constexpr float Drift = 1.6f;                                             // of the stars
const std::string Folder = "Vael/UI/NightSky/";

} // namespace

VaelNightSky::VaelNightSky(Element& canvasRoot, bool withVael, bool ring)
    : canvas(canvasRoot), startedAt(Time::Unscaled()), turnedFrom(random::Range(0.0f, 2 * Pi)) {
    sky = Stretched("Night sky");
    sky->Object().SetSiblingIndex(0);
    skyMaterial = std::make_shared<Material>(Folder + "NightSky");
    sky->SetMaterial(skyMaterial);
    if (withVael) {
        vael = Element::Create("Vael", &canvasRoot.Object());
        vael->Object().SetSiblingIndex(1);
        Image& image = vael->Object().Add<Image>();
        image.SetTakesPointer(false);
        vaelMaterial = std::make_shared<Material>(Folder + "NightVael");
        vaelMaterial->Set("_MainTex", Resources::Load<Texture>(Folder + "vael_colour"));
        vaelMaterial->Set("_NormalMap", Resources::Load<Texture>(Folder + "vael_normal"));
        vaelMaterial->Set("_DustMap", Resources::Load<Texture>(Folder + "vael_dust"));
        vaelMaterial->Set("_VaelSize", VaelShare);
        vaelMaterial->Set("_RingRadius", RingShare);
        vaelMaterial->Set("_RingWidth", ring ? RingWidth : 0.0f);
        image.SetMaterial(vaelMaterial);
    }
    Update();
}

Image& VaelNightSky::Stretched(std::string name) const {
    Element& element = Element::Create(std::move(name), &canvas->Object());
    element.Stretch();
    Image& image = element.Object().Add<Image>();
    image.SetTakesPointer(false);
    return image;
}

void VaelNightSky::Progress(float share) {
    if (vaelMaterial) vaelMaterial->Set("_Progress", Clamp01(share));
}

void VaelNightSky::Update() {
    if (!canvas) return;
    Vec2 room = canvas->RectSize();
    if (room.y <= 1) return; // not laid out yet
    double time = Time::Unscaled() - startedAt;
    if (vael) {
        vael->SetSize(Vec2(room.y * height / VaelShare));
        vael->SetPosition(room * (centre - 0.5f));
        vaelMaterial->Set("_Angle", float(std::fmod(time * Spin + double(turnedFrom), 2 * Pi)));
    }
    skyMaterial->Set("_Scale", std::max(0.5f, float(Window::Size().y) / 1080));
    skyMaterial->Set("_Clock", float(time));
    skyMaterial->Set("_Drift", Vec4(float(time) * Drift, float(time) * Drift * 0.35f, 0, 0));
}
