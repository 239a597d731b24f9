#include "services/crew/PlayerId.h"
#include "engine/core/Unicode.h"

static constexpr size_t LongestId = 128; // UTF-16 units

bool PlayerId::ValidText(std::string_view text) { return !IsBlank(text) && Utf16Length(text) <= LongestId; }

PlayerId::PlayerId(std::string_view text) : name(ValidText(text) ? Name(text) : Name()) {}

PlayerId PlayerId::Host() {
    static const PlayerId host("local");
    return host;
}

PlayerId PlayerId::CrewSink() {
    static const PlayerId sink("crew-sink");
    return sink;
}

PlayerId PlayerId::Team() {
    static const PlayerId team("team");
    return team;
}
