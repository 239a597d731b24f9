#include "engine/scene/NearbyThings.h"
#include "engine/core/Time.h"
#include "engine/maths/Cells.h"

#include <algorithm>

namespace engine {
namespace {

constexpr Cells Grid{64};
constexpr double Touchable = 8; // metres; anything nearer is made at once, however long it takes
// Metres that a visitor moves before the cells near it are chosen again.
constexpr double Pace = 2;

} // namespace

void NearbyThings::Add(uint64_t id, DVec3 place) {
    Remove(id);
    IVec3 at = Grid.At(place);
    Cell& cell = cells[Cells::Key(at)];
    cell.at = at;
    things[id] = {Cells::Key(at), cell.ids.size(), {}};
    cell.ids.push_back(id);
    if (cell.active && cell.made + 1 == cell.ids.size())
        MakeNext(cell);
    else
        complete = false;
    stale |= !cell.active;
}

void NearbyThings::Remove(uint64_t id) {
    if (SceneObject* object = Release(id)) object->Destroy();
}

SceneObject* NearbyThings::Release(uint64_t id) {
    auto found = things.find(id);
    if (found == things.end()) return nullptr;
    Thing thing = found->second;
    things.erase(found);
    // Ids whose objects are made stay in front of the others.
    Cell& cell = cells[thing.cell];
    auto move = [&](size_t from, size_t to) {
        if (from == to) return;
        cell.ids[to] = cell.ids[from];
        things[cell.ids[to]].place = to;
    };
    size_t hole = thing.place;
    if (hole < cell.made) {
        move(--cell.made, hole);
        hole = cell.made;
    }
    move(cell.ids.size() - 1, hole);
    cell.ids.pop_back();
    return thing.object;
}

void NearbyThings::Clear() {
    for (auto& [id, thing] : things) {
        if (thing.object) thing.object->Destroy();
    }
    cells.clear();
    things.clear();
    active.clear();
    stale = true;
}

SceneObject* NearbyThings::Find(uint64_t id) const {
    auto found = things.find(id);
    return found == things.end() ? nullptr : found->second.object.Get();
}

void NearbyThings::MakeNext(Cell& cell) {
    uint64_t id = cell.ids[cell.made++];
    SceneObject* object = make(id);
    if (auto found = things.find(id); found != things.end()) found->second.object = object;
}

void NearbyThings::Drop(Cell& cell) {
    for (size_t i = 0; i < cell.made; i++) {
        SceneObject* object = std::exchange(things[cell.ids[i]].object, {}).Get();
        if (!object) continue;
        object->Destroy();
        Left(cell.ids[i]);
    }
    cell.made = 0;
    cell.active = false;
}

bool NearbyThings::Moved(std::span<const DVec3> somebody) const {
    return !std::ranges::equal(somebody, lookedFrom, [](DVec3 now, DVec3 before) {
        DVec3 way = now - before;
        return Dot(way, way) < Pace * Pace;
    });
}

/// Chooses the cells near the visitors, and destroys the objects in all others.
void NearbyThings::ChooseCells(std::span<const DVec3> somebody) {
    lookedFrom.assign(somebody.begin(), somebody.end());
    stale = complete = false;
    for (uint64_t key : active) cells[key].distance = 1e9;
    int reach = int(std::ceil(madeWithin / Grid.size));
    for (DVec3 place : somebody) {
        IVec3 middle = Grid.At(place), step;
        for (step.x = -reach; step.x <= reach; step.x++)
            for (step.y = -reach; step.y <= reach; step.y++)
                for (step.z = -reach; step.z <= reach; step.z++) {
                    double distance = Grid.Distance(middle + step, place);
                    if (distance > keptWithin) continue;
                    auto found = cells.find(Cells::Key(middle + step));
                    if (found == cells.end()) continue;
                    Cell& cell = found->second;
                    if (!cell.active && distance > madeWithin) continue;
                    if (!cell.active) {
                        active.push_back(found->first);
                        cell.distance = 1e9;
                    }
                    cell.active = true;
                    cell.distance = std::min(cell.distance, distance);
                }
    }
    std::erase_if(active, [&](uint64_t key) {
        Cell& cell = cells[key];
        if (cell.distance <= keptWithin) return false;
        Drop(cell);
        return true;
    });
    std::sort(active.begin(), active.end(),
              [&](uint64_t a, uint64_t b) { return cells[a].distance < cells[b].distance; });
}

void NearbyThings::Step(std::span<const DVec3> somebody, double milliseconds) {
    if (stale || Moved(somebody)) ChooseCells(somebody);
    if (complete) return;
    bool all = true;
    Stopwatch spent;
    for (size_t i = 0; i < active.size(); i++) {
        Cell& cell = cells[active[i]];
        while (cell.made < cell.ids.size() &&
               (cell.distance < Touchable || spent.Milliseconds() < milliseconds))
            MakeNext(cell);
        all &= cell.made == cell.ids.size();
    }
    complete = all;
}

} // namespace engine
