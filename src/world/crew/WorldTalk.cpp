#include "world/crew/WorldTalk.h"
#include "engine/core/Unicode.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"

namespace {

constexpr double GapOfOne = 0.8; // seconds after a crewmate's line for which their next ones are dropped

struct Talk {
    static constexpr CrewKind Kind{CrewMessage::Talk, Way::Crew};
    std::string line;
    template <class V> void Visit(V& v) { v(line); }
};

bool IsControl(char32_t character) { return character < 0x20 || (character >= 0x7f && character < 0xa0); }

} // namespace

WorldTalk::WorldTalk(VaelWorld& world) : world(world) {}
WorldTalk::~WorldTalk() = default;

std::string WorldTalk::Clean(std::string_view text) {
    std::string line;
    for (text = CutUtf16(text, MaxLength); !text.empty();) {
        char32_t character = TakeCharacter(text);
        AppendCharacter(line, IsControl(character) ? U' ' : character);
    }
    return std::string(Trim(line));
}

void WorldTalk::Say(std::string_view line) const { world.crew.Send(Talk{std::string(line)}); }

void WorldTalk::Listen() {
    world.crew.Hears<Talk>([this](const CrewSender& from, const Talk& told) {
        std::string line = Clean(told.line);
        if (line.empty()) return;
        double now = Time::Unscaled();
        auto [last, first] = lastHeard.try_emplace(from.machine, now);
        if (!first && now - last->second < GapOfOne) return;
        last->second = now;
        Heard(from, line);
    });
}
