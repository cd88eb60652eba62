// Log lines of the game that tell the frame, the time of day and who writes. Only builds that define ENABLE_LOGS write
// them; in others a call costs nothing, so a message that must be put together is given as a function:
//
//     GameConsole::Log(*this, "The ball has stopped");
//     GameConsole::Log<GolfBall>([&] { return "Hole " + hole.Name(); });
#pragma once

#include <concepts>
#include <string>
#include <string_view>
#include <type_traits>

#include "core/debugging/CollectionText.h"
#include "engine/ComponentType.h"
#include "engine/Log.h"

namespace Pendra::Utilities {

template <class T>
concept ConsoleMessage = std::is_array_v<std::remove_reference_t<T>> || std::invocable<T>;

class GameConsole {
public:
    template <class T, ConsoleMessage Message>
    static void Log(const T& causer, Message&& message) {
        Write(Engine::LogLevel::Info, [&] { return TextOfElement(causer); }, message);
    }
    template <class T, ConsoleMessage Message>
    static void LogWarning(const T& causer, Message&& message) {
        Write(Engine::LogLevel::Warning, [&] { return TextOfElement(causer); }, message);
    }
    template <class T, ConsoleMessage Message>
    static void LogError(const T& causer, Message&& message) {
        Write(Engine::LogLevel::Error, [&] { return TextOfElement(causer); }, message);
    }

    // On behalf of a class. Without colors only the frame is told.
    template <class Causer, ConsoleMessage Message>
    static void Log(Message&& message, bool noColors = false) {
        Write(Engine::LogLevel::Info, [] { return Engine::ClassName<Causer>(); }, message, noColors);
    }
    template <class Causer, ConsoleMessage Message>
    static void LogWarning(Message&& message) {
        Write(Engine::LogLevel::Warning, [] { return Engine::ClassName<Causer>(); }, message);
    }
    template <class Causer, ConsoleMessage Message>
    static void LogError(Message&& message) {
        Write(Engine::LogLevel::Error, [] { return Engine::ClassName<Causer>(); }, message);
    }

private:
    template <class Causer, class Message>
    static void Write([[maybe_unused]] Engine::LogLevel level, [[maybe_unused]] Causer causer,
                      [[maybe_unused]] const Message& message, [[maybe_unused]] bool noColors = false) {
#ifdef ENABLE_LOGS
        if constexpr (std::invocable<const Message&>) {
            WriteLine(level, causer(), message(), noColors);
        } else {
            WriteLine(level, causer(), message, noColors);
        }
#endif
    }

    static void WriteLine(Engine::LogLevel level, std::string_view causer, std::string_view message, bool noColors);
};

}  // namespace Pendra::Utilities
