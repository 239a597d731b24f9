#include "engine/ui/Group.h"

namespace engine {

Group::Group() : element(&Object().GetOrAdd<Element>()) { element->group = this; }

void Group::SetAlpha(float value) {
    if (alpha == value) return;
    alpha = value;
    element->MarkChanged();
}

void Group::SetIgnoresParents(bool on) {
    if (ignoresParents == on) return;
    ignoresParents = on;
    element->MarkChanged();
}

} // namespace engine
