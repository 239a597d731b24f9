// The online service: players sign in, found crews and find each other here. It keeps nothing but its own
// key, in the folder from which it is started. Players need the line that it prints, as the setting of their
// game.
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "services/crew/service/CrewService.h"

#include <chrono>
#include <cstdlib>
#include <thread>

static KeyPair ServiceKey() {
    constexpr const char* File = "crew-service.key";
    SealKey secret;
    if (files::Exists(File)) {
        auto bytes = files::Read(File);
        if (bytes.size() != secret.size()) throw std::runtime_error("crew-service.key is damaged.");
        std::copy(bytes.begin(), bytes.end(), secret.begin());
        return KeyPair::Of(secret);
    }
    KeyPair made = KeyPair::Make();
    files::WriteSecret(File, made.secret);
    return made;
}

int main(int count, char** arguments) {
    try {
        UdpSocket socket(uint16_t(count > 1 ? std::atoi(arguments[1]) : CrewService::Port));
        CrewService service(ServiceKey(), socket);
        std::string key;
        for (uint8_t byte : service.PublicKey()) key += Format("{:02x}", byte);
        LogInfo("The online service runs. Start the game with: --service \"ADDRESS:{} {}\"", socket.Port(),
                key);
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
