#include "services/crew/link/CrewLink.h"
#include "services/crew/service/CrewService.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <linux/if_tun.h>
#include <net/if.h>
#include <net/if_arp.h>
#include <sched.h>
#include <sys/ioctl.h>
#include <unistd.h>

namespace {

constexpr int AllCalls = CrewService::Ports + 1; // a broadcast to each port, and one call to a neighbour

/// Looks for open crews on a computer that has only one local network and no internet access. Exits with the
/// number of calls sent into that network, or with `AllCalls` if the test may not create networks.
void CallFromHouse() {
    int cable = unshare(CLONE_NEWUSER | CLONE_NEWNET) ? -1 : open("/dev/net/tun", O_RDWR | O_NONBLOCK);
    ifreq card{{"house"}, {.ifru_flags = IFF_TAP}};
    if (ioctl(cable, TUNSETIFF, &card) != 0) _exit(AllCalls);
    int system = socket(AF_INET, SOCK_DGRAM, 0);
    card.ifr_addr = {AF_INET, {0, 0, 10, 1, 1, 1}};
    ioctl(system, SIOCSIFADDR, &card);
    card.ifr_flags = IFF_UP;
    ioctl(system, SIOCSIFFLAGS, &card);
    arpreq neighbour{{AF_INET, {0, 0, 10, 1, 1, 2}}, {ARPHRD_ETHER, {}}, ATF_COM};
    ioctl(system, SIOCSARP, &neighbour);

    UdpSocket own;
    CrewLink link(KeyPair::Make(), own, own.Port());
    link.FindOpenCrews();
    link.Step(1);
    int calls = 0;
    char frame[1500];
    for (ssize_t size; (size = read(cable, frame, sizeof frame)) > 0;)
        calls += std::string_view(frame, size_t(size)).find("Halvane?") != std::string_view::npos;
    _exit(calls);
}

} // namespace

// Computers that are joined only by a switch have no route to the internet, and a VPN's route leads out of
// the home. Calls must reach the home's own network in both cases.
TEST(HouseCallDeathTest, NeedsNoWayToTheInternet) {
    EXPECT_EXIT(CallFromHouse(), testing::ExitedWithCode(AllCalls), "");
}
