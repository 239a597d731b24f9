#include "play/building/views/PieceModels.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/ModelMarks.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/MeshCollider.h"
#include "engine/resources/Resources.h"
#include "play/building/VaelEdgeRailing.h"
#include "rules/building/PieceFit.h"
#include "rules/building/VaelDepotBuildDefinition.h"

#include <optional>

using Module = VaelFoundationModule;

namespace {

// Metres by which a piece's corners may miss those of its shared mesh, along each axis.
constexpr float Alike = 0.01f;
// Meshes are made in steps of this share of the original size. To get its exact size, a piece is stretched by
// half a step at most.
constexpr float SizeStep = 0.025f;
// Legs get longer in steps of this many metres. They are a little too long, and end in the uneven ground.
constexpr float LegStep = 0.25f;

int LegSteps(float height) { return int(std::ceil(height / LegStep)) + 1; }

/// The rounded measurements that pieces of nearly the same shape share, and the stretch that gives this piece
/// its own size. Needed because no two cells of the moon's grid are quite alike.
struct CommonShape {
    Module::Plan polygon;
    float spanLength;
    Vec3 stretch{1};

    CommonShape(const Module& authored, const Module& fitted)
        : polygon(fitted.polygon), spanLength(fitted.spanLength) {
        // Walls with sliding doors and floors with stairwells aren't stretched, or the doors and stairs
        // wouldn't fit.
        bool stretches = !authored.slidingDoor && authored.openingHalfSize == Vec2(0);
        auto stretchOf = [&](float size, float authoredSize) {
            if (!stretches || authoredSize <= 0 || size <= 0) return 1.0f;
            float share = size / authoredSize;
            return share / (1 + std::round((share - 1) / SizeStep) * SizeStep);
        };
        if (authored.shape == Module::Shape::Wall) {
            stretch.x = stretchOf(spanLength, authored.spanLength);
            spanLength /= stretch.x;
        }
        const Module::Plan& corners = authored.meshPolygon;
        if (corners.size() < 3 || corners.size() != polygon.size()) return;
        auto breadth = [](const Module::Plan& plan, int axis) {
            float sum = 0;
            for (Vec2 corner : plan) sum += std::abs(corner[axis]);
            return sum;
        };
        stretch.x = stretchOf(breadth(polygon, 0), breadth(corners, 0));
        stretch.z = stretchOf(breadth(polygon, 1), breadth(corners, 1));
        float step = stretches ? 2 * Alike : Alike;
        for (size_t i = 0; i < corners.size(); i++) {
            Vec2 off = polygon[i] / Vec2(stretch.x, stretch.z) - corners[i];
            polygon[i] = corners[i] + glm::round(off / step) * step;
        }
    }
};

/// Returns none for machines, which aren't fitted to their place.
std::optional<CommonShape> CommonShapeOf(const PieceModels::Piece& piece) {
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(piece.kind);
    if (!piece.module || !definition || !definition->module) return std::nullopt;
    return CommonShape(*definition->module, *piece.module);
}

} // namespace

std::string PieceModels::KeyOf(const Piece& piece) {
    std::string key = std::to_string(piece.kind) + "/" + std::to_string(piece.style);
    if (piece.raised > 0) key += "+" + std::to_string(LegSteps(piece.raised));
    if (!piece.module) return key;
    auto add = [&](float value) { key += "," + std::to_string(std::lround(value / Alike)); };
    const Module& module = *piece.module;
    auto common = CommonShapeOf(piece);
    for (Vec2 p : common ? common->polygon : module.polygon) {
        add(p.x);
        add(p.y);
    }
    for (Vec3 p : module.surface) add(p.y);
    for (Vec3 p : module.junctionDirections) {
        add(p.x);
        add(p.y);
        add(p.z);
    }
    add(common ? common->spanLength : module.spanLength);
    add(module.high);
    for (const VaelEdgeRailing::Joint* joint : {&piece.start, &piece.end}) {
        if (!joint->post) key += "|";
        if (!joint->Joined()) continue;
        for (Vec3 p : {joint->next, joint->offset, joint->nextUp}) {
            add(p.x);
            add(p.y);
            add(p.z);
        }
    }
    return key;
}

Vec3 PieceModels::ScaleOf(const Piece& piece) {
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(piece.kind);
    auto common = CommonShapeOf(piece);
    return (common ? common->stretch : Vec3(1)) * (definition ? definition->scale : 1);
}

SceneObject* PieceModels::Create(const Piece& piece, SceneObject* parent) {
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(piece.kind);
    if (!definition || definition->modelTemplate.empty()) return nullptr;
    size_t style = size_t(std::max(piece.style, 0));
    bool skinned = style > 0 && style <= definition->skinTemplates.size();
    auto model =
        Resources::Load<Template>(skinned ? definition->skinTemplates[style - 1] : definition->modelTemplate);
    if (!model) return nullptr;
    SceneObject& object = model->CreateInactive(parent);
    object.SetLocalScale(ScaleOf(piece));
    if (piece.module && definition->module) Fit(object, piece);
    if (piece.raised > 0) Raise(object, *definition, float(LegSteps(piece.raised)) * LegStep);
    if (auto* railing = object.Get<VaelEdgeRailing>(); railing && piece.module)
        railing->Build(piece.module->spanLength, piece.module->high, piece.start, piece.end);
    return &object;
}

/// Puts the model on legs or piers. Some machines then show a body without a foot, and nothing solid is left
/// below it.
void PieceModels::Raise(SceneObject& model, const VaelDepotBuildDefinition& definition, float height) {
    if (SceneObject* legs = model.FindDeep("Legs")) { // the legs' mesh is 1 m long
        legs->SetActive(true);
        legs->SetLocalScale({1, legs->LocalPosition().y + height, 1});
    }
    SceneObject *body = model.FindDeep("Model"), *raised = model.FindDeep(definition.raisedModel);
    if (!body || !raised) return;
    body->Get<MeshRenderer>()->SetEnabled(false);
    raised->SetActive(true);
    for (Component* part : model.Components()) {
        auto* box = dynamic_cast<BoxCollider*>(part);
        if (!box) continue;
        float top = box->Centre().y + box->Size().y / 2, bottom = box->Centre().y - box->Size().y / 2;
        if (definition.raisedBottom >= top) {
            box->SetEnabled(false);
        } else if (definition.raisedBottom > bottom) {
            Vec3 centre = box->Centre(), size = box->Size();
            centre.y = (top + definition.raisedBottom) / 2;
            size.y = top - definition.raisedBottom;
            box->SetBox(centre, size);
        }
    }
}

void PieceModels::Fit(SceneObject& model, const Piece& piece) {
    const Module& authored = *BuildCatalogue::Find(piece.kind)->module;
    std::vector<MeshRenderer*> drawn;
    std::vector<MeshCollider*> solid;
    for (SceneObject* part : {&model, piece.raised > 0 ? model.FindDeep("Legs") : nullptr}) {
        if (!part) continue;
        part->ForEach<MeshRenderer>([&](MeshRenderer& renderer) { drawn.push_back(&renderer); });
        part->ForEach<MeshCollider>([&](MeshCollider& collider) { solid.push_back(&collider); });
    }
    Piece alike = piece;
    // Legs of all lengths share one mesh, which is stretched later.
    alike.raised = std::min(piece.raised, LegStep);
    auto [found, isNew] = fitted.try_emplace(KeyOf(alike));
    Shapes& shapes = found->second;
    if (isNew) {
        Module common = *piece.module;
        CommonShape shape(authored, common);
        common.polygon = shape.polygon;
        common.spanLength = shape.spanLength;
        for (size_t i = 0; i < common.surface.size() && common.surface.size() == common.polygon.size(); i++)
            common.surface[i] = {common.polygon[i].x, common.surface[i].y, common.polygon[i].y};
        shapes.asAuthored = !PieceFit::Differs(authored, common);
        if (!shapes.asAuthored) {
            for (MeshRenderer* renderer : drawn)
                shapes.meshes.push_back(std::make_shared<Mesh>(
                    "Fitted piece", PieceFit::Fit(renderer->mesh->Data(), authored, common)));
            for (MeshCollider* collider : solid) {
                MeshData shape = PieceFit::Fit(collider->Shape()->Points(), authored, common);
                shapes.solids.push_back(collider->Shape()->Convex() ? CollisionShape::Hull(shape)
                                                                    : CollisionShape::Triangles(shape));
            }
        }
    }
    if (shapes.asAuthored) return;
    for (size_t i = 0; i < drawn.size(); i++) drawn[i]->mesh = shapes.meshes[i];
    for (size_t i = 0; i < solid.size(); i++) solid[i]->SetShape(shapes.solids[i]);
}

SceneObject* PieceModels::CreateGhost(const Piece& piece, const std::shared_ptr<Material>& material) {
    SceneObject* ghost = Create(piece, nullptr);
    if (!ghost) return nullptr;
    MakeLifeless(*ghost);
    for (MeshRenderer* renderer : ghost->AllInChildren<MeshRenderer>()) {
        renderer->materials.assign(std::max<size_t>(renderer->materials.size(), 1), material);
        renderer->options.castShadows = CastShadows::Off;
    }
    return ghost;
}

std::shared_ptr<const StillLook> PieceModels::LookOf(const Piece& piece, SceneObject& parent) {
    auto [look, isNew] = looks.try_emplace(KeyOf(piece));
    if (!isNew) return look->second;
    if (SceneObject* model = Create(piece, &parent)) {
        model->SetLocalScale(Vec3(1)); // the scale is applied where the look is shown
        look->second = StillLook::Of(*model);
        model->DestroyNow();
    }
    return look->second;
}
