// Handlers in these tests destroy the very objects that are calling them, as real ones do.
#include "engine/core/Finally.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"

#include <functional>
#include <gtest/gtest.h>

using namespace engine;

namespace {

/// Calls a test's functions when it is created, enabled, disabled and destroyed.
class Actor final : public Component {
    COMPONENT(Actor);
    Actor() { alive++; }
    ~Actor() override { alive--; }
    std::function<void()> created, enabled, disabled, destroyed;
    static inline int alive = 0, awake = 0;

private:
    static void Call(std::function<void()> now) {
        if (now) now();
    }
    void OnCreated() override { Call(created); }
    void OnEnabled() override {
        awake++;
        Call(enabled);
    }
    void OnDisabled() override {
        awake--;
        Call(disabled);
    }
    void OnDestroyed() override { Call(destroyed); }
};

struct Lives : testing::Test {
    Lives() { Frame::Reset(); }
    ~Lives() override { Scenes::UnloadAll(); }
};

// Makes a name that is too long to be stored inside the string itself, so that freeing it twice is noticed.
std::string Name(const char* name) {
    return std::string(name) + " of a test that ends things again and again";
}

} // namespace

TEST_F(Lives, EndOnceWhoeverEndsThemMeanwhile) {
    std::function<void()> Actor::*const moments[] = {&Actor::created, &Actor::enabled, &Actor::disabled,
                                                     &Actor::destroyed};
    for (size_t moment = 0; moment < std::size(moments); moment++) {
        for (int whom = 0; whom < 5; whom++) {
            for (bool now : {true, false}) {
                SCOPED_TRACE(Format("moment {}, whom {}, now {}", moment, whom, now));
                SceneObject& top = SceneObject::CreateInactive(Name("top"));
                SceneObject& parent = SceneObject::Create(Name("parent"), &top);
                SceneObject& object = SceneObject::Create(Name("object"), &parent);
                SceneObject& sibling = SceneObject::Create(Name("sibling"), &parent);
                SceneObject& child = SceneObject::Create(Name("child"), &object);
                Actor& actor = object.Add<Actor>();
                Actor& beside = object.Add<Actor>();
                for (SceneObject* other : {&parent, &sibling, &child}) other->Add<Actor>();
                actor.*moments[moment] = [&, whom, now] {
                    SceneObject* objects[] = {&object, &parent, &sibling, &child};
                    if (whom == 4)
                        now ? beside.DestroyNow() : beside.Destroy();
                    else
                        now ? objects[whom]->DestroyNow() : objects[whom]->Destroy();
                };
                Ref<SceneObject> rest = parent;
                top.SetActive(true);
                Frame::Run(0);
                if (rest) rest->SetActive(false);
                Frame::Run(0);
                top.DestroyNow();
                Frame::Run(0);
                EXPECT_EQ(Actor::awake, 0);

                for (int i = 0; i < 8; i++) SceneObject::Create(Name("new")).Add<Actor>();
                EXPECT_EQ(FindAll<Actor>().size(), 8u);
                Scenes::UnloadAll();
                EXPECT_EQ(Actor::alive, 0);
            }
        }
    }
}

TEST_F(Lives, WhatSurvivesScenesMayEndItsLike) {
    for (int whom : {0, 1}) {
        Actor* actors[2];
        for (Actor*& actor : actors) {
            actor = &SceneObject::Create(Name("service")).Add<Actor>();
            actor->Object().SurviveSceneChanges();
        }
        actors[whom]->destroyed = [other = &actors[1 - whom]->Object()] { other->DestroyNow(); };
        Scenes::UnloadAll();
        EXPECT_EQ(Actor::alive, 0);
    }
}

TEST_F(Lives, WhatIsDestroyedEndsWhereverItIsPut) {
    SceneObject& parent = SceneObject::Create("parent");
    SceneObject& child = SceneObject::Create("child", &parent);
    child.Add<Actor>();
    parent.Destroy();
    child.SetParent(nullptr, Keep::WorldPose);
    Frame::Run(0);
    EXPECT_EQ(Actor::alive, 0);
}

TEST_F(Lives, StoppingNoRoutineStopsNone) {
    Actor& actor = SceneObject::Create("actor").Add<Actor>();
    RoutineHandle none, waits = actor.Run([]() -> Routine { co_await Until{[] { return false; }}; }());
    actor.Stop(none);
    EXPECT_TRUE(Component::IsRunning(waits));
    actor.Stop(waits);
    EXPECT_FALSE(Component::IsRunning(waits));
}

TEST_F(Lives, ARoutineThatEndsItsOwnerCleansUpFirst) {
    for (bool atOnce : {true, false}) {
        Actor& actor = SceneObject::Create("actor").Add<Actor>();
        bool ownerThere = false;
        actor.Run([](Actor* owner, bool atOnce, bool* ownerThere) -> Routine {
            Finally cleanUp([ownerThere] { *ownerThere = Actor::alive > 0; });
            if (!atOnce) co_await NextFrame{};
            owner->Object().DestroyNow();
            co_await NextFrame{};
        }(&actor, atOnce, &ownerThere));
        Frame::Run(0);
        Frame::Run(0);
        EXPECT_TRUE(ownerThere) << atOnce;
        EXPECT_EQ(Actor::alive, 0);
    }
}

TEST_F(Lives, ShrunkToNothingLosesNoPose) {
    SceneObject& parent = SceneObject::Create("parent");
    SceneObject& child = SceneObject::Create("child", &parent);
    parent.SetLocalScale(Vec3(0));
    child.SetPosition({1, 2, 3});
    child.SetParent(nullptr, Keep::WorldPose);
    child.SetParent(&parent, Keep::WorldPose);
    parent.SetLocalScale(Vec3(1));
    EXPECT_TRUE(IsFinite(child.Position()));
}

TEST_F(Lives, PhysicsStepsKeepTheGamesTimeAfterALongFrame) {
    Frame::Run(0.02);
    Frame::Run(3);
    Frame::Run(0.02);
    double game = Time::Now();
    static double inStep = 0;
    Frame::Hook(FrameStep::Physics, [] { inStep = Time::Now(); });
    Frame::Run(0.02);
    EXPECT_NEAR(inStep, game + 0.02, 0.021);
}
