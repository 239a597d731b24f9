#pragma once
#include "engine/core/Writer.h"
#include "world/VaelWorld.h"
#include "world/crew/SharedRecords.h"
#include "world/crew/WorldCrew.h"
#include "world/crew/WorldCrewTruth.h"

#include <optional>

template <class Record, CrewMessage Told> struct SharedRecords<Record, Told>::Standing {
    static constexpr CrewKind Kind{Told, Way::FromHost};
    struct Row {
        Id id;
        std::optional<Record> record; ///< none if it was removed
        template <class V> void Visit(V& v) {
            v(id, record);
            v.Check(id && (!record || record->id == id), "Shared record");
        }
        /// Whether the guest's own record equals the host's, even in the moving fields, which checksums leave
        /// out.
        bool Is(const Record* mine) const {
            Writer a, b;
            if (mine) a(*mine);
            if (record) b(*record);
            return std::ranges::equal(a.Data(), b.Data());
        }
    };
    std::vector<Row> rows;
    template <class V> void Visit(V& v) { v.List(rows, 100'000, "Shared records"); }
};

template <class Record, CrewMessage Told>
void SharedRecords<Record, Told>::Listen(std::function<void(const Record&)> store,
                                         std::function<void(Id)> drop) {
    world.crew.Hears<Standing>([=, this](auto&, const Standing& told) {
        for (auto& row : told.rows) {
            auto mine = changed.find(row.id);
            if (mine != changed.end() && !world.crew.Counted(mine->second)) continue;
            if (mine != changed.end()) changed.erase(mine);
            if (!row.record)
                drop(row.id);
            else if (!row.Is(this->Find(row.id)))
                store(*row.record);
        }
    });
    world.crewTruth.Compare({.sum = [this](int part) { return this->Sum(part); },
                             .rows = [this](int part) { return this->Part(part); },
                             .tell =
                                 [this](std::span<const int32_t> ids, Machine to) {
                                     Tell({ids.begin(), ids.end()}, to);
                                 }});
}

template <class Record, CrewMessage Told>
template <class Deed>
void SharedRecords<Record, Told>::Does(std::function<Answer(PlayerId player, const Deed& deed)> does) {
    world.crew.Does<Deed>(std::move(does), [this](const Deed& deed) {
        if (world.crew.IsHost()) return Tell(deed.Ids());
        for (Id id : deed.Ids()) changed[id] = world.crew.LastAction();
    });
}

template <class Record, CrewMessage Told>
void SharedRecords<Record, Told>::Tell(const std::vector<Id>& ids, Machine to) const {
    if (ids.empty()) return;
    Standing told;
    for (Id id : ids) {
        const Record* record = this->Find(id);
        told.rows.push_back({id, record ? std::optional(*record) : std::nullopt});
    }
    to ? world.crew.SendTo(to, told) : world.crew.Send(told);
}

template <class Record, CrewMessage Told> auto SharedRecords<Record, Told>::NewId() -> Id {
    return world.crew.NewId(static_cast<CrewRecords<Record>&>(*this));
}
