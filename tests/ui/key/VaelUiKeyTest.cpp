#include "ui/key/VaelUiKey.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

#include "../ScreenTest.h"

namespace {

class VaelUiKeyTest : public ScreenTest {};

TEST_F(VaelUiKeyTest, ABuildGetsEachElementOnceAndInOrder) {
    SceneObject& byHand = Element::Create("Row", &root).Object();
    SceneObject &first = VaelUiKey::Make<Image>("Row", root), &second = VaelUiKey::Make<Image>("Row", root);
    for (int build = 0; build < 2; build++) {
        VaelUiKey::Claimed claimed;
        auto next = [&] {
            Element* found = VaelUiKey::Find(root, "Row", claimed);
            return found ? &found->Object() : nullptr;
        };
        std::vector<SceneObject*> expected = {&first, &second, &byHand, nullptr};
        // `Find` prefers children that have a key. The first build gave one to `byHand`, so now they all have
        // one, and are found in the order in which they were made.
        if (build == 1) expected = {&byHand, &first, &second, nullptr};
        EXPECT_EQ((std::vector{next(), next(), next(), next()}), expected);
    }
    EXPECT_TRUE(VaelUiKey::Has(root, "Row"));
    EXPECT_EQ(&VaelUiKey::Child<Text>(root, "Title"), &VaelUiKey::Child<Text>(root, "Title"));
}

TEST_F(VaelUiKeyTest, WhatWasTouchedUpByHandWinsOverTheCode) {
    auto build = [&]() -> SceneObject& {
        SceneObject& object = VaelUiKey::Make<Text, Button>("Title", root);
        object.Get<Element>()->SetTopLeft(10, 10, 200, 40);
        object.Get<Text>()->SetText("Dust");
        object.Get<Text>()->SetSize(20);
        return object;
    };
    // The element is saved as the code built it, and then changed by hand.
    SceneObject& saved = build();
    saved.Get<VaelUiKey>()->Capture();
    saved.Get<Element>()->SetPosition({50, -60});
    saved.Get<Text>()->SetColour({1, 0, 0, 1});
    saved.SetActive(false);

    SceneObject& taken = build();
    EXPECT_EQ(&taken, &saved);
    EXPECT_TRUE(taken.Active());
    EXPECT_EQ(taken.Components().size(), 5u) << "element, key, text, events, button";
    EXPECT_NE(&build(), &saved) << "it is taken once";
    SceneObject& lost = VaelUiKey::Make<Text>("Lost", root);
    lost.Get<VaelUiKey>()->Capture();
    VaelUiKey::Make<Text>("Lost", root).DestroyNow();
    EXPECT_EQ(taken.Get<Element>()->Place().position, Vec2(10, -10));
    Run();
    EXPECT_EQ(taken.Get<Element>()->Place().position, Vec2(50, -60));
    EXPECT_EQ(taken.Get<Element>()->Place().size, Vec2(200, 40));
    EXPECT_EQ(taken.Get<Text>()->GetColour(), (Colour{1, 0, 0, 1}));
    EXPECT_EQ(taken.Get<Text>()->Style().size, 20);
}

} // namespace
