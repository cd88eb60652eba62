/*
 * Keeps a path's length apart from its points; only recalculating, clearing and cutting renew it.
 */
#include "golf/physics/GolfBallPath.h"

#include <stdexcept>

namespace Pendra::Physics {

void GolfBallPath::RecalculatePathLength() {
    pathLength = 0;
    for (std::size_t i = 1; i < path.size(); ++i) {
        pathLength += Distance(path[i - 1], path[i]);
    }
}

void GolfBallPath::Clear() {
    path.clear();
    pathLength = 0;
}

// With the count as index all points stay, with 0 none do.
void GolfBallPath::ClearAfter(int index) {
    if (index < 0 || index > Count()) {
        throw std::out_of_range("The path has no such point.");
    }
    path.resize(static_cast<std::size_t>(index));
    RecalculatePathLength();
}

}  // namespace Pendra::Physics
