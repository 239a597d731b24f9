#include "services/crew/VaelNet.h"
#include "services/crew/VaelOnline.h"
#include "services/crew/link/CrewLink.h"

bool VaelNet::Send(uint64_t to, std::span<const uint8_t> message, int channel, bool reliable) {
    CrewLink* link = VaelOnline::Link();
    return link && link->Network().Send(to, channel, message, reliable);
}

bool VaelNet::Receive(int channel, PeerNetwork::Message& message) {
    CrewLink* link = VaelOnline::Link();
    return link && link->Network().Receive(channel, message);
}

size_t VaelNet::PendingReliable(uint64_t to) {
    CrewLink* link = VaelOnline::Link();
    return link ? link->Network().Waiting(to) : 0;
}

uint64_t VaelNet::LineTo(uint64_t to) {
    CrewLink* link = VaelOnline::Link();
    return link ? link->Network().LineTo(to) : 0;
}

void VaelNet::Close(uint64_t peer) {
    if (CrewLink* link = VaelOnline::Link()) link->Network().Remove(peer);
}
