#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "engine/core/Event.h"
#include "rules/capsules/VaelStationSites.h"
#include "services/text/Answer.h"
#include "world/Topic.h"

#include <array>

class VaelWorld;

/// What players brought to each station and what waits there until somebody presses the button of its kiosk.
/// All other dust in the store is launched automatically. Stations are places in `WorldStations`' list. Owned
/// by the world; main thread only.
///
/// A sale takes its time: the kiosk sucks the tray empty, then it is paid. The host's trays count. A guest
/// shows them as they will be once the host knows what the guest did. Pressing the button during the host's
/// run sells what the guest brought as part of it.
class WorldTrays : public Topic {
public:
    static constexpr double SaleSeconds = 31.0 / 12; ///< from the press to the pay
    static constexpr double RunSeconds = 35.0 / 12;  ///< and until the kiosk stands still again

    static constexpr int Count = 1 + int(VaelStationSites::Others.size());

    explicit WorldTrays(VaelWorld& world) : world(world) {}

    double Kilograms(int station) const;
    double Worth(int station, double kilograms) const; ///< dollars, for this much from the tray

    // The run of a kiosk
    double RunAge(int station) const;  ///< seconds since the press; below 0 while it stands still
    double Selling(int station) const; ///< kilograms of the run that aren't sold yet
    bool CanSell(int station) const;   ///< crumbs too small to show wait for more
    bool Press(int station);

    Event<int> Pressed;                      ///< a run began, here or at a crewmate's
    Event<int, double, const Decimal&> Sold; ///< kilograms, and the dollars that they brought

    void Listen() override;
    void Step() override;

private:
    struct Tray {
        double kilograms = 0;
        Decimal worth;
        uint32_t run = 0;      ///< of the last run; each press has the next number
        double pressedAt = -1; ///< game time; −1 while nothing runs
        double selling = 0, sellingWorth = 0;
        bool sold = true;
        // For guests
        double foreseen = 0;  ///< kilograms that were sold here, and not yet at the host's
        uint32_t hostRun = 0; ///< the last one that the host has paid
    };
    struct Word;
    struct Trays;
    struct IntakePress;

    static bool Known(int station) { return station >= 0 && station < Count; }
    Answer SellAll(int station);
    void Begin(int station, uint32_t run, double age, double kilograms);
    void GoOn(int station);
    void Sell(int station);
    void HearWord(int station, const Word& word);
    void LaunchTheRest();

    VaelWorld& world;
    std::array<Tray, Count> trays;
};
