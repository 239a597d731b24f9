#include "engine/tasks/Task.h"
#include "engine/tasks/Parallel.h"

#include <atomic>
#include <gtest/gtest.h>
#include <numeric>

using namespace engine;

TEST(Task, CarriesValuesAndFailures) {
    auto good = RunTask([] { return 7; }).Then([](const Task<int>& before) { return before.Result() + 1; });
    EXPECT_EQ(good.Result(), 8);

    auto bad = RunTask([]() -> int { throw std::runtime_error("no data"); });
    auto after = bad.Then([](const Task<int>& before) { return before.Error(); });
    EXPECT_EQ(after.Result(), "no data");
    EXPECT_TRUE(bad.Failed());
    EXPECT_THROW(bad.Result(), std::runtime_error);

    Promise<int> promise;
    EXPECT_FALSE(promise.GetTask().Wait(0.01));
    promise.Complete(3);
    EXPECT_EQ(promise.GetTask().Result(), 3);
    EXPECT_EQ(DoneTask(5).Result(), 5);
}

TEST(Task, LoopsNestInsideTasks) {
    std::vector<Task<long>> tasks;
    for (int t = 0; t < 40; t++) {
        tasks.push_back(RunTask([] {
            std::atomic<long> sum = 0;
            ParallelFor(50, [&](size_t i) { ParallelFor(50, [&](size_t j) { sum += long(i * j); }); });
            return long(sum);
        }));
    }
    for (auto& task : tasks) EXPECT_EQ(task.Result(), 1225l * 1225);
    EXPECT_THROW(ParallelFor(100,
                             [](size_t i) {
                                 if (i == 40) throw std::runtime_error("slice");
                             }),
                 std::runtime_error);
}

TEST(Task, ListsOfAllLengthsAreSortedInParts) {
    for (size_t count : {0u, 1u, 1024u, 1025u, 5000u, 30'011u}) {
        std::vector<uint32_t> list(count);
        for (uint32_t i = 0; i < count; i++) list[i] = i * 2654435761u % 10'007;
        std::vector<uint32_t> sorted = list;
        std::sort(sorted.begin(), sorted.end());
        ParallelSort(list, std::less());
        EXPECT_TRUE(list == sorted) << count;
    }
}

TEST(Task, NextFrameCallsRunOnceOnTheCaller) {
    int calls = 0;
    RunInNextFrame([&] {
        calls++;
        RunInNextFrame([&] { calls += 10; });
    });
    RunCallsOfThisFrame();
    EXPECT_EQ(calls, 1);
    RunCallsOfThisFrame();
    EXPECT_EQ(calls, 11);
}
