// What a room does to a sound: it comes back from the walls, softer and duller each time.
#pragma once

#include <vector>

namespace Pendra::Engine {

// Adds that much of it. In a loop the end is still heard in the beginning.
void AddRoom(std::vector<float>& samples, float share, float rate, bool isLoop);

}  // namespace Pendra::Engine
