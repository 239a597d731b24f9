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

using Module = VaelFoundationModule;

static constexpr float Alike = 0.01f;   // metres by which pieces may differ that share a mesh
static constexpr float LegStep = 0.25f; // metres; what is too long ends in the ground, which is uneven

static int LegSteps(float height) { return int(std::ceil(height / LegStep)) + 1; }

std::string PieceModels::KeyOf(const Piece& piece) {
    std::string key = std::to_string(piece.kind) + "/" + std::to_string(piece.style);
    if (piece.raised > 0) key += "+" + std::to_string(LegSteps(piece.raised));
    if (!piece.module) return key;
    auto add = [&](float value) { key += "," + std::to_string(std::lround(value / Alike)); };
    const Module& module = *piece.module;
    for (Vec2 p : module.polygon) add(p.x), add(p.y);
    for (Vec3 p : module.surface) add(p.y);
    for (Vec3 p : module.junctionDirections) add(p.x), add(p.y), add(p.z);
    add(module.spanLength), add(module.high);
    for (const VaelEdgeRailing::Joint* joint : {&piece.start, &piece.end}) {
        if (!joint->post) key += "|";
        if (!joint->Joined()) continue;
        for (Vec3 p : {joint->next, joint->offset, joint->nextUp}) add(p.x), add(p.y), add(p.z);
    }
    return key;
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
    object.SetLocalScale(Vec3(definition->scale));
    if (piece.module && definition->module && PieceFit::Differs(*definition->module, *piece.module))
        Fit(object, piece);
    if (piece.raised > 0) Raise(object, *definition, float(LegSteps(piece.raised)) * LegStep);
    if (auto* railing = object.Get<VaelEdgeRailing>(); railing && piece.module)
        railing->Build(piece.module->spanLength, piece.module->high, piece.start, piece.end);
    return &object;
}

/// It stands on legs, and belts pass where its plinth would be.
void PieceModels::Raise(SceneObject& model, const VaelDepotBuildDefinition& definition, float height) {
    SceneObject *body = model.FindDeep("Model"), *raised = model.FindDeep(definition.raisedModel);
    if (!body || !raised) return;
    body->Get<MeshRenderer>()->SetEnabled(false);
    raised->SetActive(true);
    if (SceneObject* legs = model.FindDeep("Legs")) { // a metre long, as made
        legs->SetActive(true);
        legs->SetLocalScale({1, legs->LocalPosition().y + height, 1});
    }
    for (Component* part : model.Components()) {
        auto* box = dynamic_cast<BoxCollider*>(part);
        if (!box) continue;
        float top = box->Centre().y + box->Size().y / 2, bottom = box->Centre().y - box->Size().y / 2;
        if (definition.raisedBottom >= top) {
            box->SetEnabled(false);
        } else if (definition.raisedBottom > bottom) {
            Vec3 centre = box->Centre(), size = box->Size();
            centre.y = (top + definition.raisedBottom) / 2, size.y = top - definition.raisedBottom;
            box->SetBox(centre, size);
        }
    }
}

void PieceModels::Fit(SceneObject& model, const Piece& piece) {
    const Module& authored = *BuildCatalogue::Find(piece.kind)->module;
    Shapes& shapes = fitted[KeyOf(piece)];
    size_t mesh = 0, solid = 0;
    model.ForEach<MeshRenderer>([&](MeshRenderer& renderer) {
        if (mesh == shapes.meshes.size())
            shapes.meshes.push_back(std::make_shared<Mesh>(
                "Fitted piece", PieceFit::Fit(renderer.mesh->Data(), authored, *piece.module)));
        renderer.mesh = shapes.meshes[mesh++];
    });
    model.ForEach<MeshCollider>([&](MeshCollider& collider) {
        if (solid == shapes.solids.size()) {
            MeshData shape = PieceFit::Fit(collider.Shape()->Points(), authored, *piece.module);
            shapes.solids.push_back(collider.Shape()->Convex() ? CollisionShape::Hull(shape)
                                                               : CollisionShape::Triangles(shape));
        }
        collider.SetShape(shapes.solids[solid++]);
    });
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
        model->SetLocalScale(Vec3(1)); // its place has the scale
        look->second = StillLook::Of(*model);
        model->DestroyNow();
    }
    return look->second;
}
