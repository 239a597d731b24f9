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

/// Things that are the same on all machines of a crew: capsules, structures, belts. Finds them by id, keeps
/// them densely for saves, gives out new ids, and holds the sums by which host and guests find what differs.
/// `Record` has an `id` and the fields of a record.
template <class Record> class CrewRecords {
public:
    using Id = decltype(Record::id);
    static constexpr int Sums = 64;

    /// Holds until the next change.
    const Record* Find(Id id) const {
        auto found = places.find(id);
        return found == places.end() ? nullptr : &records[found->second];
    }
    /// In no order. Holds until the next change: collect first what you will change.
    std::span<const Record> All() const { return records; }
    int Count() const { return int(records.size()); }

    /// An id that nobody has, and that nobody had for a long time: after the last one of a machine's block
    /// its first ones come again. Beyond it another machine would give out the same.
    [[nodiscard]] Id NewId() {
        Id id;
        do {
            id = Id(next++);
            if (next % VaelCrew::IdBlockSize == 0) next = std::max(next - VaelCrew::IdBlockSize, 1);
        } while (places.contains(id)); // taken since then, or by a crewmate with a changed game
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
    /// The same for fields of `VisitMoving` and those that are neither saved nor sent: no sum changes.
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

    /// The sum over all records whose id has this remainder by `Sums`: the same on all machines that hold the
    /// same records.
    uint64_t Sum(int part) const { return sums[size_t(part)]; }
    static int PartOf(Id id) { return id.value % Sums; }
    /// The records of such a part, each with its own sum.
    std::map<int32_t, uint64_t> Part(int part) const {
        std::map<int32_t, uint64_t> rows;
        for (size_t i = 0; i < records.size(); i++) {
            if (PartOf(records[i].id) == part) rows[records[i].id.value] = hashes[i];
        }
        return rows;
    }

    /// Takes over what a save holds.
    void Restore(std::span<const Record> saved, int32_t nextId) {
        *this = {};
        records.reserve(saved.size());
        hashes.reserve(saved.size());
        places.reserve(saved.size());
        for (auto& record : saved) Put(record);
        next = nextId < VaelCrew::IdBlockSize ? std::max(nextId, 1) : 1; // older games went on beyond it
    }
    /// A guest gives out ids of a block of their own, from `first`.
    void UseBlock(int32_t first) {
        next = first;
        for (auto& record : records) { // after the last one of the block comes somebody else's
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
    std::vector<uint64_t> hashes; // beside the records, in the same places
    std::unordered_map<Id, uint32_t> places;
    std::array<uint64_t, Sums> sums{};
    int32_t next = 1;
};
