#include "world/ground/VaelTerrainWork.h"
#include "engine/core/Application.h"
#include "services/settings/VaelGameSettings.h"
#include "services/settings/VaelGraphicsQuality.h"
#include "services/settings/VaelUserSettings.h"

#include <atomic>
#include <deque>
#include <mutex>

struct VaelTerrainWork::Queue {
    explicit Queue(int free) : free(free) {}

    std::mutex lock;
    int free;
    std::deque<Promise<void>> waiting;
};

namespace {

enum Tier { Desktop, LowMobile, Mobile };
constinit std::atomic<int> tier = Desktop;

} // namespace

void VaelTerrainWork::Configure(bool mobile, bool low) {
    tier = !mobile ? Desktop : low ? LowMobile : Mobile;
}

std::shared_ptr<VaelTerrainWork::Queue> VaelTerrainWork::Slots() {
    static const auto one = std::make_shared<Queue>(1), two = std::make_shared<Queue>(2);
    return tier == Desktop ? nullptr : tier == LowMobile ? one : two;
}

void VaelTerrainWork::Enter(Queue& queue, Promise<void> turn) {
    {
        std::lock_guard guard(queue.lock);
        queue.waiting.push_back(std::move(turn));
    }
    Next(queue, false);
}

void VaelTerrainWork::Next(Queue& queue, bool left) {
    Promise<void> turn;
    {
        std::lock_guard guard(queue.lock);
        if (left) queue.free++;
        if (queue.free == 0 || queue.waiting.empty()) return;
        queue.free--;
        turn = std::move(queue.waiting.front());
        queue.waiting.pop_front();
    }
    turn.Complete();
}

void VaelTerrainWork::Rows(int count, FunctionRef<void(int)> row) {
    auto rows = [&](size_t first, size_t last) {
        for (size_t i = first; i < last; i++) row(int(i));
    };
    ParallelRanges(size_t(count), 1, rows, tier == Desktop ? 0 : tier == LowMobile ? 1 : 2);
}

void VaelTerrainWork::FollowSettings() {
    VaelGameSettings::Applied().Add([] {
        Configure(Application::Mobile(),
                  VaelUserSettings::Current().graphicsPreset == VaelGraphicsQuality::Low);
    });
}
