#pragma once
#include "Game.h"
#include "services/crew/Machine.h"
#include "services/crew/PlayerId.h"
#include "services/text/Answer.h"
#include "world/crew/CrewMessage.h"
#include "world/crew/CrewRecords.h"

#include <functional>

class VaelWorld;

/// Records that the whole crew changes: structures, belts, capsules. A guest's deed changes the guest's own
/// at once; the host says how they stand afterwards, and that holds as soon as the host has counted the deed.
/// `Told` is the host's message. The topic's source file includes `SharedRecordsCode.h`.
template <class Record, CrewMessage Told> class SharedRecords : public CrewRecords<Record> {
public:
    using Id = typename CrewRecords<Record>::Id;

    explicit SharedRecords(VaelWorld& world) : world(world) {}

    /// `store` and `drop` are how the topic takes over a record from the host, and lets one go.
    void Listen(std::function<void(const Record&)> store, std::function<void(Id)> drop);
    /// How to do a deed that changes the records named by its `Ids()`; see `WorldCrew::Does`.
    template <class Deed> void Does(std::function<Answer(PlayerId player, const Deed& deed)> does);
    /// The host tells all guests, or one, how these records stand now, also those that are gone. They arrive
    /// together.
    void Tell(const std::vector<Id>& ids, Machine to = {}) const;
    /// Whether a guest has changed it, and hasn't heard its new state from the host yet.
    bool Foreseen(Id id) const { return changed.contains(id); }

    Id NewId();
    void Restore(std::span<const Record> saved, int32_t nextId) {
        changed.clear();
        CrewRecords<Record>::Restore(saved, nextId);
    }

private:
    struct Standing;
    VaelWorld& world;
    std::map<Id, uint32_t> changed; ///< by a guest: the last action on each
};
