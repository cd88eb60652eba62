// Lets scene files say what happens: {"target": "Systems", "action": "SetOwnerSceneAsActive"}.
#pragma once

#include <string>

#include "base/Fields.h"
#include "base/Ref.h"

namespace Pendra::Utilities {

// A component with things that files may ask of it.
class IActionTarget {
public:
    virtual ~IActionTarget() = default;
    // False if it knows no action of this name.
    virtual bool RunAction(const std::string& action) = 0;
};

struct WiredAction {
    Ref<IActionTarget> target;
    std::string action;

    void Run() const;  // a target that is gone, or does not know the action, is logged

    static constexpr auto Fields() {
        return FieldsOf(Field{"target", &WiredAction::target}.Required(),
                        Field{"action", &WiredAction::action}.Required());
    }
};

}  // namespace Pendra::Utilities
