#pragma once
#include "rules/audio/VaelRadioCommand.h"
#include "rules/records/VaelRadioState.h"
#include "services/audio/VaelRadioCatalog.h"

#include <optional>
#include <string_view>

/// Works out what the radio plays at a given time, and applies commands to it. No music is sent: each
/// computer works it out from the same state and the shared clock. Times are in seconds.
namespace radio {

constexpr float Crossfade = 2.5f; ///< seconds in which a track that ends fades out while the next one begins

/// What the radio plays at a time of the shared clock.
VaelRadioState::Moment Resolve(const VaelRadioState& radio, double now);
/// The index of the entry that follows when this one ends or, with `skip`, when a listener skips it; −1 for
/// none.
int Next(const VaelRadioState& radio, int index, bool skip);
float Length(std::string_view track);                                         ///< seconds
int IndexOf(const VaelRadioState& radio, int32_t uid);                        ///< −1 for none
const VaelRadioState::Entry* EntryAt(const VaelRadioState& radio, int index); ///< null outside the queue
/// The mood that all queued tracks share; none if they differ or the queue is empty.
std::optional<VaelRadioMood> Mood(const VaelRadioState& radio);

/// Fills the queue with all calm tracks, and repeats it from then on.
void Default(VaelRadioState& radio, double now);
/// Sets the record's track and position to what plays now, or to the queue's start if it has ended, and its
/// `anchor` to `now`.
void Settle(VaelRadioState& radio, double now);
/// Carries out a player's command. Returns false if that did nothing, for example because the queue is empty.
bool Apply(VaelRadioState& radio, const VaelRadioCommand& command, std::string_view player, double now);
/// Repairs a record from a file or another computer, and removes tracks that this build doesn't have.
void Mend(VaelRadioState& radio);

} // namespace radio
