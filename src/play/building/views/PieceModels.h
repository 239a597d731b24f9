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

/// Makes models of structures, fitted to the shape of their place on the moon. Pieces of nearly the same
/// shape share meshes, so a whole base needs only a few. Many pieces are stretched a little to get their own
/// size.
class PieceModels {
public:
    struct Piece {
        int kind = 0, style = 0;
        std::shared_ptr<const VaelFoundationModule> module; ///< fitted to its place; null for machines
        float raised = 0; ///< metres from the ground up to a piece on legs or piers; 0 without
        VaelEdgeRailing::Joint start, end; ///< how a railing joins its neighbours
    };

    /// Returns a new object, inactive until the caller activates it; none for a kind without a model.
    SceneObject* Create(const Piece& piece, SceneObject* parent);
    /// Like `Create`, but the object is only drawn, and all of it in this material.
    SceneObject* CreateGhost(const Piece& piece, const std::shared_ptr<Material>& material);
    /// Returns how the piece is drawn while nobody is near it; none for a kind without a model.
    std::shared_ptr<const StillLook> LookOf(const Piece& piece, SceneObject& parent);

    /// A text that is the same for all pieces of one kind, one style and nearly the same shape. They share
    /// their meshes.
    static std::string KeyOf(const Piece& piece);
    /// The scale that a model with shared meshes needs to get the piece's own size.
    static Vec3 ScaleOf(const Piece& piece);

private:
    struct Shapes {
        bool asAuthored = false; ///< the original meshes fit, and both lists are empty
        std::vector<std::shared_ptr<Mesh>> meshes;
        std::vector<CollisionShape::Pointer> solids;
    };
    void Fit(SceneObject& model, const Piece& piece);
    static void Raise(SceneObject& model, const VaelDepotBuildDefinition& definition, float height);

    std::unordered_map<std::string, Shapes> fitted;
    std::unordered_map<std::string, std::shared_ptr<const StillLook>> looks;
};
