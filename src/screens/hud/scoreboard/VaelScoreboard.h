#pragma once
#include "Game.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

#include <array>
#include <string>
#include <vector>

class VaelWalker;

/// A table of all players in this world, shown while the player holds down its key: the sections they
/// completed, the dust they cleaned and the distance they walked, best first. The rest of the display is
/// hidden meanwhile. On the player's object.
class VaelScoreboard final : public Component {
    COMPONENT(VaelScoreboard);

public:
    bool IsOpen() const { return open; }
    void Close() { open = wanted = false; } ///< closes it until the key is pressed again

    void LateUpdate();

protected:
    void OnCreated() override;
    void OnDisabled() override;

private:
    struct Entry {
        std::string id, name;
        int sections = 0;
        double kilograms = 0, metres = 0;
        bool isLocal = false;
    };
    struct Row {
        Ref<Image> plate, chip;
        Ref<Text> name;
        std::array<Ref<Text>, 3> values;
    };

    bool MayOpen() const;
    void Build();
    void Discard(); ///< removes the table; the next opening builds a new one
    Row AddRow(size_t index) const;
    std::vector<Entry> Roster() const;
    void Refresh();

    Ref<VaelWalker> walker;
    Ref<Canvas> canvas;
    Ref<Element> table;
    std::vector<Row> rows;

    bool wanted = false; ///< the player holds the key
    bool open = false;
    float fade = 0;                        ///< 0 closed to 1 open
    double mayOpenAt = 0, nextRefresh = 0; ///< unscaled time
};
