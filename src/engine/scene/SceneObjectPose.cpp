#include "engine/scene/SceneObject.h"

namespace engine {
namespace {

std::vector<SceneObject*>& MovedBy(int watcher) {
    static std::vector<SceneObject*> moved[2];
    return moved[watcher];
}

} // namespace

// If an object's world pose isn't known, those of its descendants aren't either. So this can stop at such an
// object.
void SceneObject::Moved(uint8_t except) {
    if (uint8_t tell = watched & ~queued & ~except) {
        queued |= tell;
        for (int watcher = 0; watcher < 2; watcher++) {
            if (tell & (1 << watcher)) MovedBy(watcher).push_back(this);
        }
    }
    if (!posed) return;
    posed = false;
    for (SceneObject* child = firstChild; child; child = child->next) child->Moved();
}

void SceneObject::ComputeWorld() const {
    Mat3 basis = glm::mat3_cast(localRotation);
    basis[0] *= localScale.x;
    basis[1] *= localScale.y;
    basis[2] *= localScale.z;
    if (!parent) {
        world = {localPosition, basis, localRotation};
    } else {
        const WorldPose& under = parent->World();
        world.position = under.position + glm::dmat3(under.basis) * localPosition;
        world.basis = under.basis * basis;
        world.rotation = under.rotation * localRotation;
    }
    posed = true;
}

void SceneObject::SetLocalPosition(DVec3 position) {
    if (position == localPosition) return;
    localPosition = position;
    Moved();
}

void SceneObject::SetLocalRotation(Quat rotation) {
    if (rotation == localRotation) return;
    localRotation = rotation;
    Moved();
}

void SceneObject::SetLocalScale(Vec3 scale) {
    if (scale == localScale) return;
    localScale = scale;
    Moved();
}

void SceneObject::SetLocalPose(DVec3 position, Quat rotation) {
    SetLocalPose(position, rotation, localScale);
}

void SceneObject::SetLocalPose(DVec3 position, Quat rotation, Vec3 scale) {
    if (position == localPosition && rotation == localRotation && scale == localScale) return;
    localPosition = position;
    localRotation = rotation;
    localScale = scale;
    Moved();
}

namespace {
// Returns zeros if a scale is zero, where there is no inverse. With infinities, a position set meanwhile
// would stay infinite even after the scale is changed again.
glm::dmat3 InverseOf(const Mat3& basis) {
    glm::dmat3 exact(basis);
    return glm::determinant(exact) == 0 ? glm::dmat3(0) : glm::inverse(exact);
}
DVec3 Under(const SceneObject::WorldPose& parent, DVec3 position) {
    return InverseOf(parent.basis) * (position - parent.position);
}
} // namespace

void SceneObject::SetPosition(DVec3 position) {
    SetLocalPosition(parent ? Under(parent->World(), position) : position);
}

void SceneObject::SetRotation(Quat rotation) {
    SetLocalRotation(parent ? Normalize(Inverse(parent->World().rotation) * rotation) : rotation);
}

void SceneObject::SetPose(DVec3 position, Quat rotation) {
    if (!parent) return SetLocalPose(position, rotation);
    const WorldPose& under = parent->World();
    SetLocalPose(Under(under, position), Normalize(Inverse(under.rotation) * rotation));
}

void SceneObject::SetSimulatedPose(DVec3 position, Quat rotation) {
    const WorldPose* under = parent ? &parent->World() : nullptr;
    localPosition = under ? Under(*under, position) : position;
    localRotation = under ? Normalize(Inverse(under->rotation) * rotation) : rotation;
    Moved(uint8_t(Watch::Physics));
}

Vec3 SceneObject::Scale() const {
    Mat3 own = glm::transpose(glm::mat3_cast(World().rotation)) * World().basis;
    return {own[0][0], own[1][1], own[2][2]};
}

Vec3 SceneObject::PointToWorld(Vec3 point) const {
    return Vec3(World().position + DVec3(World().basis * point));
}
Vec3 SceneObject::PointToLocal(Vec3 point) const { return Vec3(Under(World(), point)); }
Vec3 SceneObject::VectorToWorld(Vec3 vector) const { return World().basis * vector; }
Vec3 SceneObject::VectorToLocal(Vec3 vector) const { return Vec3(InverseOf(World().basis) * DVec3(vector)); }

Mat4 SceneObject::MatrixFrom(DVec3 eye) const {
    const WorldPose& pose = World();
    Mat4 matrix(pose.basis);
    matrix[3] = Vec4(Vec3(pose.position - eye), 1);
    return matrix;
}

void SceneObject::WatchPose(Watch by, bool on) {
    if (on)
        watched |= uint8_t(by);
    else
        watched &= ~uint8_t(by);
    if (on) World(); // computes the parents' poses, too: only then does their `Moved` reach this object
}

void SceneObject::DropEndedFromMoved() {
    for (int watcher = 0; watcher < 2; watcher++) {
        std::erase_if(MovedBy(watcher), [](SceneObject* object) { return object->ended; });
    }
}

std::vector<SceneObject*> SceneObject::TakeMoved(Watch by) {
    int watcher = by == Watch::Physics ? 0 : 1;
    std::vector<SceneObject*> moved;
    moved.swap(MovedBy(watcher));
    std::erase_if(moved, [&](SceneObject* object) {
        object->queued &= ~uint8_t(by);
        return object->doomed || !(object->watched & uint8_t(by));
    });
    for (SceneObject* object : moved) object->World();
    return moved;
}

} // namespace engine
