#include "world/ground/VaelTerrainWork.h"

#include "engine/core/Finally.h"

#include <atomic>
#include <chrono>
#include <gtest/gtest.h>
#include <thread>

TEST(VaelTerrainWork, KeepsPhonesFreeForPlay) {
    Finally desktop([] { VaelTerrainWork::Configure(false, false); });
    for (auto [low, most] : {std::pair(true, 1), {false, 2}}) {
        VaelTerrainWork::Configure(true, low);
        std::atomic<int> running = 0, peak = 0;
        std::vector<Task<int>> tasks;
        for (int i = 0; i < 8; i++) {
            tasks.push_back(VaelTerrainWork::Run([&, i] {
                int now = ++running, before = peak;
                while (before < now && !peak.compare_exchange_weak(before, now)) {
                }
                std::this_thread::sleep_for(std::chrono::milliseconds(5));
                running--;
                if (i == 1) throw std::runtime_error("no ground"); // a failed job must free its slot, too
                return i;
            }));
        }
        for (int i = 0; i < 8; i++) {
            if (i == 1)
                EXPECT_THROW(tasks[1].Result(), std::runtime_error);
            else
                EXPECT_EQ(tasks[size_t(i)].Result(), i);
        }
        EXPECT_EQ(peak, most);
    }
}
