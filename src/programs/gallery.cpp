// Takes pictures of models on moon dust, near and far, in sun and shadow.
#include "GameParts.h"
#include "content/kit/BakedModel.h"
#include "content/kit/ModelLibrary.h"
#include "content/materials/Materials.h"
#include "engine/core/Application.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Environment.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/MeshTools.h"
#include "engine/platform/Platform.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scenes.h"

#include <chrono>
#include <optional>

using namespace engine;

namespace {

constexpr const char* Help =
    R"(gallery FOLDER MODEL ...        for example: gallery /tmp/shots Vael/Tools/HouseholdBroom
Saves four pictures of each model: front, back (in its own shadow), close and far. Without a model, of all models.
  --size W H          size of the pictures; default 1280 720
  --view TURN RISE NEARNESS [X Y Z]
                      one picture from this side instead, in degrees, looking at the middle or at a point; at
                      nearness 1 the model fills it
  --row               all models side by side in one picture, "row.png"
)";

struct View {
    const char* name;
    float turn, rise, nearness;
};
constexpr View Views[] = {
    {"front", 150, 18, 1}, {"back", -40, 12, 1}, {"close", 165, 25, 2.6f}, {"far", 150, 10, 0.12f}};

Routine Turntable(SceneLoad&) {
    SceneObject& ground = SceneObject::Create("ground");
    ground.Add<MeshRenderer>(std::make_shared<Mesh>("ground", GridMesh(Vec2(300), 30, 30)),
                             Resources::Load<Material>(material::Dust));
    SceneObject& object = SceneObject::Create("sun");
    object.SetRotation(Euler({34, 200, 0}));
    Light& sun = object.Add<Light>();
    sun.kind = Light::Kind::Sun;
    sun.colour = Colour::Bytes(255, 250, 240);
    sun.intensity = 1.6f;
    sun.shadows = LightShadows::Soft;
    Environment& around = Environment::Current();
    around = {};
    around.sky = std::make_shared<Material>("Stars");
    around.ambientSky = Colour::Bytes(44, 50, 62);
    around.ambientEquator = Colour::Bytes(58, 57, 58);
    around.ambientGround = Colour::Bytes(92, 88, 84);
    co_return;
}

Bounds BoxOf(SceneObject& model) {
    Bounds box;
    for (Renderer* renderer : model.AllInChildren<Renderer>(false)) box.Add(renderer->WorldBounds());
    return box;
}

size_t TrianglesOf(SceneObject& model) {
    size_t count = 0;
    for (MeshRenderer* renderer : model.AllInChildren<MeshRenderer>(false)) {
        for (int part = 0; part < renderer->mesh->Parts(); part++)
            count += renderer->mesh->Range(part).count / 3;
    }
    return count;
}

SceneObject& Put(const std::string& path) {
    auto start = std::chrono::steady_clock::now();
    auto found = Resources::Load<Template>(path);
    if (!found) throw std::runtime_error("There is no model " + path + ".");
    SceneObject& model = found->Create();
    std::chrono::duration<double, std::milli> taken = std::chrono::steady_clock::now() - start;
    Bounds box = BoxOf(model);
    Vec3 size = box.Size();
    fmt::print("{}: {:.2f} x {:.2f} x {:.2f} m, {} triangles, made in {:.0f} ms\n", path, size.x, size.y,
               size.z, TrianglesOf(model), taken.count());
    // Some models, such as the building tool, have their origin in the middle, so they must be lifted onto
    // the ground.
    if (-box.low.y > box.high.y * 0.3f) model.SetPosition({0, -box.low.y, 0});
    return model;
}

void Shoot(const std::string& file, Camera& camera, const Bounds& box, const View& view, Vec3 target) {
    float radius = Length(box.Extents()),
          distance = radius / std::tan(camera.fieldOfView * 0.5f * 0.0174533f) / view.nearness;
    Quat turn = Euler({view.rise, view.turn, 0});
    camera.Object().SetPose(DVec3(target - turn * Forward * distance), turn);
    Frame::Run(1.0 / 60);
    Frame::Run(1.0 / 60);
    Graphics::Capture().SavePng(file);
    const Graphics::Counts& counts = Graphics::LastFrame();
    fmt::print("{}: {} triangles in {} calls\n", file, counts.triangles, counts.draws);
}

struct Options {
    std::string folder;
    std::vector<std::string> models;
    EngineOptions engine{.sound = false, .offscreen = true, .width = 1280, .height = 720};
    std::optional<View> view;
    std::optional<Vec3> target; ///< the point that `view` looks at
    bool row = false;

    explicit Options(const std::vector<std::string>& words) {
        for (size_t i = 0; i < words.size(); i++) {
            auto number = [&] { return std::stof(words.at(++i)); };
            auto numberComes = [&] {
                return i + 1 < words.size() &&
                       words[i + 1].find_first_not_of("-.0123456789") == std::string::npos;
            };
            if (words[i] == "--row") {
                row = true;
            } else if (words[i] == "--size") {
                engine.width = int(number());
                engine.height = int(number());
            } else if (words[i] == "--view") {
                view = View{"view"};
                view->turn = number();
                view->rise = number();
                view->nearness = number();
                if (!numberComes()) continue;
                target.emplace();
                for (int axis = 0; axis < 3; axis++) (*target)[axis] = number();
            } else if (folder.empty()) {
                folder = words[i];
            } else {
                models.push_back(words[i]);
            }
        }
    }
};

void ShootRow(const Options& options, Camera& camera) {
    Bounds all;
    for (const std::string& path : options.models) {
        SceneObject& model = Put(path);
        Bounds box = BoxOf(model);
        float gap = all.Empty() ? 0 : 0.15f, left = all.Empty() ? 0 : all.high.x;
        model.SetPosition(model.ExactPosition() + DVec3(left + gap - box.low.x, 0, 0));
        all.Add(BoxOf(model));
    }
    Shoot(options.folder + "/row.png", camera, all, options.view.value_or(View{"row", 175, 12, 2}),
          options.target.value_or(all.Centre()));
}

void ShootAlone(const Options& options, Camera& camera, const std::string& path) {
    SceneObject& model = Put(path);
    Bounds box = BoxOf(model);
    std::string file = options.folder + "/" + path.substr(path.rfind('/') + 1);
    if (options.view) {
        Shoot(file + ".png", camera, box, *options.view, options.target.value_or(box.Centre()));
    } else {
        for (const View& view : Views)
            Shoot(file + "-" + view.name + ".png", camera, box, view, box.Centre());
    }
    model.DestroyNow();
}

} // namespace

int main(int count, char** arguments) {
    try {
        Platform::FillFacts(1, arguments);
        Options options({arguments + 1, arguments + count});
        if (options.folder.empty()) {
            fmt::print("{}", Help);
            return 2;
        }
        files::CreateFolder(options.folder);
        Application::Facts().dataFolder = options.folder;
        StartEngine(::GameParts(), options.engine);
        Scenes::Register("Turntable", Turntable);
        Scenes::LoadNow("Turntable");
        Camera& camera = SceneObject::Create("camera").Add<Camera>();
        camera.main = true;
        camera.fieldOfView = 30;
        camera.nearPlane = 0.03f;
        if (options.models.empty()) options.models = AllModels();
        if (options.row) {
            ShootRow(options, camera);
        } else {
            for (const std::string& path : options.models) ShootAlone(options, camera, path);
        }
        StopEngine();
    } catch (const std::exception& error) {
        LogError("{}", error.what());
        return 1;
    }
    return 0;
}
