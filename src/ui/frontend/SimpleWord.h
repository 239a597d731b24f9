#pragma once
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/kit/VaelWorkshopHover.h"

/// The name of a page, underlined while that page is open. Made by `VaelSimpleKit`.
class SimpleWord final : public Component {
    COMPONENT(SimpleWord);

public:
    Ref<Text> text;
    Ref<Image> line;
    Ref<VaelWorkshopHover> hover;
    bool chosen = false;

    float Width() const { return Object().Get<Element>()->Place().size.x; }
    void SetSize(float size);
    /// Places words side by side; they shrink together if there is too little room.
    static void Line(const std::vector<SimpleWord*>& words, float x, float gap, float room);

    void LateUpdate();
};
