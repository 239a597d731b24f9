// Plays a scene without a window and saves pictures of it.
#include "GameParts.h"
#include "content/sounds/Sound.h"
#include "engine/audio/AudioMixer.h"
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/gallery/Gallery.h"
#include "engine/input/Input.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Body.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Window.h"
#include "engine/resources/Resources.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/gallery/InterfaceGallery.h"
#include "play/audio/speech/VaelSpeech.h"
#include "play/building/VaelEdgeRailing.h"
#include "play/building/tool/VaelDepotBuilder.h"
#include "play/capsules/stations/VaelCollector.h"
#include "play/crew/VaelCrewSession.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/dev/FreeCamera.h"
#include "play/dev/VaelDemoCrew.h"
#include "play/onboarding/VaelEnding.h"
#include "play/player/walker/VaelWalker.h"
#include "play/robots/VaelRobotVacuum.h"
#include "play/rocks/VaelSurfaceScatter.h"
#include "play/sky/VaelSolarSystem.h"
#include "play/tools/trials/VaelPrototypeEquipment.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "play/vehicles/fleet/VaelFleet.h"
#include "rules/building/StructureKinds.h"
#include "rules/map/LandmarkGround.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "rules/regions/VaelRegions.h"
#include "rules/terrain/VaelTerrain.h"
#include "screens/capsules/VaelStationTravel.h"
#include "screens/crew/VaelCrewNameTags.h"
#include "screens/crew/VaelTalk.h"
#include "screens/onboarding/VaelFirstShift.h"
#include "screens/onboarding/contract/VaelNewHire.h"
#include "screens/vehicles/VaelVehicleOwnerTags.h"
#include "services/crew/VaelCrew.h"
#include "services/crew/VaelLobby.h"
#include "services/crew/VaelOnline.h"
#include "services/mobile/QX_RemoteConfigManager.h"
#include "services/session/VaelSession.h"
#include "services/settings/VaelGameSettings.h"
#include "services/settings/VaelGraphicsQuality.h"
#include "services/settings/VaelUserSettings.h"
#include "services/text/VaelLoc.h"
#include "ui/gallery/GlassGallery.h"
#include "ui/gallery/KitsGallery.h"
#include "ui/gallery/LessonGallery.h"
#include "ui/gallery/SurveyGallery.h"
#include "ui/gallery/ToolkitGallery.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldCapsules.h"
#include "world/capsules/WorldStations.h"
#include "world/capsules/WorldTrays.h"
#include "world/conveyors/WorldBelts.h"
#include "world/conveyors/WorldMachines.h"
#include "world/dust/sections/WorldSections.h"
#include "world/dust/strokes/ToolStroke.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/economy/WorldDeposits.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldPurchases.h"
#include "world/ground/WorldGround.h"
#include "world/map/WorldLandmarks.h"
#include "world/player/HeldContract.h"
#include "world/tools/WorldInventories.h"
#include "world/tools/WorldStorages.h"
#include "world/vehicles/WorldVehicles.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <deque>
#include <filesystem>
#include <fstream>
#include <functional>
#include <map>
#include <string_view>
#include <unistd.h>
#include <vector>

using namespace engine;

namespace {

constexpr const char* Options = R"(Without steps: three frames, then one picture named after the scene.

Options:
  --size W H       of the picture; 1280 720 otherwise
  --language CODE  in which texts are shown, as "german"; English otherwise
  --plain          the quickest settings, for software rendering
  --bare           without the display over the scene
  --quality LEVEL  a player's preset, 0 to 3
  --newcomer       the first shift with all its lessons, a crew with its contract; otherwise both are done
  --developer      the pause menu has a page of tools
  --mobile         the mobile edition, with controls for fingers
  --house-adverts  with --mobile: with its adverts
  --online         with the network, for what crews see; frames take as long as they do for players
  --sound FILE.wav writes what is heard meanwhile
  --data FOLDER    where saves are; otherwise an empty folder that is deleted afterwards
)";

PadButton PadButtonNamed(const std::string& name) {
    constexpr std::array<const char*, size_t(PadButton::Count)> Names = {
        "A",    "B",    "X",  "Y",  "LB", "RB",   "LT",   "RT",
        "Menu", "View", "LS", "RS", "Up", "Down", "Left", "Right"};
    auto found = std::ranges::find(Names, name);
    if (found == Names.end()) throw std::runtime_error("A gamepad has no button " + name + ".");
    return PadButton(found - Names.begin());
}

Key KeyNamed(const std::string& name) {
    static const std::map<std::string, Key> names = {
        {"Escape", Key::Escape}, {"Enter", Key::Enter},         {"Space", Key::Space},
        {"Tab", Key::Tab},       {"Backspace", Key::Backspace}, {"Delete", Key::Delete},
        {"Left", Key::Left},     {"Right", Key::Right},         {"Up", Key::Up},
        {"Down", Key::Down},     {"Shift", Key::LeftShift},     {"Ctrl", Key::LeftCtrl},
        {"F5", Key::F5}};
    if (name.size() == 1 && name[0] >= 'A' && name[0] <= 'Z') return Key(int(Key::A) + name[0] - 'A');
    if (name.size() == 1 && name[0] >= '0' && name[0] <= '9') return Key(int(Key::Digit0) + name[0] - '0');
    auto found = names.find(name);
    if (found == names.end()) throw std::runtime_error("There is no key " + name + ".");
    return found->second;
}

class Sound heard; // of all frames

bool newcomer = false; // the player does their first shift themselves
bool online = false;

void HideDisplay() {
    for (Canvas* canvas : FindAll<Canvas>())
        if (canvas->CoversScreen()) canvas->SetShown(false);
}

struct Script {
    std::deque<std::string> words;
    bool shot = false;
    std::optional<int> pad;
    GamepadState sticks;
    std::map<int, Vec2> fingers; ///< where each touches
    Ref<SceneObject> level;      ///< on which models are put

    std::string Next() {
        if (words.empty()) throw std::runtime_error("The last step isn't complete.");
        std::string word = words.front();
        words.pop_front();
        return word;
    }
    float Number() { return std::stof(Next()); }

    template <class T> static T& The() {
        if (T* found = FindFirst<T>()) return *found;
        throw std::runtime_error("This scene has no " + std::string(T::TypeName) + ".");
    }

    // Only frames that are looked at are drawn in full. A world may end in any of them, as when a guest loses
    // their host: a step that goes on looks for it anew.
    static void Frames(int count, bool drawn = false) {
        Graphics::SkipDrawCalls(!drawn);
        for (int i = 0; i < count; i++) {
            static Stopwatch sinceLast;
            if (double left = 1000 / 60.0 - sinceLast.Milliseconds(); online && left > 0)
                usleep(useconds_t(left * 1000));
            sinceLast = {};
            Frame::Run(1.0 / 60);
            AfterFirstScene();
            auto sides = AudioMixer::LastFrame();
            for (size_t k = 0; k + 1 < sides.size(); k += 2)
                heard.samples.push_back((sides[k] + sides[k + 1]) / 2);
        }
    }

    void UntilReady() {
        for (; !The<VaelWorld>().ground.Ready(); usleep(1000)) {
            Frames(1);
            const std::string& failure = The<VaelWorld>().ground.Failure();
            if (!failure.empty()) throw std::runtime_error(failure);
        }
        Ref<VaelWalker> player = newcomer ? nullptr : FindFirst<VaelWalker>();
        while (player && !player->Arrived()) Frames(1);
        if (player) VaelFirstShift::Skip(*player);
    }

    // What is near the camera is there at once, as after a teleport.
    static void Arrive() {
        Frames(1);
        The<VaelWorld>().ground.RefreshDetails(true);
        Frames(60); // a look at the rocks that are wanted now, and the ground's new shape grows out
        for (; !The<VaelSurfaceScatter>().Idle(); usleep(1000)) Frames(1);
    }

    void Walk() {
        Vec3 up = Normalize(Vec3{Number(), Number(), Number()});
        float yaw = Number();
        The<VaelWalker>().Place(DVec3(up) * double(The<VaelWorld>().ground.MeshGround(up) + 1),
                                AxisTurn(up, yaw) * ProjectOnPlane(Forward, up), -Number());
        Arrive();
    }

    void Visit() {
        const VaelLandmark* landmark = VaelLandmarks::Find(Next());
        if (!landmark) throw std::runtime_error("There is no such landmark.");
        const VaelWorld& world = The<VaelWorld>();
        float metres = Number();
        Vec3 place = world.landmarks.Place(landmark->index);
        Vec3 way = landmark_ground::Heading(Normalize(place), Number());
        Vec3 up = Normalize(place + way * metres);
        The<VaelWalker>().Place(DVec3(up) * double(world.ground.MeshGround(up) + 1), -way, 0);
        Arrive();
    }

    void Shot(const std::string& file) {
        Frames(1, true);
        Graphics::Capture().SavePng(file);
        const Graphics::Counts& counts = Graphics::LastFrame();
        fmt::print("{}: {} triangles in {} things and {} calls, {} lamps, {:.0f} ms\n", file,
                   counts.triangles, counts.instances, counts.draws, counts.lamps,
                   counts.mainThreadMilliseconds);
        shot = true;
    }

    static double Processor(clockid_t clock) {
        timespec time;
        clock_gettime(clock, &time);
        return double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
    }

    void Measure() {
        int count = std::max(int(Number()), 1);
        Frames(10, true);
        std::vector<double> frames;
        double all = Processor(CLOCK_PROCESS_CPUTIME_ID), own = Processor(CLOCK_THREAD_CPUTIME_ID);
        for (int i = 0; i < count; i++) {
            Stopwatch watch;
            Frames(1, true);
            frames.push_back(watch.Milliseconds());
        }
        all = Processor(CLOCK_PROCESS_CPUTIME_ID) - all, own = Processor(CLOCK_THREAD_CPUTIME_ID) - own;
        std::ranges::sort(frames);
        fmt::print(
            "a frame takes {:.1f} ms, one in twenty {:.1f} ms or more; processor {:.0f} ms, main thread "
            "{:.1f} ms\n",
            frames[frames.size() / 2], frames[frames.size() * 19 / 20], all / count, own / count);
        shot = true;
    }

    static void Hold(const std::string& name, bool down) {
        static const std::map<std::string, MouseButton> buttons = {{"Mouse", MouseButton::Left},
                                                                   {"MouseRight", MouseButton::Right},
                                                                   {"MouseMiddle", MouseButton::Middle}};
        if (auto button = buttons.find(name); button != buttons.end())
            Input::SetMouseButton(button->second, down);
        else
            Input::SetKey(KeyNamed(name), down);
    }

    /// The gamepad appears with its first use.
    void MovePad(const GamepadState& state) {
        if (!pad) pad = Input::AddGamepad("Pad");
        Input::SetGamepad(*pad, state);
        Frames(1);
    }

    void PressPad() {
        GamepadState state = sticks;
        PadButton button = PadButtonNamed(Next());
        state.Press(button);
        if (button == PadButton::LeftTrigger) state.leftTrigger = 1;
        if (button == PadButton::RightTrigger) state.rightTrigger = 1;
        MovePad(state), MovePad(sticks);
    }

    static Vec3 PlaceFrom(const SceneObject& eye, float right, float ahead) {
        Vec3 up = Normalize(eye.Position()), forward = Normalize(ProjectOnPlane(eye.ForwardAxis(), up));
        return Normalize(eye.Position() + Cross(up, forward) * right + forward * ahead);
    }

    void Sweep() {
        VaelWorld& world = The<VaelWorld>();
        const SceneObject& eye = Camera::Main()->Object();
        Vec3 from = PlaceFrom(eye, Number(), Number()) * world.settings.radius;
        Vec3 to = PlaceFrom(eye, Number(), Number()) * world.settings.radius;
        Vec3 push = Normalize(to - from), right = Normalize(Cross(from, push));
        constexpr float HeadDepth = 0.2f, Edge = 0.035f, StepLength = 0.25f; // as of a broom, in metres
        float width = Number(), length = Distance(from, to);
        world.inventories.SetVehicleEquipment(VaelCrew::LocalPlayerId(), 1e6, 0);
        for (float way = 0; way < length; way += StepLength) {
            ToolStroke stroke;
            stroke.inventory = VaelCrew::LocalPlayerId();
            Vec3 start = Lerp(from, to, way / length), end = Lerp(from, to, (way + StepLength) / length);
            stroke.shape = {start, end, right, right, push, width, HeadDepth, 1, Edge};
            if (!The<VaelWorld>().strokes.Queue(stroke)) throw std::runtime_error("The stroke was refused.");
            Frames(1);
        }
    }

    /// In the collector's own metres, on its floor.
    void Stand() {
        SceneObject& collector = The<VaelCollector>().Object();
        Vec3 at{Number(), 1.6f, Number()}, towards{Number(), 1.6f, Number()};
        The<VaelWalker>().Place(DVec3(collector.PointToWorld(at)),
                                collector.PointToWorld(towards) - collector.PointToWorld(at), Number());
        Frames(60);
    }

    void Gaze() {
        VaelWalker& player = The<VaelWalker>();
        Vec3 place{Number(), Number(), Number()};
        player.LookAt(DVec3(The<VaelCollector>().Object().PointToWorld(place)));
        Frames(4);
    }

    void Take() {
        WorldInventories& inventories = The<VaelWorld>().inventories;
        std::string tool = Next(), refusal;
        if (tool == "nothing") {
            inventories.TryClearEquipmentSlot(VaelCrew::LocalPlayerId(), 0, refusal);
            return Frames(2);
        }
        inventories.GiveTool(VaelCrew::LocalPlayerId(), tool);
        if (!inventories.TryAssignTool(VaelCrew::LocalPlayerId(), tool, 0, refusal))
            throw std::runtime_error(refusal);
        Frames(2);
    }

    void Buy() {
        VaelWorld& world = The<VaelWorld>();
        const std::string& tool = words.front();
        if (Answer sold = world.purchases.TryPurchaseTool(VaelCrew::LocalPlayerId(), tool); !sold)
            throw std::runtime_error(sold.Text());
        Take();
    }

    void Try() {
        int kind = int(Number()), row = int(Number());
        Answer begun = The<VaelWalker>().Object().GetOrAdd<VaelPrototypeEquipment>().Begin(kind, row);
        if (!begun) throw std::runtime_error("That can't be tried now. " + begun.Text());
        Frames(2);
    }

    /// As a player would build it.
    void Base() {
        VaelWorld& world = The<VaelWorld>();
        WorldStructures& structures = world.structures;
        world.money.SetTeamDollars(1'000'000);
        const SceneObject& eye = Camera::Main()->Object();
        float right = Number(), ahead = Number();
        int width = int(Number()), depth = int(Number());
        auto build = [&](int kind, Vec3 aim, StructureId target) {
            StructureId made;
            auto plan = structures.Plan({.kind = kind, .aim = aim, .target = target.value});
            if (plan) std::ignore = structures.Build(VaelCrew::LocalPlayerId(), *plan, plan->position, &made);
            return made;
        };
        std::vector<StructureId> decks;
        for (int i = 0; i < width * depth; i++) {
            Vec3 up = PlaceFrom(eye, right, ahead);
            if (i > 0) // in line with the first one
                up = Normalize(structures.Base()
                                   .Find(decks[0].value)
                                   ->Placed()
                                   .ToWorld({float(i % width) * 8, 0, float(i / width) * 8}));
            for (float x : {-5.0f, 0.0f, 5.0f}) {
                for (float z : {-5.0f, 0.0f, 5.0f}) {
                    Vec3 near = Normalize(up * world.settings.radius + Vec3(x, 0, z));
                    world.sections.Commit(world.sections.Regions()->Find(near), true);
                }
            }
            decks.push_back(build(structure::Foundation, world.ground.Terrain()->Point(up), {}));
            if (!decks[0]) throw std::runtime_error("Nothing can be built there.");
        }
        // Rooms first, or railings would be in their way; those stand only where somebody could fall down.
        for (bool room : {true, false}) {
            for (int i = 0; i < width * depth; i++) {
                int column = i % width, row = i / width;
                const BuiltPiece* found = structures.Base().Find(decks[size_t(i)].value);
                if (!found || (row >= depth / 2) != room) continue;
                BuiltPiece deck = *found;
                const auto& corners = deck.module->polygon;
                const bool rim[] = {row == 0, column == width - 1, row == depth - 1, column == 0};
                for (size_t edge = 0; edge < corners.size(); edge++) {
                    if (!room && !rim[edge]) continue;
                    Vec2 middle = (corners[edge] + corners[(edge + 1) % corners.size()]) * 0.49f;
                    int wall = (column + int(edge)) % 2 ? structure::WindowWall : structure::DoorWall;
                    build(room ? wall : structure::EdgeRailing,
                          deck.Placed().ToWorld({middle.x, deck.module->high, middle.y}), decks[size_t(i)]);
                }
                if (room) build(structure::Roof, deck.position, decks[size_t(i)]);
            }
        }
        Frames(2);
    }

    void Build() {
        VaelWorld& world = The<VaelWorld>();
        const SceneObject& eye = Camera::Main()->Object();
        int kind = int(Number());
        float right = Number(), ahead = Number();
        for (float x = -6; x <= 6; x += 3) {
            for (float z = -6; z <= 6; z += 3)
                world.sections.Commit(world.sections.Regions()->Find(PlaceFrom(eye, right + x, ahead + z)),
                                      true);
        }
        Vec3 up = PlaceFrom(eye, right, ahead);
        auto plan =
            world.structures.Plan({.kind = kind, .aim = world.ground.Terrain()->Point(up), .yaw = Number()});
        world.money.SetTeamDollars(100'000);
        Answer built =
            plan ? world.structures.Build(VaelCrew::LocalPlayerId(), *plan, plan->position) : Answer::No();
        if (!built) throw std::runtime_error("Nothing can be built there: " + built.Text());
        Frames(5);
    }

    void Put() {
        auto model = Resources::Load<Template>(Next());
        if (!model) throw std::runtime_error("There is no such model.");
        if (!level) {
            const SceneObject& eye = Camera::Main()->Object();
            Vec3 up = Normalize(eye.Position()), ahead = Normalize(ProjectOnPlane(eye.ForwardAxis(), up));
            level = &SceneObject::Create("Level of what was put", &The<VaelWorld>().Object());
            level->SetPose(DVec3(The<VaelWorld>().ground.Terrain()->Point(up)), Look(ahead, up));
        }
        SceneObject& placed = model->Create(level);
        float x = Number(), y = Number(), z = Number();
        placed.SetLocalPose({x, y, z}, AxisTurn(Up, Number()));
        if (auto* railing = placed.Get<VaelEdgeRailing>())
            railing->Build(7.52f, 0); // along a whole foundation
    }

    void Travel() {
        VaelWorld& world = The<VaelWorld>();
        int station = int(Number());
        world.stations.Find(station);
        world.money.SetTeamDollars(WorldStations::TeleportPrice);
        Answer may = VaelStationTravel::Go(The<VaelWalker>(), station);
        if (!may) throw std::runtime_error(may.Text());
    }

    void Deposit() {
        VaelWorld& world = The<VaelWorld>();
        PlayerId player = VaelCrew::LocalPlayerId();
        world.inventories.ChangeContainer(player, world.inventories.LoadedContainerId(player), Number());
        world.deposits.DepositAtStation(player, 0, WorldDeposits::StoreKg);
    }

    /// Dust, sand and stone, each as full as it comes, spread round a place.
    void Capsules() {
        VaelWorld& world = The<VaelWorld>();
        Vec3 centre = PlaceFrom(Camera::Main()->Object(), Number(), Number()) * world.settings.radius;
        Vec3 right = Normalize(Cross(centre, Forward)), ahead = Normalize(Cross(right, centre));
        int count = int(Number());
        float radius = Number(), eye = Length(Camera::Main()->Object().Position());
        for (int i = 0; i < count; i++) {
            float turn = float(i) * 2.39996f, way = radius * std::sqrt((float(i) + 0.5f) / float(count));
            Vec3 up = Normalize(centre + (right * std::cos(turn) + ahead * std::sin(turn)) * way);
            RayHit floor; // of a building, perhaps
            bool stands = RayCast(DVec3(up) * double(eye), -up, 6, floor, {.layers = 1});
            auto cargo = i % 7 == 3 ? VaelCargo::Stone : i % 5 == 2 ? VaelCargo::Sand : VaelCargo::Dust;
            world.capsules.MakeCapsule({.owner = VaelCrew::LocalPlayerId(),
                                        .kilograms = 0.1 + 0.1 * (i % 10),
                                        .capacity = cargo == VaelCargo::Stone ? 2.0 : 1.0,
                                        .position = stands ? floor.point : up * world.ground.MeshGround(up),
                                        .up = up,
                                        .cargo = cargo});
        }
    }

    void Belts() {
        VaelWorld& world = The<VaelWorld>();
        world.money.SetTeamDollars(1'000'000);
        const SceneObject& eye = Camera::Main()->Object();
        Vec3 middle = PlaceFrom(eye, Number(), Number());
        Vec3 ahead = Normalize(ProjectOnPlane(eye.ForwardAxis(), middle)), right = Cross(middle, ahead);
        float level = 0; // of the highest ground there
        auto up = [&](float x, float z) {
            return Normalize(middle * world.settings.radius + right * x + ahead * z);
        };
        for (float x = -10; x <= 10; x += 2) {
            for (float z = -12; z <= 9; z += 2) level = std::max(level, world.ground.MeshGround(up(x, z)));
        }
        auto at = [&](float x, float z, float height) { return up(x, z) * (level + height); };
        struct End {
            float x, z, height;
            Vec3 way;
        };
        const End ends[] = {{-10, -4, 0.6f, right}, {0, -4, 0.6f, right},  {6, 2, 0.6f, ahead},
                            {0, 8, 1.2f, -right},   {-5, 3, 2.8f, -ahead}, {-5, -8, 2.8f, -ahead},
                            {-2, -11, 2, right},    {8, -11, 0.6f, right}};
        for (size_t i = 0; i + 1 < std::size(ends); i++) {
            const End &from = ends[i], &to = ends[i + 1];
            BeltPlan plan{.start = at(from.x, from.z, from.height),
                          .startDirection = from.way,
                          .end = at(to.x, to.z, to.height),
                          .endDirection = to.way};
            Answer built = world.belts.Build(VaelCrew::LocalPlayerId(), std::array{plan}, plan.start);
            if (!built) throw std::runtime_error(built.Text());
        }
        BeltId first = world.belts.BeltStartingAt(at(ends[0].x, ends[0].z, ends[0].height));
        for (int i = 0; i < 40; i++) {
            auto cargo = i % 7 == 3 ? VaelCargo::Stone : i % 5 == 2 ? VaelCargo::Sand : VaelCargo::Dust;
            std::ignore = The<VaelWorld>().belts.EmitCargo(first, VaelCrew::LocalPlayerId(), cargo,
                                                           0.1 + 0.1 * (i % 10));
            Frames(55);
        }
    }

    /// Two packagers, a chamber and a press in a row, so that all of them have something to do.
    void Machines() {
        VaelWorld& world = The<VaelWorld>();
        world.money.SetTeamDollars(1'000'000);
        const SceneObject& eye = Camera::Main()->Object();
        Vec3 middle = PlaceFrom(eye, Number(), Number());
        Vec3 ahead = Normalize(ProjectOnPlane(eye.ForwardAxis(), middle)), right = Cross(middle, ahead);
        auto up = [&](float x, float z) {
            return Normalize(middle * world.settings.radius + right * x + ahead * z);
        };
        float level = 0; // of the highest ground there
        for (float x = -12; x <= 16; x += 2) {
            for (float z = -8; z <= 8; z += 2) level = std::max(level, world.ground.MeshGround(up(x, z)));
        }
        auto build = [&](int kind, float x, float z, Vec3 faces) {
            Vec3 at = up(x, z);
            StructurePlan plan{.kind = kind, .position = at * level, .rotation = Look(faces, at), .hint = {}};
            StructureId made;
            Answer built = world.structures.Build(VaelCrew::LocalPlayerId(), plan, plan.position, &made);
            if (!built) throw std::runtime_error(built.Text());
            return made;
        };
        auto join = [&](StructureId from, StructureId to, std::string_view input) {
            auto port = [&](StructureId id, bool output, std::string_view name) {
                auto ports = world.structures.PortsOf(*world.structures.Find(id));
                return *std::ranges::find_if(ports, [&](const WorldStructures::Port& one) {
                    return one.output == output && (name.empty() || one.name == name);
                });
            };
            WorldStructures::Port start = port(from, true, {}), end = start;
            end.position += end.direction * 6.0f;
            if (to) end = port(to, false, input);
            BeltPlan plan{.start = start.position,
                          .startDirection = start.direction,
                          .end = end.position,
                          .endDirection = end.direction};
            Answer built = world.belts.Build(VaelCrew::LocalPlayerId(), std::array{plan}, plan.start);
            if (!built) throw std::runtime_error(built.Text());
        };
        StructureId first = build(structure::Packager, -10, -0.6f, right),
                    second = build(structure::Packager, -2, 4.5f, right),
                    chamber = build(structure::PressureChamber, -3, -0.6f, right),
                    press = build(structure::StonePress, 8, 0, ahead);
        join(first, chamber, "IN_DUST"), join(chamber, press, "IN_SAND"), join(second, press, "IN_DUST");
        join(press, {}, {});
        build(structure::SolarTracker, -6, 10, ahead), build(structure::SolarTracker, 3, 10, ahead);
        build(structure::SolarTwin, 10, 8, ahead), build(structure::SolarPost, -10, 6, ahead);
        for (StructureId packager : {first, second}) {
            StorageId share = StorageId::Packager(packager, VaelCrew::LocalPlayerId());
            world.storages.Register(share, WorldMachines::PackagerKg);
            world.storages.Add(share, 70);
        }
        // They only move while somebody is near.
        SceneObject& visitor = SceneObject::Create("Visitor");
        visitor.SetPosition(DVec3(up(0, 0) * (level + 4)));
        visitor.Add<Body>().SetKinematic(true);
    }

    template <class F> static void Until(F&& holds, const char* what) {
        for (int left = 60 * 60; !holds(); Frames(1)) {
            if (left-- == 0)
                throw std::runtime_error(Format("Nobody waits longer {}. {}", what, VaelLobby::Status()));
        }
    }

    void Meet() {
        std::string file = Next(), code;
        Until([] { return VaelOnline::Initialized(); }, "for the network");
        if (std::ifstream(file) >> code) {
            if (!newcomer) VaelNewHire::Skip(HeldContract::Crew);
            VaelLobby::Join(std::string_view(code));
            auto cameIn = [] {
                return VaelCrew::Joined() && VaelSession::InGame() && !VaelSession::Covered();
            };
            Until([&] { return VaelNewHire::Active() || cameIn(); }, "to come in");
            if (VaelNewHire::Active()) return;
            UntilReady();
            Frames(60); // the loading screen fades
        } else {
            VaelLobby::Create(VaelLobby::Privacy::CodeOnly, VaelLobby::MaxCrew);
            Until([] { return VaelLobby::InLobby(); }, "for a crew");
            std::ofstream(file) << VaelLobby::Code();
        }
    }

    void Tally() {
        VaelWorld& world = The<VaelWorld>();
        VaelLooseDustSnapshot all;
        world.Snapshot(all);
        auto tell = [](const char* what, const auto& rows) {
            uint64_t sum = 0;
            for (auto& row : rows) sum += FieldHash::Of(row);
            fmt::print(", {} {} ({:04x})", rows.size(), what, sum & 0xffff);
        };
        fmt::print("{}", WorldMoney::FormatMoney(world.money.Balance()));
        tell("structures", all.structures), tell("belts", all.belts), tell("capsules", all.capsules);
        tell("vehicles", all.ownedVehicles);
        fmt::print("\n");
    }

    void Drive() {
        VaelWorld& world = The<VaelWorld>();
        world.money.SetTeamDollars(1'000'000);
        MoonPlace here = The<VaelWalker>().Where();
        auto ground = [&](Vec3 offset) {
            Vec3 up = MoonPlace::UpAt(here.Offset(offset));
            return up * (world.ground.MeshGround(up) + offset.y);
        };
        StructurePlan plan{.kind = structure::Garage,
                           .position = ground({-60, 0, 60}),
                           .rotation = here.Rotation(),
                           .hint = {}};
        StructureId garage;
        Answer done = world.structures.Build(VaelCrew::LocalPlayerId(), plan, plan.position, &garage);
        int kind = int(Number());
        if (done) done = world.vehicles.TryBuyVehicle(VaelCrew::LocalPlayerId(), garage, kind);
        StorageId id = StorageId::Vehicle(garage, kind, VaelCrew::LocalPlayerId());
        if (done) world.vehicles.holders.BringOut(id, ground({0, 0.5f, 5}), here.Rotation());
        Frames(60);
        if (done) done = The<VaelFleet>().Find(id)->Enter(The<VaelWalker>());
        if (!done) throw std::runtime_error(done.Text());
    }

    void Hoppers() {
        WorldStorages& storages = The<VaelWorld>().storages;
        double share = Number();
        ForEachRunning<VaelPrototypeVehicle>([&](const VaelPrototypeVehicle& vehicle) {
            StorageId hopper = vehicle.Storage();
            storages.Set(hopper, storages.Capacity(hopper) * share, storages.Capacity(hopper));
        });
        ForEachRunning<VaelRobotVacuum>([&](const VaelRobotVacuum& robot) {
            StorageId bin = StorageId::Robot(robot.Dock());
            storages.Set(bin, storages.Capacity(bin) * share, storages.Capacity(bin));
        });
        Frames(60);
    }

    void Watch() {
        float right = Number(), ahead = Number();
        auto& crewmates = VaelCrewSession::Instance()->Crewmates();
        auto there = [&] { return !crewmates.empty() && crewmates.begin()->second; };
        Until([&] { return there() && crewmates.begin()->second->OnCrewVael(); }, "for a crewmate");
        StandBefore(crewmates.begin()->second->Object(), right, ahead);
    }

    void StandBefore(const SceneObject& thing, float right, float ahead) {
        MoonPlace its(thing.ExactPosition(), thing.ForwardAxis());
        Vec3 up = MoonPlace::UpAt(its.Offset({right, 0, ahead}));
        DVec3 place = DVec3(up) * double(The<VaelWorld>().ground.MeshGround(up) + 1);
        The<VaelWalker>().Place(place, Vec3(its.position - place), 5);
        Frames(1);
    }
};

/// What a script can do, in the help's order.
struct Step {
    std::string_view usage; ///< its name, and what follows it
    std::string_view help;
    std::function<void(Script&)> run;
};

const std::vector<Step>& Steps() {
    static const std::vector<Step> steps = {
        {"frames N", "runs N frames of 1/60 s", [](Script& script) { script.Frames(int(script.Number())); }},
        {"ready", "runs frames until the world has started", &Script::UntilReady},
        {"warm",
         "makes what is drawn ready, as the loading screen does; the log names programs that come later",
         [](Script& script) {
             Stopwatch watch;
             Graphics::WarmUp();
             double programs = watch.Milliseconds();
             int frames = 0;
             for (; Graphics::LookRound() < 1; frames++) script.Frames(1, true);
             fmt::print("programs {:.0f} ms, the look round {:.0f} ms in {} frames\n", programs,
                        watch.Milliseconds() - programs, frames);
         }},
        {"day TIME", "moves the sky to a time of the lunar day, 0 to 1; whole days before it turn the stars",
         [](Script& script) {
             script.The<VaelSolarSystem>().SetDays(double(script.Number())), script.Frames(1);
         }},
        {"fly X Y Z H",
         "puts the free camera H metres above the ground in this direction from the moon's centre",
         [](Script& script) {
             Vec3 direction{script.Number(), script.Number(), script.Number()};
             script.The<FreeCamera>().Fly(direction, script.Number());
             script.Arrive();
         }},
        {"look YAW PITCH", "turns the free camera, in degrees; yaw 0 is towards +z",
         [](Script& script) {
             float yaw = script.Number();
             script.The<FreeCamera>().LookTo(yaw, script.Number()), script.Frames(1);
         }},
        {"walk X Y Z Y P",
         "puts the player on the ground in this direction from the moon's centre, turned like the camera",
         &Script::Walk},
        {"visit ID M H",
         "puts the player M metres from a flag or survey site, as \"flag/ke\", on the side H degrees round "
         "it",
         &Script::Visit},
        {"sweep X Y X Y W",
         "cleans the ground with a head W metres wide, from one place to the next: metres to the right of "
         "the camera and ahead of it",
         &Script::Sweep},
        {"stand X Z X Z P",
         "puts the player into the collector, looking at the second place and P degrees down",
         &Script::Stand},
        {"gaze X Y Z", "the player looks at a place there, Y metres above its floor", &Script::Gaze},
        {"deposit KG", "puts dust into the tray of the kiosk at home", &Script::Deposit},
        {"sell", "presses its button", [](Script& script) { script.The<VaelWorld>().trays.Press(0); }},
        {"money N", "sets the balance",
         [](Script& script) { script.The<VaelWorld>().money.SetTeamDollars(int(script.Number())); }},
        {"travel STATION", "takes the player to station 0 to 3", &Script::Travel},
        {"capsules X Y N R", "lays N capsules within R metres of such a place", &Script::Capsules},
        {"finish X Y", "completes the section at such a place",
         [](Script& script) {
             VaelWorld& world = script.The<VaelWorld>();
             float right = script.Number(), ahead = script.Number();
             world.sections.Commit(
                 world.sections.Regions()->Find(script.PlaceFrom(Camera::Main()->Object(), right, ahead)),
                 false);
             script.Frames(1);
         }},
        {"base X Y W D",
         "builds a platform of W times D foundations there, half of it with rooms, the rest with rails",
         &Script::Base},
        {"machines X Y", "builds a line there that makes stone, and the panels that drive it",
         &Script::Machines},
        {"belts X Y", "lays belts there that bend, climb and cross, with capsules on them", &Script::Belts},
        {"build KIND X Y H", "builds one piece there, turned by H degrees; the ground round it is finished",
         &Script::Build},
        {"place KIND", "puts such a piece into the building tool, which the player holds",
         [](Script& script) {
             if (!script.The<VaelDepotBuilder>().Place(int(script.Number())))
                 throw std::runtime_error("The player can't build it.");
             script.Frames(2);
         }},
        {"take TOOL", "puts a tool into the player's hand; nothing: puts it away", &Script::Take},
        {"buy TOOL", "buys it as at a station, and puts it into the player's hand", &Script::Buy},
        {"trials", "switches test mode on and opens its shop",
         [](Script& script) {
             auto& trials = script.The<VaelPrototypeEquipment>();
             trials.testing = true, trials.ShopAsked();
             script.Frames(2);
         }},
        {"meet FILE",
         "founds a crew and leaves its code in this file, or joins the one whose code stands there",
         &Script::Meet},
        {"drive VEHICLE",
         "builds a garage in the distance, buys such a vehicle there and puts the player into it",
         &Script::Drive},
        {"hoppers SHARE", "fills the hoppers of all vehicles that are out, and of robots, 0 to 1",
         &Script::Hoppers},
        {"watch X Z",
         "puts the player X metres to the right of a crewmate and Z before them, and turns the player there",
         &Script::Watch},
        {"robot X Z", "the same beside the first robot that drives about",
         [](Script& script) {
             float right = script.Number();
             script.StandBefore(script.The<VaelRobotVacuum>().Object(), right, script.Number());
         }},
        {"tell FILE", "makes a file, for which a crewmate waits",
         [](Script& script) { std::ofstream(script.Next()).put('.'); }},
        {"await FILE", "runs frames until it is there",
         [](Script& script) {
             for (std::string file = script.Next(); !std::filesystem::exists(file);) script.Frames(1);
         }},
        {"tally", "tells how much the world holds, with a sum that is the same for all of a crew",
         &Script::Tally},
        {"film", "begins the film that ends the game", [](Script&) { VaelEnding::Play(); }},
        {"actors", "a crew of actors sweeps, carries and drives before the player",
         [](Script&) { FindFirst<VaelWalker>()->Object().GetOrAdd<VaelDemoCrew>().StageAround(); }},
        {"try KIND ROW",
         "starts the trial of a row of the equipment table: 0 tools, 1 vehicles, 2 worn, 3 stations",
         &Script::Try},
        {"put MODEL X Y Z H",
         "places a model X metres to the right of the camera, Z ahead and Y above the ground there, turned "
         "by H degrees; all after the first stand on the first one's level",
         &Script::Put},
        {"shot FILE.png", "saves the picture of a frame", [](Script& script) { script.Shot(script.Next()); }},
        {"measure N", "draws N frames and tells how long they take", &Script::Measure},
        {"hold KEY",
         "keys: A to Z, 0 to 9, Escape Enter Space Tab Backspace Delete Left Right Up Down Shift Ctrl F5; or "
         "Mouse, its left button, MouseRight, MouseMiddle",
         [](Script& script) { script.Hold(script.Next(), true); }},
        {"release KEY", "", [](Script& script) { script.Hold(script.Next(), false); }},
        {"press KEY", "for one frame",
         [](Script& script) { Input::Tap(KeyNamed(script.Next())), script.Frames(1); }},
        {"mouse X Y", "in pixels from the lower left corner",
         [](Script& script) {
             Input::MoveMouse(Vec2{script.Number(), script.Number()}, Vec2(0)), script.Frames(1);
         }},
        {"turn X Y", "moves the mouse without a place",
         [](Script& script) {
             Input::MoveMouse(Input::Mouse().position, Vec2{script.Number(), script.Number()}),
                 script.Frames(1);
         }},
        {"wheel N", "turns it by N notches",
         [](Script& script) {
             Input::Scroll({0, script.Number()}), script.Frames(1);
         }},
        {"click", "", [](Script& script) { Input::Click(), script.Frames(1); }},
        {"type TEXT", "", [](Script& script) { Input::TypeText(script.Next()), script.Frames(1); }},
        {"finger N X Y", "a finger touches the screen, or moves there, in pixels from the lower left corner",
         [](Script& script) {
             int finger = int(script.Number());
             Input::SetTouch(finger, true, script.fingers[finger] = {script.Number(), script.Number()}),
                 script.Frames(1);
         }},
        {"lift N", "takes it away",
         [](Script& script) {
             int finger = int(script.Number());
             Input::SetTouch(finger, false, script.fingers[finger]), script.Frames(1);
         }},
        {"pad BUTTON",
         "presses a gamepad's button for one frame: A B X Y LB RB LT RT Menu View LS RS Up Down Left Right",
         &Script::PressPad},
        {"sticks X Y X Y", "holds its sticks, the left one first, each from -1 to 1",
         [](Script& script) {
             float walk = script.Number(), on = script.Number(), turn = script.Number();
             script.sticks = {.leftStick = {walk, on}, .rightStick = {turn, script.Number()}};
             script.MovePad(script.sticks);
         }},
    };
    return steps;
}

void RunStep(Script& script) {
    std::string name = script.Next();
    auto step = std::ranges::find(Steps(), name,
                                  [](const Step& one) { return one.usage.substr(0, one.usage.find(' ')); });
    if (step == Steps().end()) throw std::runtime_error("What is the step \"" + name + "\"?");
    step->run(script);
}

void PrintHelp() {
    fmt::print("picture SCENE [option ...] [step ...]\n\nSteps, in their order:\n");
    for (const Step& step : Steps()) fmt::print("  {:<16} {}\n", step.usage, step.help);
    fmt::print("{}", Options);
}

} // namespace

int main(int count, char** arguments) {
    Script script{{arguments + std::min(count, 1), arguments + count}};
    std::filesystem::path ownData;
    int result = 0;
    try {
        Platform::FillFacts(1, arguments);
        EngineOptions options{.sound = false, .offscreen = true, .width = 1280, .height = 720};
        bool plain = false, bare = false;
        int quality = -1;
        std::string scene, sound, language(VaelLoc::English);
        while (!script.words.empty() && (scene.empty() || script.words[0].starts_with("--"))) {
            std::string word = script.Next();
            if (word == "--size")
                options.width = int(script.Number()), options.height = int(script.Number());
            else if (word == "--plain")
                plain = true;
            else if (word == "--bare")
                bare = true;
            else if (word == "--newcomer")
                newcomer = true;
            else if (word == "--developer" || word == "--house-adverts")
                Application::Facts().arguments.push_back(word);
            else if (word == "--mobile")
                Application::Facts().edition = Edition::Mobile;
            else if (word == "--online")
                online = true;
            else if (word == "--language")
                language = script.Next();
            else if (word == "--quality")
                quality = int(script.Number());
            else if (word == "--sound")
                sound = script.Next();
            else if (word == "--data")
                Application::Facts().dataFolder = script.Next();
            else if (word.starts_with("--"))
                throw std::runtime_error("What is the option " + word + "?");
            else
                scene = word;
        }
        if (scene.empty()) {
            PrintHelp();
            return 2;
        }
        if (Application::Facts().dataFolder.empty()) {
            ownData = std::filesystem::temp_directory_path() / ("vael-picture-" + std::to_string(getpid()));
            Application::Facts().dataFolder = ownData;
        }
        StartEngine(::GameParts(), options);
        RegisterGraphicsGallery();
        RegisterInterfaceGallery();
        RegisterToolkitGallery();
        RegisterGlassGallery();
        RegisterKitsGallery();
        RegisterSurveyGallery();
        RegisterLessonGallery();
        if (plain) SetGraphicsSettings(GraphicsSettings::Plain());
        if (bare) Canvas::BeforeDrawing().Add([] { HideDisplay(); });
        if (quality >= 0) {
            VaelGraphicsQuality::ApplyPreset(VaelUserSettings::Current(), quality);
            VaelGameSettings::Apply();
            SetGraphicsSettings(VaelGameSettings::PictureFor(VaelUserSettings::Current()));
        }
        if (online) {
            VaelOnline::GoOnline();
            VaelCrewSession::Create();
            VaelCrewNameTags::Create();
            VaelVehicleOwnerTags::Create();
            VaelTalk::Create();
            VaelSpeech::Create();
        }
        if (Application::Mobile()) QX_RemoteConfigManager::Fetch();
        VaelLoc::Choose(language);
        Scenes::LoadNow(scene);
        if (Scenes::Active() != scene) throw std::runtime_error("The scene can't be shown.");
        if (script.words.empty()) Script::Frames(2);
        while (!script.words.empty()) RunStep(script);
        if (!script.shot) script.Shot(scene.substr(scene.rfind('/') + 1) + ".png");
        if (!sound.empty()) {
            auto wav = heard.Wav();
            std::ofstream(sound, std::ios::binary)
                .write(reinterpret_cast<const char*>(wav.data()), std::streamsize(wav.size()));
        }
        StopEngine();
    } catch (const std::exception& error) {
        LogError("{}", error.what());
        result = 1;
    }
    if (!ownData.empty()) std::filesystem::remove_all(ownData);
    return result;
}
