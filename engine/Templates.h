// The objects that were read from template files; for the engine itself.
#pragma once

#include <string_view>

#include "engine/GameObject.h"

namespace Pendra {
class JsonValue;
}

namespace Pendra::Engine {

class Templates {
public:
    // Null if there is no such file. Throws a JsonError if something is wrong in it.
    static GameObject* Find(std::string_view name);
    // The same for a name in a file, which is wrong if there is none.
    static GameObject& Named(const JsonValue& name);

    static void Reset();
};

}  // namespace Pendra::Engine
