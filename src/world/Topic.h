#pragma once

struct VaelLooseDustSnapshot;

/// One part of the world: its state and its operations. The world calls these for all topics, in the order of
/// `Topics.inc`; a topic overrides those that it needs.
class Topic {
public:
    virtual void Listen() {}                                   ///< all topics exist: registers what it hears
    virtual void Restore(const VaelLooseDustSnapshot& from) {} ///< its part of a save, or an empty one
    virtual void SetUp() {}                                    ///< all topics are restored
    virtual void Step() {}                                     ///< its part of the frame
    virtual void BeforeSave() {}                               ///< notes what moves
    virtual void Snapshot(VaelLooseDustSnapshot& to) const {}

protected:
    ~Topic() = default;
};
