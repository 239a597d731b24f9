#pragma once
#include "Game.h"
#include "engine/tasks/Parallel.h"
#include "engine/tasks/Task.h"

/// Runs the background jobs that make detailed ground and its dust banks, and limits how much of the
/// processor they use: all of it on a desktop, two jobs at a time on a phone, one on a phone with the lowest
/// graphics preset. All worlds of the process share the limit. May be used from any thread.
class VaelTerrainWork {
public:
    /// `low` means the lowest graphics preset. Jobs that are already waiting keep the limit that they were
    /// given.
    static void Configure(bool mobile, bool low);
    static void FollowSettings(); ///< calls `Configure` whenever settings are applied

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

    /// Calls `row(i)` for each i below `count`, as many at once as the limit allows, and returns when all are
    /// done.
    static void Rows(int count, FunctionRef<void(int)> row);

private:
    struct Queue;
    static std::shared_ptr<Queue> Slots();
    static void Enter(Queue& queue, Promise<void> turn);
    static void Next(Queue& queue, bool left);
};
