// Whole text files on the device. What may fail for an honest user is a result here, not an exception.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Pendra {

// None when there is no such file or it can't be read.
std::optional<std::string> ReadFile(const std::string& path);

// Whether the new text must have reached the device before it takes the place of the old one, so that a loss of power
// leaves one of them whole.
enum class Flush : bool { No, Yes };

// Writes the file beside the old one and renames it over that, so that whoever reads it finds the old text or the new
// one. False, with the old file untouched, when it can't be written.
bool ReplaceFile(const std::string& path, std::string_view text, Flush flush = Flush::Yes);

// Renames a file that can't be understood to NAME.damaged, so that the next save does not destroy it.
void KeepAside(const std::string& path);

}  // namespace Pendra
