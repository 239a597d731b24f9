#include "engine/scene/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/tasks/Task.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <stdexcept>

using namespace engine;

namespace {

std::vector<std::string> calls;
void Note(std::string call) { calls.push_back(std::move(call)); }

class Speaker : public Component {
    COMPONENT(Speaker);
    explicit Speaker(std::string name = "a") : name(std::move(name)) {}
    std::string name;

protected:
    void OnCreated() override { Note(name + " created"); }
    void OnEnabled() override { Note(name + " enabled"); }
    void OnStart() override { Note(name + " start"); }
    void OnDisabled() override { Note(name + " disabled"); }
    void OnDestroyed() override { Note(name + " destroyed"); }
};

class Early final : public Speaker {
    COMPONENT(Early, Speaker);
    using Speaker::Speaker;
    void PhysicsStep() { Note(name + " step"); }
    void Update() { Note(name + " update"); }
    void LateUpdate() { Note(name + " late"); }
};

class Late final : public Speaker {
    COMPONENT(Late, Speaker);
    using Speaker::Speaker;
    void Update() { Note(name + " update"); }
};

class Broken final : public Component {
    COMPONENT(Broken);
    void Update() { throw std::runtime_error("broken on purpose"); }
};

class Unlisted final : public Component {
    COMPONENT(Unlisted);
    void Update() {}
};

constexpr std::string_view steps[] = {"Early"}, updates[] = {"Broken", "Early", "Late"}, lates[] = {"Early"};

struct FrameCalls : testing::Test {
    FrameCalls() {
        Frame::SetOrder({steps, updates, lates});
        Frame::Hook(FrameStep::Animation, [] { Note("animation"); });
        Frame::Reset();
        calls.clear();
    }
    ~FrameCalls() override { Scenes::UnloadAll(); }
    std::vector<std::string> Frames(int count = 1) {
        calls.clear();
        for (int i = 0; i < count; i++) Frame::Run(0.02);
        return calls;
    }
};
using List = std::vector<std::string>;

} // namespace

TEST_F(FrameCalls, FollowTheWrittenOrder) {
    SceneObject& object = SceneObject::Create("object");
    object.Add<Late>("late");
    object.Add<Early>("early");
    EXPECT_EQ(calls, List({"late created", "late enabled", "early created", "early enabled"}));

    EXPECT_EQ(Frames(), List({"late start", "early start", "early step", "early update", "late update",
                              "animation", "early late"}));

    object.Destroy();
    EXPECT_EQ(FindFirst<Early>(), nullptr);
    EXPECT_EQ(Frames(),
              List({"animation", "late disabled", "early disabled", "late destroyed", "early destroyed"}));
}

TEST_F(FrameCalls, ComponentsOfInactiveObjectsWaitForTheirActivation) {
    SceneObject& object = SceneObject::CreateInactive("object");
    Late& late = object.Add<Late>("late");
    EXPECT_EQ(&late.Object(), &object);
    EXPECT_EQ(Frames(), List({"animation"}));
    EXPECT_EQ(object.InChildren<Speaker>(), &late);
    EXPECT_EQ(object.InChildren<Speaker>(false), nullptr);

    object.SetActive(true);
    EXPECT_EQ(calls, List({"animation", "late created", "late enabled"}));
    late.SetEnabled(false);
    EXPECT_EQ(Frames(), List({"animation"}));
    late.SetEnabled(true);
    EXPECT_EQ(Frames(), List({"late start", "late update", "animation"}));
    EXPECT_EQ(FindFirst<Speaker>(), &late);
}

TEST_F(FrameCalls, DestroyedObjectsAreGoneAtOnce) {
    SceneObject& parent = SceneObject::Create("parent");
    Ref<SceneObject> child = SceneObject::Create("child", &parent);
    Ref<Late> late = child->Add<Late>();
    uint64_t number = late->Number();
    child->Destroy();
    EXPECT_FALSE(child);
    EXPECT_FALSE(late);
    EXPECT_EQ(parent.Find("child"), nullptr);
    EXPECT_EQ(parent.ChildCount(), 0);

    SceneObject& second = SceneObject::Create("child", &parent);
    EXPECT_EQ(parent.Find("child"), &second);
    parent.DestroyNow();
    Ref<Late> reborn = SceneObject::Create("new").Add<Late>(); // may reuse the old one's memory
    EXPECT_FALSE(late);
    EXPECT_NE(reborn->Number(), number);
}

TEST_F(FrameCalls, OneFailureStopsNobodyElse) {
    LogCapture log;
    SceneObject::Create("object").Add<Broken>();
    SceneObject::Create("object").Add<Late>("late");
    EXPECT_EQ(Frames(2), List({"late start", "late update", "animation", "late update", "animation"}));
    EXPECT_EQ(log.Count(LogLevel::Error), 1);
    EXPECT_TRUE(log.Contains("broken on purpose"));
    EXPECT_THROW(SceneObject::Create("object").Add<Unlisted>(), std::logic_error);
    Frame::SetOrder({}); // an empty order is fine until a component needs it
    EXPECT_THROW(SceneObject::Create("object").Add<Late>(), std::logic_error);
}

TEST_F(FrameCalls, PosesFollowTheTree) {
    SceneObject& parent = SceneObject::Create("parent");
    SceneObject& child = SceneObject::Create("child", &parent);
    parent.SetLocalPose({0, 2000, 0}, AxisTurn(Up, 90), Vec3(2));
    child.SetLocalPosition({0, 0, 1});
    EXPECT_LT(Distance(child.Position(), Vec3(2, 2000, 0)), 1e-4f);
    EXPECT_LT(Distance(child.PointToLocal(child.PointToWorld({1, 2, 3})), Vec3(1, 2, 3)), 1e-3f);

    child.SetParent(nullptr, Keep::WorldPose);
    EXPECT_LT(Distance(child.Position(), Vec3(2, 2000, 0)), 1e-4f);
    EXPECT_LT(Distance(child.Scale(), Vec3(2)), 1e-5f);
    parent.SetPosition({5, 5, 5});
    child.SetParent(&parent, Keep::LocalPose);
    child.SetPosition({1, 1, 1});
    EXPECT_LT(Distance(child.Position(), Vec3(1)), 1e-5f);
}

TEST_F(FrameCalls, MovedObjectsAreToldOnceToEachWatcher) {
    SceneObject& parent = SceneObject::Create("parent");
    SceneObject& child = SceneObject::Create("child", &parent);
    child.WatchPose(Watch::Physics, true);
    EXPECT_TRUE(SceneObject::TakeMoved(Watch::Physics).empty());
    for (int round = 1; round < 3; round++) {
        parent.SetPosition({round, 0, 0});
        parent.SetPosition({round, 1, 0});
        EXPECT_EQ(SceneObject::TakeMoved(Watch::Physics), std::vector{&child});
    }
    child.SetSimulatedPose({1, 2, 3}, Quat());
    EXPECT_TRUE(SceneObject::TakeMoved(Watch::Physics).empty());
}

// Routines and scenes

namespace {
Routine Inner() {
    Note("inner 1");
    co_await NextFrame();
    Note("inner 2");
}
Routine Outer() {
    struct Mark {
        ~Mark() { Note("cleaned"); }
    } mark;
    co_await Inner();
    co_await Seconds{0.05};
    Note("value " + std::to_string(co_await RunTask([] { return 5; })));
    co_await Until{[] { return false; }};
}
Routine Failing() {
    co_await NextFrame();
    throw std::runtime_error("failed inside");
}
Routine Catching() {
    try {
        co_await Failing();
    } catch (const std::runtime_error& error) {
        Note(error.what());
    }
}
Routine BuildScene(SceneLoad& load) {
    SceneObject::Create("in " + load.Name()).Add<Late>(load.Name());
    load.Report(0.5f);
    co_await NextFrame();
}
} // namespace

TEST_F(FrameCalls, RoutinesWaitNestAndCleanUp) {
    SceneObject& object = SceneObject::Create("object");
    RoutineHandle handle = object.Add<Speaker>().Run(Outer());
    EXPECT_EQ(calls.back(), "inner 1");
    Frames();
    EXPECT_EQ(calls.front(), "a start");
    EXPECT_EQ(calls[1], "inner 2");
    auto heard = [](const char* call) { return std::find(calls.begin(), calls.end(), call) != calls.end(); };
    Stopwatch waited; // limits the wait for a worker, which may be slow on a busy computer
    for (int i = 0; waited.Milliseconds() < 20'000 && !heard("value 5"); i++)
        Frame::Run(0.001 + 0.02 * (i < 5));
    EXPECT_TRUE(heard("value 5"));
    EXPECT_TRUE(Component::IsRunning(handle));
    object.SetActive(false);
    EXPECT_FALSE(Component::IsRunning(handle));
    EXPECT_TRUE(heard("cleaned"));

    calls.clear();
    Catching().Finish();
    EXPECT_EQ(calls, List{"failed inside"});
}

TEST_F(FrameCalls, ScenesAreBuiltBesideTheActiveOne) {
    Scenes::Register("one", BuildScene);
    Scenes::Register("two", BuildScene);
    Scenes::LoadNow("one");
    SceneObject& kept = SceneObject::Create("kept");
    kept.SurviveSceneChanges();
    EXPECT_NE(FindObject("in one"), nullptr);

    auto load = Scenes::Load("two");
    load->Hold();
    Frames(3);
    EXPECT_TRUE(load->Ready());
    EXPECT_FLOAT_EQ(load->Progress(), 0.9f);
    EXPECT_EQ(FindObject("in two"), nullptr);
    EXPECT_EQ(Scenes::Active(), "one");

    load->Activate();
    Frames(1);
    EXPECT_TRUE(load->Done());
    EXPECT_EQ(Scenes::Active(), "two");
    EXPECT_EQ(FindObject("in one"), nullptr);
    EXPECT_NE(FindObject("in two"), nullptr);
    EXPECT_EQ(FindObject("kept"), &kept);

    LogCapture log;
    EXPECT_EQ(Scenes::Load("three"), nullptr);
    EXPECT_EQ(log.Count(LogLevel::Error), 1);
}
