// For types with a JSON form of their own: enough to declare it without reading all of JsonRecords.h.
#pragma once

namespace Pendra {

class JsonValue;
class JsonWriter;

// Specialise it for a type with a form of its own:
//     static void Read(const JsonValue& json, T& value);
//     static void Write(JsonWriter& json, const T& value);
template <class T>
struct JsonForm;

}  // namespace Pendra
