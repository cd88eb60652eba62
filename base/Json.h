// Reading and writing JSON. How records become JSON stands in base/JsonRecords.h, which only the source files that
// read or write them include.
#pragma once

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>

namespace Pendra {

using Json = nlohmann::ordered_json;

// What is wrong with a document: its source, the path of the member and the fault.
struct JsonError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// The text is no JSON at all.
struct JsonSyntaxError : JsonError {
    using JsonError::JsonError;
};

// What reading some types needs to know beyond the document, such as the scene that names refer to.
class JsonContext {
public:
    virtual ~JsonContext() = default;
};

struct JsonReading {
    std::string source = {};  // named in errors: a file or an address

    // For files that people write: names must match in letter case, an unknown member is an error, and so is a value
    // of another type. Else members are found ignoring case, unknown ones are passed over, and a number or a truth
    // value may stand in a string.
    bool strict = false;

    JsonContext* context = nullptr;
};

class JsonDocument;

// One value in a document, which must outlive it. Asking for a type that it does not have throws a JsonError.
class JsonValue {
public:
    bool IsNull() const;
    bool IsObject() const;
    bool IsArray() const;
    bool IsString() const;
    bool IsNumber() const;

    bool Boolean() const;
    std::int64_t Integer(std::int64_t minimum, std::int64_t maximum) const;
    std::uint64_t Unsigned(std::uint64_t maximum) const;
    double Number() const;
    float SingleNumber() const;  // finite as a 32-bit float
    const std::string& Text() const;

    // The named numbers of an object, such as x, y and z; zero for each that is missing. Or a list of all of them.
    void Components(std::string_view names, std::initializer_list<float*> components) const;

    // Of an object or an array.
    std::size_t Size() const;
    JsonValue operator[](std::size_t index) const;
    const std::string& NameOfMember(std::size_t index) const;
    // None when an object has neither name.
    std::optional<JsonValue> Member(std::string_view name, std::string_view otherName = {}) const;
    void RefuseMembersBesides(std::span<const std::string_view> names) const;

    [[noreturn]] void Fail(std::string_view fault) const;

    bool Strict() const;
    template <class Context>
    Context& ContextAs() const {
        return dynamic_cast<Context&>(RequiredContext());
    }

private:
    friend JsonDocument;
    JsonValue(const Json& json, const JsonDocument& document) : json(&json), document(&document) {}

    template <class Container>
    const Container& As(std::string_view expected) const;
    JsonContext& RequiredContext() const;

    const Json* json;
    const JsonDocument* document;
};

// A parsed text. Bounded in how deep it nests, so that records of any shape can be read from it by recursion.
class JsonDocument {
public:
    explicit JsonDocument(std::string_view text, JsonReading reading = {});
    ~JsonDocument();

    JsonValue Root() const { return {*root, *this}; }

private:
    friend JsonValue;
    std::string PathTo(const Json& json) const;

    JsonReading reading;
    std::unique_ptr<const Json> root;
};

struct JsonLayout {
    bool indented = false;
    bool capitalComponents = false;  // vectors as {"X":1.0,"Y":2.0}
    bool listedComponents = false;   // vectors as [1.0,2.0]
};

// Writes JSON from the first token to the last. Floats take the shortest form that reads back to the same value.
class JsonWriter {
public:
    explicit JsonWriter(JsonLayout layout = {}) : layout(layout) {}

    void BeginObject() { Begin('{'); }
    void EndObject() { End('}'); }
    void BeginArray() { Begin('['); }
    void EndArray() { End(']'); }
    void Name(std::string_view name);  // of the member whose value comes next

    void Null();
    void Boolean(bool value);
    void Integer(std::int64_t value);
    void Unsigned(std::uint64_t value);
    void Number(float value);  // null when it is not finite, for which JSON has no form
    void Number(double value);
    void Text(std::string_view value);
    void Components(std::string_view names, std::initializer_list<float> components);

    // Whether enums are written by number for now; returns what held before.
    bool SetEnumsAsNumbers(bool asNumbers) { return std::exchange(enumsAsNumbers, asNumbers); }
    bool EnumsAsNumbers() const { return enumsAsNumbers; }

    const std::string& Written() const { return text; }

private:
    void Begin(char bracket);
    void End(char bracket);
    void BeginValue();
    void BreakLine();
    void Quote(std::string_view value);
    template <class Float>
    void WriteFloat(Float value);

    JsonLayout layout;
    std::string text;
    int depth = 0;
    bool isFirst = true;  // in its object or array
    bool hasName = false;
    bool enumsAsNumbers = false;
};

}  // namespace Pendra
