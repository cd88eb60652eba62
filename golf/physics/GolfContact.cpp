/*
 * Turns the engine's contact manifolds into enter, stay and exit events for registered
 * collidables. HandleManifold compares a pair's feature ids with those it had before and raises
 * enter or stay at once. Flush belongs after the manifolds of a step: it raises the exits of pairs
 * that were not renewed and takes in the new ones. Separately, LevelSeams changes manifolds so
 * that a rolling ball doesn't catch on edges in the ground.
 */
#include "golf/physics/GolfContact.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <utility>

#include "golf/physics/RecordText.h"

namespace Pendra::Physics {

using TorvekPhysics::CollidablePair;
using TorvekPhysics::CollidableReference;

std::string GolfContact::ToString() const {
    return "pair:" + pair.ToString() + " p:" + ValueText(position) + " n:" + ValueText(normal) +
           " v:" + ValueText(velocity);
}

void GolfContactEventsHandler::RegisterListener(CollidableReference collidable) {
    // A second entry for the same collidable would raise each of its events twice.
    if (std::ranges::find(listeners, collidable, &Listener::collidable) == listeners.end()) {
        listeners.push_back({collidable, {}, {}});
    }
}

void GolfContactEventsHandler::UnregisterListener(CollidableReference collidable) {
    std::erase_if(listeners, [&](const Listener& listener) { return listener.collidable == collidable; });
}

template <class Manifold>
void GolfContactEventsHandler::HandleManifold(const CollidablePair& pair, const Manifold& manifold) {
    // If both sides of the pair are listeners, each raises its own events. Handlers must not
    // register or unregister listeners, as that would change the list under this loop.
    for (Listener& listener : listeners) {
        if (listener.collidable == pair.A) {
            HandleManifold(listener, pair.B, pair, manifold);
        } else if (listener.collidable == pair.B) {
            HandleManifold(listener, pair.A, pair, manifold);
        }
    }
}

template <class Manifold>
void GolfContactEventsHandler::HandleManifold(Listener& listener, CollidableReference other, const CollidablePair& pair,
                                              const Manifold& manifold) {
    const auto found = std::ranges::find(listener.collisions, other, &EventCollisionData::collidable);
    const bool isKnown = found != listener.collisions.end();
    if (manifold.Count == 0) {  // near, but apart
        if (isKnown) {
            // The record isn't renewed, so Flush can drop it. Until then the zero count makes a
            // new touch raise enter again.
            found->contactCount = 0;
        }
        return;
    }

    EventCollisionData now{other, pair, true, manifold.Count, {}};
    for (int i = 0; i < manifold.Count; ++i) {
        now.featureIds[i] = manifold.FeatureId(i);
    }
    EventCollisionData before;
    if (isKnown) {
        // The record is replaced before any event is raised; the code below works on local copies
        // only.
        before = std::exchange(*found, now);
    } else {
        listener.pending.push_back(now);
    }

    // Ids 3 and 5 followed by 5 and 7 raise one enter, for 7, and no stay. If only 5 is left, a
    // single stay is raised, with the first contact.
    bool isAllKnown = true;
    for (int i = 0; i < manifold.Count; ++i) {
        const std::span known(before.featureIds, static_cast<std::size_t>(before.contactCount));
        if (std::ranges::find(known, now.featureIds[i]) == known.end()) {
            isAllKnown = false;
            RaiseContact(OnCollisionEnter, pair, manifold, i);
        }
    }
    if (isAllKnown) {
        RaiseContact(OnCollisionStay, pair, manifold, 0);
    }
}

// The templates are defined in this source file, so other files can link only to the manifold
// types instantiated here.
template void GolfContactEventsHandler::HandleManifold(const CollidablePair&,
                                                       const TorvekPhysics::ConvexContactManifold&);
template void GolfContactEventsHandler::HandleManifold(const CollidablePair&,
                                                       const TorvekPhysics::NonconvexContactManifold&);

template <class Manifold>
void GolfContactEventsHandler::LevelSeams(const CollidablePair& pair, Manifold& manifold) const {
    constexpr float seamHeight = 0.01f;  // metres; the land also bends a little from one step to the next
    if (!rolledGround || pair.B.Mobility() != TorvekPhysics::CollidableMobility::Static) {
        return;
    }
    const auto& [point, normal] = *rolledGround;
    const float3 ball = bodies->GetBodyReference(pair.A.BodyHandle()).Pose().Position;
    for (int i = 0; i < manifold.Count; ++i) {
        auto& contact = manifold.Contacts[i];
        // The distance of the contact from the ground's plane, which takes a normal of length 1.
        // Contacts further off, such as a wall's, keep their own normal.
        if (std::abs(Dot(ball + contact.Offset - point, normal)) > seamHeight) {
            continue;
        }
        // For a sphere, depth and distance to the contact add up to the radius. With depth 0.001,
        // offset (0.012, -0.016, 0) and an upward normal, the radius is 0.021 and the new depth
        // 0.021 - 0.016 = 0.005.
        const float radius = contact.Depth + Length(contact.Offset);
        contact.Depth = radius + Dot(contact.Offset, normal);
        if constexpr (Manifold::Convex) {
            // The normal is shared, so one contact near the plane sets it for the whole manifold.
            manifold.Normal = normal;
        } else {
            contact.Normal = normal;
        }
    }
}

template void GolfContactEventsHandler::LevelSeams(const CollidablePair&, TorvekPhysics::ConvexContactManifold&) const;
template void GolfContactEventsHandler::LevelSeams(const CollidablePair&,
                                                   TorvekPhysics::NonconvexContactManifold&) const;

void GolfContactEventsHandler::Flush() {
    for (Listener& listener : listeners) {
        // Going backwards, the last record that fills a gap has already been checked.
        for (std::size_t i = listener.collisions.size(); i-- > 0;) {
            if (std::exchange(listener.collisions[i].fresh, false)) {
                continue;
            }
            const CollidablePair pair = listener.collisions[i].pair;
            listener.collisions[i] = listener.collisions.back();
            listener.collisions.pop_back();
            OnCollisionExit.Raise(ContactOf(pair));
        }
        // New pairs join still marked fresh, so they outlast the next Flush even if they aren't
        // touched again.
        listener.collisions.insert(listener.collisions.end(), listener.pending.begin(), listener.pending.end());
        listener.pending.clear();
    }
}

// Raises no exits and keeps the listeners; whatever still touches raises enter again.
void GolfContactEventsHandler::Reset() {
    rolledGround.reset();
    for (Listener& listener : listeners) {
        listener.collisions.clear();
        listener.pending.clear();
    }
}

template <class Manifold>
void GolfContactEventsHandler::RaiseContact(const Event<GolfContact>& event, const CollidablePair& pair,
                                            const Manifold& manifold, int contact) const {
    GolfContact raised = ContactOf(pair);
    raised.position += manifold.Contacts[contact].Offset;
    raised.normal = manifold.ContactNormal(contact);
    raised.depth = manifold.Contacts[contact].Depth;
    event.Raise(raised);
}

GolfContact GolfContactEventsHandler::ContactOf(const CollidablePair& pair) const {
    // A must be a body, even where the listener is B. The position is the body's own until
    // RaiseContact adds the offset; exits keep it so.
    const TorvekPhysics::BodyReference body = bodies->GetBodyReference(pair.A.BodyHandle());
    return {.pair = pair, .position = body.Pose().Position, .velocity = body.Velocity().Linear};
}

}  // namespace Pendra::Physics
