#include "engine/ui/Clip.h"

namespace engine {

Clip::Clip() : element(&Object().GetOrAdd<Element>()) { element->clip = this; }

void Clip::SetRadius(float units) {
    if (radius == units) return;
    radius = units;
    element->MarkChanged();
}

} // namespace engine
