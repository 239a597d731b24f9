#include "engine/ui/Stack.h"

#include <algorithm>

namespace engine {

void Stack::OnEnabled() {
    if (Element* element = Object().Get<Element>()) element->MarkChanged();
}

void Stack::Arrange() {
    Element* element = Object().Get<Element>();
    if (!element) return;
    float width = element->RectSize().x - padding.x - padding.z;
    int across = std::max(columns, 1);
    float cellWidth = cell.x > 0 ? cell.x : (width - spacing.x * float(across - 1)) / float(across);

    float top = padding.w, rowHeight = 0;
    int column = 0;
    for (SceneObject* child = Object().FirstChild(); child; child = child->NextSibling()) {
        Element* item = child->Get<Element>();
        if (!item || !child->ActiveSelf()) continue;
        if (column == across) {
            column = 0;
            top += rowHeight + spacing.y;
            rowHeight = 0;
        }
        float height = cell.y > 0 ? cell.y : item->Place().size.y;
        Element::Placement place = item->Place();
        place.lowAnchor = place.highAnchor = Vec2(0, 1);
        place.size = {cellWidth, height};
        float left = padding.x + float(column) * (cellWidth + spacing.x);
        place.position = Vec2(left, -top - height) + place.pivot * place.size;
        item->SetPlace(place);
        rowHeight = std::max(rowHeight, height);
        column++;
    }
    if (fitsHeight) element->SetHeight(top + rowHeight + padding.y);
}

} // namespace engine
