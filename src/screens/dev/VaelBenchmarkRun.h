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

/// Measures how quickly a saved world is drawn on this machine, at each preset, while nobody plays:
/// `-vaelbench FOLDER` on the command line. It plays a copy, so that nothing is saved into what it measures.
/// The report grows line by line; then the game ends.
class VaelBenchmarkRun final : public Component {
    COMPONENT(VaelBenchmarkRun);

public:
    struct Options {
        std::string folder;     ///< with "session.vael"
        std::string output;     ///< empty: "vaelbench.txt" in the folder
        std::string profile;    ///< where traces of what it does go; empty: none are taken
        float seconds = 12;     ///< of each measurement
        float distance = 45;    ///< metres from the base to where the player stands
        bool overview = false;  ///< from there, the map of the whole moon
        bool megaRover = false; ///< the largest sweeper instead of presets
        bool quits = false;     ///< ends the game afterwards
        struct View {
            Vec3 from, to; ///< relative to the world's centre
        };
        std::optional<View> view; ///< in place of the distance

        /// None without `-vaelbench`.
        static std::optional<Options> FromCommandLine();
    };

    /// This game was started to measure something: it stays offline, and nobody touches it.
    static bool Requested();
    static void Boot(); ///< begins what the command line asks for
    static VaelBenchmarkRun& Begin(const Options& options);

    bool Done() const { return done; }
    const std::string& Report() const { return report->Text(); }

protected:
    void OnStart() override { Run(Measure()); }

private:
    // The steps, in their order
    Routine Measure();
    Routine Load();
    void Stand();
    void StandAtBase(Vec3& up);
    void SetNoon(Vec3 up) const;
    Routine Settle();
    void Describe();
    /// The player's settings, or a preset, without anything that holds frames back.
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
