#include "screens/economy/VaelUpgradeHologramTitle.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/maths/Rotation.h"
#include "engine/ui/Canvas.h"
#include "services/text/VaelFonts.h"
#include "services/text/VaelLoc.h"

namespace {

// In units of the word's canvas: its width, the margins beside the word, and the range of the letters' size.
constexpr float Width = 1920, Margin = 130, Largest = 230, Smallest = 90;
constexpr float FlickerReach = 30; // metres from the camera within which the word flickers
constexpr Colour Bright{0.9f, 0.96f, 1, 1}, Glow{0.3f, 0.6f, 1, 0.55f};

} // namespace

void VaelUpgradeHologramTitle::OnStart() {
    SceneObject& object = SceneObject::Create("Upgrade hologram word", &Object());
    Canvas& canvas = object.Add<Canvas>();
    canvas.SetInWorld(true);
    canvas.SetTakesPointer(false);
    object.Get<Element>()->SetSize({Width, Width * size.y / size.x});
    object.SetLocalPose(DVec3(0, 0, off), Look(-Forward), Vec3(size.x / Width));

    Element& place = Element::Create("Word", &object);
    place.Stretch();
    place.SetOffsets({Margin, 0}, {-Margin, 0});
    word = place.Object().Add<Text>();
    word->SetFont(VaelFonts::ManualBold());
    word->SetAutoSize(Smallest, Largest);
    word->SetAlignment(AlignX::Centre, AlignY::Middle);
    word->SetWrap(false);
    word->SetCharacterSpacing(16);
    word->SetColour(Bright);
    word->SetShadow(TextShadow{Glow, {0, 0}, 0.5f, 0.3f});
    Name();
    VaelLoc::Changed().Add(this, &VaelUpgradeHologramTitle::Name);
}

void VaelUpgradeHologramTitle::Name() { word->SetText(VaelLoc::T("UPGRADES")); }

void VaelUpgradeHologramTitle::LateUpdate() {
    const Camera* camera = Camera::Main();
    if (!word || !camera || Distance(camera->Object().Position(), Object().Position()) > FlickerReach) return;
    auto now = float(Time::Now());
    word->SetAlpha(0.93f + 0.07f * std::sin(3.7f * now) * std::sin(21 * now));
}
