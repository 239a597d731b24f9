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
/// copy at once. The host then does the deed as well, or refuses it, and sends the records' new state, which
/// replaces that copy. `Told` is the number of the host's message. The topic's source file includes
/// `SharedRecordsCode.h`.
template <class Record, CrewMessage Told> class SharedRecords : public CrewRecords<Record> {
public:
    using Id = typename CrewRecords<Record>::Id;

    explicit SharedRecords(VaelWorld& world) : world(world) {}

    /// `store` puts a record from the host into the topic, `drop` removes one from it.
    void Listen(std::function<void(const Record&)> store, std::function<void(Id)> drop);
    /// Defines how a deed is done; see `WorldCrew::Does`. Its `Ids()` are the records that it changes.
    template <class Deed> void Does(std::function<Answer(PlayerId player, const Deed& deed)> does);
    /// Sends all guests, or one, the current state of these records, even of those that were removed. They
    /// arrive together. Does nothing in a guest's world.
    void Tell(const std::vector<Id>& ids, Machine to = {}) const;
    /// Whether this guest has changed the record, and hasn't received its new state from the host yet.
    bool Foreseen(Id id) const { return changed.contains(id); }

    Id NewId();
    void Restore(std::span<const Record> saved, int32_t nextId) {
        changed.clear();
        CrewRecords<Record>::Restore(saved, nextId);
    }

private:
    struct Standing;
    VaelWorld& world;
    std::map<Id, uint32_t> changed; ///< by this guest: the last action that changed each record
};
