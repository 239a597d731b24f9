#pragma once
#include "ui/lesson/VaelTutorialArrow.h"
#include "ui/lesson/VaelTutorialCursor.h"
#include "ui/lesson/VaelTutorialRing.h"
#include "ui/lesson/VaelTutorialVeil.h"
#include "ui/workshop/VaelWorkshopKit.h"

/// Shows new players how to drag a tool from the supply wall onto their belt, over and over. They can still
/// click everything below it. `VaelSupplyWallScreen` owns it.
class SupplyWallLesson {
public:
    /// What the lesson points at. All elements are on the same canvas.
    struct Places {
        const Element *card, *icon, *slot, *slotIcon;
        std::shared_ptr<const engine::Sprite> tool;
        float turn; ///< of the tool's picture, in degrees
    };

    void Build(VaelWorkshopKit& kit, engine::Canvas& over, const Element& stage);
    /// Call this every frame. If `places` is null, the lesson fades out.
    void Animate(const Places* places);
    bool IsShown() const { return alpha > 0; }

private:
    void BuildLine();
    void Show(const Places& places, float seconds);
    void ShowPath(Vec2 from, Vec2 to, const std::vector<VaelTutorialVeil::Hole>& holes, float seconds);
    void ShowHand(Vec2 from, float iconSize, float slotSize, float time);
    Vec2 Path(float share) const;

    Ref<Element> root, line;
    Ref<const Element> stage;
    Ref<Group> group;
    Ref<VaelTutorialVeil> veil;
    Ref<VaelTutorialRing> cardRing, slotRing, ripple;
    Ref<VaelTutorialArrow> arrow;
    Ref<VaelTutorialCursor> cursor;
    Ref<engine::Image> waiting, carried;
    Vec2 path[4]{};
    float alpha = 0, unit = 1; ///< `unit` is the length of one of the stage's units on the canvas
    double started = -1;
    int builtFor = -1; ///< `VaelInput::DeviceVersion` when the text was made
};
