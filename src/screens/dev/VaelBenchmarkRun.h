#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "engine/scene/Component.h"
#include "engine/tasks/Routine.h"
#include "screens/dev/BenchmarkReport.h"
#include "services/settings/VaelUserSettings.h"

#include <optional>
#include <string>

class VaelWalker;
class VaelWorld;

/// Measures how quickly this computer draws a saved world at each graphics preset, while nobody plays:
/// `-vaelbench FOLDER` on the command line. It plays a copy, so that the measured world is never changed. The
/// report grows line by line; then the game ends.
class VaelBenchmarkRun final : public Component {
    COMPONENT(VaelBenchmarkRun);

public:
    struct Options {
        std::string folder;     ///< contains "session.vael"
        std::string output;     ///< if empty, "vaelbench.txt" in the folder
        std::string profile;    ///< beginning of the profiler recordings' paths; if empty, none are made
        float seconds = 12;     ///< of each measurement
        float distance = 45;    ///< metres from the base to the player
        bool overview = false;  ///< measures the view of the whole moon, which the M key shows
        bool megaRover = false; ///< measures the largest sweeper instead of the presets
        bool quits = false;     ///< ends the game afterwards
        struct View {
            Vec3 from, to; ///< relative to the world's centre
        };
        std::optional<View> view; ///< where the player stands and looks, instead of `distance`

        /// None without `-vaelbench`.
        static std::optional<Options> FromCommandLine();
    };

    /// Whether the command line asks for a benchmark. The game then stays offline, and nobody plays it.
    static bool Requested();
    static void Boot(); ///< starts what the command line asks for
    static VaelBenchmarkRun& Begin(const Options& options);

    bool Done() const { return done; }
    const std::string& Report() const { return report->Text(); }

protected:
    void OnStart() override { Run(Measure()); }

private:
    // The run
    Routine Measure();
    Routine Load();
    void Stand();
    void StandAtBase(Vec3& up);
    void SetNoon(Vec3 up) const;
    Routine Settle();
    void Describe();
    /// Applies the player's settings or a preset, without anything that limits the frame rate.
    void Uncap(const VaelUserSettings& kept, int preset) const;
    Routine MeasurePresets(VaelUserSettings kept);
    Routine MeasurePreset(int preset);
    void Interrupt(std::string_view scene);
    Routine Finish();

    VaelWorld& World() const;
    VaelWalker& Player() const;

    Options options;
    std::optional<BenchmarkReport> report;
    int structures = 0;
    bool loaded = false, done = false;
};
