#include "engine/ui/ElementClip.h"

namespace engine {

ElementClip::ElementClip() : element(&Object().GetOrAdd<Element>()) { element->clip = this; }

void ElementClip::SetRadius(float units) {
    if (radius == units) return;
    radius = units;
    element->MarkChanged();
}

} // namespace engine
