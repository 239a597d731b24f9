#include "engine/resources/Resources.h"
#include "engine/core/Application.h"
#include "engine/core/InvalidData.h"
#include "engine/core/Log.h"
#include "engine/scene/SceneObject.h"

#include <atomic>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <thread>

namespace engine {
namespace {

struct Recipe {
    std::string text;
};
struct Hidden; // never defined: loading must also work with incomplete types

class ResourcesTest : public testing::Test {
protected:
    void SetUp() override {
        folder = std::filesystem::temp_directory_path() / ("resources-" + std::to_string(getpid()));
        std::filesystem::create_directories(folder / "Vael");
        before = std::exchange(Application::Facts().assetFolder, folder);
        Resources::UnloadAll();
    }
    void TearDown() override {
        Application::Facts().assetFolder = before;
        std::filesystem::remove_all(folder);
    }
    void Write(const char* name, const char* text) { std::ofstream(folder / name) << text; }

    std::filesystem::path folder, before;
};

TEST_F(ResourcesTest, MakesAThingOnceAndSharesIt) {
    int made = 0;
    Resources::Register<Recipe>("Vael/Cake", [&] {
        made++;
        return std::make_shared<Recipe>(Recipe{"flour"});
    });
    EXPECT_EQ(made, 0);
    auto first = Resources::Load<Recipe>("Vael/Cake");
    EXPECT_EQ(first, Resources::Load<Recipe>("Vael/Cake"));
    EXPECT_EQ(made, 1);
    // Each type has its own paths.
    EXPECT_EQ(Resources::Load<Hidden>("Vael/Cake"), nullptr);

    Resources::Unload<Recipe>("Vael/Cake");
    EXPECT_EQ(first->text, "flour");
    EXPECT_NE(first, Resources::Load<Recipe>("Vael/Cake"));
}

TEST_F(ResourcesTest, MissingIsRememberedUntilSomebodyRegistersIt) {
    static int run = 0; // factories stay registered, so a repeated run needs another path
    std::string path = "Vael/Late" + std::to_string(run++);
    LogCapture log;
    EXPECT_EQ(Resources::Load<Recipe>(path), nullptr);
    EXPECT_TRUE(log.Lines().empty());
    Resources::Register<Recipe>(path, [] { return std::make_shared<Recipe>(); });
    EXPECT_NE(Resources::Load<Recipe>(path), nullptr);
}

TEST_F(ResourcesTest, ReadsFilesByTheirTypesExtension) {
    Resources::RegisterReader<Recipe>(
        ".recipe", [](std::shared_ptr<const FileData> file, const std::string& path) {
            if (file->Text() == "poison") throw InvalidData("not edible");
            return std::make_shared<Recipe>(Recipe{path + ": " + std::string(file->Text())});
        });
    Write("Vael/Soup.recipe", "water");
    Write("Vael/Bad.recipe", "poison");
    EXPECT_EQ(Resources::Load<Recipe>("Vael/Soup")->text, "Vael/Soup: water");

    LogCapture log;
    EXPECT_EQ(Resources::Load<Recipe>("Vael/Bad"), nullptr);
    EXPECT_TRUE(log.Contains("Vael/Bad") && log.Contains("not edible"));
}

TEST_F(ResourcesTest, FindsRawFilesInsideTheAssetFolderOnly) {
    Write("Vael/Slides.txt", "one");
    Write("Vael/Empty.bytes", "");
    EXPECT_EQ(Resources::File("Vael/Slides")->Text(), "one");
    EXPECT_EQ(Resources::File("Vael/Slides.txt")->Bytes().size(), 3u);
    EXPECT_EQ(Resources::File("Vael/Empty")->Bytes().size(), 0u);
    for (const char* path : {"", "Vael", "Vael/None", "/etc/passwd", "Vael/../../passwd"}) {
        EXPECT_EQ(Resources::File(path), nullptr) << path;
    }
}

TEST_F(ResourcesTest, ThreadsThatWantTheSameThingGetTheSameOne) {
    std::atomic<int> made = 0;
    Resources::Register<Recipe>("Vael/Slow", [&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        made++;
        return std::make_shared<Recipe>();
    });
    std::vector<std::thread> threads;
    std::array<std::shared_ptr<Recipe>, 4> got;
    for (auto& mine : got) threads.emplace_back([&] { mine = Resources::Load<Recipe>("Vael/Slow"); });
    for (auto& thread : threads) thread.join();
    EXPECT_EQ(made, 1);
    for (auto& mine : got) EXPECT_EQ(mine, got[0]);
}

class Woken final : public Component {
    COMPONENT(Woken);

public:
    bool sawWhole = false;

private:
    void OnCreated() override { sawWhole = Object().Find("Lid") != nullptr; }
};

TEST_F(ResourcesTest, ATemplateMakesWholeCopiesAndOneThatNeverWakes) {
    Resources::RegisterTemplate("Vael/Box", [](SceneObject& box) {
        box.Add<Woken>();
        SceneObject::Create("Lid", &box).SetLocalPosition({0, 1, 0});
    });
    auto box = Resources::Load<Template>("Vael/Box");
    SceneObject& first = box->Create();
    SceneObject& second = box->Create(&first);
    EXPECT_EQ(first.Name(), "Box");
    EXPECT_TRUE(second.Get<Woken>()->sawWhole);
    EXPECT_EQ(second.Parent(), &first);

    const SceneObject& inert = box->Inert();
    EXPECT_EQ(&inert, &box->Inert());
    EXPECT_EQ(inert.Find("Lid")->LocalPosition(), Vec3(0, 1, 0));
    EXPECT_FALSE(inert.Get<Woken>()->sawWhole);
    first.DestroyNow();
}

} // namespace
} // namespace engine
