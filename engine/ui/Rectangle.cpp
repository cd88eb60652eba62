/*
 * Turns Margins and Anchors into JSON and back. Reading takes several short forms, while writing
 * gives one full form that Read accepts again, so a short form is not kept when a value is saved.
 * An anchor text is tried as an Alignment first and then looked up in a table of edges and
 * middles.
 */
#include "engine/ui/Rectangle.h"

#include "base/JsonRecords.h"
#include "base/Text.h"

namespace Pendra {

using Engine::Anchors;
using Engine::Margins;

void JsonForm<Margins>::Read(const JsonValue& json, Margins& value) {
    if (json.IsNumber()) {
        const float side = json.SingleNumber();
        value = {side, side, side, side};
    } else if (json.IsArray() && json.Size() == 2) {
        // [10, 4] gives 10 at the left and right and 4 at the top and bottom.
        const float horizontal = json[0].SingleNumber(), vertical = json[1].SingleNumber();
        value = {horizontal, vertical, horizontal, vertical};
    } else if (json.IsArray() && json.Size() == 4) {
        value = {json[0].SingleNumber(), json[1].SingleNumber(), json[2].SingleNumber(), json[3].SingleNumber()};
    } else {
        json.Fail("expected a number, [horizontal, vertical] or [left, top, right, bottom]");
    }
}

void JsonForm<Margins>::Write(JsonWriter& json, const Margins& value) {
    json.BeginArray();
    for (const float side : {value.left, value.top, value.right, value.bottom}) json.Number(side);
    json.EndArray();
}

namespace {

// Each entry is min, then max, with y upwards, so the top edge lies at y = 1.
constexpr std::pair<std::string_view, Anchors> anchorNames[] = {
    {"Fill", {{0, 0}, {1, 1}}},
    {"TopEdge", {{0, 1}, {1, 1}}},
    {"BottomEdge", {{0, 0}, {1, 0}}},
    {"LeftEdge", {{0, 0}, {0, 1}}},
    {"RightEdge", {{1, 0}, {1, 1}}},
    {"MiddleRow", {{0, 0.5f}, {1, 0.5f}}},
    {"MiddleColumn", {{0.5f, 0}, {0.5f, 1}}},
};

}  // namespace

void JsonForm<Anchors>::Read(const JsonValue& json, Anchors& value) {
    if (json.IsObject()) {
        constexpr std::string_view names[] = {"min", "max"};
        json.RefuseMembersBesides(names);
        // An absent member leaves what value already held: {"max": [1, 0.5]} read into fresh
        // Anchors keeps min at (0, 0).
        if (const auto min = json.Member("min")) ReadJson(*min, value.min);
        if (const auto max = json.Member("max")) ReadJson(*max, value.max);
        return;
    }
    const std::string& name = json.Text();
    if (const auto point = MemberNamed<Engine::Alignment>(name)) {
        // Both corners hold on to the same point; "Top" is place 1 and gives (0.5, 1).
        value.min = value.max = ShareOf(*point);
        return;
    }
    const auto known = std::ranges::find(anchorNames, name, [](const auto& entry) { return entry.first; });
    // Fail must not return here, or the next line would read behind the table's end.
    if (known == std::end(anchorNames)) json.Fail(Quoted(name) + " is no place to anchor to");
    value = known->second;
}

void JsonForm<Anchors>::Write(JsonWriter& json, const Anchors& value) {
    json.BeginObject();
    json.Name("min");
    WriteJson(json, value.min);
    json.Name("max");
    WriteJson(json, value.max);
    json.EndObject();
}

}  // namespace Pendra
