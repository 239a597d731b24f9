#include "engine/network/EnetSockets.h"

#include <map>
#include <vector>

namespace engine {
namespace {

std::map<ENetSocket, EnetSockets>& All() {
    static auto& all = *new std::map<ENetSocket, EnetSockets>;
    return all;
}
constinit uint32_t milliseconds = 0;

} // namespace

void EnetSockets::Use(ENetSocket socket, EnetSockets sockets) { All()[socket] = std::move(sockets); }
void EnetSockets::Forget(ENetSocket socket) { All().erase(socket); }
void EnetSockets::SetTime(double seconds) { milliseconds = uint32_t(uint64_t(seconds * 1000) + 1000); }

} // namespace engine

// These functions replace the library's own. That works only if the program exports them.
#define SEEN __attribute__((visibility("default")))

extern "C" {

SEEN enet_uint32 enet_time_get() { return engine::milliseconds; }

SEEN int enet_socket_send(ENetSocket socket, const ENetAddress* to, const ENetBuffer* buffers, size_t count) {
    auto found = engine::All().find(socket);
    if (found == engine::All().end() || !to) return 0;
    std::vector<uint8_t> datagram;
    for (size_t i = 0; i < count; i++) {
        auto* data = static_cast<const uint8_t*>(buffers[i].data);
        datagram.insert(datagram.end(), data, data + buffers[i].dataLength);
    }
    found->second.send(*to, datagram);
    return int(datagram.size());
}

SEEN int enet_socket_receive(ENetSocket socket, ENetAddress* from, ENetBuffer* buffers, size_t count) {
    auto found = engine::All().find(socket);
    if (found == engine::All().end() || !from || count == 0) return 0;
    return int(found->second.receive(*from, {static_cast<uint8_t*>(buffers[0].data), buffers[0].dataLength}));
}
}
