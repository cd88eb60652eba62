// The engine's log: lines for developers, written to the console unless somebody else takes them.
#pragma once

#include <exception>
#include <functional>
#include <string_view>

namespace Pendra::Engine {

enum class LogLevel : unsigned char { Info, Warning, Error };

// From any thread.
void Log(std::string_view line);
void LogWarning(std::string_view line);
void LogError(std::string_view line);

void LogException(std::string_view where, const std::exception_ptr& exception);

// For calls into code that may fail without stopping the caller: what leaves the function is logged.
template <class Function>
void CallLogged(std::string_view where, Function&& function) {
    try {
        function();
    } catch (...) {
        LogException(where, std::current_exception());
    }
}

using LogReader = std::function<void(LogLevel, std::string_view line)>;

// Hands every line to the reader in place of the console; an empty one gives them back. Returns the reader before.
LogReader SetLogReader(LogReader reader);

}  // namespace Pendra::Engine
