#pragma once

struct VaelLooseDustSnapshot;

/// One part of the world: its state and its operations. The world calls the functions below for all topics,
/// in the order of `Topics.inc`. A topic overrides those that it needs.
class Topic {
public:
    /// Called once all topics exist: subscribes to messages and events.
    virtual void Listen() {}
    /// Restores this topic's state from a save or, for a guest, from the copy of the world that the host
    /// sent. For a new world, `from` is empty.
    virtual void Restore(const VaelLooseDustSnapshot& from) {}
    /// Called once all topics are restored: sets up what depends on other topics.
    virtual void SetUp() {}
    /// Does this topic's part of a frame.
    virtual void Step() {}
    /// Called on all topics before `Snapshot`: brings the records of moving things up to date.
    virtual void BeforeSave() {}
    /// Adds this topic's part to a save.
    virtual void Snapshot(VaelLooseDustSnapshot& to) const {}

protected:
    ~Topic() = default;
};
