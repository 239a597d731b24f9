#pragma once
#include "engine/core/Event.h"
#include "engine/scene/SceneObject.h"

#include <functional>
#include <span>
#include <unordered_map>

namespace engine {

/// Makes objects of things only while somebody is near: the colliders of a base's walls and belts, or moving
/// views near the player. Each owner of such things has one, and steps it once a frame.
///
///     solids.Add(structure.id, structure.position);   // and Remove(structure.id)
///     solids.Step(PlacesOfBodies());                  // PhysicsQueries.h
///
/// What is made for bodies must not have a body itself, or it would call up its own neighbours, and so on
/// through the whole base.
class NearbyThings {
public:
    /// Makes one and returns its object, which ends when nobody is near any more; none when it has none.
    using Make = std::function<SceneObject*(uint64_t id)>;

    /// Both distances are metres to the cube of 64 m in which a thing stands.
    explicit NearbyThings(Make make, float madeWithin = 32, float keptWithin = 48)
        : make(std::move(make)), madeWithin(madeWithin), keptWithin(keptWithin) {}
    NearbyThings(const NearbyThings&) = delete;
    NearbyThings& operator=(const NearbyThings&) = delete;
    ~NearbyThings() { Clear(); }

    /// A thing at a place; one with the same id ends first. Where somebody is near it is made at once.
    void Add(uint64_t id, DVec3 place);
    void Remove(uint64_t id);
    /// Removes a thing, but its object stays and is the caller's; none while nobody was near.
    SceneObject* Release(uint64_t id);
    void Clear();
    /// The object that stands for a thing now; none while nobody is near.
    SceneObject* Find(uint64_t id) const;

    /// Makes what comes near within this time, and drops what is far from everybody. What somebody is about
    /// to touch is made at once, whatever it takes. While nobody moves it costs next to nothing.
    void Step(std::span<const DVec3> somebody, double milliseconds = 1);
    /// The object of a thing ends, as nobody is near any more.
    Event<uint64_t> Left;

private:
    struct Cell {
        IVec3 at;
        std::vector<uint64_t> ids;
        size_t made = 0; // how many of them have been asked for, from the first on
        bool active = false;
        double distance = 0; // to the nearest body, while active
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
    std::vector<DVec3> lookedFrom; // where everybody was when the cells were chosen
    bool stale = true;             // they must be chosen anew
    bool complete = false;         // nothing waits to be made
};

} // namespace engine
