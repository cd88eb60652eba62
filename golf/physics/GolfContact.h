// Tells when something begins to touch, still touches and no longer touches. The ball's bounces and rolls begin here.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/Event.h"
#include "physics/collision/ContactManifold.h"
#include "physics/core/Bodies.h"

namespace Pendra::Physics {

struct GolfContact {
    TorvekPhysics::CollidablePair pair{};  // A is a body
    float3 position{};
    float3 normal{};    // towards A
    float3 velocity{};  // of A when the contact was found
    float depth = 0;    // negative for a contact that is only about to happen

    std::string ToString() const;
};

struct GroundPlane {
    float3 point{}, normal{};
};

// Follows the contacts of the collidables that registered. The narrow phase reports every manifold of a step, then the
// world flushes. Enter and stay are raised during the step and exit in the flush, all on the thread that steps.
class GolfContactEventsHandler {
public:
    Event<GolfContact> OnCollisionEnter;  // for each contact point that was not there in the last manifold
    Event<GolfContact> OnCollisionStay;   // for a pair whose contact points were all there already
    Event<GolfContact> OnCollisionExit;   // has neither normal nor depth

    void Initialize(TorvekPhysics::Bodies& simulationBodies) { bodies = &simulationBodies; }
    void RegisterListener(TorvekPhysics::CollidableReference collidable);
    void UnregisterListener(TorvekPhysics::CollidableReference collidable);

    // What the ball rolls on; none in the air.
    void SetRolledGround(const std::optional<GroundPlane>& value) { rolledGround = value; }
    // Where one piece of ground goes over into the next, the ball finds the next one's edge ahead of it, which would
    // stop it or throw it up. A contact in the plane that it rolls on pushes along that plane's normal instead.
    template <class Manifold>
    void LevelSeams(const TorvekPhysics::CollidablePair& pair, Manifold& manifold) const;

    // For both kinds of manifold.
    template <class Manifold>
    void HandleManifold(const TorvekPhysics::CollidablePair& pair, const Manifold& manifold);
    void Flush();
    // Forgets what touches, without an event.
    void Reset();

private:
    struct EventCollisionData {
        TorvekPhysics::CollidableReference collidable{};  // what the listener touches
        TorvekPhysics::CollidablePair pair{};
        bool fresh = false;  // touched since the last flush
        int contactCount = 0;
        std::int32_t featureIds[4]{};
    };
    struct Listener {
        TorvekPhysics::CollidableReference collidable{};
        std::vector<EventCollisionData> collisions;
        std::vector<EventCollisionData> pending;  // found in this step; they join the others in the flush
    };

    template <class Manifold>
    void HandleManifold(Listener& listener, TorvekPhysics::CollidableReference other,
                        const TorvekPhysics::CollidablePair& pair, const Manifold& manifold);
    template <class Manifold>
    void RaiseContact(const Event<GolfContact>& event, const TorvekPhysics::CollidablePair& pair,
                      const Manifold& manifold, int contact) const;
    GolfContact ContactOf(const TorvekPhysics::CollidablePair& pair) const;

    TorvekPhysics::Bodies* bodies = nullptr;
    std::vector<Listener> listeners;
    std::optional<GroundPlane> rolledGround;
};

}  // namespace Pendra::Physics
