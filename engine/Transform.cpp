/*
 * Keeps the local position, rotation and scale as what is stored, and derives the world's values
 * from them on demand. Each setter ends in Changed, which marks this object and those below it as
 * stale; the getters go through ComputeWorld, which first brings the parents up to date. World
 * setters convert into the parent's space and then use the local setters. The tree is held twice,
 * as a parent pointer and as a place in the list that Siblings finds through that pointer, so the
 * two must change together and in the right order.
 */
#include "engine/Transform.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "base/Text.h"
#include "engine/GameObject.h"
#include "engine/Lifecycle.h"
#include "engine/Scene.h"

namespace Pendra::Engine {
namespace {

// 0 along an axis that is scaled to nothing.
float3 Quotient(float3 value, float3 scale) {
    return {scale.x != 0 ? value.x / scale.x : 0, scale.y != 0 ? value.y / scale.y : 0,
            scale.z != 0 ? value.z / scale.z : 0};
}

float3 ColumnOf(const Matrix& matrix, int column) {
    return {matrix.columns[column][0], matrix.columns[column][1], matrix.columns[column][2]};
}

}  // namespace

float3 Transform::LocalEulerAngles() const {
    return ToEulerDegrees(localRotation);
}

void Transform::SetLocalPosition(float3 position) {
    localPosition = position;
    Changed();
}
void Transform::SetLocalRotation(quaternion rotation) {
    localRotation = rotation;
    Changed();
}
void Transform::SetLocalScale(float3 scale) {
    localScale = scale;
    Changed();
}
void Transform::SetLocalEulerAngles(float3 degrees) {
    SetLocalRotation(EulerDegrees(degrees));
}

// Stops at an object that is already stale, since all below it are stale too. That holds because
// ComputeWorld refreshes the parent before the child, so nothing fresh ever stands below something
// stale. Many changes between two reads thus walk the tree only once.
void Transform::Changed() {
    if (!worldIsStale) {
        worldIsStale = true;
        for (Transform* child : children) {
            child->Changed();
        }
    }
}

void Transform::ComputeWorld() const {
    if (worldIsStale) {
        const Matrix local = Placement(localPosition, localRotation, localScale);
        // LocalToWorld also refreshes the parent's worldRotation, which the next line reads
        // directly, so this line has to come first.
        world = parent ? parent->LocalToWorld() * local : local;
        worldRotation = parent ? parent->worldRotation * localRotation : localRotation;
        worldIsStale = false;
        // Counts computations, not changes: three setters followed by one read raise it by one.
        ++version;
    }
}

const Matrix& Transform::LocalToWorld() const {
    ComputeWorld();
    return world;
}

std::uint32_t Transform::Version() const {
    ComputeWorld();
    return version;
}

float3 Transform::Position() const {
    // The last column of the matrix is the translation. A root answers without computing a matrix.
    return parent ? ColumnOf(LocalToWorld(), 3) : localPosition;
}

quaternion Transform::Rotation() const {
    ComputeWorld();
    return worldRotation;
}

float3 Transform::EulerAngles() const {
    return ToEulerDegrees(Rotation());
}

float3 Transform::LossyScale() const {
    const Matrix& matrix = LocalToWorld();
    // Each column is measured along its turned axis, not by its length, so that the sign survives:
    // a scale of -2 along x gives -2, not 2.
    return {Dot(ColumnOf(matrix, 0), Right()), Dot(ColumnOf(matrix, 1), Up()), Dot(ColumnOf(matrix, 2), Forward())};
}

void Transform::SetPosition(float3 position) {
    SetLocalPosition(parent ? parent->InverseTransformPoint(position) : position);
}
void Transform::SetRotation(quaternion rotation) {
    // The conjugate undoes the parent's rotation as long as that is a unit quaternion.
    SetLocalRotation(parent ? Conjugate(parent->Rotation()) * rotation : rotation);
}
void Transform::SetEulerAngles(float3 degrees) {
    SetRotation(EulerDegrees(degrees));
}
void Transform::SetPositionAndRotation(float3 position, quaternion rotation) {
    SetPosition(position);
    SetRotation(rotation);
}

void Transform::LookAt(float3 point, float3 up) {
    const float3 direction = point - Position();
    if (LengthSquared(direction) > 0) {
        SetRotation(LookRotation(direction, up));
    }
}

float3 Transform::TransformPoint(float3 local) const {
    return Engine::TransformPoint(LocalToWorld(), local);
}

// Goes up to the root first and then undoes one object at a time on the way down: position,
// rotation, scale. No matrix has to be inverted. At a root at (1, 0, 0) with scale 2 and no
// rotation, the point (5, 0, 0) becomes (2, 0, 0).
float3 Transform::InverseTransformPoint(float3 world) const {
    const float3 inParent = parent ? parent->InverseTransformPoint(world) : world;
    return Quotient(Rotate(Conjugate(localRotation), inParent - localPosition), localScale);
}

Transform& Transform::Root() const {
    const Transform* root = this;
    while (root->parent) {
        root = root->parent;
    }
    return root->GameObject().Transform();
}

bool Transform::IsChildOf(const Transform& other) const {
    const Transform* ancestor = this;
    while (ancestor && ancestor != &other) {
        ancestor = ancestor->parent;
    }
    return ancestor != nullptr;
}

void Transform::SetParent(Transform* newParent, bool keepWorldPlace) {
    if (newParent == parent) {
        return;
    }
    Engine::GameObject& object = GameObject();
    // All checks come before the first change, so that a throw leaves the tree as it was.
    if (object.destroyed || (newParent && newParent->GameObject().destroyed)) {
        throw std::logic_error(Quoted(object.Path()) + " can't be moved: it or its new parent is destroyed");
    }
    // A loop in the tree would make every walk up the parents endless. IsChildOf also covers the
    // object itself as its new parent.
    if (newParent && newParent->IsChildOf(*this)) {
        throw std::invalid_argument(Quoted(object.Path()) + " can't be moved below itself");
    }
    // Has to be read while the old parent still counts.
    const float3 position = Position(), scale = LossyScale();
    const quaternion rotation = Rotation();

    TellTreeListener();
    // Siblings goes by the parent, so the object leaves the old list before the pointer changes
    // and joins the new one after.
    LeaveSiblings();
    parent = newParent;
    if (newParent && &newParent->GameObject().Scene() != &object.Scene()) {
        Lifecycle::SetScene(object, newParent->GameObject().Scene());
    }
    JoinSiblings();
    if (keepWorldPlace) {
        SetPositionAndRotation(position, rotation);
        // With a scale of 2 in the world, below a parent of scale 4, the local scale becomes 0.5.
        // The field is written directly; Changed below makes up for that, and for the new parent
        // when the local values are kept.
        localScale = newParent ? Quotient(scale, newParent->LossyScale()) : scale;
    }
    Changed();
    TellTreeListener();
    Lifecycle::UpdateActivity(object);
}

Transform* Transform::Find(std::string_view path) const {
    const std::size_t slash = path.find('/');
    const std::string_view name = path.substr(0, slash);
    for (Transform* child : children) {
        if (child->GameObject().Name() == name) {
            if (slash == path.npos) {
                return child;
            }
            // Names may repeat among siblings: if the first "Panel" has no "Title", the next
            // "Panel" is tried.
            if (Transform* found = child->Find(path.substr(slash + 1))) {
                return found;
            }
        }
    }
    return nullptr;
}

Transform* Transform::FindInTree(std::string_view name) {
    if (Name() == name) {
        return this;
    }
    for (Transform* child : children) {
        if (Transform* found = child->FindInTree(name)) {
            return found;
        }
    }
    return nullptr;
}

std::vector<Transform*>& Transform::Siblings() const {
    return parent ? parent->children : GameObject().Scene().roots;
}

int Transform::SiblingIndex() const {
    const std::vector<Transform*>& siblings = Siblings();
    const int count = static_cast<int>(siblings.size());
    // Mostly it is still there, or some before it have left.
    siblingIndex = std::min(siblingIndex, count - 1);
    // Walks down from the remembered place, as siblings that left from before it moved it forward.
    // With 8 siblings, a remembered 5 and two gone, it goes from 5 to 3.
    while (siblingIndex >= 0 && siblings[static_cast<std::size_t>(siblingIndex)] != this) {
        --siblingIndex;
    }
    // Not found on the way down, so it was pushed further back by a move; then the whole list is
    // searched.
    if (siblingIndex < 0) {
        siblingIndex = static_cast<int>(std::ranges::find(siblings, this) - siblings.begin());
    }
    return siblingIndex;
}

void Transform::SetSiblingIndex(int index) {
    std::vector<Transform*>& siblings = Siblings();
    const int last = static_cast<int>(siblings.size()) - 1;
    // SiblingIndex overwrites the remembered index, so the old place is taken before the new one
    // is stored.
    const auto from = siblings.begin() + SiblingIndex();
    siblingIndex = std::clamp(index, 0, last);
    const auto to = siblings.begin() + siblingIndex;
    // Only those between the two places shift by one. Moving A to 2 in A, B, C, D gives B, C, A,
    // D.
    if (from < to) {
        std::rotate(from, from + 1, to + 1);
    } else {
        std::rotate(to, from, from + 1);
    }
    TellTreeListener();
}

void Transform::SetAsLastSibling() {
    SetSiblingIndex(static_cast<int>(Siblings().size()) - 1);
}

void Transform::JoinSiblings() {
    std::vector<Transform*>& siblings = Siblings();
    siblingIndex = static_cast<int>(siblings.size());
    siblings.push_back(this);
}

void Transform::LeaveSiblings() {
    std::vector<Transform*>& siblings = Siblings();
    // Those behind it now remember an index that is one too high, which SiblingIndex puts right
    // when asked.
    siblings.erase(siblings.begin() + SiblingIndex());
}

}  // namespace Pendra::Engine
