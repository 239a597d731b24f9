#include "rules/records/StorageId.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <charconv>

namespace {

constexpr StorageId::Traits Table[]{
    // kind, prefix, per player, to belts, mirrored
    {StorageId::Kind::Packager, "packager/", true, true, true},
    {StorageId::Kind::Catcher, "catcher/", true, true, true},
    {StorageId::Kind::Silo, "garagesilo/", true, true, true},
    {StorageId::Kind::Vehicle, "garage/", true, false, false},
    // What robots and their docks hold is sent with the robots' status, so it needn't be mirrored.
    {StorageId::Kind::Robot, "robot/", false, false, false},
    {StorageId::Kind::RobotDock, "robotdock/", false, true, false},
};

/// Takes a number of at most `highest`, and the slash after it if there is one. Refuses leading zeros.
bool TakeNumber(std::string_view& text, int highest, int& number) {
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || number < 0 || number > highest) return false;
    size_t length = size_t(end - text.data());
    if (text.substr(0, length) != std::to_string(number)) return false;
    text.remove_prefix(length);
    if (text.empty()) return true;
    if (text[0] != '/') return false;
    text.remove_prefix(1);
    return true;
}

} // namespace

std::span<const StorageId::Traits> StorageId::Kinds() { return Table; }

const StorageId::Traits& StorageId::About() const {
    static constexpr Traits Nothing{};
    auto row = std::ranges::find(Table, kind, &Traits::kind);
    return row == std::end(Table) ? Nothing : *row;
}

StorageId::StorageId(std::string_view text) {
    if (!PlayerId::ValidText(text)) return;
    name = Name(text);
    for (const Traits& row : Table) {
        if (!text.starts_with(row.prefix)) continue;
        std::string_view rest = text.substr(row.prefix.size());
        int number = 0, offer = 0;
        if (!TakeNumber(rest, INT32_MAX, number) || number == 0) return;
        if (row.kind == Kind::Vehicle && !TakeNumber(rest, 255, offer)) return;
        if (row.perPlayer == rest.empty()) return;
        kind = row.kind;
        structure = StructureId(number);
        vehicle = uint8_t(offer);
        player = PlayerId(rest);
        return;
    }
}

StorageId StorageId::Packager(StructureId packager, PlayerId player) {
    return StorageId(Format("packager/{}/{}", packager.value, player.Text()));
}
StorageId StorageId::Catcher(StructureId catcher, PlayerId player) {
    return StorageId(Format("catcher/{}/{}", catcher.value, player.Text()));
}
StorageId StorageId::Silo(StructureId garage, PlayerId player) {
    return StorageId(Format("garagesilo/{}/{}", garage.value, player.Text()));
}
StorageId StorageId::Vehicle(StructureId garage, int vehicle, PlayerId owner) {
    return StorageId(Format("garage/{}/{}/{}", garage.value, vehicle, owner.Text()));
}
StorageId StorageId::Robot(StructureId dock) { return StorageId(Format("robot/{}", dock.value)); }
StorageId StorageId::RobotDock(StructureId dock) { return StorageId(Format("robotdock/{}", dock.value)); }

StorageId StorageId::CrewSink() {
    static const StorageId sink("crew-sink");
    return sink;
}
