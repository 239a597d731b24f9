#pragma once
#include "rules/records/Ids.h"
#include "services/crew/PlayerId.h"

#include <span>
#include <string_view>

/// Identifies a place that holds dust: a vehicle's hopper, a robot's bin, one player's share in a machine.
/// Text that can't be an id gives an empty one, as with `PlayerId`. The id can say to which structure and
/// player it belongs.
///
///     StorageId::Packager(packager, player)      // "packager/7/crew-42"
///     if (storage.Of(StorageId::Kind::Packager, packager)) …
class StorageId {
public:
    enum class Kind : uint8_t { Other, Packager, Catcher, Silo, Vehicle, Robot, RobotDock };

    /// What all storages of one kind have in common.
    struct Traits {
        Kind kind;
        std::string_view prefix;
        bool perPlayer;    ///< each storage belongs to one player, whom the id names
        bool sendsToBelts; ///< its dust can leave in capsules, on the structure's belts
        bool mirrored;     ///< guests copy it from the host
    };
    static std::span<const Traits> Kinds(); ///< all but `Other`, whose storages belong to no structure

    constexpr StorageId() = default;
    explicit StorageId(std::string_view text);
    StorageId(const char* literal) : StorageId(std::string_view(literal)) {}

    // Ids for each kind of storage
    static StorageId Packager(StructureId packager, PlayerId player);
    static StorageId Catcher(StructureId catcher, PlayerId player);
    static StorageId Silo(StructureId garage, PlayerId player);
    /// The hopper of a vehicle that was bought at the garage.
    static StorageId Vehicle(StructureId garage, int vehicle, PlayerId owner);
    static StorageId Robot(StructureId dock); ///< the bin on the dock's robot
    static StorageId RobotDock(StructureId dock);
    /// Takes the dust of strokes from crewmates' computers. Those keep the dust, so here it is thrown away.
    static StorageId CrewSink();

    std::string_view Text() const { return name.Text(); }
    explicit operator bool() const { return bool(name); }
    bool operator==(const StorageId& other) const { return name == other.name; }
    auto operator<=>(const StorageId& other) const { return name <=> other.name; }

    // What the id says about its storage. If the kind is `Other`, everything else is empty.
    Kind Type() const { return kind; }
    const Traits& About() const;
    StructureId Structure() const { return structure; }
    int VehicleKind() const { return vehicle; }
    PlayerId Player() const { return player; }
    bool Of(Kind type, StructureId of) const { return kind == type && structure == of; }

    template <class V> void Visit(V& v) {
        if constexpr (V::Reading)
            *this = StorageId(v.Text());
        else
            v(name);
    }

private:
    friend std::hash<StorageId>;
    Name name;
    Kind kind = Kind::Other;
    uint8_t vehicle = 0;
    StructureId structure;
    PlayerId player;
};

template <> struct std::hash<StorageId> {
    size_t operator()(const StorageId& id) const { return size_t(id.name.Hash()); }
};
