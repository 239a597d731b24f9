#pragma once
#include "rules/records/Ids.h"
#include "services/crew/PlayerId.h"

#include <span>
#include <string_view>

/// Names a place that holds dust: a vehicle's hopper, a robot's bin, one player's share in a machine. Checked
/// when it is made, like a PlayerId; knows its parts.
///
///     StorageId::Packager(packager, player)      // "packager/7/crew-42"
///     if (storage.Of(StorageId::Kind::Packager, packager)) …
class StorageId {
public:
    enum class Kind : uint8_t { Other, Packager, Catcher, Silo, Vehicle, Robot, RobotDock };

    /// What holds for all storages of a kind.
    struct Traits {
        Kind kind;
        std::string_view prefix;
        bool perPlayer;    ///< each player has a share of their own in the structure
        bool sendsToBelts; ///< what it holds leaves on the structure's belts
        bool mirrored;     ///< guests take it over from the host
    };
    static std::span<const Traits> Kinds(); ///< those that belong to structures: all but `Other`

    constexpr StorageId() = default;
    explicit StorageId(std::string_view text);
    StorageId(const char* literal) : StorageId(std::string_view(literal)) {}

    // One player's share in a machine
    static StorageId Packager(StructureId packager, PlayerId player);
    static StorageId Catcher(StructureId catcher, PlayerId player);
    static StorageId Silo(StructureId garage, PlayerId player);
    static StorageId Vehicle(StructureId garage, int vehicle, PlayerId owner); ///< bought at a garage
    static StorageId Robot(StructureId dock);                                  ///< the bin on the robot
    static StorageId RobotDock(StructureId dock);
    /// Takes the dust of crewmates' strokes, which their own machines keep.
    static StorageId CrewSink();

    std::string_view Text() const { return name.Text(); }
    explicit operator bool() const { return bool(name); }
    bool operator==(const StorageId& other) const { return name == other.name; }
    auto operator<=>(const StorageId& other) const { return name <=> other.name; }

    // What a structure's storages say of themselves; `Other` has none of it.
    Kind Type() const { return kind; }
    const Traits& About() const; ///< what holds for its kind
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
