#pragma once
#include "GameParts.h"
#include "content/music/Music.h"
#include "engine/resources/Resources.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "services/audio/VaelAudioLibrary.h"
#include "world/VaelWorld.h"
#include "world/ground/WorldGround.h"

/// A moon with ground, shared by a program's tests, because it takes a moment to make. Tests leave it as they
/// found it, or make a world of their own. The ground is detailed round `Observer()`, which begins at the
/// north pole.
class TestMoon {
public:
    TestMoon() {
        Frame::SetOrder(GameFrameOrder()); // another test may have set its own
        // This moon's ground would use the camera of the game's scene.
        if (Scenes::Active() == "VaelPrototype") Scenes::UnloadAll();
        Shared();
    }

    VaelWorld* operator->() const { return Shared().world; }
    VaelWorld& operator*() const { return *Shared().world; }
    SceneObject& Observer() const { return *Shared().observer; }

    /// Starts the engine without window and sound, once in each program.
    static void StartGame() {
        static bool started = [] {
            StartEngine(::GameParts(), {.window = false, .sound = false});
            QuietMusic();
            return true;
        }();
        (void)started;
    }

    /// Replaces the radio's tracks with silence of the same length. If the build has left no recordings,
    /// making a track takes seconds.
    static void QuietMusic() {
        VaelAudioLibrary library;
        AddMusic(library);
        for (auto* list : {&library.music, &library.upbeatMusic}) {
            for (const VaelMusic& track : *list) {
                Resources::Register<AudioClip>(VaelMusic::PathOf(track.name), [track] {
                    constexpr int Rate = 4000;
                    std::vector<float> silence(size_t(track.length * Rate));
                    return AudioClip::FromSamples(track.name, silence, 1, Rate);
                });
            }
        }
    }

    static void Frames(int count) {
        for (int i = 0; i < count; i++) Frame::Run(1.0 / 60);
    }

private:
    struct Moon {
        Ref<VaelWorld> world;
        Ref<SceneObject> observer;
    };
    static Moon& Shared() {
        static Moon moon;
        if (moon.world) return moon; // it is gone if another test has ended all scenes
        StartGame();
        SceneObject& object = SceneObject::CreateInactive("moon");
        moon.world = object.Add<VaelWorld>(VaelSettings{.persistCleaning = false});
        moon.observer = SceneObject::Create("observer");
        moon.observer->SetPosition({0, 2000, 0});
        moon.world->ground.AddObserver(*moon.observer);
        moon.world->ground.StartNow();
        object.SetActive(true);
        return moon;
    }
};
