#pragma once
#include "engine/core/Event.h"
#include "engine/scene/SceneObject.h"

#include <functional>
#include <span>
#include <unordered_map>

namespace engine {

/// Keeps scene objects for things only while a visitor (usually a player or another moving body) is near, for
/// example the colliders of a base's walls and belts. Each owner of such things has a `NearbyThings` of its
/// own, and calls `Step` once per frame.
///
///     solids.Add(structure.id, structure.position);   // and Remove(structure.id)
///     solids.Step(PlacesOfBodies());                  // PhysicsQueries.h
///
/// Objects that are made here must not count as visitors themselves: each would cause its neighbours to be
/// made, and so on through the whole base.
class NearbyThings {
public:
    /// Makes the scene object for a thing, or returns null. The object is destroyed when no visitor is near
    /// any more.
    using Make = std::function<SceneObject*(uint64_t id)>;

    /// `madeWithin` and `keptWithin` are metres from a visitor to the 64 m cube in which a thing stands.
    /// Objects are made up to the first distance, and kept up to the second.
    explicit NearbyThings(Make make, float madeWithin = 32, float keptWithin = 48)
        : make(std::move(make)), madeWithin(madeWithin), keptWithin(keptWithin) {}
    NearbyThings(const NearbyThings&) = delete;
    NearbyThings& operator=(const NearbyThings&) = delete;
    ~NearbyThings() { Clear(); }

    /// Adds a thing, and removes an older one with the same id. If a visitor is near, its object is made at
    /// once or by the next steps.
    void Add(uint64_t id, DVec3 place);
    void Remove(uint64_t id);
    /// Removes a thing, but not its object, which it returns. Returns null if the thing has none at the
    /// moment.
    SceneObject* Release(uint64_t id);
    void Clear();
    /// Returns the object of a thing, or null if it has none at the moment.
    SceneObject* Find(uint64_t id) const;

    /// Makes the objects of things that visitors have come near, for about `milliseconds`, and destroys those
    /// far from all visitors. In cubes within 8 m of a visitor, objects are always made at once. Once all are
    /// made, this costs almost nothing until a visitor moves.
    void Step(std::span<const DVec3> somebody, double milliseconds = 1);
    /// Raised when a thing's object is destroyed because no visitor is near any more.
    Event<uint64_t> Left;

private:
    struct Cell {
        IVec3 at;
        std::vector<uint64_t> ids;
        size_t made = 0; // `Make` has been called for this many of the `ids`, from the first on
        bool active = false;
        double distance = 0; // metres to the nearest visitor, while active
    };
    struct Thing {
        uint64_t cell;
        size_t place;
        Ref<SceneObject> object;
    };
    void MakeNext(Cell& cell);
    void Drop(Cell& cell);
    bool Moved(std::span<const DVec3> somebody) const;
    void ChooseCells(std::span<const DVec3> somebody);

    Make make;
    float madeWithin, keptWithin;
    std::unordered_map<uint64_t, Cell> cells;
    std::unordered_map<uint64_t, Thing> things;
    std::vector<uint64_t> active;  // keys of cells, the nearest first
    std::vector<DVec3> lookedFrom; // where the visitors were when the cells were chosen
    bool stale = true;             // whether the cells must be chosen again
    bool complete = false;         // whether all objects in the active cells are made
};

} // namespace engine
