#pragma once
#include <vector>

/// The kinds of pieces that were built last on this computer, in any world; belts count as one kind. They are
/// the build menu's first category.
class RecentBuilds {
public:
    static std::vector<int> All(); ///< newest first
    static void Note(int kind);
};
