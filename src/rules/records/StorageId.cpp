#include "rules/records/StorageId.h"
#include "engine/core/Log.h"

#include <charconv>
#include <utility>

namespace {

constexpr std::pair<StorageId::Kind, std::string_view> Prefixes[]{
    {StorageId::Kind::Packager, "packager/"}, {StorageId::Kind::Catcher, "catcher/"},
    {StorageId::Kind::Silo, "garagesilo/"},   {StorageId::Kind::Vehicle, "garage/"},
    {StorageId::Kind::Robot, "robot/"},       {StorageId::Kind::RobotDock, "robotdock/"},
};

/// Takes a number without leading zeros, and the stroke behind it where one comes.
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

StorageId::StorageId(std::string_view text) {
    if (!PlayerId::ValidText(text)) return;
    name = Name(text);
    for (auto& [type, prefix] : Prefixes) {
        if (!text.starts_with(prefix)) continue;
        std::string_view rest = text.substr(prefix.size());
        int number = 0, row = 0;
        if (!TakeNumber(rest, INT32_MAX, number) || number == 0) return;
        if (type == Kind::Vehicle && !TakeNumber(rest, 255, row)) return;
        bool single = type == Kind::Robot || type == Kind::RobotDock;
        if (single != rest.empty()) return;
        kind = type, structure = StructureId(number), vehicle = uint8_t(row), player = PlayerId(rest);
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
