#include "ui/frontend/SimpleWord.h"
#include "ui/frontend/VaelSimpleKit.h"

void SimpleWord::SetSize(float size) {
    text->SetSize(size);
    float width = std::max(text->PreferredWidth() + 2, 20.0f);
    auto& element = *Object().Get<Element>();
    element.SetSize({width, 1.5f * size});
    text->GetElement().SetTopLeft(0, 0, width, 1.5f * size);
    line->GetElement().SetTopLeft(2, 1.3f * size, width - 4, 4);
}

void SimpleWord::Line(const std::vector<SimpleWord*>& words, float x, float gap, float room) {
    float total = 0, gaps = gap * float(words.size() - 1);
    for (SimpleWord* word : words) total += word->Width();
    float share = std::max((room - gaps) / total, 0.6f);
    for (SimpleWord* word : words) {
        if (share < 1) word->SetSize(word->text->Style().size * share);
        auto& element = *word->Object().Get<Element>();
        element.SetPosition({x, element.Place().position.y});
        x += word->Width() + gap;
    }
}

void SimpleWord::LateUpdate() {
    using Kit = VaelSimpleKit;
    text->SetColour(chosen ? Kit::Orange() : hover->Over() ? Kit::Cream() : Kit::Faint());
    line->SetEnabled(chosen);
}
