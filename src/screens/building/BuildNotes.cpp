#include "screens/building/BuildNotes.h"
#include "rules/building/StructureKinds.h"
#include "services/text/VaelLoc.h"

std::string BuildNote(int kind) {
    switch (kind) {
    case structure::Garage:
        return std::string(VaelLoc::T(
            "Each player buys their own vehicles here: the push sweeper ($300), the ride-on sweeper "
            "($1,000), "
            "the crew transport van ($2,000), the lunar sweeper ($2,500) and the mega vacuum rover ($6,000). "
            "The "
            "garage keeps them and brings one at a time into the middle of its hall, bought or called back; "
            "drive it out to bring another. Stop a vehicle on the collector pad, under the hood, and it "
            "empties "
            "into the silo by itself; belts from the silo's two back ports carry the dust away in "
            "capsules."));
    case structure::CapsuleCatcher:
        return std::string(
            VaelLoc::T("Catches the capsules O.R.V.E.L.T. fires at it from anywhere on the Vael, "
                       "and sends their dust to the Collector: paid at once."));
    default:
        return {};
    }
}
