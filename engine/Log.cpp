/*
 * Every line passes through Write, which holds one lock while it gives the line to the reader or
 * prints it. Lines from several threads therefore don't mix, and SetLogReader can't exchange the
 * reader in the middle of a call from another thread.
 */
#include "engine/Log.h"

#include <cstdio>
#include <mutex>
#include <string>
#include <utility>

namespace Pendra::Engine {
namespace {

std::recursive_mutex mutex;  // a reader may log
LogReader currentReader;

void Write(LogLevel level, std::string_view line) {
    const std::lock_guard lock(mutex);
    if (currentReader) {
        currentReader(level, line);
        return;
    }
    std::FILE* console = level == LogLevel::Info ? stdout : stderr;
    const char* mark = level == LogLevel::Error ? "error: " : level == LogLevel::Warning ? "warning: " : "";
    // The view need not end in a zero byte, so its length goes along as the precision.
    std::fprintf(console, "%s%.*s\n", mark, static_cast<int>(line.size()), line.data());
    std::fflush(console);
}

}  // namespace

void Log(std::string_view line) {
    Write(LogLevel::Info, line);
}
void LogWarning(std::string_view line) {
    Write(LogLevel::Warning, line);
}
void LogError(std::string_view line) {
    Write(LogLevel::Error, line);
}

void LogException(std::string_view where, const std::exception_ptr& exception) {
    // This text stays if what was thrown doesn't derive from std::exception.
    std::string reason = "an exception of unknown type";
    try {
        std::rethrow_exception(exception);
    } catch (const std::exception& known) {
        reason = known.what();
    } catch (...) {
    }
    LogError(std::string(where) + ": " + reason);
}

LogReader SetLogReader(LogReader reader) {
    const std::lock_guard lock(mutex);
    return std::exchange(currentReader, std::move(reader));
}

}  // namespace Pendra::Engine
