#pragma once
#include "rules/audio/VaelRadioCommand.h"
#include "rules/records/VaelRadioState.h"
#include "services/audio/VaelRadioCatalog.h"

#include <optional>
#include <string_view>

/// What the radio plays at a time, and what each command does to it. Nothing streams: all machines read the
/// same record by the same clock, in seconds.
namespace radio {

constexpr float Crossfade = 2.5f; ///< seconds before its end in which a track hands over to the next

VaelRadioState::Moment Resolve(const VaelRadioState& radio, double now);
/// The entry that follows one when it ends, or when a listener skips it; −1 for none.
int Next(const VaelRadioState& radio, int index, bool skip);
float Length(std::string_view track);                                         ///< seconds
int IndexOf(const VaelRadioState& radio, int32_t uid);                        ///< −1 for none
const VaelRadioState::Entry* EntryAt(const VaelRadioState& radio, int index); ///< none outside the queue
/// What all queued tracks share; none when they differ.
std::optional<VaelRadioMood> Mood(const VaelRadioState& radio);

/// Calm music, without end.
void Default(VaelRadioState& radio, double now);
/// From now on the record counts from this moment.
void Settle(VaelRadioState& radio, double now);
/// Does what a player wants; false when there is nothing to do.
bool Apply(VaelRadioState& radio, const VaelRadioCommand& command, std::string_view player, double now);
/// Cleans a record from a file or another machine: leaves out tracks that this build doesn't have.
void Mend(VaelRadioState& radio);

} // namespace radio
