/*
 * Turns a level into JSON text and back by way of its field list. Reading ends with a step over
 * the foliage, so levels read in any other way have to link their fragments themselves.
 */
#include "golf/physics/PhysicsLevel.h"

#include "base/JsonRecords.h"

namespace Pendra::Physics {

std::string PhysicsLevel::Export(const PhysicsLevel& level) {
    return ToJson(level, {.indented = true, .capitalComponents = true});
}

PhysicsLevel PhysicsLevel::Import(std::string_view text, std::string source) {
    const JsonDocument document(text, {.source = std::move(source)});
    const auto surfaces = document.Root().Member("levelSurfaces");
    // Has to be caught before the fields are read.
    if (surfaces && surfaces->IsNull()) {  // it may be missing, though
        surfaces->Fail("expected a list");
    }
    PhysicsLevel level;
    ReadJson(document.Root(), level);
    for (Foliage& foliage : level.foliages) {
        foliage.LinkFragments();
    }
    return level;
}

}  // namespace Pendra::Physics
