#pragma once
#include "Game.h"
#include "engine/tasks/Parallel.h"
#include "engine/tasks/Task.h"

/// How much of the machine the ground's background work may use: all of it on a desktop, two jobs at a time
/// on a phone, one on a weak phone. All worlds of the process share it; from any thread.
class VaelTerrainWork {
public:
    /// `low`: the lowest graphics preset. Jobs that wait already keep the limit that they were given.
    static void Configure(bool mobile, bool low);
    static void FollowSettings(); ///< from now on

    /// Runs a job on the pool as soon as there is room for it.
    template <class F> static auto Run(F job) -> Task<std::invoke_result_t<F>> {
        auto slots = Slots();
        if (!slots) return RunTask(std::move(job));
        Promise<void> turn;
        auto task = turn.GetTask().Then([job = std::move(job), slots](const Task<void>&) mutable {
            struct Leave {
                std::shared_ptr<Queue> slots;
                ~Leave() { Next(*slots, true); }
            } leave{slots};
            return job();
        });
        Enter(*slots, std::move(turn));
        return task;
    }

    /// Calls `row(i)` for each i below count and returns when all are done.
    static void Rows(int count, FunctionRef<void(int)> row);

private:
    struct Queue;
    static std::shared_ptr<Queue> Slots();
    static void Enter(Queue& queue, Promise<void> turn);
    static void Next(Queue& queue, bool left);
};
