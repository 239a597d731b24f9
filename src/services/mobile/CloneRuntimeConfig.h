#pragma once
#include "Game.h"

#include <string>
#include <string_view>
#include <vector>

/// What differs between variants of the mobile edition: advert accounts, addresses, and values for settings
/// that the operators haven't set. All may be empty.
struct CloneRuntimeData {
    struct Setting {
        std::string key, value;
        template <class V> void Visit(V& v) {
            v("key", key);
            v("value", value);
        }
    };

    std::string cloneId;
    std::string primaryBanner, primaryBanner2, primaryMrec, primaryInterstitial, primaryRewarded,
        primaryAppOpen, primaryRewardedInterstitial;
    std::string secondAppKey, secondInterstitial, secondRewarded, secondBanner, secondBanner2;
    std::string privacyPolicyUrl, storeUrl, moreGamesUrl;
    std::vector<Setting> remoteConfigDefaults;

    template <class V> void Visit(V& v) {
        v("cloneId", cloneId);
        v("primaryBanner", primaryBanner);
        v("primaryBanner2", primaryBanner2);
        v("primaryMrec", primaryMrec);
        v("primaryInterstitial", primaryInterstitial);
        v("primaryRewarded", primaryRewarded);
        v("primaryAppOpen", primaryAppOpen);
        v("primaryRewardedInterstitial", primaryRewardedInterstitial);
        v("secondAppKey", secondAppKey);
        v("secondInterstitial", secondInterstitial);
        v("secondRewarded", secondRewarded);
        v("secondBanner", secondBanner);
        v("secondBanner2", secondBanner2);
        v("privacyPolicyUrl", privacyPolicyUrl);
        v("storeUrl", storeUrl);
        v("moreGamesUrl", moreGamesUrl);
        v("remoteConfigDefaults", remoteConfigDefaults);
    }
};

/// The variant of this build: the file "CloneRuntimeConfig.json" among the assets, if there is one.
class CloneRuntimeConfig {
public:
    static const CloneRuntimeData* Active();
    static std::string_view Pick(std::string_view value, std::string_view fallback) {
        return value.empty() ? fallback : value;
    }
};
