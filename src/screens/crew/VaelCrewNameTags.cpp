#include "screens/crew/VaelCrewNameTags.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/core/Unicode.h"
#include "engine/graphics/Camera.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/player/LocalPlayer.h"
#include "play/player/stats/VaelPlayerStats.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/numbers/CanvasOrders.h"
#include "screens/hud/belt/ShortcutHints.h"
#include "screens/hud/compass/VaelServiceCompass.h"
#include "services/session/VaelSession.h"
#include "services/text/VaelFonts.h"
#include "services/text/VaelLoc.h"
#include "ui/kit/UiKit.h"

#include <algorithm>
#include <ranges>

namespace {

constexpr float Near = 10, Far = 150;         // metres between which a tag shrinks
constexpr float GoneFrom = 340, GoneAt = 400; // metres between which it fades
// From `DistanceFrom` metres on, a tag also shows the distance, rounded to multiples of `RoundTo` metres.
constexpr float DistanceFrom = 25, RoundTo = 5;
constexpr float Large = 17, Small = 12; // font sizes up to `Near`, and from `Far` on
constexpr float LineHeight = 1.15f;     // multiples of the font size
constexpr float FadeSpeed = 6;          // change of opacity per second
constexpr size_t MostShown = 6;
constexpr Colour Gold{1, 0.8f, 0.38f, 1};
constexpr float Gap = 2; // canvas units that stay free below a tag

Rect Room(Vec2 foot, Vec2 size) { return {foot.x - size.x / 2 - 4, foot.y - Gap, size.x + 8, size.y}; }
bool Meet(const Rect& a, const Rect& b) {
    return a.Right() > b.x && a.x < b.Right() && a.Top() > b.y && a.y < b.Top();
}

} // namespace

void VaelCrewNameTags::Create() {
    if (FindFirst<VaelCrewNameTags>()) return;
    SceneObject& object = SceneObject::Create("Crew name tags");
    object.SurviveSceneChanges();
    auto& tags = object.Add<VaelCrewNameTags>();
    tags.canvas = UiKit::Canvas(object, "Canvas", canvasOrder::NameTags);
    tags.canvas->SetTakesPointer(false);
}

std::string VaelCrewNameTags::Label(const std::string& name, float metres) {
    if (metres < DistanceFrom) return name;
    return Format("{}<size=72%><color=#C9D2DE>  {}</color></size>", name,
                  VaelLoc::F("{0} m", int(RoundHalfEven(metres / RoundTo) * RoundTo)));
}

float VaelCrewNameTags::FontSize(float metres) {
    return Lerp(Large, Small, Clamp01((metres - Near) / (Far - Near)));
}

void VaelCrewNameTags::LateUpdate() {
    bool hidden = VaelSession::Covered() || VaelPlayerStats::DisplayHidden();
    const Camera* camera = hidden ? nullptr : Camera::Main();
    const VaelWalker* player = LocalPlayer();
    std::vector<Placed> placed;
    kept.clear();
    for (auto& [id, tag] : tags) tag.used = false;
    ForEachRunning<VaelRemotePlayer>([&](const VaelRemotePlayer& crewmate) {
        Tag& tag = TagOf(crewmate.NetId());
        float metres =
            camera ? float(Distance(camera->Object().ExactPosition(), crewmate.NameTag())) : GoneAt;
        Vec3 seen = camera ? camera->WorldToScreen(crewmate.NameTag()) : Vec3(0);
        bool visible = seen.z > 0.2f && metres < GoneAt;
        tag.text->Object().SetActive(visible);
        if (!visible) {
            tag.shown = 0;
            return;
        }
        // Measured from the player, as on the compass: while they drive, the camera can be some metres behind
        // the vehicle.
        float way = player ? float(Distance(player->Object().ExactPosition(), crewmate.NameTag())) : metres;
        tag.text->SetText(Label(crewmate.DisplayName(), way));
        tag.text->SetSize(FontSize(metres));
        placed.push_back({&tag, metres, canvas->FromScreen(Vec2(seen))});
        float& foot = placed.back().foot.y;
        foot = BelowCompass(foot, tag.text->Style().size * LineHeight);
        tag.text->GetElement().SetPosition(placed.back().foot);
    });
    std::erase_if(tags, [](auto& entry) {
        if (!entry.second.used) entry.second.text->Object().Destroy();
        return !entry.second.used;
    });
    Show(placed);
}

VaelCrewNameTags::Tag& VaelCrewNameTags::TagOf(uint64_t crewmate) {
    Tag& tag = tags[crewmate];
    tag.used = true;
    if (tag.text) return tag;
    tag.text = SceneObject::Create("Name tag", &canvas->Object()).Add<Text>();
    tag.text->SetFont(VaelFonts::Bold());
    tag.text->SetColour(Gold);
    // The shadow keeps names readable in front of bright walls.
    tag.text->SetShadow(TextShadow{{0, 0, 0, 0.9f}, {0, -0.1f}, 0.7f, 0.2f});
    tag.text->SetAlignment(AlignX::Centre, AlignY::Bottom);
    tag.text->SetWrap(false);
    tag.text->SetOverflow(Overflow::Show);
    tag.text->GetElement().SetPlace(
        {.lowAnchor = {0, 0}, .highAnchor = {0, 0}, .pivot = {0.5f, 0}, .size = {600, 40}});
    return tag;
}

Vec2 VaelCrewNameTags::Clear(Vec2 foot, Vec2 size) {
    auto* names = FindFirst<VaelCrewNameTags>();
    if (!names) return foot;
    std::vector<Rect> kept = names->kept;
    std::ranges::sort(kept, {}, &Rect::y);
    for (const Rect& name : kept) {
        if (Meet(Room(foot, size), name)) foot.y = name.Top() + Gap;
    }
    float highest = names->BelowCompass(foot.y, size.y);
    if (foot.y <= highest) return foot;
    foot.y = highest;
    for (const Rect& name : std::views::reverse(kept)) {
        if (Meet(Room(foot, size), name)) foot.y = name.y - size.y;
    }
    return foot;
}

float VaelCrewNameTags::BelowCompass(float foot, float height) const {
    return std::min(foot, canvas->FromScreen({0, VaelServiceCompass::Foot()}).y - height);
}

// Gives space to the nearest names first. The key hints at the screen's right edge keep theirs.
void VaelCrewNameTags::Show(std::vector<Placed>& placed) {
    const VaelWalker* player = LocalPlayer();
    const auto* hints = player ? player->Object().Get<ShortcutHints>() : nullptr;
    Rect keys = hints ? hints->Room() : Rect();
    Vec2 low = canvas->FromScreen({keys.x, keys.y}), high = canvas->FromScreen({keys.Right(), keys.Top()});
    keys = {low.x, low.y, high.x - low.x, high.y - low.y};
    std::ranges::sort(placed, {}, &Placed::metres);
    for (Placed& place : placed) {
        Text& text = *place.tag->text;
        float width = text.PreferredWidth(), height = text.Style().size * LineHeight + 4;
        Rect rect = Room(place.foot, {width, height});
        bool free = kept.size() < MostShown && !Meet(rect, keys) &&
                    std::ranges::none_of(kept, [&](const Rect& other) { return Meet(rect, other); });
        if (free) kept.push_back(rect);
        float& shown = place.tag->shown;
        shown = MoveTowards(shown, free ? 1.0f : 0.0f, Time::UnscaledDelta() * FadeSpeed);
        text.SetColour(Gold.WithAlpha(shown * Clamp01((GoneAt - place.metres) / (GoneAt - GoneFrom))));
    }
}
