// The online service, through which players sign in, found crews and find each other. It stores nothing but
// its own key, in the folder from which it is started. Players start the game with the `--service` option
// that it prints.
#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "services/crew/service/CrewService.h"

#include <chrono>
#include <cstdlib>
#include <system_error>
#include <thread>

static KeyPair ServiceKey() {
    constexpr const char* File = "crew-service.key";
    SealKey secret;
    if (files::Exists(File)) {
        auto bytes = files::Read(File);
        if (bytes.size() != secret.size())
            throw std::runtime_error("crew-service.key is damaged. Restore a copy, or delete it: players "
                                     "then need the new line that is printed.");
        std::copy(bytes.begin(), bytes.end(), secret.begin());
        return KeyPair::Of(secret);
    }
    KeyPair made = KeyPair::Make();
    files::WriteSecret(File, made.secret);
    return made;
}

static UdpSocket OpenPort(uint16_t port) {
    try {
        return UdpSocket(port);
    } catch (const std::system_error& error) {
        if (error.code() != std::errc::address_in_use) throw;
        throw std::runtime_error(Format("{}. If the game is running here, close it and try again. Then "
                                        "start the game with the line that this program prints.",
                                        error.what()));
    }
}

/// The contents of "settings.json", which sets values for the mobile edition, such as
/// {"settings": [{"key": "GameplayAdTimer", "value": "90"}]}
struct Settings {
    struct Row {
        std::string key, value;
        template <class V> void Visit(V& v) {
            v("key", key);
            v("value", value);
        }
    };
    std::vector<Row> settings;
    template <class V> void Visit(V& v) { v("settings", settings); }
};

static std::vector<CrewNews::Setting> ReadSettings() {
    constexpr const char* File = "settings.json";
    std::vector<CrewNews::Setting> found;
    if (!files::Exists(File)) return found;
    auto bytes = files::Read(File);
    Settings read;
    FromJson(std::string(bytes.begin(), bytes.end()), read);
    for (Settings::Row& row : read.settings) found.push_back({row.key, row.value});
    return found;
}

int main(int count, char** arguments) {
    int port = count > 1 ? std::atoi(arguments[1]) : CrewService::Port;
    if (port <= 0 || port > 65535) {
        LogError("Usage: crew-service [PORT]. Without a port, it uses {}.", CrewService::Port);
        return 2;
    }
    try {
        UdpSocket socket = OpenPort(uint16_t(port));
        CrewService service(ServiceKey(), socket);
        service.settings = ReadSettings();
        std::string key;
        for (uint8_t byte : service.PublicKey()) key += Format("{:02x}", byte);
        LogInfo("The online service is running. Start the game with: --service \"ADDRESS:{} {}\"",
                socket.Port(), key);
        LogInfo("On this computer, ADDRESS is 127.0.0.1. In the same home, it is this computer's address on "
                "the home network. For friends elsewhere it is this computer's internet address, or that of "
                "its router, which must forward UDP port {} to this computer.",
                socket.Port());
        using Clock = std::chrono::steady_clock;
        for (auto start = Clock::now();;) {
            service.Step(std::chrono::duration<double>(Clock::now() - start).count() + 1);
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
    } catch (const std::exception& error) {
        LogError("{}", error.what());
        return 1;
    }
}
