#pragma once
#include "Game.h"

#include <string>

/// Which build of the game this is. A build that knows its commit writes a stamp, "VaelBuildInfo.json",
/// beside the programs. If there is one among the assets, as in a release, that one counts.
class VaelBuildInfo {
public:
    struct Stamp {
        std::string commit, builtUtc, channel;
        bool modified = false; ///< whether files were changed since that commit

        template <class V> void Visit(V& v) {
            v("commit", commit);
            v("builtUtc", builtUtc);
            v("channel", channel);
            v("modified", modified);
        }
    };
    /// Read once; empty if there is no readable stamp.
    static const Stamp& Load();
    static bool Production() { return Load().channel == "release"; }
    /// "v1.4.2", or for testers "BETA 1.4.2 · abc1234+". Games with different labels can't play together.
    static std::string Label();
};
