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

/// The crew's table, shown while the player holds its key: what everybody has cleaned, completed and walked,
/// best first. The display over the game is hidden meanwhile. On the player's object.
class VaelScoreboard final : public Component {
    COMPONENT(VaelScoreboard);

public:
    bool IsOpen() const { return open; }
    void Close() { open = false; } ///< until the key is pressed again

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
    void Discard(); ///< so that the next opening builds it again
    Row AddRow(size_t index) const;
    std::vector<Entry> Roster() const;
    void Refresh();

    Ref<VaelWalker> walker;
    Ref<Canvas> canvas;
    Ref<Element> table;
    std::vector<Row> rows;

    bool open = false;
    float fade = 0;         ///< 0 closed to 1 open
    double nextRefresh = 0; ///< unscaled time
};
