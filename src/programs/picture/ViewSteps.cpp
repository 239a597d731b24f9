// Steps that run, draw and measure frames, move the camera and the sky, and place models.
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Graphics.h"
#include "engine/resources/Resources.h"
#include "play/building/VaelEdgeRailing.h"
#include "play/dev/FreeCamera.h"
#include "play/onboarding/VaelEnding.h"
#include "play/sky/VaelSolarSystem.h"
#include "programs/picture/Script.h"
#include "programs/picture/Steps.h"
#include "rules/terrain/VaelTerrain.h"
#include "world/VaelWorld.h"
#include "world/dust/sections/WorldSections.h"
#include "world/ground/WorldGround.h"

#include <algorithm>

namespace {

void Warm(Script& script) {
    Stopwatch watch;
    Graphics::WarmUp();
    double programs = watch.Milliseconds();
    int frames = 0;
    for (; Graphics::LookRound() < 1; frames++) script.Frames(1, true);
    fmt::print("programs {:.0f} ms, the look round {:.0f} ms in {} frames\n", programs,
               watch.Milliseconds() - programs, frames);
}

void Day(Script& script) {
    The<VaelSolarSystem>().SetDays(double(script.Number()));
    script.Frames(1);
}

void Fly(Script& script) {
    Vec3 direction{script.Number(), script.Number(), script.Number()};
    The<FreeCamera>().Fly(direction, script.Number());
    script.Arrive();
}

void LookTo(Script& script) {
    float yaw = script.Number();
    The<FreeCamera>().LookTo(yaw, script.Number());
    script.Frames(1);
}

void Put(Script& script) {
    auto model = Resources::Load<Template>(script.Next());
    if (!model) throw std::runtime_error("There is no such model.");
    if (!script.level) {
        const SceneObject& eye = Camera::Main()->Object();
        Vec3 up = Normalize(eye.Position()), ahead = Normalize(ProjectOnPlane(eye.ForwardAxis(), up));
        script.level = &SceneObject::Create("Level of what was put", &The<VaelWorld>().Object());
        script.level->SetPose(DVec3(The<VaelWorld>().ground.Terrain()->Point(up)), Look(ahead, up));
    }
    SceneObject& placed = model->Create(script.level);
    Vec3 place{script.Number(), script.Number(), script.Number()};
    placed.SetLocalPose(place, AxisTurn(Up, script.Number()));
    // A railing gets the length that it has along a whole side of a foundation.
    if (auto* railing = placed.Get<VaelEdgeRailing>()) railing->Build(7.52f, 0);
}

double ProcessorMilliseconds(clockid_t clock) {
    timespec time;
    clock_gettime(clock, &time);
    return double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
}

void Film(Script&) {
    if (auto* world = FindFirst<VaelWorld>()) world->sections.FinishAllBut(-1);
    VaelEnding::Play();
}

void Measure(Script& script) {
    int count = std::max(int(script.Number()), 1);
    script.Frames(10, true);
    std::vector<double> frames;
    double all = ProcessorMilliseconds(CLOCK_PROCESS_CPUTIME_ID);
    double own = ProcessorMilliseconds(CLOCK_THREAD_CPUTIME_ID);
    for (int i = 0; i < count; i++) {
        Stopwatch watch;
        script.Frames(1, true);
        frames.push_back(watch.Milliseconds());
    }
    all = ProcessorMilliseconds(CLOCK_PROCESS_CPUTIME_ID) - all;
    own = ProcessorMilliseconds(CLOCK_THREAD_CPUTIME_ID) - own;
    std::ranges::sort(frames);
    fmt::print("a frame takes {:.1f} ms, one in twenty {:.1f} ms or more; processor {:.0f} ms, main thread "
               "{:.1f} ms\n",
               frames[frames.size() / 2], frames[frames.size() * 19 / 20], all / count, own / count);
    script.seen = true;
}

} // namespace

std::vector<Step> ViewSteps() {
    return {
        {"frames N", "runs N frames of 1/60 s", [](Script& script) { script.Frames(int(script.Number())); }},
        {"ready", "runs frames until the world has started", &Script::UntilReady},
        {"warm",
         "prepares what is drawn, as the loading screen does; the log names shader programs that are made "
         "later",
         Warm},
        {"day TIME", "moves the sky to a time of the lunar day, 0 to 1; add whole days to turn the stars",
         Day},
        {"fly X Y Z H",
         "puts the free camera H metres above the ground in this direction from the moon's centre", Fly},
        {"look YAW PITCH", "turns the free camera, in degrees; yaw 0 is towards +z", LookTo},
        {"put MODEL X Y Z H",
         "places a model X metres to the right of the camera, Z ahead of it and Y above the ground below it, "
         "turned by H degrees; later ones are placed as if the camera hadn't moved since",
         Put},
        {"film", "finishes all sections and begins the film that ends the game", Film},
        {"shot FILE.png", "saves the picture of a frame", [](Script& script) { script.Shot(script.Next()); }},
        {"measure N", "draws N frames and prints how long they take", Measure},
    };
}
