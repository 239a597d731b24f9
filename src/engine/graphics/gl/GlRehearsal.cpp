#include "engine/graphics/gl/GlRehearsal.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/TextureArray.h"

#include <algorithm>
#include <utility>

namespace engine {

namespace {

// Whether a picture shader isn't used while `GraphicsSettings::simple` is set. There is, for example, neither
// glow nor tone mapping then.
bool NeverSimple(std::string_view shader) {
    constexpr std::string_view Names[] = {"Finish/Contact",  "Finish/Depth",  "Finish/Enlarge",
                                          "Finish/GlowDown", "Finish/GlowUp", "Finish/Join",
                                          "Finish/Motion",   "Finish/Steady", "Finish/Tone"};
    if (shader.starts_with("Finish/Quick")) return !Graphics::Software();
    if (shader == "Finish/Edges" || shader == "Finish/LeanEnlarge") return Graphics::Software();
    return std::ranges::find(Names, shader) != std::end(Names);
}

constexpr int PictureKind = 3; // the kind of those vertices on a canvas that show a picture

/// The kinds of textures that pictures on screens may have. Software drivers make a program for each kind.
std::vector<TextureInfo> KindsOfPictures() {
    std::vector<TextureInfo> kinds;
    for (TextureFormat format : {TextureFormat::Colour, TextureFormat::RGBA8}) {
        // Some drivers treat sizes that are powers of two as a kind of their own.
        for (IVec2 size : {IVec2(8, 8), IVec2(9, 8), IVec2(9, 9)})
            kinds.push_back({.width = size.x,
                             .height = size.y,
                             .format = format,
                             .filter = TextureFilter::Trilinear,
                             .mips = true,
                             .keep = false});
    }
    // The kind into which cameras draw.
    kinds.push_back({.width = 9, .height = 9, .format = TextureFormat::Colour, .keep = false});
    return kinds;
}

/// Whether a shader reads textures. Software drivers make a program for each kind of texture, and only a
/// scene tells which kinds there are.
bool NeedsScene(const Shader& shader) {
    return std::ranges::any_of(shader.Values(), [](const Shader::Value& value) {
        return value.kind == Shader::Kind::Texture || value.kind == Shader::Kind::TextureArray;
    });
}

} // namespace

std::vector<GlRehearsal::Program> GlRehearsal::AllPrograms(bool later) {
    bool simple = CurrentGraphicsSettings().simple;
    std::vector<int> ways = simple ? std::vector{ViewWay::Simple | ViewWay::Shown | ViewWay::OneLamp,
                                                 ViewWay::Simple | ViewWay::Shown,
                                                 ViewWay::Simple | ViewWay::Shown | ViewWay::Room}
                                   : std::vector{0};
    bool software = Graphics::Software();
    if (simple && later && software)
        ways.insert(ways.end(), {ways[0] | ViewWay::NoSun, ways[1] | ViewWay::NoSun});
    std::vector<Program> programs;
    if (later && !simple) return programs;
    for (const std::string& name : Shader::All()) {
        auto shader = Shader::Find(name);
        if (!shader) continue;
        bool surface = shader->GetUse() == Shader::Use::Surface, lit = surface && shader->DrawState().lit;
        // The sky behind the map of a station's desk: such previews show light, not display colours.
        if (simple && later && !software && surface && shader->DrawState().queue == DrawQueue::Sky) {
            for (const std::vector<int>& choices : shader->Combinations())
                programs.push_back({name, choices, {}, ViewWay::Simple, {}});
        }
        if (simple && surface && (!later || NeedsScene(*shader))) continue;
        bool canvas = shader->GetUse() == Shader::Use::Canvas;
        if (simple && !surface && !canvas && (later || NeverSimple(name))) continue;
        for (const std::vector<int>& choices : shader->Combinations()) {
            if (later && canvas) {
                if (!software || choices != std::vector{PictureKind}) continue;
                for (const TextureInfo& picture : KindsOfPictures())
                    programs.push_back({name, choices, {}, ways[0], picture});
                continue;
            }
            for (const std::vector<std::string>& keywords : shader->WarmKeywords()) {
                for (int way : ways) {
                    if (lit || way == ways[0]) programs.push_back({name, choices, keywords, way, {}});
                }
            }
        }
    }
    return programs;
}

bool GlRehearsal::WasNew() {
    // Milliseconds. A program that took longer wasn't on disk, where finding one takes one or two.
    constexpr double Known = 8;
    return std::exchange(tools.shaders.longest, 0) > Known;
}

void GlRehearsal::Begin(int way) {
    constexpr IVec2 Size(20, 12); // not powers of two, which some drivers treat as a kind of their own
    const GraphicsSettings& settings = CurrentGraphicsSettings();
    bool shownAtOnce = way & ViewWay::Shown;
    int samples = settings.antiAliasing == AntiAliasing::Fine ? 4 : 1;
    picture.Fit(Size, shownAtOnce ? GL_RGBA8 : GL_RGBA16F, samples, true);
    window.Fit(Size, GL_RGBA8);
    colours.Fit(Size, GL_SRGB8_ALPHA8);
    preview.Fit(Size, GL_RGBA16F, samples, true);
    sunShadows.Fit(16, 1, settings.simple);
    tools.ring.BeginFrame();
    tools.materials.BeginFrame();
    tools.BindGlobals();
    tools.BindView({});
    tools.materials.BeginView(way);
}

void GlRehearsal::Draw(const Rehearsal& rehearsal) {
    bool forDisk = !tools.textures.withTexels;
    auto draw = [&](auto&& wanted) {
        for (const Rehearsal::Costume& costume : rehearsal.costumes) {
            for (GatheredItem item : costume.items) {
                if (!wanted(costume)) break;
                item.firstRecord = uint32_t(shown.items.size());
                shown.items.push_back(item);
            }
        }
        if (shown.items.empty()) return false;
        Begin(!CurrentGraphicsSettings().simple
                  ? 0
                  : ViewWay::Simple | ViewWay::Shown | (rehearsal.sunless ? ViewWay::NoSun : 0));
        DrawShown();
        tools.ring.EndFrame();
        return true;
    };
    if (!forDisk) draw([](auto&) { return true; });
    for (int round = 0; forDisk && draw([&](auto& costume) { return costume.round == round; }); round++)
        ForgetPrograms();
}

void GlRehearsal::ForgetPrograms(std::optional<Shader::Use> only) {
    tools.materials.Clear();
    tools.shaders.Clear(only);
}

void GlRehearsal::DrawShown() {
    bool simple = CurrentGraphicsSettings().simple;
    shown.records = uint32_t(shown.items.size());
    shown.views = Rehearsal::Views;
    shown.groundMap = FrameGatherer::Volume{};
    GlScene& scene = tools.scene;
    scene.simple = scene.groundFromMap = simple;
    scene.groundInNearestShadows = true;
    scene.Prepare(shown, simple ? &lamps : nullptr);
    if (!simple) tools.materials.MovesProgram(); // otherwise, the first thing that moves would wait for it

    glEnable(GL_DEPTH_CLAMP);
    glEnable(GL_POLYGON_OFFSET_FILL);
    sunShadows.Begin(0);
    scene.DrawDepth(1);
    glDisable(GL_POLYGON_OFFSET_FILL);
    glDisable(GL_DEPTH_CLAMP);

    GroundMap::Job texel{0, IVec2(0), IVec2(1), Vec2(0)};
    if (simple)
        ground.Paint({&texel, 1}, {},
                     [&](const ViewData&, const FrameGatherer::Volume&) { scene.DrawIntoMap({}); });

    sunShadows.Bind(0);
    glBindTextureUnit(2, picture.depth);
    glBindSampler(2, 0);
    ground.Bind();
    picture.Begin();
    scene.Draw(0, GlScene::AllQueues);
    shown.items.clear();
}

void GlRehearsal::Draw(const Program& program) {
    // Most screens show few kinds of pictures, so the game makes these programs only when it needs them.
    if (program.picture && tools.textures.withTexels) return;
    int lamps = program.way & ViewWay::Lamps; // as in frames, `LampClusters` adds these bits
    Begin(program.way - lamps);
    auto material = std::make_shared<Material>(program.shader);
    const Shader& shader = *material->GetShader();
    for (size_t i = 0; i < shader.Choices().size(); i++)
        material->Set(shader.Choices()[i].name, program.choices[i]);
    for (const std::string& keyword : program.keywords) material->SetKeyword(keyword, true);
    if (shader.GetUse() == Shader::Use::Picture) {
        DrawPicture(program.shader);
    } else if (shader.GetUse() == Shader::Use::Canvas) {
        if (program.picture)
            material->Set("_MainTex", std::make_shared<Texture>("a kind of picture", *program.picture));
        DrawCanvas(material, program.choices.empty() ? 0 : program.choices[0]);
    } else {
        DrawRecord record{};
        if (lamps == ViewWay::Room) record.lightMask = 0;
        const DrawRecord* place = &record;
        GatheredItem item{Mesh::Cube().get(), material.get(), nullptr, nullptr, 0, 1, 1, 0, 0, 3, false};
        if (lamps == 0) item.lamps = GatheredItem::Lamps::All;
        item.records = &place;
        shown.items.assign(1, item);
        DrawShown();
    }
    tools.ring.EndFrame();
}

void GlRehearsal::DrawPicture(const std::string& shader) {
    source.Fit(IVec2(12), GL_RGBA8);
    std::vector<std::string> passes = Shader::Find(shader)->Passes();
    passes.emplace_back(); // the ordinary one
    for (GlPicture* to : {&window, &colours}) {
        if (to == &colours) glEnable(GL_FRAMEBUFFER_SRGB); // as for render textures that hold display colours
        for (const std::string& pass : passes)
            tools.finish.Draw(shader.c_str(), *to, {source.colour}, Vec4(0), pass.c_str());
        glDisable(GL_FRAMEBUFFER_SRGB);
        if (!tools.textures.withTexels) ForgetPrograms();
    }
}

void GlRehearsal::DrawCanvas(const std::shared_ptr<Material>& material, int kind) {
    TextureInfo letters{.width = 8, .height = 8, .format = TextureFormat::R8, .keep = false};
    TextureInfo sprites{
        .width = 8, .height = 8, .filter = TextureFilter::Trilinear, .mips = true, .keep = false};
    material->Set("_Glyphs", std::make_shared<TextureArray>("a kind of letters", letters));
    material->Set("_Sprites", std::make_shared<TextureArray>("a kind of sprites", sprites));
    auto mesh = std::make_shared<CanvasMesh>();
    mesh->vertices.resize(3, {.code = uint32_t(kind)});
    mesh->indices = {0, 1, 2};
    mesh->batches = {{0, 3, material}};
    CanvasDraw canvas{.mesh = mesh};
    GlCanvases::Placed placed{&canvas, Mat4(1)};
    // As an overlay, in the scene, and in the picture of another camera
    for (GlPicture* to : {&window, &picture, &preview}) {
        to->Begin();
        tools.canvases.Draw({&placed, 1}, to != &window, to == &preview);
        if (!tools.textures.withTexels) ForgetPrograms();
    }
}

} // namespace engine
