// The player's ears: usually on the camera's object.
#pragma once

#include "engine/ListedComponent.h"

namespace Pendra::Engine {

class AudioListener final : public ListedComponent<AudioListener> {
public:
    // The one that hears, or null; then only two-dimensional sounds are heard.
    static AudioListener* Current() { return AllEnabled().empty() ? nullptr : AllEnabled().back(); }
};

}  // namespace Pendra::Engine
