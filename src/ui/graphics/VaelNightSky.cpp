#include "ui/graphics/VaelNightSky.h"
#include "engine/core/Time.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Canvas.h"
#include "ui/key/VaelUiKey.h"
#include "ui/theme/VaelUiTheme.h"

namespace {
// Diameters of the moon and of its ring, and the width of the ring's line, as shares of the element that
// shows them.
constexpr float VaelShare = 0.64f, RingShare = VaelShare * VaelNightSky::RingOverVael;
constexpr float RingWidth = 0.011f;
constexpr float Spin = 0.22f; // how fast the moon turns, in radians per second
// How fast the stars drift, in pixels per second if the window is 1080 pixels high. Each layer multiplies it
// by its own factor.
constexpr Vec2 Drift{1.6f, 0.56f};
} // namespace

void VaelNightSky::OnCreated() {
    startedAt = Time::Unscaled();
    turnedFrom = random::Range(0.0f, 2 * Pi);
    sky = VaelUiKey::Child<Image>(*this, "Night sky");
    sky->GetElement().Stretch();
    sky->Object().MoveToFront();
    skyMaterial = std::make_shared<Material>("Vael/UI/NightSky/NightSky");
    sky->SetMaterial(skyMaterial);
    if (withVael) {
        vael = VaelUiKey::Child<Image>(*this, "Vael");
        vael->Object().SetSiblingIndex(1);
        vael->SetTakesPointer(false);
        vaelMaterial = std::make_shared<Material>("Vael/UI/NightSky/NightVael");
        vaelMaterial->Set("_VaelMap", Resources::Load<Texture>("Vael/UI/NightSky/VaelMap"));
        vaelMaterial->Set("_VaelSize", VaelShare);
        vaelMaterial->Set("_RingRadius", RingShare);
        vaelMaterial->Set("_RingWidth", ring ? RingWidth : 0);
        vaelMaterial->Set("_RingColor", VaelUiTheme::Current().simpleOrange);
        vael->SetMaterial(vaelMaterial);
    }
    LateUpdate();
}

void VaelNightSky::Progress(float value) {
    if (vaelMaterial) vaelMaterial->Set("_Progress", Clamp01(value));
}

void VaelNightSky::LateUpdate() {
    Vec2 size = Object().Get<Element>()->RectSize();
    if (size.y <= 1) return;
    float t = float(Time::Unscaled() - startedAt);
    if (vael) {
        Element& place = vael->GetElement();
        place.SetSize(Vec2(size.y * height / VaelShare));
        place.SetPosition(size * (centre - 0.5f));
        vaelMaterial->Set("_Angle", t * Spin + turnedFrom);
    }
    skyMaterial->Set("_Scale", std::max(0.5f, Canvas::ScreenSize().y / 1080));
    skyMaterial->Set("_Clock", t);
    skyMaterial->Set("_Drift", Vec4(t * Drift, 0, 0));
}
