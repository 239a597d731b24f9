#pragma once
#include "Game.h"
#include "engine/core/Seal.h"
#include "services/crew/service/CrewWords.h"

#include <optional>
#include <span>
#include <string>
#include <vector>

/// How a machine finds a crew in its own home: by a call that everybody there receives. The call proves that
/// it knows the crew's code without revealing it. So does the answer, which also brings the key of the
/// service.
class HouseCall {
public:
    /// Looks for the crew with this code; without one, for all crews that anybody may join.
    explicit HouseCall(std::string code = {});

    const std::string& Code() const { return code; }
    std::vector<uint8_t> Datagram() const;

    struct Answer {
        SealKey service{};
        std::vector<CrewNews::Crew> open; ///< answers to a call without a code
    };
    /// None if the datagram doesn't answer this call.
    std::optional<Answer> Read(std::span<const uint8_t> datagram) const;

    /// A service's answer; none if the call isn't meant for it.
    static std::optional<std::vector<uint8_t>> AnswerTo(std::span<const uint8_t> call, const SealKey& service,
                                                        std::span<const std::string> codes,
                                                        const std::vector<CrewNews::Crew>& open);

private:
    std::string code;
    SealKey random;
};
