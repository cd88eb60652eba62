// Where an object is, and its place in the tree of objects.
#pragma once

#include <string_view>
#include <vector>

#include "engine/Component.h"
#include "engine/rendering/Matrix.h"

namespace Pendra::Engine {

class Scene;

// Every object has exactly one. Local values are relative to the parent; the others are in the world. Angles are in
// degrees and turn about Z, then X, then Y.
class Transform final : public Component {
public:
    float3 LocalPosition() const { return localPosition; }
    quaternion LocalRotation() const { return localRotation; }
    float3 LocalScale() const { return localScale; }
    float3 LocalEulerAngles() const;
    void SetLocalPosition(float3 position);
    void SetLocalRotation(quaternion rotation);
    void SetLocalScale(float3 scale);
    void SetLocalEulerAngles(float3 degrees);

    float3 Position() const;
    quaternion Rotation() const;
    float3 EulerAngles() const;
    float3 LossyScale() const;  // exact only while no parent shears
    void SetPosition(float3 position);
    void SetRotation(quaternion rotation);
    void SetEulerAngles(float3 degrees);
    void SetPositionAndRotation(float3 position, quaternion rotation);

    float3 Right() const { return Rotate(Rotation(), {1, 0, 0}); }
    float3 Up() const { return Rotate(Rotation(), {0, 1, 0}); }
    float3 Forward() const { return Rotate(Rotation(), {0, 0, 1}); }
    // Turns Forward to the point; a point at the own position changes nothing.
    void LookAt(float3 point, float3 up = {0, 1, 0});

    const Matrix& LocalToWorld() const;
    // Changes whenever LocalToWorld may have changed, also through a parent.
    std::uint32_t Version() const;

    float3 TransformPoint(float3 local) const;
    float3 TransformDirection(float3 local) const { return Rotate(Rotation(), local); }
    float3 InverseTransformPoint(float3 world) const;  // 0 along an axis that is scaled to nothing
    float3 InverseTransformDirection(float3 world) const { return Rotate(Conjugate(Rotation()), world); }

    Transform* Parent() const { return parent; }  // null at the root of a scene
    Transform& Root() const;
    // Becomes the new parent's last child, or with null a root of its scene. It keeps its place in the world, or else
    // its local values.
    void SetParent(Transform* newParent, bool keepWorldPlace = true);
    bool IsChildOf(const Transform& other) const;  // or the other itself

    int ChildCount() const { return static_cast<int>(children.size()); }
    Transform& Child(int index) const { return *children.at(static_cast<std::size_t>(index)); }
    // A copy, so that a loop over them may destroy or move them.
    std::vector<Transform*> Children() const { return children; }
    // The child at a path of names such as "Panel/Title", or null.
    Transform* Find(std::string_view path) const;
    // This one or the first below it that has the name, or null. All below one child come before the next child.
    Transform* FindInTree(std::string_view name);

    int SiblingIndex() const;
    void SetSiblingIndex(int index);  // too large an index means the last place
    void SetAsFirstSibling() { SetSiblingIndex(0); }
    void SetAsLastSibling();

    // Told of every object that gets another parent or another place among its siblings, before and after. For layouts.
    using TreeListener = void (*)(Transform& moved);
    static void SetTreeListener(TreeListener listener) { treeListener = listener; }

private:
    friend class CopiedObjects;
    friend class GameObject;
    friend class Lifecycle;
    friend class Scene;

    explicit Transform(Engine::GameObject& object) : Component(object, TypeOf<Transform>()) {}

    std::vector<Transform*>& Siblings() const;
    void JoinSiblings();
    void Changed();
    void ComputeWorld() const;
    void LeaveSiblings();
    void TellTreeListener() {
        if (treeListener) treeListener(*this);
    }

    static inline TreeListener treeListener = nullptr;

    float3 localPosition{}, localScale{1, 1, 1};
    quaternion localRotation{};
    Transform* parent = nullptr;
    std::vector<Transform*> children;

    // The world's values are worked out when somebody asks for them.
    mutable bool worldIsStale = true;  // and then so it is for all children
    mutable std::uint32_t version = 0;
    mutable int siblingIndex = 0;  // where it was last; siblings may have left since
    mutable quaternion worldRotation{};
    mutable Matrix world;
};

}  // namespace Pendra::Engine
