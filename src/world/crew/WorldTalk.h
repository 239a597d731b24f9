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

/// The crew's chat. Owned by the world; main thread only.
class WorldTalk : public Topic {
public:
    static constexpr size_t MaxLength = 120; ///< of a line, in UTF-16 units

    explicit WorldTalk(VaelWorld& world);
    ~WorldTalk();

    /// A line as it may be sent and shown: not too long, without control characters, and without white space
    /// at its ends. Empty when nothing is left of it.
    static std::string Clean(std::string_view text);

    /// Sends the crew a line, which must be clean.
    void Say(std::string_view line) const;
    /// A crewmate has sent a line. Further lines that come too soon after it are dropped.
    Event<const CrewSender&, std::string_view> Heard;

    void Listen() override;

private:
    VaelWorld& world;
    std::map<Machine, double> lastHeard; ///< unscaled time
};
