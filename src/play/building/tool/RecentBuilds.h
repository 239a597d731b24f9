#pragma once
#include <vector>

/// The kinds that were built last on this computer, in any world: the build menu begins with them.
class RecentBuilds {
public:
    static std::vector<int> All(); ///< the last one first
    static void Note(int kind);
};
