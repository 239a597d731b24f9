#include "services/mobile/QX_RemoteConfigManager.h"
#include "engine/core/Application.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Preferences.h"
#include "engine/core/Unicode.h"
#include "services/crew/VaelOnline.h"
#include "services/crew/link/CrewLink.h"
#include "services/mobile/CloneRuntimeConfig.h"
#include "services/text/VaelLoc.h"

#include <charconv>

namespace {

constexpr const char* Kept = "Vael.RemoteSettings";

struct Stored {
    std::vector<CloneRuntimeData::Setting> settings;
    template <class V> void Visit(V& v) { v("settings", settings); }
};

struct State {
    QX_RemoteConfigManager::Values server;
    bool loaded = false, verified = false;
    Event<> ready;
};
State& Now() {
    static State state;
    return state;
}

const std::string* Find(std::string_view key) {
    if (!Application::Mobile()) return nullptr;
    auto& server = Now().server;
    if (auto found = server.find(key); found != server.end()) return &found->second;
    const CloneRuntimeData* variant = CloneRuntimeConfig::Active();
    if (!variant) return nullptr;
    const std::string* last = nullptr;
    for (const CloneRuntimeData::Setting& setting : variant->remoteConfigDefaults) {
        if (setting.key == key) last = &setting.value;
    }
    return last;
}

void Finish() {
    Now().loaded = true;
    Now().ready();
}

} // namespace

bool QX_RemoteConfigManager::DataLoaded() { return Now().loaded; }
bool QX_RemoteConfigManager::ServerVerified() { return Now().verified; }
Event<>& QX_RemoteConfigManager::OnRemoteConfigReady() { return Now().ready; }

std::string_view QX_RemoteConfigManager::Status() {
    const State& now = Now();
    return !now.loaded          ? VaelLoc::N("Connecting to mission control")
           : now.verified       ? VaelLoc::N("Mission settings verified")
           : now.server.empty() ? VaelLoc::N("Offline mission settings")
                                : VaelLoc::N("Using cached mission settings");
}

bool QX_RemoteConfigManager::GetBool(std::string_view key, bool fallback) {
    const std::string* text = Find(key);
    std::string value = text ? ToUpper(*text) : "";
    return value == "TRUE" ? true : value == "FALSE" ? false : fallback;
}

int QX_RemoteConfigManager::GetInt(std::string_view key, int fallback) {
    const std::string* text = Find(key);
    int value = 0;
    if (!text) return fallback;
    const char* end = text->data() + text->size();
    auto [read, error] = std::from_chars(text->data(), end, value);
    return error == std::errc() && read == end ? value : fallback;
}

std::string QX_RemoteConfigManager::GetString(std::string_view key, std::string_view fallback) {
    const std::string* text = Find(key);
    return text ? *text : std::string(fallback);
}

bool QX_RemoteConfigManager::IsAdEnabled(std::string_view key, bool rewarded) {
    if (!DataLoaded()) return false;
    if (!rewarded && Application::Facts().version == GetString("disabled_ads_version", "99.99")) return false;
    return GetBool(key, true);
}

void QX_RemoteConfigManager::Take(Values fresh) {
    State& now = Now();
    Stored stored;
    for (auto& [key, value] : fresh) stored.settings.push_back({key, value});
    Preferences::SetText(Kept, ToJson(stored));
    Preferences::Save();
    if (now.loaded) return; // the fresh settings apply from the next start on
    now.server = std::move(fresh);
    now.verified = true;
    Finish();
}

void QX_RemoteConfigManager::MarkDataLoadedFallback() {
    if (!Now().loaded) Finish();
}

void QX_RemoteConfigManager::ResetState() { Now() = {}; }

void QX_RemoteConfigManager::Boot() {
    if (!Application::Mobile()) return;
    try {
        Stored stored;
        if (std::string text = Preferences::GetText(Kept); !text.empty()) FromJson(text, stored);
        for (auto& [key, value] : stored.settings) Now().server[key] = value;
    } catch (const std::exception& error) {
        LogWarning("The last remote settings can't be read: {}", error.what());
    }
}

void QX_RemoteConfigManager::Fetch() {
    CrewLink* link = VaelOnline::Link();
    if (!link || VaelOnline::InHouse()) return MarkDataLoadedFallback();
    link->Told.Add([](const CrewNews& news) {
        if (news.what != CrewNews::What::Welcome || ServerVerified()) return;
        Values fresh;
        for (const CrewNews::Setting& setting : news.settings) fresh[setting.key] = setting.value;
        Take(std::move(fresh));
    });
}
