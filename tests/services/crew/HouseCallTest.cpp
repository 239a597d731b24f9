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

constexpr int AllCalls = CrewService::Ports + 1; // to everybody, and to a neighbour

/// Exits with the number of calls that went into a machine's only network, or with all of them where creating
/// networks isn't allowed.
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

// At a party with nothing but a switch there is none; with a VPN it leads elsewhere.
TEST(HouseCallDeathTest, NeedsNoWayToTheInternet) {
    EXPECT_EXIT(CallFromHouse(), testing::ExitedWithCode(AllCalls), "");
}
