// Records to and from JSON by their Fields. Included only by source files that read or write records.
//
//     const auto hole = FromJson<PhysicsHole>(text);
//     const std::string text = ToJson(hole, {.indented = true});
//
// What a document does not mention keeps the value it has. Absent values are null: an optional, a pointer, and on
// reading also a text, a list or a map, which is then empty.
#pragma once

#include <array>
#include <charconv>
#include <concepts>
#include <limits>
#include <string>
#include <tuple>
#include <type_traits>
#include <typeinfo>
#include <vector>

#include "base/DateTime.h"
#include "base/Enums.h"
#include "base/Fields.h"
#include "base/Json.h"
#include "base/JsonForm.h"
#include "base/Text.h"
#include "math/Quaternion.h"

namespace Pendra {

// Declared ahead because the helpers below call these two for their parts, and these call the
// helpers in turn: records nest through that recursion.
template <class T>
void ReadJson(const JsonValue& json, T& value);
template <class T>
void WriteJson(JsonWriter& json, const T& value);

template <class T>
T FromJson(std::string_view text, JsonReading reading = {}) {
    const JsonDocument document(text, std::move(reading));
    // Starts from the defaults of T, which fields that the document leaves out then keep. The
    // document ends with this call, so no value read may hold on to a JsonValue or a view into its
    // text.
    T value{};
    ReadJson(document.Root(), value);
    return value;
}

template <class T>
std::string ToJson(const T& value, JsonLayout layout = {}) {
    JsonWriter json(layout);
    WriteJson(json, value);
    return json.Written();
}

// --- Records of several kinds

// One kind of record that may stand where a base is expected.
template <class Record>
struct Kind {
    std::string_view name;
};

// The kinds of a base's records, told apart by a member. Beside the last record of the family stands
//     constexpr auto KindsOf(const Condition*) { return Kinds("$type", Kind<HitCondition>{"HitCondition"}, ...); }
// and then a pointer to the base reads and writes as the record that it points to. An unknown kind reads as null,
// and in a strict document it is an error.
template <class... Records>
struct Kinds {
    constexpr explicit Kinds(std::string_view member, Kind<Records>... kinds) : member(member), kinds(kinds...) {}

    std::string_view member;
    std::tuple<Kind<Records>...> kinds;
};

// Whether two records are of one kind and the same in all that it has.
template <class Base, class... Records>
bool SameKind(const Base& a, const Base& b, const Kinds<Records...>&) {
    // The null pointer passed in carries a type and is not followed. typeid looks at the actual
    // type of the record, for which the base needs a virtual method.
    const auto sameAs = [&]<class Record>(const Record*) {
        return typeid(a) == typeid(Record) && Same(static_cast<const Record&>(a), static_cast<const Record&>(b));
    };
    // Two records of one type that is missing from the kinds count as different, since no
    // comparison is tried for them.
    return typeid(a) == typeid(b) && (sameAs(static_cast<const Records*>(nullptr)) || ...);
}

// --- One record

template <class T>
concept OwnJsonForm = requires { sizeof(JsonForm<T>); };
// Fits unique_ptr. An optional has no element_type and a unique_ptr no has_value, so the two do
// not get mixed up.
template <class T>
concept OwningPointer = requires(T value) {
    typename T::element_type;
    value.reset();
    value.get();
};
template <class T>
concept Optional = requires(T value) {
    value.has_value();
    value.emplace();
};
template <class T>
concept MapLike = requires(T value) {
    typename T::mapped_type;
    value.clear();
};
// Fits vector. A string has no emplace_back, so it is not taken for a list of letters.
template <class T>
concept ListLike = requires(T value) {
    value.emplace_back();
    value.clear();
};
// Fits std::array. A pair has a tuple_size too but can't be indexed.
template <class T>
concept FixedList = requires { std::tuple_size<T>::value; } && requires(T value) { value[0]; };

// Checks what was read, after it was stored. Both bounds are allowed: with 0 to 1, a 1 passes and
// 1.5 fails. An absent optional passes, and a list is checked by element, so that the error names
// the one at fault. Types that match no branch are not checked.
template <class T>
void RefuseNumbersOutside(const JsonValue& json, const T& value, const FieldRules& rules) {
    if constexpr (std::is_arithmetic_v<T>) {
        const auto number = static_cast<double>(value);
        if (number < rules.minimum || number > rules.maximum) {
            json.Fail("is out of range");
        }
    } else if constexpr (Optional<T>) {
        if (value) {
            RefuseNumbersOutside(json, *value, rules);
        }
    } else if constexpr (ListLike<T> || FixedList<T>) {
        for (std::size_t i = 0; i < value.size(); ++i) {
            RefuseNumbersOutside(json[i], value[i], rules);
        }
    }
}

template <class Record, class Listed>
void ReadField(const JsonValue& json, Record& record, const Listed& field) {
    const auto member = json.Member(field.name, field.rules.otherName);
    // Null counts as missing here. The fault is reported on the whole object, as a missing member
    // has no path of its own.
    if (field.rules.required && (!member || member->IsNull())) {
        json.Fail("needs the member " + Quoted(field.name));
    }
    // A missing member leaves the field as it was, while a null one is read and may clear it. A
    // null number that was read as 0 must still lie in the range.
    if (member) {
        ReadJson(*member, record.*field.member);
        if (field.rules.HasRange()) {
            RefuseNumbersOutside(*member, record.*field.member, field.rules);
        }
    }
}

template <class Record, class Listed>
void WriteField(JsonWriter& json, const Record& record, const Listed& field) {
    const auto& value = record.*field.member;
    if constexpr (requires { value == nullptr; } || requires { value.has_value(); }) {
        if (field.rules.omittedWhenAbsent && !value) {
            return;
        }
    }
    // Once set, the flag holds for everything nested in the field, as an inner field can add to it
    // but not clear it. The old state is put back so that the next field is not affected.
    const bool before = json.SetEnumsAsNumbers(json.EnumsAsNumbers() || field.rules.enumsAsNumbers);
    json.Name(field.name);
    WriteJson(json, value);
    json.SetEnumsAsNumbers(before);
}

// A strict document may have no members beside the fields and the one that tells the kind.
template <HasFields Record>
void ReadFields(const JsonValue& json, Record& record, std::string_view memberOfKind = {}) {
    ForEachField<Record>([&](const auto& field) { ReadField(json, record, field); });
    if (json.Strict()) {
        // The member that tells the kind is no field, so it must be listed here or a strict
        // document could not name it.
        std::vector<std::string_view> known{memberOfKind};
        ForEachField<Record>(
            [&](const auto& field) { known.insert(known.end(), {field.name, field.rules.otherName}); });
        json.RefuseMembersBesides(known);
    }
}

template <HasFields Record>
void WriteFields(JsonWriter& json, const Record& record) {
    // Writes no brackets: the caller does, which lets WriteKind put the member of the kind in
    // front of the fields.
    ForEachField<Record>([&](const auto& field) { WriteField(json, record, field); });
}

// --- Each sort of value

template <class Pointer, class... Records>
void ReadKind(const JsonValue& json, Pointer& pointer, const Kinds<Records...>& kinds) {
    const auto member = json.Member(kinds.member);
    const std::string_view name = member && member->IsString() ? std::string_view(member->Text()) : "";
    const auto readIfNamed = [&]<class Record>(const Kind<Record>& kind) {
        // Compared exactly, even where the document is not strict about the names of members.
        if (kind.name != name) {
            return false;
        }
        auto record = std::make_unique<Record>();
        ReadFields(json, *record, kinds.member);
        pointer = std::move(record);
        return true;
    };
    // Cleared first, so that an unknown kind leaves null and not the old record. The fold stops at
    // the first kind that fits, and the pointer takes the record after all its fields were read.
    pointer = nullptr;
    const bool isKnown = std::apply([&](const auto&... kind) { return (readIfNamed(kind) || ...); }, kinds.kinds);
    if (!isKnown && json.Strict()) {
        json.Fail("is of the unknown kind " + Quoted(name));
    }
}

template <class Base, class... Records>
void WriteKind(JsonWriter& json, const Base& record, const Kinds<Records...>& kinds) {
    const auto writeIfIs = [&]<class Record>(const Kind<Record>& kind) {
        // The exact type is asked for, not whether the record can be cast: the fold tries all
        // kinds, and a record derived from another kind would be written twice. A new kind must be
        // listed in KindsOf to have its fields written.
        if (typeid(record) == typeid(Record)) {
            json.Name(kinds.member);
            json.Text(kind.name);
            WriteFields(json, static_cast<const Record&>(record));
        }
    };
    json.BeginObject();
    std::apply([&](const auto&... kind) { (writeIfIs(kind), ...); }, kinds.kinds);
    json.EndObject();
}

template <class Enum>
void ReadEnum(const JsonValue& json, Enum& value) {
    using Number = std::underlying_type_t<Enum>;
    if constexpr (NamedEnum<Enum>) {
        if (json.IsString()) {
            const std::string& name = json.Text();
            // The exact name goes first, so that names differing in case alone stay apart. An
            // unknown name is an error even when the document is not strict, and digits in a
            // string are not tried for an enum with names.
            auto member = MemberNamed<Enum>(name);
            if (!member && !json.Strict()) {
                member = MemberNamedIgnoringCase<Enum>(name);
            }
            if (!member) {
                json.Fail(Quoted(name) + " is none of the known names");
            }
            value = *member;
            return;
        }
    }
    // Read as the underlying type, whose limits then apply: 300 is refused for an enum of 8 bits.
    Number number{};
    ReadJson(json, number);
    value = static_cast<Enum>(number);
    if constexpr (NamedEnum<Enum>) {
        if (json.Strict() && NameOf(value).empty()) {
            json.Fail("is none of the known values");
        }
    }
}

// Others agreed on the names of such an enum, so that it is never saved by number: `void TravelsByName(Enum);` stands
// beside it.
template <class Enum>
concept EnumOfNames = requires(Enum value) { TravelsByName(value); };

template <class Enum>
void WriteEnum(JsonWriter& json, Enum value) {
    if constexpr (NamedEnum<Enum>) {
        const std::string_view name = NameOf(value);
        // A value without a name, such as a number that a lenient read let through, goes out by
        // number whatever the flags say.
        if (!name.empty() && (EnumOfNames<Enum> || !json.EnumsAsNumbers())) {
            json.Text(name);
            return;
        }
    }
    json.Integer(static_cast<std::int64_t>(value));
}

// Members of an object are named by text: by an enum's names or a whole number's digits.
template <class Key>
Key KeyFromName(const JsonValue& json, const std::string& name) {
    if constexpr (std::convertible_to<std::string, Key>) {
        return name;
    } else if constexpr (std::is_enum_v<Key>) {
        if constexpr (NamedEnum<Key>) {
            if (const auto member = MemberNamed<Key>(name)) {
                return *member;
            }
        }
        // No name fitted, or the enum has none, so the text must be the digits of its number.
        return static_cast<Key>(KeyFromName<std::underlying_type_t<Key>>(json, name));
    } else {
        Key number{};
        const auto [end, error] = std::from_chars(name.data(), name.data() + name.size(), number);
        // The digits must fill the whole name: "12a" and "" are refused, and so is "300" for a key
        // of 8 bits.
        if (error != std::errc() || end != name.data() + name.size()) {
            json.Fail("is no name that is expected here");
        }
        return number;
    }
}

// The way back from KeyFromName. Enums without names share the last branch with whole numbers.
template <class Key>
std::string NameFromKey(const Key& key) {
    if constexpr (std::convertible_to<Key, std::string>) {
        return key;
    } else if constexpr (NamedEnum<Key>) {
        return TextOf(key);
    } else {
        return std::to_string(static_cast<std::int64_t>(key));
    }
}

template <class List>
void ReadList(const JsonValue& json, List& list) {
    if (!json.IsArray()) {
        json.Fail("expected a list");
    }
    if constexpr (FixedList<List>) {
        if (json.Size() != list.size()) {
            json.Fail("expected a list of " + std::to_string(list.size()));
        }
    } else {
        list.clear();
        list.reserve(json.Size());
    }
    for (std::size_t i = 0; i < json.Size(); ++i) {
        // Read into a local because ReadJson needs a real reference to the element, which a
        // vector<bool> can't give.
        typename List::value_type element{};
        ReadJson(json[i], element);
        if constexpr (FixedList<List>) {
            list[i] = std::move(element);
        } else {
            list.push_back(std::move(element));
        }
    }
}

template <class Map>
void ReadMap(const JsonValue& json, Map& map) {
    if (!json.IsObject()) {
        json.Fail("expected an object");
    }
    map.clear();
    for (std::size_t i = 0; i < json.Size(); ++i) {
        // Two names may give one key, such as "1" and "01" for a number. The later one is then
        // read over the earlier value, and fields that it leaves out keep what the earlier one
        // set.
        ReadJson(json[i], map[KeyFromName<typename Map::key_type>(json[i], json.NameOfMember(i))]);
    }
}

// The order of the branches matters. A JsonForm wins over Fields, and bool stands before the
// integers because it counts as an unsigned one. Null is refused by what has no branch for it:
// records, whole numbers, enums and fixed lists.
template <class T>
void ReadJson(const JsonValue& json, T& value) {
    if constexpr (OwnJsonForm<T>) {
        JsonForm<T>::Read(json, value);
    } else if constexpr (Optional<T>) {
        if (json.IsNull()) {
            value.reset();
        } else {
            // Starts from a fresh value, so fields that are left out get their defaults, not what
            // the optional held before. A plain record keeps its old ones.
            ReadJson(json, value.emplace());
        }
    } else if constexpr (OwningPointer<T>) {
        if (json.IsNull()) {
            value.reset();
        } else if constexpr (requires { KindsOf(value.get()); }) {
            // The pointer is passed for its type and is often null here, so KindsOf must not
            // follow it.
            ReadKind(json, value, KindsOf(value.get()));
        } else {
            auto record = std::make_unique<typename T::element_type>();
            ReadJson(json, *record);
            value = std::move(record);
        }
    } else if constexpr (HasFields<T>) {
        ReadFields(json, value);
    } else if constexpr (std::same_as<T, bool>) {
        value = json.Boolean();
    } else if constexpr (std::floating_point<T>) {
        if (json.IsNull() && !json.Strict()) {
            value = 0;  // it was not finite when it was written
        } else if constexpr (std::same_as<T, float>) {
            value = json.SingleNumber();
        } else {
            value = json.Number();
        }
    } else if constexpr (std::signed_integral<T>) {
        // The limits of T are checked on the wide number, so the cast loses nothing.
        value = static_cast<T>(json.Integer(std::numeric_limits<T>::min(), std::numeric_limits<T>::max()));
    } else if constexpr (std::unsigned_integral<T>) {
        value = static_cast<T>(json.Unsigned(std::numeric_limits<T>::max()));
    } else if constexpr (std::is_enum_v<T>) {
        ReadEnum(json, value);
    } else if constexpr (FixedList<T>) {
        ReadList(json, value);
    } else if (json.IsNull() && !json.Strict()) {
        // Reached by texts, maps and lists that can grow. In a strict document null goes on to the
        // branches below, which refuse it.
        value = T{};
    } else if constexpr (std::same_as<T, std::string>) {
        value = json.Text();
    } else if constexpr (MapLike<T>) {
        ReadMap(json, value);
    } else {
        static_assert(ListLike<T>, "The type has neither Fields nor a JsonForm");
        ReadList(json, value);
    }
}

template <class T>
void WriteJson(JsonWriter& json, const T& value) {
    if constexpr (OwnJsonForm<T>) {
        JsonForm<T>::Write(json, value);
    } else if constexpr (Optional<T> || OwningPointer<T>) {
        if (!value) {
            json.Null();
        } else if constexpr (requires { KindsOf(value.get()); }) {
            WriteKind(json, *value, KindsOf(value.get()));
        } else {
            WriteJson(json, *value);
        }
    } else if constexpr (HasFields<T>) {
        json.BeginObject();
        WriteFields(json, value);
        json.EndObject();
    } else if constexpr (std::same_as<T, bool>) {
        json.Boolean(value);
    } else if constexpr (std::floating_point<T>) {
        json.Number(value);
    } else if constexpr (std::signed_integral<T>) {
        json.Integer(value);
    } else if constexpr (std::unsigned_integral<T>) {
        json.Unsigned(value);
    } else if constexpr (std::is_enum_v<T>) {
        WriteEnum(json, value);
    } else if constexpr (std::convertible_to<T, std::string_view>) {
        // Must stand before the lists, as a string can be looped over too.
        json.Text(value);
    } else if constexpr (MapLike<T>) {
        json.BeginObject();
        for (const auto& [key, element] : value) {
            json.Name(NameFromKey(key));
            WriteJson(json, element);
        }
        json.EndObject();
    } else {
        static_assert(ListLike<T> || FixedList<T>, "The type has neither Fields nor a JsonForm");
        json.BeginArray();
        for (const auto& element : value) {
            // The element type is given because looping over a vector<bool> may yield a proxy that
            // merely converts to bool.
            WriteJson<typename T::value_type>(json, element);
        }
        json.EndArray();
    }
}

// --- Vectors, rotations, dates

template <>
struct JsonForm<float2> {
    static void Read(const JsonValue& json, float2& v) { json.Components("xy", {&v.x, &v.y}); }
    static void Write(JsonWriter& json, float2 v) { json.Components("xy", {v.x, v.y}); }
};

template <>
struct JsonForm<float3> {
    // Unlike the fields of a record, parts that are left out do not keep their value: {"y":2}
    // gives 0, 2, 0 whatever the vector held.
    static void Read(const JsonValue& json, float3& v) { json.Components("xyz", {&v.x, &v.y, &v.z}); }
    static void Write(JsonWriter& json, float3 v) { json.Components("xyz", {v.x, v.y, v.z}); }
};

template <>
struct JsonForm<float4> {
    static void Read(const JsonValue& json, float4& v) {
        // Need no first value, as Components sets them to zero before it reads.
        float x, y, z, w;
        json.Components("xyzw", {&x, &y, &z, &w});
        v = float4{x, y, z, w};
    }
    static void Write(JsonWriter& json, float4 v) { json.Components("xyzw", {v[0], v[1], v[2], v[3]}); }
};

template <>
struct JsonForm<quaternion> {
    // The letters, the pointers and the order in Write must agree, since a list has no names to
    // tell the parts apart: w comes first there.
    static void Read(const JsonValue& json, quaternion& q) { json.Components("wxyz", {&q.w, &q.x, &q.y, &q.z}); }
    static void Write(JsonWriter& json, quaternion q) { json.Components("wxyz", {q.w, q.x, q.y, q.z}); }
};

template <>
struct JsonForm<DateTime> {
    static void Read(const JsonValue& json, DateTime& value) {
        // Text refuses null even when the document is not strict, so a date that may be absent
        // needs an optional around it.
        const auto read = DateTime::FromText(json.Text());
        if (!read) {
            json.Fail("expected a date and time");
        }
        value = *read;
    }
    static void Write(JsonWriter& json, const DateTime& value) { json.Text(value.ToText()); }
};

}  // namespace Pendra
