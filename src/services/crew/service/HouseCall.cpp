#include "services/crew/service/HouseCall.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"

#include <algorithm>

namespace {

// The first bytes are letters, which distinguishes these datagrams from those of `PeerNetwork`.
constexpr std::string_view CallHead = "Halvane?", AnswerHead = "Halvane!";
constexpr int MostOpen = 1; // open crews in an answer; the service of a home network usually has only one

struct Call {
    SealKey random{}, proof{}; ///< an empty `proof` means that the call looks for any open crew
    template <class V> void Visit(V& v) { v(random, proof); }
};
struct Reply {
    SealKey service{}, proof{};
    std::vector<CrewNews::Crew> open;
    template <class V> void Visit(V& v) {
        v(service, proof);
        v.List(open, MostOpen, "Open crews");
    }
};

std::span<const uint8_t> Bytes(std::string_view text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}
SealKey CallProof(const SealKey& secret, const SealKey& random) {
    return DeriveKey(secret, random, "crew call");
}
SealKey ReplyProof(const SealKey& secret, const SealKey& random, const SealKey& service) {
    std::vector<uint8_t> said(random.begin(), random.end());
    said.insert(said.end(), service.begin(), service.end());
    return DeriveKey(secret, said, "crew answer");
}

template <class Record> std::vector<uint8_t> Pack(std::string_view head, const Record& record) {
    Writer writer;
    writer.Bytes(Bytes(head));
    writer(record);
    return writer.Take();
}
template <class Record>
std::optional<Record> Unpack(std::string_view head, std::span<const uint8_t> datagram) {
    if (datagram.size() < head.size() || !std::ranges::equal(datagram.first(head.size()), Bytes(head)))
        return std::nullopt;
    try {
        Reader reader(datagram.subspan(head.size()));
        Record record;
        reader(record);
        reader.End("House call");
        return record;
    } catch (const InvalidData&) {
        return std::nullopt;
    }
}

} // namespace

HouseCall::HouseCall(std::string code) : code(std::move(code)), random(KeyPair::Make().open) {
    if (!this->code.empty()) secret = SlowKey(this->code);
}

std::vector<uint8_t> HouseCall::Datagram() const {
    return Pack(CallHead, Call{random, code.empty() ? SealKey() : CallProof(secret, random)});
}

std::optional<HouseCall::Answer> HouseCall::Read(std::span<const uint8_t> datagram) const {
    auto reply = Unpack<Reply>(AnswerHead, datagram);
    if (!reply || reply->proof != ReplyProof(secret, random, reply->service)) return std::nullopt;
    return Answer{reply->service, std::move(reply->open)};
}

std::optional<std::vector<uint8_t>> HouseCall::AnswerTo(std::span<const uint8_t> datagram,
                                                        const SealKey& service,
                                                        std::span<const SealKey> secrets,
                                                        const std::vector<CrewNews::Crew>& open) {
    auto call = Unpack<Call>(CallHead, datagram);
    if (!call) return std::nullopt;
    if (call->proof == SealKey()) {
        if (open.empty()) return std::nullopt;
        return Pack(AnswerHead, Reply{service, ReplyProof({}, call->random, service), open});
    }
    auto meant = std::ranges::find_if(
        secrets, [&](const SealKey& secret) { return CallProof(secret, call->random) == call->proof; });
    if (meant == secrets.end()) return std::nullopt;
    return Pack(AnswerHead, Reply{service, ReplyProof(*meant, call->random, service), {}});
}
