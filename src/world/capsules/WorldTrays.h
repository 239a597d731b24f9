#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "engine/core/Event.h"
#include "rules/capsules/VaelStationSites.h"
#include "services/text/Answer.h"
#include "world/Topic.h"

#include <array>

class VaelWorld;

/// The trays of the stations' kiosks. They hold the dust that players brought, until somebody presses the
/// kiosk's button to sell it. All other dust in the store is launched automatically. A station is an index
/// into `WorldStations::All`. Owned by the world; main thread only.
///
/// A sale takes a few seconds: the kiosk sucks its tray empty, then the crew is paid. The host's trays
/// decide. Those of a guest show in advance what the guest has brought and sold. If a guest presses the
/// button before the host's kiosk has finished a sale, what the guest brought is sold with it.
class WorldTrays : public Topic {
public:
    static constexpr double SaleSeconds = 31.0 / 12; ///< from the press of the button to the payment
    static constexpr double RunSeconds = 35.0 / 12;  ///< from the press until the kiosk stands still again

    static constexpr int Count = 1 + int(VaelStationSites::Others.size());

    explicit WorldTrays(VaelWorld& world) : world(world) {}

    double Kilograms(int station) const;
    double Worth(int station, double kilograms) const; ///< dollars that this much from the tray would bring

    // A kiosk's run: from the press of the button until it stands still again
    double RunAge(int station) const;  ///< seconds since the press; below 0 while it stands still
    double Selling(int station) const; ///< kilograms that the run has yet to sell
    /// Whether the kiosk stands still, and holds enough dust for its display to show more than 0.
    bool CanSell(int station) const;
    bool Press(int station);

    Event<int> Pressed; ///< a run began, whoever pressed the button
    /// Raised after a sale with the station, the kilograms, and the dollars that they brought.
    Event<int, double, const Decimal&> Sold;

    void Listen() override;
    void Step() override;

private:
    struct Tray {
        double kilograms = 0;
        Decimal worth;
        uint32_t run = 0;      ///< number of the last run; each press raises it by 1
        double pressedAt = -1; ///< game time; −1 while nothing runs
        double selling = 0, sellingWorth = 0;
        bool sold = true;
        // For guests
        double foreseen = 0;  ///< kilograms sold in this world, but not yet in the host's
        uint32_t hostRun = 0; ///< the last run that the host has paid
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
