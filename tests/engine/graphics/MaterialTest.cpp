#include "engine/graphics/Material.h"
#include "engine/core/Application.h"
#include "engine/core/InvalidData.h"
#include "engine/graphics/ShaderParser.h"
#include "engine/graphics/Texture.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <regex>

using namespace engine;

TEST(Material, AnswersWithTheShadersValueWhereNoneWasSet) {
    Material paint("Lit");
    EXPECT_FLOAT_EQ(paint.GetFloat("_Smoothness"), 0.2f);
    EXPECT_TRUE(paint.Knows("_BaseMap"));
    EXPECT_FALSE(paint.Knows("_Level"));

    paint.Set("_BaseColor", Colour::Bytes(200, 120, 40));
    paint.Set("_BaseMap", Texture::Black());
    Material copy(paint);
    copy.Set("_BaseColor", Colour::Bytes(1, 2, 3));
    EXPECT_EQ(paint.GetColour("_BaseColor"), Colour::Bytes(200, 120, 40));
    EXPECT_EQ(copy.GetTexture("_BaseMap"), Texture::Black());
}

TEST(Material, SeeThroughPaintLeavesTheSolidQueue) {
    Material glass("Lit");
    EXPECT_TRUE(glass.DrawState().castsShadow);
    glass.SetKeyword("_SURFACE_TYPE_TRANSPARENT", true);
    EXPECT_EQ(glass.DrawState().queue, DrawQueue::Transparent);
    EXPECT_EQ(glass.DrawState().blend, Blend::Alpha);
    EXPECT_FALSE(glass.DrawState().writesDepth);

    Material added("Lit");
    added.Set("_SrcBlend", 5);
    added.Set("_DstBlend", 1);
    added.Set("_ZWrite", 0);
    added.SetQueue(3100);
    EXPECT_EQ(added.DrawState().blend, Blend::Add);
    EXPECT_FALSE(added.DrawState().writesDepth);
    EXPECT_EQ(added.DrawState().queue, 3100);
}

TEST(ShaderValues, AChangeOfNothingIsNone) {
    ShaderValues values;
    values.Set("_Level", 0.5f);
    uint64_t before = values.Revision();
    values.Set("_Level", 0.5f);
    EXPECT_EQ(values.Revision(), before);
    values.Set("_Level", 0.6f);
    EXPECT_NE(values.Revision(), before);
}

class ShaderFile : public testing::Test {
protected:
    ShaderFile() {
        std::filesystem::create_directories(folder / "include");
        for (auto frame : {"surface", "picture", "canvas"})
            std::ofstream(folder / "include" / (std::string(frame) + ".glsl"))
                << "@values\n@shader fragment\n";
    }
    ~ShaderFile() override { std::filesystem::remove_all(folder); }

    std::shared_ptr<const Shader> Parse(std::string_view text) {
        std::ofstream(folder / "Test.glsl") << text;
        return ShaderParser(folder).Parse("Test", "Test.glsl");
    }
    std::string ErrorOf(std::string_view text) {
        try {
            Parse(text);
        } catch (const InvalidData& error) {
            return error.what();
        }
        return "none";
    }

    std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("shader-test-" + std::to_string(getpid()));
};

// Shaders read values in groups of four floats. No vector may straddle two groups.
TEST_F(ShaderFile, PacksValuesWithoutSplittingThem) {
    auto shader = Parse("@value float _A\n@value vec3 _B\n@value vec2 _C\n@value float _D\n@value vec4 "
                        "_E[3]\n@value mat4 _F\n@value texture _T\n");
    std::vector<int> places;
    for (auto& value : shader->Values()) places.push_back(value.place);
    EXPECT_EQ(places, (std::vector<int>{0, 4, 8, 10, 12, 24, Shader::FirstBinding}));
    EXPECT_EQ(shader->BlockSize(), 40);
}

TEST_F(ShaderFile, NamesFileAndLineOfAMistake) {
    EXPECT_EQ(ErrorOf("// fine\n@value colour\n"), "shaders/Test.glsl:2: a value needs a type and a name");
    EXPECT_EQ(ErrorOf("@draw queue=soon\n"), "shaders/Test.glsl:1: what is \"soon\"?");
    EXPECT_EQ(ErrorOf("\n\n#include \"include/gone.glsl\"\n"),
              "shaders/Test.glsl:3: the file include/gone.glsl is missing");
}

// NVIDIA's driver refuses a shader with `clamp(x, 0, y)`: it can't choose between floats and doubles.
TEST(ShaderTexts, GiveNoWholeNumbersToFunctionsOfFloats) {
    const std::regex innermost(R"((\w*)\(([^()]*)\))"), function("clamp|max|min|mix|mod|pow|smoothstep|step"),
        whole(R"((^|,)\s*-?\d+\s*(,|$))"),
        // Calls whose arguments begin like this have only whole numbers.
        meant("^(ivec|p1 - 1|gl_NumSamples)");
    for (auto& file : std::filesystem::recursive_directory_iterator(
             std::filesystem::path(Application::Facts().assetFolder) / "shaders")) {
        std::ifstream stream(file.path());
        for (std::string line; std::getline(stream, line);) {
            std::string left = line.substr(0, line.find("//"));
            for (std::smatch call; std::regex_search(left, call, innermost);) {
                std::string name = call[1], arguments = call[2];
                EXPECT_FALSE(std::regex_match(name, function) && std::regex_search(arguments, whole) &&
                             !std::regex_search(arguments, meant))
                    << file.path() << ": " << line;
                left.replace(size_t(call.position()), size_t(call.length()), name);
            }
        }
    }
}
