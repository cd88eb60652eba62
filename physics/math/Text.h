// Wide values as text, for logs and debuggers.
#pragma once

#include <string>

#include "physics/math/QuaternionWide.h"
#include "physics/math/Symmetric3x3.h"
#include "physics/math/Vector2Wide.h"
#include "physics/math/Vector4Wide.h"

namespace TorvekUtilities {

// Turns lanes, wide vectors, a wide rotation and a narrow symmetric matrix into strings, a wide
// vector as one bracketed group of lanes per component rather than one vector per lane.
std::string ToString(float4 lanes);  // (1, 2, 3, 4)
std::string ToString(const Vector2Wide& vector);
std::string ToString(const Vector3Wide& vector);
std::string ToString(const Vector4Wide& vector);
std::string ToString(const QuaternionWide& rotation);
std::string ToString(const Symmetric3x3& matrix);

}  // namespace TorvekUtilities
