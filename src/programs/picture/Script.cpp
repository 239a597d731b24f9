#include "programs/picture/Script.h"
#include "GameParts.h"
#include "engine/audio/AudioMixer.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Graphics.h"
#include "engine/maths/Scalar.h"
#include "play/player/walker/VaelWalker.h"
#include "play/rocks/VaelSurfaceScatter.h"
#include "programs/picture/Steps.h"
#include "screens/onboarding/VaelFirstShift.h"
#include "world/VaelWorld.h"
#include "world/ground/WorldGround.h"

#include <csignal>
#include <unistd.h>

static volatile std::sig_atomic_t interrupted = 0;

void Script::EndWhenTold() {
    for (int signal : {SIGINT, SIGTERM}) {
        std::signal(signal, [](int told) {
            interrupted = 1;
            std::signal(told, SIG_DFL); // if the same signal comes again, it ends the program at once
        });
    }
}

std::string Script::Next() {
    if (words.empty()) throw std::runtime_error("The last step isn't complete.");
    std::string word = words.front();
    words.pop_front();
    return word;
}

float Script::Number() {
    std::string word = Next();
    try {
        return std::stof(word);
    } catch (const std::logic_error&) {
        throw std::runtime_error("Expected a number instead of \"" + word + "\".");
    }
}

Vec3 Script::Place() {
    float right = Number();
    return BesideCamera(right, Number());
}

const std::vector<std::vector<Step>>& AllSteps() {
    static const std::vector<std::vector<Step>> steps = {ViewSteps(), PlayerSteps(), WorldSteps(),
                                                         CrewSteps(), DeviceSteps()};
    return steps;
}

void Script::Step() {
    std::string name = Next();
    for (const auto& group : AllSteps()) {
        for (const ::Step& step : group)
            if (step.usage.substr(0, step.usage.find(' ')) == name) return step.run(*this);
    }
    throw std::runtime_error("There is no step \"" + name + "\"; without arguments, picture lists them.");
}

void Script::Frames(int count, bool drawn) {
    Graphics::SkipDrawCalls(!drawn);
    for (int i = 0; i < count; i++) {
        static Stopwatch sinceLast;
        if (double left = 1000 / 60.0 - sinceLast.Milliseconds(); online && left > 0)
            usleep(useconds_t(left * 1000));
        sinceLast = {};
        if (interrupted) throw std::runtime_error("Interrupted.");
        Frame::Run(1.0 / 60);
        AfterFirstScene();
        auto sides = AudioMixer::LastFrame();
        for (size_t k = 0; k + 1 < sides.size(); k += 2)
            heard.samples.push_back((sides[k] + sides[k + 1]) / 2);
    }
}

void Script::UntilReady() {
    for (; !The<VaelWorld>().ground.Ready(); usleep(1000)) {
        Frames(1);
        const std::string& failure = The<VaelWorld>().ground.Failure();
        if (!failure.empty()) throw std::runtime_error(failure);
    }
    Ref<VaelWalker> player = newcomer ? nullptr : FindFirst<VaelWalker>();
    while (player && !player->Arrived()) Frames(1);
    if (player) VaelFirstShift::Skip(*player);
}

void Script::Arrive() {
    Frames(1);
    The<VaelWorld>().ground.RefreshDetails(true);
    Frames(60); // enough to choose the rocks to load, and for the ground to take its final shape
    for (; !The<VaelSurfaceScatter>().Idle(); usleep(1000)) Frames(1);
}

void Script::Shot(const std::string& file) {
    Frames(1, true);
    Graphics::Capture().SavePng(file);
    const Graphics::Counts& counts = Graphics::LastFrame();
    fmt::print("{}: {} triangles in {} things and {} calls, {} lamps, {:.0f} ms\n", file, counts.triangles,
               counts.instances, counts.draws, counts.lamps, counts.mainThreadMilliseconds);
    fmt::print("  of these {} in the sun's shadow maps, {} in those of lamps, {} in reflections made once\n",
               counts.inSunMaps, counts.inLampMaps, counts.inReflections);
    seen = true;
}

Vec3 BesideCamera(float right, float ahead) {
    const SceneObject& eye = Camera::Main()->Object();
    Vec3 up = Normalize(eye.Position()), forward = Normalize(ProjectOnPlane(eye.ForwardAxis(), up));
    return Normalize(eye.Position() + Cross(up, forward) * right + forward * ahead);
}
