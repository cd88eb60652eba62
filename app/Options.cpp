/*
 * Turns the command line into an Options value. Options::From walks over pairs of a name and a
 * value and hands numbers and sizes to the two helpers above it. Whatever can't be read throws
 * std::invalid_argument, and a name given twice keeps its later value.
 */
#include "app/Options.h"

#include <charconv>
#include <stdexcept>
#include <string_view>

#include "base/Text.h"

namespace Pendra::Puttwave {
namespace {

template <class Number>
Number PositiveNumber(std::string_view text) {
    Number number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // std::from_chars stops at the first character that is no digit, so "3x" is refused by the
    // comparison of the ends, "0" by the last condition, and an empty or too large number by the
    // error.
    if (error != std::errc() || end != text.data() + text.size() || number < 1) {
        throw std::invalid_argument(Quoted(text) + " is no positive number");
    }
    return number;
}

uint2 SizeFrom(std::string_view text) {
    const std::size_t times = text.find('x');
    if (times == text.npos) {
        throw std::invalid_argument(Quoted(text) + " is no size such as 1080x2340");
    }
    // "1080x2340" is cut at index 4 into "1080" and "2340". A second x would stay in the height
    // and be refused there.
    return {PositiveNumber<std::uint32_t>(text.substr(0, times)),
            PositiveNumber<std::uint32_t>(text.substr(times + 1))};
}

}  // namespace

Options Options::From(std::span<const char* const> arguments) {
    Options options;
    for (std::size_t i = 0; i < arguments.size(); i += 2) {
        const std::string_view name = arguments[i];
        if (name != "--scene" && name != "--frames" && name != "--screenshot" && name != "--size") {
            throw std::invalid_argument("The option " + std::string(name) + " is unknown");
        }
        if (i + 1 == arguments.size()) {
            throw std::invalid_argument("The option " + std::string(name) + " needs a value");
        }
        const char* value = arguments[i + 1];
        if (name == "--scene") {
            options.scene = value;
        } else if (name == "--frames") {
            options.frames = PositiveNumber<int>(value);
        } else if (name == "--screenshot") {
            options.screenshot = value;
        } else {
            options.size = SizeFrom(value);
        }
    }
    // The picture is taken of the last counted frame, so a screenshot without a count needs one. A
    // count that was given stays.
    if (!options.screenshot.empty() && !options.frames) {
        options.frames = 1;
    }
    return options;
}

}  // namespace Pendra::Puttwave
