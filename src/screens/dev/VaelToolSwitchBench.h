#pragma once
#include "Game.h"
#include "engine/scene/Component.h"
#include "engine/tasks/Routine.h"
#include "screens/dev/BenchmarkReport.h"

#include <optional>

class VaelToolbelt;

/// Measures the longest frame after each change of the tool in hand, in the world of a save slot:
/// `-vaelswitchbench SLOT` on the command line. Then the game ends.
class VaelToolSwitchBench final : public Component {
    COMPONENT(VaelToolSwitchBench);

public:
    static bool Requested();
    static void Boot(); ///< starts if the command line asks for it

protected:
    void OnStart() override { Run(Measure()); }

private:
    Routine Measure();
    Routine Load();
    Routine Rest();
    Routine Round(int number);
    VaelToolbelt* Belt() const;

    int slot = 1;
    std::optional<BenchmarkReport> report;
};
