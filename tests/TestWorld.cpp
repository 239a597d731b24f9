#include "TestWorld.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "world/tools/WorldInventories.h"

VaelLooseDustSnapshot SavedAndRead(VaelWorld& world) {
    VaelLooseDustSnapshot saved, read;
    world.Snapshot(saved);
    Writer writer;
    writer(saved);
    std::vector<uint8_t> bytes = writer.Take();
    Reader reader(bytes);
    reader(read);
    reader.End("save");
    return read;
}

void Fill(VaelWorld& world, PlayerId player, double kilograms) {
    WorldInventories& inventories = world.inventories;
    inventories.ChangeContainer(player, inventories.LoadedContainerId(player), kilograms);
}
