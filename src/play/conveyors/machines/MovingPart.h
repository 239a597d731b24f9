#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

/// A moving part of a model, which remembers its place at rest: where the model has it. If the model lacks
/// the part, nothing moves.
class MovingPart {
public:
    MovingPart() = default;
    MovingPart(SceneObject* part) : part(part) {
        if (!part) return;
        position = part->LocalPosition();
        rotation = part->LocalRotation();
        scale = part->LocalScale();
    }
    MovingPart(const Ref<SceneObject>& part) : MovingPart(part.Get()) {}

    explicit operator bool() const { return bool(part); }
    SceneObject* operator->() const { return part.Get(); }

    // `Turn`, `Move` and `Stretch` start from the part's pose at rest.
    void Turn(Vec3 axis, float degrees) const {
        if (part) part->SetLocalRotation(rotation * AxisTurn(axis, degrees));
    }
    void Move(Vec3 by) const {
        if (part) part->SetLocalPosition(DVec3(position + by));
    }
    void Stretch(Vec3 by) const {
        if (part) part->SetLocalScale(scale * by);
    }
    void Show(bool shown) const {
        if (part) part->SetActive(shown);
    }

    Vec3 position{0};
    Quat rotation{1, 0, 0, 0};
    Vec3 scale{1};

private:
    Ref<SceneObject> part;
};
