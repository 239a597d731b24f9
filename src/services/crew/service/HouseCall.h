#pragma once
#include "Game.h"
#include "engine/core/Seal.h"
#include "services/crew/service/CrewWords.h"

#include <optional>
#include <span>
#include <string>
#include <vector>

/// How a machine finds a crew in its own house, where everybody hears it call. It proves that it knows a
/// crew's code without saying it, and so does the answer, together with the key of the service that gives it.
class HouseCall {
public:
    /// For the crew with a code; without one for all that anybody may join.
    explicit HouseCall(std::string code = {});

    const std::string& Code() const { return code; }
    std::vector<uint8_t> Datagram() const;

    struct Answer {
        SealKey service{};
        std::vector<CrewNews::Crew> open; ///< for a call without a code
    };
    /// None for what doesn't answer this call.
    std::optional<Answer> Read(std::span<const uint8_t> datagram) const;

    /// A service's answer; none when it isn't meant.
    static std::optional<std::vector<uint8_t>> AnswerTo(std::span<const uint8_t> call, const SealKey& service,
                                                        std::span<const std::string> codes,
                                                        const std::vector<CrewNews::Crew>& open);

private:
    std::string code;
    SealKey random;
};
