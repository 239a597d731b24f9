#include "engine/ui/CanvasBuilder.h"
#include "engine/core/Log.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/TextureArray.h"
#include "engine/text/GlyphAtlas.h"
#include "engine/ui/ElementClip.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Group.h"
#include "engine/ui/SpriteAtlas.h"
#include "engine/ui/Text.h"
#include "engine/ui/VertexCode.h"

#include <algorithm>
#include <span>

namespace engine {
namespace {

// Elements that groups fade below this opacity aren't drawn: it is under half of the smallest step that a
// screen shows.
constexpr float LeastAlpha = 1 / 512.0f;

// About how much time a frame may spend on letters that were never drawn before. The rest follow in the next
// frames.
constexpr double GlyphMilliseconds = 4;

uint64_t lastRevision = 0;

Rect Overlap(const Rect& a, const Rect& b) {
    float left = std::max(a.x, b.x), bottom = std::max(a.y, b.y);
    return {left, bottom, std::max(0.0f, std::min(a.Right(), b.Right()) - left),
            std::max(0.0f, std::min(a.Top(), b.Top()) - bottom)};
}

// Returns the bounds, on the root canvas, of a rectangle in an element's own space. The element may be
// turned.
Rect BoundsOnCanvas(const Affine& toCanvas, const Rect& rect) {
    Vec2 corners[] = {toCanvas.Point({rect.x, rect.y}), toCanvas.Point({rect.Right(), rect.y}),
                      toCanvas.Point({rect.x, rect.Top()}), toCanvas.Point({rect.Right(), rect.Top()})};
    Vec2 low = corners[0], high = corners[0];
    for (Vec2 corner : corners) {
        low = glm::min(low, corner);
        high = glm::max(high, corner);
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

Rect BoundsOf(const GraphicMesh& mesh) {
    Vec2 low(1e9f), high(-1e9f);
    for (const CanvasVertex& vertex : mesh.vertices) {
        low = glm::min(low, Vec2(vertex.position));
        high = glm::max(high, Vec2(vertex.position));
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

// Multiplies a vertex's colour. If the result is brighter than white, the vertex's `code` stores by how much.
void Multiply(CanvasVertex& vertex, const Vec4& factor) {
    Vec4 colour =
        Vec4(vertex.colour & 255, vertex.colour >> 8 & 255, vertex.colour >> 16 & 255, vertex.colour >> 24) *
        factor;
    float brightest = std::max({colour.r, colour.g, colour.b}) / 255;
    if (brightest > 1) {
        auto steps = uint32_t(
            std::min(std::ceil((brightest - 1) * VertexCode::BrightnessSteps), VertexCode::MostSteps));
        colour /= Vec4(Vec3(1 + float(steps) / VertexCode::BrightnessSteps), 1);
        vertex.code = VertexCode::WithBrightness(vertex.code, steps);
    }
    colour = glm::min(colour + 0.5f, Vec4(255));
    vertex.colour =
        uint32_t(colour.r) | uint32_t(colour.g) << 8 | uint32_t(colour.b) << 16 | uint32_t(colour.a) << 24;
}

// Moves the sides of a box that isn't turned to whole pixels, and makes it at least one pixel wide and high.
void SnapBox(std::span<CanvasVertex> corners, float scale) {
    for (int axis : {0, 1}) {
        float from = corners[0].position[axis], to = corners[2].position[axis];
        float low = std::round(std::min(from, to) * scale),
              high = std::max(std::round(std::max(from, to) * scale), low + 1);
        for (CanvasVertex& corner : corners) {
            corner.position[axis] = (corner.position[axis] == std::min(from, to) ? low : high) / scale;
        }
    }
}

// Returns the interface's own material for a texture and a clip with round corners. Canvases that need the
// same one share it.
std::shared_ptr<Material> DefaultMaterial(const std::shared_ptr<Texture>& texture, const Rect& rounded,
                                          float radius) {
    struct Made {
        std::weak_ptr<Texture> texture;
        bool hasTexture;
        Rect rounded;
        float radius;
        std::weak_ptr<Material> material;
    };
    static auto* made = new std::vector<Made>;
    std::erase_if(*made, [](const Made& m) { return m.material.expired(); });
    for (const Made& m : *made) {
        if (m.hasTexture == (texture != nullptr) && m.texture.lock() == texture && m.rounded == rounded &&
            m.radius == radius) {
            return m.material.lock();
        }
    }
    auto material = std::make_shared<Material>("ui/Default");
    material->Set("_Glyphs", std::shared_ptr<Texture>(GlyphAtlas::Texture()));
    material->Set("_Sprites", std::shared_ptr<Texture>(SpriteAtlas::Texture()));
    if (texture) {
        material->Set("_MainTex", texture);
        material->Set("_MainTexIsLight", texture->Info().format == TextureFormat::Colour);
    }
    if (radius > 0) {
        material->Set("_Rounded", Vec4(rounded.Centre(), rounded.width / 2, rounded.height / 2));
        material->Set("_RoundedRadius", radius);
    }
    made->push_back({texture, texture != nullptr, rounded, radius, material});
    return material;
}

} // namespace

void Inherited::AddClip(const Element::Frame& element, float radius) {
    Rect area = BoundsOnCanvas(element.toCanvas, element.Rect());
    clip.area = clip.on ? Overlap(clip.area, area) : area;
    clip.on = true;
    if (radius <= 0) return;
    clip.rounded = area;
    clip.radius = std::min({radius * Length(element.toCanvas.x), area.width / 2, area.height / 2});
}

// Updating and showing canvases

Inherited CanvasBuilder::RootState(const Canvas& root) {
    Inherited state;
    state.frame = root.element->GetFrame();
    state.scale = root.ScaleFactor();
    state.inWorld = root.inWorld;
    return state;
}

void CanvasBuilder::ShowAll() {
    auto roots = FindAll<Canvas>();
    std::erase_if(roots, [](Canvas* canvas) { return !canvas->IsRoot(); });
    std::stable_sort(roots.begin(), roots.end(), [](Canvas* a, Canvas* b) {
        return a->order != b->order ? a->order < b->order : a->Number() < b->Number();
    });
    auto update = [&] {
        for (Canvas* root : roots) Update(*root, RootState(*root));
    };
    update();
    if (GlyphAtlas::Make(GlyphMilliseconds)) {
        Text::RedrawIncomplete();
        update();
    }
    for (Canvas* root : roots) {
        if (root->shown) Show(*root, *root);
    }
}

void CanvasBuilder::DrawNow(Canvas& root) {
    Update(root, RootState(root));
    while (GlyphAtlas::Make(1000)) {
        Text::RedrawIncomplete();
        Update(root, RootState(root));
    }
    Show(root, root);
    // The frame still needs these meshes, so they mustn't be reused when the canvas is built again.
    root.parts = nullptr;
    root.changed = true;
}

void CanvasBuilder::Show(const Canvas& root, const Canvas& canvas) {
    if (!canvas.parts) return;
    for (const CanvasParts::Part& part : canvas.parts->parts) {
        if (part.nested && part.nested->shown) Show(root, *part.nested);
        if (!part.mesh) continue;
        CanvasDraw draw;
        draw.mesh = part.mesh;
        draw.order = root.order;
        draw.overlay = !root.inWorld;
        if (root.inWorld)
            draw.toWorld = root.ToWorld();
        else
            draw.toPixels[0][0] = draw.toPixels[1][1] = root.ScaleFactor();
        draw.layer = root.Object().Layer();
        ShowCanvas(std::move(draw));
    }
}

void CanvasBuilder::Update(Canvas& canvas, const Inherited& from) {
    if (canvas.parts && canvas.parts->inherited == from) return UpdateNested(canvas);
    canvas.changed = false;
    CanvasBuilder(canvas).Build(from);
}

/// Updates a canvas whose `Inherited` state is the same as before.
void CanvasBuilder::UpdateNested(Canvas& canvas) {
    if (canvas.changed) {
        canvas.changed = false;
        return CanvasBuilder(canvas).Build(Inherited(canvas.parts->inherited));
    }
    for (CanvasParts::Part& part : canvas.parts->parts) {
        if (part.nested) UpdateNested(*part.nested);
    }
}

// Building the meshes of one canvas

void CanvasBuilder::Build(const Inherited& from) {
    if (canvas.parts) {
        for (auto& part : canvas.parts->parts) {
            if (part.mesh) spare.push_back(std::move(part.mesh));
        }
    }
    canvas.parts = std::make_shared<CanvasParts>();
    canvas.parts->inherited = from;
    Visit(canvas.Object(), from);
    FinishMesh();
    canvas.parts->parts = std::move(parts);
}

void CanvasBuilder::Visit(SceneObject& object, const Inherited& from) {
    if (!object.ActiveSelf()) return;
    Inherited here = from;
    if (Element* element = object.Get<Element>()) {
        Canvas* other = element->canvas;
        if (other && other != &canvas) {
            if (!other->Running()) return;
            FinishMesh();
            Update(*other, from);
            parts.push_back({nullptr, other});
            return;
        }
        bool isRoot = other && other->IsRoot();
        if (!isRoot) here.frame = element->FrameUnder(from.frame);
        if (Group* group = element->group; group && group->Running()) {
            here.alpha = group->Alpha() * (group->IgnoresParents() ? 1 : from.alpha);
        }
        if (here.alpha < LeastAlpha) return;
        if (Graphic* graphic = element->graphic; graphic && graphic->Running()) Add(*graphic, here);
        if (ElementClip* clip = element->clip; clip && clip->Running())
            here.AddClip(here.frame, clip->Radius());
        if (here.clip.on && (here.clip.area.width <= 0 || here.clip.area.height <= 0)) return;
    }
    for (SceneObject* child = object.FirstChild(); child; child = child->NextSibling()) Visit(*child, here);
}

void CanvasBuilder::Add(Graphic& graphic, const Inherited& at) {
    if (graphic.colour.a <= 0) return;
    if (graphic.dirty || graphic.filledSize != at.frame.size || graphic.filledScale != at.scale) {
        graphic.dirty = false;
        graphic.filledSize = at.frame.size;
        graphic.filledScale = at.scale;
        graphic.mesh.Clear();
        graphic.mesh.pixel = 1 / at.scale;
        try {
            graphic.Fill(graphic.mesh);
        } catch (const std::exception& error) {
            graphic.mesh.Clear();
            LogErrorOnce(Format("{} could not be drawn: {}", graphic.Type().name, error.what()));
        }
        graphic.meshBounds = BoundsOf(graphic.mesh);
    }
    if (graphic.mesh.indices.empty()) return;
    if (at.clip.on) {
        Rect bounds = BoundsOnCanvas(at.frame.toCanvas, graphic.meshBounds);
        if (bounds.x > at.clip.area.Right() || bounds.Right() < at.clip.area.x ||
            bounds.y > at.clip.area.Top() || bounds.Top() < at.clip.area.y) {
            return;
        }
    }
    Append(graphic, at);
}

CanvasMesh& CanvasBuilder::Mesh() {
    if (mesh) return *mesh;
    if (spare.empty()) spare.push_back(std::make_shared<CanvasMesh>());
    mesh = std::move(spare.front());
    spare.erase(spare.begin());
    mesh->vertices.clear();
    mesh->indices.clear();
    mesh->batches.clear();
    return *mesh;
}

void CanvasBuilder::Append(Graphic& graphic, const Inherited& at) {
    CanvasMesh& to = Mesh();
    std::shared_ptr<Texture> texture = graphic.material ? nullptr : graphic.MainTexture();

    // The last batch continues if this graphic can share its material and clip. If the batch has no texture
    // yet, it takes the graphic's.
    bool fits = !looks.empty() && looks.back().own == graphic.material &&
                to.batches.back().clipped == at.clip.on &&
                (!at.clip.on || to.batches.back().clip == at.clip.area) &&
                looks.back().rounded == at.clip.rounded && looks.back().radius == at.clip.radius &&
                (!texture || !looks.back().texture || looks.back().texture == texture);
    if (!fits) {
        to.batches.push_back({uint32_t(to.indices.size()), 0, nullptr, at.clip.area, at.clip.on});
        looks.push_back({graphic.material, texture, at.clip.rounded, at.clip.radius});
    } else if (texture) {
        looks.back().texture = texture;
    }

    const Colour& tint = graphic.tint;
    Vec4 factor(tint.r, tint.g, tint.b, tint.a * at.alpha);
    bool plain = factor == Vec4(1);
    const GraphicMesh& from = graphic.mesh;
    auto first = uint32_t(to.vertices.size());
    for (const CanvasVertex& own : from.vertices) {
        CanvasVertex& vertex = to.vertices.emplace_back(own);
        vertex.position = Vec3(at.frame.toCanvas.Point(Vec2(own.position)), own.position.z);
        if (texture && (vertex.code & VertexCode::KindMask) == VertexCode::Plain)
            vertex.code = VertexCode::Make(VertexCode::Texture);
        if (!plain) Multiply(vertex, factor);
    }
    bool upright = at.frame.toCanvas.x.y == 0 && at.frame.toCanvas.y.x == 0;
    if (upright && !at.inWorld && graphic.IsPlainBox())
        SnapBox(std::span(to.vertices).subspan(first), at.scale);
    for (uint32_t index : from.indices) to.indices.push_back(first + index);
    to.batches.back().count += uint32_t(from.indices.size());
}

void CanvasBuilder::FinishMesh() {
    if (!mesh) return;
    for (size_t i = 0; i < looks.size(); i++) {
        const Look& look = looks[i];
        mesh->batches[i].material =
            look.own ? look.own : DefaultMaterial(look.texture, look.rounded, look.radius);
    }
    looks.clear();
    mesh->revision = ++lastRevision;
    parts.push_back({std::move(mesh), nullptr});
    mesh = nullptr;
}

} // namespace engine
