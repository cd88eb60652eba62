// The least and the most that a value may be, such as a match's wind speed.
#pragma once

#include "base/Fields.h"

namespace Pendra::Utilities {

template <class T>
struct RangedValue {
    T min{};
    T max{};

    bool operator==(const RangedValue&) const = default;

    static constexpr auto Fields() {
        return FieldsOf(Field{"min", &RangedValue::min}, Field{"max", &RangedValue::max});
    }
};

}  // namespace Pendra::Utilities
