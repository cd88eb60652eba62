// Values of golf records as text, for logs.
#pragma once

#include <charconv>
#include <concepts>
#include <iterator>
#include <string>

#include "math/Vectors.h"

namespace Pendra::Physics {

// The shortest text that reads back as the same number.
template <class Number>
requires std::integral<Number> || std::floating_point<Number> std::string ValueText(Number value) {
    if constexpr (std::same_as<Number, bool>) {
        return value ? "true" : "false";
    } else {
        char digits[32];
        return {digits, std::to_chars(digits, std::end(digits), value).ptr};
    }
}
inline std::string ValueText(const std::string& value) {
    return value;
}
inline std::string ValueText(float2 v) {
    return "(" + ValueText(v.x) + ", " + ValueText(v.y) + ")";
}
inline std::string ValueText(float3 v) {
    return "(" + ValueText(v.x) + ", " + ValueText(v.y) + ", " + ValueText(v.z) + ")";
}
template <class Record>
requires requires(const Record& record) {
    record.ToString();
}
std::string ValueText(const Record& record) {
    return record.ToString();
}

}  // namespace Pendra::Physics
