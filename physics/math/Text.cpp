/*
 * Turns wide vectors, quaternions and a symmetric matrix into readable text. Single numbers go
 * through Text, and four lanes form one group in parentheses. The wide types join one group per
 * component, so their output runs by component first and by lane second.
 */
#include "physics/math/Text.h"

#include <charconv>

namespace TorvekUtilities {

namespace {

// The shortest text that reads back as the same number.
std::string Text(float number) {
    // Ample for a float's shortest form, such as the 14 characters of -1.1754944e-38. The end
    // comes from ptr, as to_chars writes no terminator.
    char digits[32];
    return {digits, std::to_chars(digits, std::end(digits), number).ptr};
}

}  // namespace

std::string ToString(float4 lanes) {
    return "(" + Text(lanes[0]) + ", " + Text(lanes[1]) + ", " + Text(lanes[2]) + ", " + Text(lanes[3]) + ")";
}
std::string ToString(const Vector2Wide& v) {
    return "<" + ToString(v.X) + ", " + ToString(v.Y) + ">";
}
std::string ToString(const Vector3Wide& v) {
    return "<" + ToString(v.X) + ", " + ToString(v.Y) + ", " + ToString(v.Z) + ">";
}
std::string ToString(const Vector4Wide& v) {
    return "<" + ToString(v.X) + ", " + ToString(v.Y) + ", " + ToString(v.Z) + ", " + ToString(v.W) + ">";
}
std::string ToString(const QuaternionWide& q) {
    return "{ [" + ToString(q.X) + "], [" + ToString(q.Y) + "], [" + ToString(q.Z) + "], [" + ToString(q.W) + "] }";
}
std::string ToString(const Symmetric3x3& m) {
    return "x: " + Text(m.XX) + ", y: " + Text(m.YX) + ", " + Text(m.YY) + ", z: " + Text(m.ZX) + ", " + Text(m.ZY) +
           ", " + Text(m.ZZ);
}

}  // namespace TorvekUtilities
