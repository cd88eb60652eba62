/*
 * Checks and parses a JSON text into a tree, hands out typed looks into that tree, and builds JSON
 * text token by token. A document bounds the nesting and parses once; its values are pointers into
 * it, cheap to copy and useless once it is gone. A value that does not fit ends in Fail, which
 * searches the tree for that value's address to name its path. The writer keeps no tree: two flags
 * and a depth decide on commas and line breaks, so names, values and brackets must come in
 * document order.
 */
#include "base/Json.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <nlohmann/json.hpp>

#include "base/Text.h"

namespace Pendra {
namespace {

constexpr int deepestNesting = 200;

// Runs over the raw text before it is parsed, so that no deeper tree is ever built: 200 open
// brackets pass, the 201st does not. A stray closing bracket takes the depth below zero and is
// left to the parse to refuse.
bool NestsTooDeep(std::string_view text) {
    int depth = 0;
    bool inString = false;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char letter = text[i];
        if (inString) {
            // Skips the letter after a backslash, so that an escaped quote does not end the string
            // and expose the brackets behind it.
            i += letter == '\\';
            inString = letter != '"';
        } else if (letter == '"') {
            inString = true;
        } else if (letter == '{' || letter == '[') {
            if (++depth > deepestNesting) {
                return true;
            }
        } else if (letter == '}' || letter == ']') {
            --depth;
        }
    }
    return false;
}

std::string WithSource(const JsonReading& reading, std::string_view fault) {
    return (reading.source.empty() ? "" : reading.source + ": ") + std::string(fault);
}

// Appends the steps from one value down to another that lies inside it, and tells whether it does.
bool AppendPath(const Json& from, const Json& to, std::string& path) {
    // Compares addresses, not contents, since equal values may stand in several places. The value
    // sought must be the one in the tree, not a copy.
    if (&from == &to) {
        return true;
    }
    const std::size_t length = path.size();
    std::size_t index = 0;
    for (auto inner = from.begin(); from.is_structured() && inner != from.end(); ++inner, ++index) {
        // In {"list":[{"x":1}]} the steps to the 1 give list[0].x. A step that leads nowhere is
        // cut off again below.
        path += from.is_array() ? "[" + std::to_string(index) + "]" : (length ? "." : "") + inner.key();
        if (AppendPath(*inner, to, path)) {
            return true;
        }
        path.resize(length);
    }
    return false;
}

// Works by position because ordered_json keeps its members in a vector, in the order of the text.
// The index is not checked and must be below the size.
const auto& MemberAt(const Json::object_t& members, std::size_t index) {
    return members.begin()[static_cast<std::ptrdiff_t>(index)];
}

// A number that stands in a string, unless the document is strict about types.
Json Unquoted(const JsonValue& value) {
    // Parsed without exceptions: text that is no JSON gives a discarded value, and "[1]" gives a
    // list. Neither is a number, so the callers report both as their usual fault.
    return value.IsString() && !value.Strict() ? Json::parse(value.Text(), nullptr, false)
                                               : Json(Json::value_t::discarded);
}

template <class Integer>
std::optional<Integer> IntegerIn(const Json& json, Integer minimum, Integer maximum) {
    const auto within = [&](auto value) {
        // These compare by value across signed and unsigned types, where plain operators could
        // take -1 for a huge number.
        const bool isWithin = std::cmp_greater_equal(value, minimum) && std::cmp_less_equal(value, maximum);
        return isWithin ? std::optional(static_cast<Integer>(value)) : std::nullopt;
    };
    // Must come first: is_number_integer is true for unsigned numbers too, and 2^63 would turn
    // negative as a signed one.
    if (json.is_number_unsigned()) {
        return within(json.get<std::uint64_t>());
    }
    if (json.is_number_integer()) {
        return within(json.get<std::int64_t>());
    }
    if (json.is_number_float()) {
        const auto value = json.get<double>();
        constexpr double exactlyWhole = 9007199254740992;  // up to 2^53
        // 5.0 and 1e3 are parsed as doubles but count as whole, 1.5 does not. Beyond 2^53 doubles
        // skip whole numbers, so the written one may be lost.
        if (std::trunc(value) == value && std::abs(value) <= exactlyWhole) {
            return within(static_cast<std::int64_t>(value));
        }
    }
    return std::nullopt;
}

// The number was written as text and read as a double. Where that lies midway between two floats, only its digits tell
// which of them is the nearer one.
float NearestFloat(double number) {
    auto nearest = static_cast<float>(number);
    const float other = std::nextafter(nearest, number > nearest ? HUGE_VALF : -HUGE_VALF);
    // 1.0000000596046448 parses to the double midway between 1 and the next float. The cast rounds
    // it to 1, yet its digits lie slightly above the middle, so reading them as a float gives that
    // next one.
    if (number - nearest == other - number) {
        char digits[32];
        const auto end = std::to_chars(digits, std::end(digits), number).ptr;
        std::from_chars(digits, end, nearest);
    }
    return nearest;
}

}  // namespace

// --- Reading

bool JsonValue::IsNull() const {
    return json->is_null();
}
bool JsonValue::IsObject() const {
    return json->is_object();
}
bool JsonValue::IsArray() const {
    return json->is_array();
}
bool JsonValue::IsString() const {
    return json->is_string();
}
bool JsonValue::IsNumber() const {
    return json->is_number();
}

bool JsonValue::Boolean() const {
    if (json->is_boolean()) {
        return json->get<bool>();
    }
    if (IsString() && !Strict()) {
        if (EqualIgnoringCase(Text(), "true")) {
            return true;
        }
        if (EqualIgnoringCase(Text(), "false")) {
            return false;
        }
    }
    Fail("expected true or false");
}

std::int64_t JsonValue::Integer(std::int64_t minimum, std::int64_t maximum) const {
    if (const auto value = IntegerIn(IsNumber() ? *json : Unquoted(*this), minimum, maximum)) {
        return *value;
    }
    Fail("expected a whole number from " + std::to_string(minimum) + " to " + std::to_string(maximum));
}

std::uint64_t JsonValue::Unsigned(std::uint64_t maximum) const {
    if (const auto value = IntegerIn(IsNumber() ? *json : Unquoted(*this), std::uint64_t{0}, maximum)) {
        return *value;
    }
    Fail("expected a whole number from 0 to " + std::to_string(maximum));
}

double JsonValue::Number() const {
    const Json number = IsNumber() ? *json : Unquoted(*this);
    if (!number.is_number()) {
        Fail("expected a number");
    }
    return number.get<double>();
}

float JsonValue::SingleNumber() const {
    const float value = NearestFloat(Number());
    // 1e39 fits a double but not a float.
    if (!std::isfinite(value)) {
        Fail("is too large a number");
    }
    return value;
}

const std::string& JsonValue::Text() const {
    return As<std::string>("expected a text");
}

// The letters in names and the pointers pair up by position. A list of another length falls
// through to the object branch and is refused there.
void JsonValue::Components(std::string_view names, std::initializer_list<float*> components) const {
    for (float* component : components) {
        *component = 0;
    }
    if (IsArray() && Size() == components.size()) {
        for (std::size_t i = 0; i < components.size(); ++i) {
            *components.begin()[i] = (*this)[i].SingleNumber();
        }
        return;
    }
    const auto& object = As<Json::object_t>("expected an object of numbers");
    for (std::size_t member = 0; member < object.size(); ++member) {
        const std::string& name = NameOfMember(member);
        // Without the check of the length, a member named "width" would pass for w.
        const std::size_t index = name.size() == 1 ? names.find(ToLower(name[0])) : names.npos;
        const JsonValue value = (*this)[member];
        if (index != names.npos && !(value.IsNull() && !Strict())) {
            *components.begin()[index] = value.SingleNumber();
        } else if (index == names.npos && Strict()) {
            value.Fail("is no component");
        }
    }
}

std::size_t JsonValue::Size() const {
    return json->size();
}

JsonValue JsonValue::operator[](std::size_t index) const {
    const auto* members = json->get_ptr<const Json::object_t*>();
    return {members ? MemberAt(*members, index).second : As<Json::array_t>("expected a list")[index], *document};
}

const std::string& JsonValue::NameOfMember(std::size_t index) const {
    return MemberAt(As<Json::object_t>("expected an object"), index).first;
}

std::optional<JsonValue> JsonValue::Member(std::string_view name, std::string_view otherName) const {
    const auto& object = As<Json::object_t>("expected an object");
    const auto find = [&](auto&& isSame) {
        return std::find_if(object.begin(), object.end(), [&](const auto& member) {
            return isSame(member.first, name) || (!otherName.empty() && isSame(member.first, otherName));
        });
    };
    // An exact match anywhere wins over one that differs in case: asked for "hp", {"HP":1,"hp":2}
    // gives 2.
    auto found = find(std::equal_to<std::string_view>());
    if (found == object.end() && !Strict()) {
        found = find(EqualIgnoringCase);
    }
    return found == object.end() ? std::nullopt : std::optional(JsonValue(found->second, *document));
}

void JsonValue::RefuseMembersBesides(std::span<const std::string_view> names) const {
    for (std::size_t member = 0; member < Size(); ++member) {
        if (std::find(names.begin(), names.end(), NameOfMember(member)) == names.end()) {
            (*this)[member].Fail("is unknown here");
        }
    }
}

void JsonValue::Fail(std::string_view fault) const {
    // Searches the tree from the root, a cost that is paid when something is wrong and not on each
    // read.
    const std::string path = document->PathTo(*json);
    throw JsonError(WithSource(document->reading, path.empty() ? fault : path + ": " + std::string(fault)));
}

bool JsonValue::Strict() const {
    return document->reading.strict;
}

template <class Container>
const Container& JsonValue::As(std::string_view expected) const {
    if (const auto* container = json->get_ptr<const Container*>()) {
        return *container;
    }
    Fail(expected);
}

JsonContext& JsonValue::RequiredContext() const {
    if (!document->reading.context) {
        throw std::logic_error("The JSON document was opened without the context that its types need");
    }
    return *document->reading.context;
}

JsonDocument::JsonDocument(std::string_view text, JsonReading reading) : reading(std::move(reading)) {
    if (NestsTooDeep(text)) {
        throw JsonSyntaxError(WithSource(this->reading, "nests too deep"));
    }
    try {
        // The base of the library's exceptions is caught because parse throws more than syntax
        // errors: 1e400 gives out_of_range.
        root = std::make_unique<const Json>(Json::parse(text));
    } catch (const Json::exception& error) {
        throw JsonSyntaxError(WithSource(this->reading, error.what()));
    }
}

// Stands here because the header merely forward declares Json, and deleting the root needs the
// whole type.
JsonDocument::~JsonDocument() = default;

std::string JsonDocument::PathTo(const Json& json) const {
    std::string path;
    AppendPath(*root, json, path);
    return path;
}

// --- Writing

void JsonWriter::Name(std::string_view name) {
    BeginValue();
    Quote(name);
    text += layout.indented ? ": " : ":";
    hasName = true;
}

void JsonWriter::Null() {
    BeginValue();
    text += "null";
}

void JsonWriter::Boolean(bool value) {
    BeginValue();
    text += value ? "true" : "false";
}

void JsonWriter::Integer(std::int64_t value) {
    BeginValue();
    text += std::to_string(value);
}

void JsonWriter::Unsigned(std::uint64_t value) {
    BeginValue();
    text += std::to_string(value);
}

void JsonWriter::Number(float value) {
    // Kept apart from double so that 0.1f is written as 0.1 and not as 0.10000000149011612.
    WriteFloat(value);
}

void JsonWriter::Number(double value) {
    WriteFloat(value);
}

void JsonWriter::Text(std::string_view value) {
    BeginValue();
    Quote(value);
}

void JsonWriter::Components(std::string_view names, std::initializer_list<float> components) {
    if (layout.listedComponents) {
        BeginArray();
        for (const float component : components) {
            Number(component);
        }
        EndArray();
        return;
    }
    BeginObject();
    for (std::size_t i = 0; i < components.size(); ++i) {
        const char name = layout.capitalComponents ? static_cast<char>(names[i] - ('a' - 'A')) : names[i];
        Name({&name, 1});
        Number(components.begin()[i]);
    }
    EndObject();
}

void JsonWriter::Begin(char bracket) {
    BeginValue();
    text += bracket;
    ++depth;
    isFirst = true;
}

void JsonWriter::End(char bracket) {
    --depth;
    // An empty object or array stays on one line, as {} or [].
    if (!isFirst) {
        BreakLine();
    }
    text += bracket;
    isFirst = false;
}

// Writes what must stand before a name, a value or an opening bracket. In {"a":1,"b":2} the name b
// brings the comma and sets hasName, which the 2 then uses up to follow without one. Both flags
// are changed by the reading of them, so call this once per token.
void JsonWriter::BeginValue() {
    if (std::exchange(hasName, false)) {
        return;
    }
    if (!std::exchange(isFirst, false)) {
        text += ',';
    }
    if (depth > 0) {
        BreakLine();
    }
}

void JsonWriter::BreakLine() {
    if (layout.indented) {
        text += '\n';
        text.append(2 * static_cast<std::size_t>(depth), ' ');
    }
}

void JsonWriter::Quote(std::string_view value) {
    // Plain ASCII skips the library. The rest goes through dump, which escapes quotes and control
    // characters, keeps valid UTF-8 and replaces broken bytes instead of throwing.
    const bool isPlain = std::all_of(value.begin(), value.end(), [](char letter) {
        return letter >= ' ' && letter < 127 && letter != '"' && letter != '\\';
    });
    if (isPlain) {
        (text += '"').append(value) += '"';
    } else {
        text += Json(value).dump(-1, ' ', false, Json::error_handler_t::replace);
    }
}

template <class Float>
void JsonWriter::WriteFloat(Float value) {
    // Null begins the value itself, so this must come before BeginValue, or a comma would be
    // written twice.
    if (!std::isfinite(value)) {
        Null();
        return;
    }
    BeginValue();
    const Float size = std::abs(value);
    // Zero and sizes from 0.0001 up to a billion are written without an exponent. So 3 gives 3, to
    // which .0 is added below, while 1e9 gives 1e+09 and is left alone.
    const bool isPlain = size == 0 || (size >= Float(1e-4) && size < Float(1e9));
    char digits[64];
    const auto end = std::to_chars(digits, std::end(digits), value,
                                   isPlain ? std::chars_format::fixed : std::chars_format::scientific)
                         .ptr;
    const std::string_view written(digits, end);
    text += written;
    if (written.find_first_of(".e") == written.npos) {
        text += ".0";
    }
}

}  // namespace Pendra
