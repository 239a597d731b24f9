#pragma once
#include "Game.h"
#include "engine/graphics/StillThings.h"
#include "engine/physics/CollisionShape.h"
#include "play/building/VaelEdgeRailing.h"
#include "rules/building/VaelFoundationModule.h"

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

struct VaelDepotBuildDefinition;

/// Makes models of structures in the shape of their place. Pieces of nearly the same shape share their
/// meshes, each a little stretched, so a whole base needs only a few.
class PieceModels {
public:
    struct Piece {
        int kind = 0, style = 0;
        std::shared_ptr<const VaelFoundationModule> module; ///< fitted; none for machines
        float raised = 0;                                   ///< metres from the ground to what stands on legs
        VaelEdgeRailing::Joint start, end;                  ///< of a railing
    };

    /// A copy that stays inactive until its maker activates it; none for a kind without a model.
    SceneObject* Create(const Piece& piece, SceneObject* parent);
    /// A copy that is only drawn, in one material.
    SceneObject* CreateGhost(const Piece& piece, const std::shared_ptr<Material>& material);
    /// How it looks while nobody is near; none for a kind without a model.
    std::shared_ptr<const StillLook> LookOf(const Piece& piece, SceneObject& parent);

    /// The same for all pieces that can share their meshes.
    static std::string KeyOf(const Piece& piece);
    /// The scale of a model at the piece's place.
    static Vec3 ScaleOf(const Piece& piece);

private:
    struct Shapes {
        bool asAuthored = false; ///< and the lists are empty
        std::vector<std::shared_ptr<Mesh>> meshes;
        std::vector<CollisionShape::Pointer> solids;
    };
    void Fit(SceneObject& model, const Piece& piece);
    static void Raise(SceneObject& model, const VaelDepotBuildDefinition& definition, float height);

    std::unordered_map<std::string, Shapes> fitted;
    std::unordered_map<std::string, std::shared_ptr<const StillLook>> looks;
};
