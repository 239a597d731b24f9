#include "play/player/body/VaelAstronautRagdoll.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/Joint.h"
#include "engine/physics/SphereCollider.h"
#include "play/tools/pose/PoseMaths.h"
#include "play/tools/pose/VaelGloveArm.h"
#include "rules/numbers/Layers.h"

#include <random>

namespace {

enum class Kind : uint8_t { Root, Spine, Neck, Shoulder, Elbow, Hip, Knee };
struct Row {
    BoneRole bone;
    int parent; ///< the row in `Layout` of the part to which this one is joined
    float mass; ///< kilograms
    Kind kind;
    BoneRole tip; ///< the bone towards which a limb points; not used for hips, chest and head
};
constexpr Row Layout[] = {
    {BoneRole::Hips, -1, 16, Kind::Root, BoneRole::Chest},
    {BoneRole::Chest, 0, 24, Kind::Spine, BoneRole::Neck},
    {BoneRole::Head, 1, 6, Kind::Neck, BoneRole::Head},
    {BoneRole::LeftUpperArm, 1, 3, Kind::Shoulder, BoneRole::LeftLowerArm},
    {BoneRole::LeftLowerArm, 3, 2.5f, Kind::Elbow, BoneRole::LeftHand},
    {BoneRole::RightUpperArm, 1, 3, Kind::Shoulder, BoneRole::RightLowerArm},
    {BoneRole::RightLowerArm, 5, 2.5f, Kind::Elbow, BoneRole::RightHand},
    {BoneRole::LeftUpperLeg, 0, 8, Kind::Hip, BoneRole::LeftLowerLeg},
    {BoneRole::LeftLowerLeg, 7, 5, Kind::Knee, BoneRole::LeftFoot},
    {BoneRole::RightUpperLeg, 0, 8, Kind::Hip, BoneRole::RightLowerLeg},
    {BoneRole::RightLowerLeg, 9, 5, Kind::Knee, BoneRole::RightFoot},
};
constexpr int Trunk = 3; // the rows of hips, chest and head, which come first

constexpr PhysicsMaterial Suit{.dynamicFriction = 1.1f,
                               .staticFriction = 1.3f,
                               .bounce = 0.06f,
                               .frictionCombine = Combine::Maximum,
                               .bounceCombine = Combine::Average};
constexpr float HardLanding = 2.5f;    // m/s; after a harder hit all parts are slowed, or they would slide on
constexpr float StrongestPull = 80;    // m/s²; `Pull` never accelerates the hips more
constexpr float StraightestBend = 140; // degrees by which an elbow or knee can bend

Vec3 RandomInBall() {
    static std::mt19937 random{7};
    std::uniform_real_distribution<float> share(-1, 1);
    for (;;) {
        Vec3 point(share(random), share(random), share(random));
        if (LengthSquared(point) <= 1) return point;
    }
}

} // namespace

// Building

bool VaelAstronautRagdoll::FindBones() {
    bones.assign(size_t(BoneRole::Count), {});
    auto find = [&](BoneRole role) { return bones[size_t(role)] = VaelGloveArm::Bone(*model, role); };
    for (const Row& row : Layout) {
        if (!find(row.bone) && row.bone == BoneRole::Chest)
            bones[size_t(BoneRole::Chest)] = VaelGloveArm::Bone(*model, BoneRole::Spine);
        if (!Bone(row.bone)) return false;
    }
    for (BoneRole role :
         {BoneRole::Neck, BoneRole::LeftHand, BoneRole::RightHand, BoneRole::LeftFoot, BoneRole::RightFoot}) {
        if (!find(role)) return false;
    }
    return true;
}

VaelAstronautRagdoll::Frame VaelAstronautRagdoll::BodyFrame() const {
    Vec3 up = Normalize(Way(*Bone(BoneRole::Hips), *Bone(BoneRole::Neck)));
    Vec3 right =
        Normalize(ProjectOnPlane(Way(*Bone(BoneRole::LeftUpperArm), *Bone(BoneRole::RightUpperArm)), up));
    if (LengthSquared(right) < 0.5f) right = Normalize(ProjectOnPlane(model->RightAxis(), up));
    return {right, up, Cross(right, up)};
}

bool VaelAstronautRagdoll::Start(Vec3 velocity, Vec3 spin, float flail) {
    Stop();
    if (!model || !FindBones()) return false;
    gripped = false;
    Frame frame = BodyFrame();
    for (int i = 0; i < int(std::size(Layout)); i++) AddPart(i, frame);
    for (size_t a = 0; a < colliders.size(); a++) {
        for (size_t b = 0; b < a; b++) Collider::Ignore(*colliders[a], *colliders[b]);
    }
    for (int i = 1; i < int(parts.size()); i++) AddJoint(i, frame);

    Vec3 middle = (parts[0].bone->Position() + parts[1].bone->Position()) * 0.5f;
    for (int i = 0; i < int(parts.size()); i++) {
        Part& part = parts[size_t(i)];
        Vec3 scatter = i < Trunk ? Vec3(0) : RandomInBall() * flail;
        part.lastVelocity = velocity + Cross(spin, part.body->CentreOfMass() - middle) + scatter;
        part.body->SetVelocity(part.lastVelocity);
        part.body->SetSpin(spin);
    }
    return true;
}

void VaelAstronautRagdoll::AddPart(int index, const Frame& frame) {
    const Row& row = Layout[index];
    SceneObject& bone = *Bone(row.bone);
    SceneObject& holder = SceneObject::Create("Ragdoll shapes", &bone);
    AddShapes(index, holder, frame);
    holder.SetLayerOfTree(layer::NeverHit);
    Body& body = bone.Add<Body>();
    body.SetMass(row.mass);
    body.SetDamping(0.02f, 0.35f);
    body.SetPartingSpeed(3);
    parts.push_back({bone, holder, body, bone.LocalPosition()});
}

template <class T, class... A>
void VaelAstronautRagdoll::AddShape(SceneObject& holder, DVec3 at, Quat turn, A... arguments) {
    SceneObject& shape = SceneObject::Create("Shape", &holder);
    shape.SetPose(at, turn);
    Vec3 scale = holder.Scale();
    shape.SetLocalScale(1.0f / glm::max(scale, Vec3(1e-4f)));
    T& collider = shape.Add<T>(Vec3(0), arguments...);
    collider.SetMaterial(Suit);
    colliders.emplace_back(collider);
}

void VaelAstronautRagdoll::AddLimb(SceneObject& holder, DVec3 from, DVec3 to, float radius, float longer) {
    Vec3 way = Way(from, to);
    float length = Length(way);
    Vec3 along = length < 1e-4f ? Up : way / length;
    if (length < 1e-4f) length = 0;
    length += longer;
    AddShape<CapsuleCollider>(holder, from + DVec3(along * (length / 2)), FromTo(Up, along), radius,
                              length + 2 * radius);
}

void VaelAstronautRagdoll::AddShapes(int index, SceneObject& holder, const Frame& frame) {
    auto [right, up, forward] = frame;
    Quat upright = Look(forward, up);
    DVec3 at = holder.ExactPosition();
    switch (Layout[index].bone) {
    case BoneRole::Hips:
        return AddShape<CapsuleCollider>(holder, at + DVec3(up * 0.04f + forward * 0.03f), FromTo(Up, right),
                                         0.19f, 0.5f);
    case BoneRole::Chest: // with the backpack
        AddShape<BoxCollider>(holder, at + DVec3(up * 0.18f), upright, Vec3(0.62f, 0.5f, 0.46f));
        return AddShape<BoxCollider>(holder, at + DVec3(up * 0.08f - forward * 0.36f), upright,
                                     Vec3(0.34f, 0.5f, 0.24f));
    case BoneRole::Head:
        return AddShape<SphereCollider>(holder, at + DVec3(up * 0.15f + forward * 0.03f), upright, 0.25f);
    default:
        break;
    }
    DVec3 tip = At(Layout[index].tip);
    switch (Layout[index].kind) {
    case Kind::Shoulder:
        return AddLimb(holder, at, tip, 0.11f, 0);
    case Kind::Elbow:
        return AddLimb(holder, at, tip, 0.1f, 0.12f);
    case Kind::Hip:
        return AddLimb(holder, at, tip, 0.13f, 0);
    default:
        return AddLimb(holder, at, tip, 0.12f, 0.04f);
    }
}

void VaelAstronautRagdoll::AddJoint(int index, const Frame& frame) {
    const Row& row = Layout[index];
    SceneObject& bone = *parts[size_t(index)].bone;
    const Part& parent = parts[size_t(row.parent)];
    Vec3 tip = Normalize(Way(bone.ExactPosition(), At(row.tip)));
    auto across = [&](Vec3 way) { return Normalize(ProjectOnPlane(way, tip)); };
    auto join = [&](Vec3 twist, Vec3 swing, Joint::Limits limits) {
        bone.Add<Joint>(*parent.body, twist, swing, limits);
    };
    switch (row.kind) {
    case Kind::Root:
        return;
    case Kind::Spine:
        return join(frame.right, frame.forward, {-20, 30, 12, 12});
    case Kind::Neck:
        return join(frame.right, frame.forward, {-30, 30, 25, 30});
    case Kind::Shoulder:
        return join(tip, across(frame.forward), {-30, 30, 80, 80});
    case Kind::Hip:
        return join(tip, across(frame.right), {-15, 15, 70, 40});
    case Kind::Elbow:
    case Kind::Knee:
        break;
    }
    // Elbows bend forwards, knees backwards. The joint's limits count from the present angle, and lie where
    // the limb is straight or folded.
    Vec3 hinge = Normalize(Cross(tip, across(row.kind == Kind::Elbow ? frame.forward : -frame.forward)));
    float bent = SignedAngle(Normalize(Way(*parent.bone, bone)), tip, hinge);
    join(hinge, tip, {Clamp(-bent, -170.0f, 0.0f), Clamp(StraightestBend - bent, 5.0f, 170.0f), 6, 6});
}

void VaelAstronautRagdoll::Stop() {
    // Children first: a joint needs its body, a body its colliders.
    for (auto part = parts.rbegin(); part != parts.rend(); ++part) {
        if (!part->bone) continue;
        if (part->body) part->body->SetKinematic(true);
        if (auto* joint = part->bone->Get<Joint>()) joint->DestroyNow();
        if (part->body) part->body->DestroyNow();
        if (part->shapes) part->shapes->DestroyNow();
        part->bone->SetLocalPosition(part->rest); // the animation only turns bones
    }
    parts.clear();
    colliders.clear();
}

// Falling

float VaelAstronautRagdoll::Fall(float gravity, Vec3& at) {
    float hardest = 0;
    for (size_t i = 0; i < parts.size(); i++) {
        Part& part = parts[i];
        if (!part.body) continue;
        Vec3 velocity = part.body->Velocity();
        part.body->AddAcceleration(-Vec3(Normalize(part.body->ExactPosition())) * gravity);
        float impact = Length(part.lastVelocity - velocity) - Time::PhysicsDelta() * gravity;
        part.lastVelocity = velocity;
        if (i >= Trunk || impact <= hardest) continue;
        hardest = impact;
        at = part.body->Position();
    }
    if (!gripped && hardest > HardLanding) Grip();
    return hardest;
}

void VaelAstronautRagdoll::Grip() {
    gripped = true;
    for (Part& part : parts) part.body->SetDamping(0.7f, 1.6f);
}

void VaelAstronautRagdoll::Pull(DVec3 target, Vec3 velocity, float strength) const {
    Body* hips = Hips();
    if (!hips) return;
    Vec3 pull = Way(hips->ExactPosition(), target) * (strength * strength) -
                (hips->Velocity() - velocity) * (1.6f * strength);
    float length = Length(pull);
    if (!std::isfinite(length)) return; // invalid numbers from a crewmate's computer
    hips->AddAcceleration(length > StrongestPull ? pull * (StrongestPull / length) : pull);
}

void VaelAstronautRagdoll::Ignore(Collider& other, bool ignore) const {
    for (const auto& collider : colliders) {
        if (collider) Collider::Ignore(*collider, other, ignore);
    }
}

float VaelAstronautRagdoll::Speed() const {
    float fastest = 0;
    for (const Part& part : parts) fastest = std::max(fastest, Length(part.body->Velocity()));
    return fastest;
}

Body* VaelAstronautRagdoll::Hips() const { return Active() ? parts[0].body.Get() : nullptr; }
float VaelAstronautRagdoll::Turning() const { return Hips() ? Length(Hips()->Spin()) : 0; }
