// What the records of the game's content have in common: items, offers, lockers, rewards.
#pragma once

#include <string>

#include "base/Ref.h"

namespace Pendra::Engine {
class Sprite;
}

namespace Pendra::Core {

class IHasID {
public:
    virtual ~IHasID() = default;
    // The same text as the backend uses.
    virtual const std::string& ID() const = 0;
    virtual void SetID(std::string id) = 0;
};

class IHasSprite {
public:
    virtual ~IHasSprite() = default;
    virtual Ref<Engine::Sprite> Sprite() const = 0;  // for lists and cards
};

class IHasBigSprite {
public:
    virtual ~IHasBigSprite() = default;
    virtual Ref<Engine::Sprite> BigSprite() const = 0;  // for detail views
};

}  // namespace Pendra::Core
