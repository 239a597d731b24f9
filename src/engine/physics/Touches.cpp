#include "engine/physics/Touches.h"
#include "engine/physics/BodyPart.h"
#include "engine/physics/ColliderPart.h"

#include <algorithm>

namespace engine {
namespace {

/// Whether a collider doesn't move now: it has no body, or its body sleeps. While this is so for two solid
/// colliders, their touch raises no events, but hasn't ended.
bool Rests(const ColliderPart& part) { return !part.carrier || !part.carrier->rigid.isActive(); }

} // namespace

void Touches::NoteContact(ColliderPart& a, ColliderPart& b) {
    if (a.carrier && a.carrier->heard) noted.emplace_back(a.collider, b.collider);
    if (b.carrier && b.carrier->heard) noted.emplace_back(b.collider, a.collider);
}

void Touches::NoteVisit(ColliderPart& a, ColliderPart& b) {
    if (a.collider.Trigger() && a.collider.Heard()) noted.emplace_back(a.collider, b.collider);
    if (b.collider.Trigger() && b.collider.Heard()) noted.emplace_back(b.collider, a.collider);
}

void Touches::Tell() {
    std::sort(noted.begin(), noted.end());
    noted.erase(std::unique(noted.begin(), noted.end()), noted.end());

    std::vector<std::pair<Pair, Touch::Phase>> news;
    for (const Pair& pair : noted) {
        bool before = std::binary_search(known.begin(), known.end(), pair);
        news.emplace_back(pair, before ? Touch::Phase::Stay : Touch::Phase::Begin);
    }
    size_t count = noted.size();
    for (const Pair& pair : known) {
        if (std::binary_search(noted.begin(), noted.begin() + ptrdiff_t(count), pair)) continue;
        ColliderPart* own = pair.own ? pair.own->Part() : nullptr;
        ColliderPart* other = pair.other ? pair.other->Part() : nullptr;
        if (!own || !other) continue;
        if (!pair.own->Trigger() && Rests(*own) && Rests(*other))
            noted.push_back(pair);
        else
            news.emplace_back(pair, Touch::Phase::End);
    }
    known.swap(noted);
    noted.clear();
    std::sort(known.begin(), known.end());

    for (auto& [pair, phase] : news) {
        Collider* own = pair.own;
        Collider* other = pair.other;
        if (!own || !other || !own->Part()) continue;
        if (own->Trigger())
            own->Touched()({phase, *own, *other});
        else if (BodyPart* carrier = own->Part()->carrier)
            carrier->body.Touched({phase, *own, *other});
    }
}

} // namespace engine
