#include "engine/graphics/Rehearsal.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/Texture.h"

#include <algorithm>
#include <bit>
#include <map>
#include <tuple>

namespace engine {
namespace {

struct Choice {
    std::vector<int> numbers;
    bool changes; ///< whether it is for ground that is drawn without its map
};

/// Returns the combinations of choices for which programs with these keywords are made at the time `when`.
std::vector<Choice> ChoicesOf(const Shader& shader, const std::vector<std::string>& keywords,
                              Rehearsal::When when) {
    using When = Rehearsal::When;
    std::vector<Choice> choices;
    auto add = [&](const std::vector<std::vector<int>>& all, bool changes) {
        for (const std::vector<int>& numbers : all) choices.push_back({numbers, changes});
    };
    const Shader::FirstOnes& first = shader.First();
    bool simple = CurrentGraphicsSettings().simple, waits = simple && !keywords.empty();
    if (when == When::Night && (!simple || waits || !shader.DrawState().lit)) return choices;
    if (first.intoMap.empty() || !simple) {
        if ((when == When::Later) == waits) add(shader.Combinations(), false);
        return choices;
    }
    if (when != When::Later) {
        add(first.intoMap, false);
        add(first.changing, true);
    }
    if (when != When::Now) add(first.later, true);
    // On graphics cards, no other threads make programs during play.
    if (when == When::Later && !Graphics::Software()) {
        add(first.intoMap, true); // for the view from high up, which doesn't use the ground's map
        add(shader.Combinations(), false);
    }
    return choices;
}

/// One item for each material: the one with the most values of its own.
std::vector<const GatheredItem*> WearersIn(std::span<const GatheredItem> scene) {
    auto richness = [](const GatheredItem& item) { return item.values ? item.values->Entries().size() : 0; };
    std::map<uint64_t, const GatheredItem*> wearers;
    for (const GatheredItem& item : scene) {
        const GatheredItem*& known = wearers[item.material->Number()];
        if (item.material->GetShader() && (!known || richness(item) > richness(*known))) known = &item;
    }
    std::vector<const GatheredItem*> found;
    for (auto [material, item] : wearers) {
        if (item) found.push_back(item);
    }
    return found;
}

/// Returns the numbers of those choices that the code for vertices uses.
std::vector<int> ShapeOf(const Shader& shader, const Choice& choice) {
    std::vector<int> shape;
    for (size_t i = 0; i < choice.numbers.size(); i++)
        if (shader.Choices()[i].shapes) shape.push_back(choice.numbers[i]);
    return shape;
}

/// Returns what makes drivers build a program again if it differs: the kinds of its textures, and how its
/// results are combined with the picture.
std::vector<int> KindOf(const Rehearsal::Costume& costume) {
    Shader::State state = costume.material.DrawState();
    std::vector<int> kind{int(state.blend), int(state.depthTest), state.writesDepth, state.writesColour};
    for (const Shader::Value& value : costume.material.GetShader()->Values()) {
        if (value.kind != Shader::Kind::Texture && value.kind != Shader::Kind::TextureArray) continue;
        auto texture = costume.values.GetTexture(value.name);
        if (!texture) texture = costume.material.GetTexture(value.name);
        TextureInfo info = texture ? texture->Info() : TextureInfo();
        kind.insert(kind.end(),
                    {int(info.format), int(info.filter), int(info.wrap), info.mips,
                     std::has_single_bit(unsigned(info.width)), std::has_single_bit(unsigned(info.height))});
    }
    return kind;
}

} // namespace

std::vector<std::shared_ptr<const Rehearsal>> Rehearsal::Of(std::span<const GatheredItem> scene, When when) {
    std::map<std::tuple<std::string, std::vector<std::string>, std::vector<int>, bool>,
             std::shared_ptr<Rehearsal>>
        byShape;
    std::map<std::pair<const Rehearsal*, std::vector<int>>, std::vector<std::vector<int>>>
        kinds; // what `KindOf` has returned so far for each program
    for (const GatheredItem* wearer : WearersIn(scene)) {
        const Shader& shader = *wearer->material->GetShader();
        for (const std::vector<std::string>& keywords : shader.WarmKeywords()) {
            for (const Choice& choice : ChoicesOf(shader, keywords, when)) {
                // With `Later` and `Night`, each combination of choices gets a rehearsal of its own: these
                // run during play, where few programs at a time delay frames least.
                auto shape = when == When::Now ? ShapeOf(shader, choice) : choice.numbers;
                auto& rehearsal = byShape[{shader.Name(), keywords, shape, choice.changes}];
                if (!rehearsal) rehearsal = std::make_shared<Rehearsal>();
                rehearsal->sunless = when == When::Night;
                Costume& costume =
                    rehearsal->costumes.emplace_back(*wearer, keywords, choice.numbers, rehearsal->sunless);
                for (GatheredItem& item : costume.items) item.changes = choice.changes;
                auto& known = kinds[{rehearsal.get(), choice.numbers}];
                std::vector<int> kind = KindOf(costume);
                costume.round = std::ranges::find(known, kind) == known.end() ? int(known.size()) : -1;
                if (costume.round >= 0) known.push_back(std::move(kind));
            }
        }
    }
    std::vector<std::shared_ptr<const Rehearsal>> all;
    for (auto& [shape, rehearsal] : byShape) all.push_back(std::move(rehearsal));
    auto weight = [](const auto& one) {
        const Shader::State& state = one->costumes.front().material.GetShader()->DrawState();
        return state.ground ? 2 : state.lit ? 1 : 0;
    };
    std::ranges::stable_sort(all, {}, weight);
    return all;
}

Rehearsal::Costume::Costume(const GatheredItem& wearer, std::span<const std::string> keywords,
                            std::span<const int> choices, bool sunless)
    : material(*wearer.material) {
    for (const std::string& keyword : keywords) material.SetKeyword(keyword, true);
    for (const ShaderValues* own : {wearer.values, wearer.partValues}) {
        if (own) values.Add(*own);
    }
    for (size_t i = 0; i < choices.size(); i++)
        values.Set(material.GetShader()->Choices()[i].name, choices[i]);

    bool ground = IsGround(&material);
    GatheredItem item{Mesh::Cube().get(), &material, &values, nullptr, 0, 1, 0, 0, 0, 0, wearer.mirrored};
    item.views = ground ? 0b111 : 0b011;
    item.bothFaces = wearer.bothFaces;
    for (int lighting = WithLamps; lighting < (ground || sunless ? InRoom : Lightings); lighting++) {
        using Lamps = GatheredItem::Lamps;
        DrawRecord& record = records[items.size()];
        for (Vec4* row : {&record.x, &record.y, &record.z}) *row = Vec4(0);
        record.x.w = 1e6f; // far away from all lamps
        record.lightMask = lighting == InRoom ? 0 : ~0u;
        record.more = 0;
        places[items.size()] = &record;
        item.lamps = lighting == WithLamps ? Lamps::All : ground ? Lamps::None : Lamps::ByPlace;
        item.records = &places[items.size()];
        item.firstRecord = uint32_t(items.size());
        items.push_back(item);
    }
}

} // namespace engine
