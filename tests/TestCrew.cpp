#include "TestCrew.h"
#include "GameParts.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "services/crew/VaelCrew.h"
#include "services/crew/VaelOnline.h"
#include "world/crew/WorldCrew.h"
#include "world/player/WorldPlaces.h"

#include <algorithm>

TestCrew::TestCrew(const VaelSettings& settings) {
    Frame::SetOrder(GameFrameOrder());
    for (int turn = 0; turn < 3; turn++) {
        Member& member = *All()[size_t(turn)];
        member.turn = turn;
        member.machine = {uint64_t(101 + turn)};
        MachineTurn::Set(turn);
        VaelOnline::SetNetId(member.machine.netId);
        if (turn > 0) VaelCrew::Join("", 101);
        member.id = VaelCrew::LocalPlayerId();
        member.world = &SceneObject::CreateInactive("world").Add<VaelWorld>(settings);
    }
    Connect(host, guest);
    Connect(host, other);
    Connect(guest, other);
    // As if the host had seen the guests at the north pole, where tests let them work.
    for (Member* member : {&guest, &other}) host->places.Remember(member->id, {0, settings.radius, 0});
    Deliver();
}

void TestCrew::Connect(Member& one, Member& other) {
    for (auto [member, peer] : {std::pair(&one, &other), std::pair(&other, &one)}) {
        (*member)->crew.Connect(peer->machine, [this, from = member->machine, to = peer->machine](
                                                   std::span<const uint8_t> bytes, bool mayBeLost) {
            waiting.push_back({from, to, {bytes.begin(), bytes.end()}, mayBeLost});
            if (overhears) overhears(waiting.back());
        });
    }
}

void TestCrew::Break(Member& one, Member& other) {
    std::erase_if(waiting, [&](const Message& message) {
        return (message.from == one.machine && message.to == other.machine) ||
               (message.from == other.machine && message.to == one.machine);
    });
    one->crew.Forget(other.machine);
    other->crew.Forget(one.machine);
}

TestCrew::~TestCrew() {
    for (Member* member : All()) {
        MachineTurn::Set(member->turn);
        VaelCrew::Leave();
        VaelOnline::SetNetId(0);
    }
    MachineTurn::Set(0);
    Scenes::UnloadAll();
}

VaelWorld* TestCrew::Member::operator->() const {
    MachineTurn::Set(turn);
    return world;
}

void TestCrew::Bring(size_t index) {
    Message message = std::move(waiting[index]);
    waiting.erase(waiting.begin() + long(index));
    for (Member* member : All()) {
        if (member->machine == message.to) (*member)->crew.Receive(message.from, message.bytes);
    }
}

void TestCrew::Deliver() {
    while (!waiting.empty()) Bring(0);
}

void TestCrew::DeliverOne(std::mt19937& random) {
    if (waiting.empty()) return;
    size_t index = random() % waiting.size();
    const Message& chosen = waiting[index];
    if (chosen.mayBeLost) {
        if (random() % 4 > 0) return Bring(index);
        waiting.erase(waiting.begin() + long(index));
        return;
    }
    auto first = std::ranges::find_if(waiting, [&](const Message& message) {
        return !message.mayBeLost && message.from == chosen.from && message.to == chosen.to;
    });
    Bring(size_t(first - waiting.begin()));
}

void TestCrew::DeliverFrom(const Member& member) {
    for (size_t i = 0; i < waiting.size();) {
        if (waiting[i].from == member.machine)
            Bring(i);
        else
            i++;
    }
}

void TestCrew::DeliverMixed(std::mt19937& random) {
    while (!waiting.empty()) DeliverOne(random);
}

void TestCrew::Damage(std::mt19937& random) {
    if (waiting.empty()) return;
    auto& bytes = waiting[random() % waiting.size()].bytes;
    if (!bytes.empty()) bytes[random() % bytes.size()] ^= uint8_t(1 + random() % 255);
}

void TestCrew::Play(double seconds) {
    for (int frames = int(seconds * 30 + 0.5); frames > 0; frames--) {
        Frame::Run(1 / 30.0);
        for (Member* member : All()) (*member)->Step();
        Deliver();
    }
}
