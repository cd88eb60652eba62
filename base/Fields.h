// What a record or a component keeps in files. A type lists its fields once, and that list serves loading, saving,
// cloning, comparing and printing:
//
//     struct PhysicsHole {
//         float radius = 1;
//         float3 position{};
//
//         static constexpr auto Fields() {
//             return FieldsOf(Field{"radius", &PhysicsHole::radius}.Between(0, 10),
//                             Field{"position", &PhysicsHole::position});
//         }
//     };
#pragma once

#include <concepts>
#include <limits>
#include <string_view>
#include <tuple>
#include <type_traits>

namespace Pendra {

// What holds for one field beyond its type. Set through the functions of Field.
struct FieldRules {
    std::string_view otherName;
    double minimum = -std::numeric_limits<double>::infinity();
    double maximum = std::numeric_limits<double>::infinity();
    bool required = false;
    bool omittedWhenAbsent = false;
    bool enumsAsNumbers = false;

    constexpr bool HasRange() const {
        return minimum > -std::numeric_limits<double>::infinity() || maximum < std::numeric_limits<double>::infinity();
    }
};

template <class Owner, class Value>
struct Field {
    std::string_view name;
    Value Owner::* member;
    FieldRules rules{};

    // Files may also call the field by this name; it is always saved under its own.
    constexpr Field AlsoNamed(std::string_view otherName) const { return With(&FieldRules::otherName, otherName); }
    // Numbers outside are refused, also those in lists.
    constexpr Field Between(double minimum, double maximum) const {
        return With(&FieldRules::minimum, minimum).With(&FieldRules::maximum, maximum);
    }
    // A file without the field is refused, and so is null.
    constexpr Field Required() const { return With(&FieldRules::required, true); }
    // An absent value is left out instead of saved as null.
    constexpr Field OmittedWhenAbsent() const { return With(&FieldRules::omittedWhenAbsent, true); }
    // Enums are saved by number instead of by name.
    constexpr Field EnumsAsNumbers() const { return With(&FieldRules::enumsAsNumbers, true); }

private:
    template <class Rule>
    constexpr Field With(Rule FieldRules::* rule, Rule value) const {
        Field changed = *this;
        changed.rules.*rule = value;
        return changed;
    }
};

template <class T>
concept HasFields = requires { std::remove_cvref_t<T>::Fields(); };

// The list of a type's fields; those of a base that is named come first.
template <class Base = void, class... Listed>
constexpr auto FieldsOf(Listed... fields) {
    if constexpr (HasFields<Base>) {
        return std::tuple_cat(Base::Fields(), std::tuple<Listed...>(fields...));
    } else {
        return std::tuple<Listed...>(fields...);
    }
}

// Calls visit(field) for each field of T, in order; `object.*field.member` is its value in an object.
template <HasFields T, class Visit>
void ForEachField(Visit&& visit) {
    static constexpr auto fields = T::Fields();
    std::apply([&](const auto&... field) { (visit(field), ...); }, fields);
}

template <HasFields T>
bool SameFields(const T& a, const T& b);

// Whether two values are the same in every field. What lies behind an optional or an owning pointer is compared, not
// the pointer; a type may bring its own `bool Equals(const T&) const`.
template <class T>
bool Same(const T& a, const T& b) {
    if constexpr (requires {
                      { a.Equals(b) } -> std::convertible_to<bool>;
                  }) {
        return a.Equals(b);
    } else if constexpr (HasFields<T>) {
        return SameFields(a, b);
    } else if constexpr (
        requires {
            typename T::element_type;
            *a;
        } ||
        requires {
            a.has_value();
            *a;
        }) {
        if (!a || !b) {
            return !a == !b;
        }
        if constexpr (requires { KindsOf(&*a); }) {
            return SameKind(*a, *b, KindsOf(&*a));
        } else {
            return Same(*a, *b);
        }
    } else if constexpr (requires {
                             a.first;
                             a.second;
                         }) {
        return Same(a.first, b.first) && Same(a.second, b.second);
    } else if constexpr (requires {
                             a.begin();
                             a.size();
                         } && !std::convertible_to<T, std::string_view>) {
        auto other = b.begin();
        bool same = a.size() == b.size();
        for (auto element = a.begin(); same && element != a.end(); ++element, ++other) {
            same = Same(*element, *other);
        }
        return same;
    } else {
        return a == b;
    }
}

template <HasFields T>
bool SameFields(const T& a, const T& b) {
    bool same = true;
    ForEachField<T>([&](const auto& field) { same = same && Same(a.*field.member, b.*field.member); });
    return same;
}

}  // namespace Pendra
