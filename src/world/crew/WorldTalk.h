#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "world/Topic.h"

#include <map>
#include <string>
#include <string_view>

struct CrewSender;
struct Machine;
class VaelWorld;

/// What crewmates write to each other. Owned by the world; main thread only.
class WorldTalk : public Topic {
public:
    static constexpr size_t MaxLength = 120; ///< of a line, in UTF-16 units

    explicit WorldTalk(VaelWorld& world);
    ~WorldTalk();

    /// A line as it may be sent and shown: not too long, without control characters or white space at its
    /// ends. Empty when nothing is left of it.
    static std::string Clean(std::string_view text);

    /// Tells the crew a clean line.
    void Say(std::string_view line) const;
    /// A crewmate said a line. Somebody who talks without a pause is heard only now and then.
    Event<const CrewSender&, std::string_view> Heard;

    void Listen() override;

private:
    VaelWorld& world;
    std::map<Machine, double> lastHeard; ///< unscaled time
};
