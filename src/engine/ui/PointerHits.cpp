#include "engine/ui/PointerHits.h"
#include "engine/ui/CanvasBuilder.h"
#include "engine/ui/ElementClip.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Group.h"

#include <algorithm>

namespace engine {

Graphic* PointerHits::Find(Vec2 pixel) {
    auto roots = FindAll<Canvas>();
    std::erase_if(roots, [](Canvas* canvas) { return !canvas->IsRoot(); });
    // Topmost first. Canvases in the world lie below all overlays.
    std::stable_sort(roots.begin(), roots.end(), [](Canvas* a, Canvas* b) {
        if (a->inWorld != b->inWorld) return b->inWorld;
        return a->order != b->order ? a->order > b->order : a->Number() > b->Number();
    });
    for (Canvas* root : roots) {
        Inherited state;
        state.frame = root->element->GetFrame();
        if (Graphic* hit = Visit(root->Object(), state, true, root->FromScreen(pixel), pixel, *root))
            return hit;
    }
    return nullptr;
}

// Searches in the opposite order to drawing: the last child lies on top, and the object's own graphic below
// its children.
Graphic* PointerHits::Visit(SceneObject& object, const Inherited& from, bool taken, Vec2 point, Vec2 pixel,
                            Canvas& canvas) {
    if (!object.ActiveSelf()) return nullptr;
    Inherited here = from;
    Element* element = object.Get<Element>();
    Canvas* nearest = &canvas;
    if (element) {
        if (Canvas* own = element->canvas) {
            if (!own->Running() || !own->shown) return nullptr;
            nearest = own;
        }
        bool isRoot = element->canvas && nearest->IsRoot();
        if (!isRoot) here.frame = element->FrameUnder(from.frame);
        if (Group* group = element->group; group && group->Running()) {
            taken = group->TakesPointer() && (taken || group->IgnoresParents());
        }
    }
    Inherited inside = here;
    if (element && element->clip && element->clip->Running())
        inside.AddClip(here.frame, element->clip->Radius());
    if (!inside.clip.on || inside.clip.area.Contains(point)) {
        auto children = object.Children();
        for (size_t i = children.size(); i-- > 0;) {
            if (Graphic* hit = Visit(*children[i], inside, taken, point, pixel, *nearest)) return hit;
        }
    }
    Graphic* graphic = element ? element->graphic.Get() : nullptr;
    if (!graphic || !taken || !nearest->takesPointer || !graphic->Running() || !graphic->takesPointer)
        return nullptr;
    if (here.clip.on && !here.clip.area.Contains(point)) return nullptr;
    Vec2 local = here.frame.toCanvas.Inverse().Point(point);
    Rect rect = here.frame.Rect();
    Vec4 margin = graphic->hitMargins;
    Rect area{rect.x + margin.x, rect.y + margin.y, rect.width - margin.x - margin.z,
              rect.height - margin.y - margin.w};
    if (!area.Contains(local) || !graphic->Hits(local) || (graphic->hitFilter && !graphic->hitFilter(pixel)))
        return nullptr;
    return graphic;
}

} // namespace engine
