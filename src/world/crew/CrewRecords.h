#pragma once
#include "Game.h"
#include "engine/core/Hash.h"
#include "services/crew/VaelCrew.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <map>
#include <span>
#include <unordered_map>
#include <vector>

/// Records of things that are the same in all worlds of a crew: capsules, structures, belts. Finds them by
/// id, keeps them in one array for saves, gives out new ids, and has the checksums by which host and guests
/// find what differs. `Record` is a struct with an `id` and its fields.
template <class Record> class CrewRecords {
public:
    using Id = decltype(Record::id);
    static constexpr int Sums = 64;

    /// Null if there is none. Valid until the next change.
    const Record* Find(Id id) const {
        auto found = places.find(id);
        return found == places.end() ? nullptr : &records[found->second];
    }
    /// In no particular order. Valid until the next change, so collect the ids before you change anything.
    std::span<const Record> All() const { return records; }
    int Count() const { return int(records.size()); }

    /// Returns the next id that no record has. Each computer has its own block of ids: after the last one it
    /// begins again with the first, as the next block belongs to another computer.
    [[nodiscard]] Id NewId() {
        Id id;
        do {
            id = Id(next++);
            if (next % VaelCrew::IdBlockSize == 0) next = std::max(next - VaelCrew::IdBlockSize, 1);
        } while (places.contains(id)); // still in use, or taken by a crewmate with a modified game
        return id;
    }
    int32_t NextId() const { return next; }

    /// Adds a record, or puts it in the place of the one with its id.
    void Put(const Record& record) {
        auto [found, added] = places.try_emplace(record.id, uint32_t(records.size()));
        if (added) {
            records.push_back(record);
            hashes.push_back(0);
        } else {
            records[found->second] = record;
        }
        Count(found->second);
    }
    /// Changes a record in place; false when there is none.
    template <class F> bool Change(Id id, F&& change) {
        auto found = places.find(id);
        if (found == places.end()) return false;
        change(records[found->second]);
        Count(found->second);
        return true;
    }
    /// The same for fields that aren't in the checksums: those of `VisitMoving`, and those neither saved nor
    /// sent.
    template <class F> bool Move(Id id, F&& change) {
        auto found = places.find(id);
        if (found == places.end()) return false;
        change(records[found->second]);
        return true;
    }
    bool Remove(Id id) {
        auto found = places.find(id);
        if (found == places.end()) return false;
        uint32_t place = found->second;
        SumOf(id) -= hashes[place];
        places.erase(found);
        if (place + 1 < records.size()) {
            records[place] = std::move(records.back());
            hashes[place] = hashes.back();
            places[records[place].id] = place;
        }
        records.pop_back();
        hashes.pop_back();
        return true;
    }

    /// The checksum of all records whose id, divided by `Sums`, leaves the remainder `part`. It is the same
    /// on all computers that have the same records.
    uint64_t Sum(int part) const { return sums[size_t(part)]; }
    static int PartOf(Id id) { return id.value % Sums; }
    /// The ids of the records in such a part, each with the record's own checksum.
    std::map<int32_t, uint64_t> Part(int part) const {
        std::map<int32_t, uint64_t> rows;
        for (size_t i = 0; i < records.size(); i++) {
            if (PartOf(records[i].id) == part) rows[records[i].id.value] = hashes[i];
        }
        return rows;
    }

    /// Replaces all records by those of a save.
    void Restore(std::span<const Record> saved, int32_t nextId) {
        *this = {};
        records.reserve(saved.size());
        hashes.reserve(saved.size());
        places.reserve(saved.size());
        for (auto& record : saved) Put(record);
        // In old saves, `nextId` may be beyond the host's block.
        next = nextId < VaelCrew::IdBlockSize ? std::max(nextId, 1) : 1;
    }
    /// Makes a guest give out ids from a block of its own, which begins at `first`.
    void UseBlock(int32_t first) {
        next = first;
        // Goes on after the highest id that is in use in this block. A record with the block's last id
        // doesn't count, since the id after it belongs to another computer.
        for (auto& record : records) {
            if (record.id.value >= next && record.id.value - first < VaelCrew::IdBlockSize - 1)
                next = record.id.value + 1;
        }
    }

private:
    uint64_t& SumOf(Id id) { return sums[size_t(PartOf(id))]; }
    void Count(uint32_t place) {
        uint64_t& sum = SumOf(records[place].id);
        sum -= hashes[place];
        hashes[place] = FieldHash::Of(records[place]);
        sum += hashes[place];
    }

    std::vector<Record> records;
    std::vector<uint64_t> hashes; // at the same indices as `records`
    std::unordered_map<Id, uint32_t> places;
    std::array<uint64_t, Sums> sums{};
    int32_t next = 1;
};
