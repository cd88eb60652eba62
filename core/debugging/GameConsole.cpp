/*
 * Puts a log line together from the frame number, the time of day, the causer and the message, and
 * passes it to the engine's log function for its level. Tags in the text give the parts their
 * colors.
 */
#include "core/debugging/GameConsole.h"

#include <cstdio>

#include "core/time/TimeSystem.h"

namespace Pendra::Utilities {
namespace {

std::string TimeOfDay() {
    const CalendarTime time = Time::TimeSystem::Now().Calendar();
    char text[32];
    // The fraction is padded to seven digits, so 1234 is written as .0001234.
    std::snprintf(text, sizeof text, "%02d:%02d:%02d.%07d", time.hour, time.minute, time.second, time.fraction);
    return text;
}

}  // namespace

void GameConsole::WriteLine(Engine::LogLevel level, std::string_view causer, std::string_view message, bool noColors) {
    std::string line = "[" + std::to_string(Time::TimeSystem::FrameCount()) + "]";
    // Only Log can ask for no colors, so the tags added to warnings and errors below don't clash
    // with it.
    if (!noColors) {
        line.append("[<color=olive>").append(TimeOfDay()).append("</color>][<color=green>").append(causer);
        line.append("</color>] ");
    }
    switch (level) {
        case Engine::LogLevel::Info:
            return Engine::Log(line.append(message));
        case Engine::LogLevel::Warning:
            return Engine::LogWarning(line.append("<color=#d66a00ff>").append(message).append("</color>"));
        case Engine::LogLevel::Error:
            return Engine::LogError(line.append("<color=red>").append(message).append("</color>"));
    }
}

}  // namespace Pendra::Utilities
