#pragma once
#include "Game.h"
#include "engine/core/Seal.h"
#include "services/crew/service/CrewWords.h"

#include <optional>
#include <span>
#include <string>
#include <vector>

/// Finds crews on the home network, through a call that all computers there receive. A call for one crew
/// proves that the caller knows its code, without containing it, and the answer proves the same of the
/// service. Each answer contains the service's key.
class HouseCall {
public:
    /// Looks for the crew with this code; without one, for crews that anybody may join.
    explicit HouseCall(std::string code = {});

    const std::string& Code() const { return code; }
    std::vector<uint8_t> Datagram() const;

    struct Answer {
        SealKey service{};
        std::vector<CrewNews::Crew> open; ///< open crews, if the call had no code
    };
    /// None if the datagram doesn't answer this call.
    std::optional<Answer> Read(std::span<const uint8_t> datagram) const;

    /// A service's answer; none if the call isn't meant for it. `secrets` are the `SlowKey` of each crew's
    /// code.
    static std::optional<std::vector<uint8_t>> AnswerTo(std::span<const uint8_t> call, const SealKey& service,
                                                        std::span<const SealKey> secrets,
                                                        const std::vector<CrewNews::Crew>& open);

private:
    std::string code;
    SealKey secret{}; ///< the code's `SlowKey`; zeros without a code
    SealKey random;
};
