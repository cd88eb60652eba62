/*
 * Reads whole files and replaces them by way of a neighbour that is written in full and then
 * renamed over the target, so a failed write leaves the old content in place.
 */
#include "base/Files.h"

#include <unistd.h>

#include <cstdio>
#include <memory>

namespace Pendra {
namespace {

struct Close {
    void operator()(std::FILE* file) const { std::fclose(file); }
};
using File = std::unique_ptr<std::FILE, Close>;

bool WriteNewFile(const std::string& path, std::string_view text, Flush flush) {
    File file(std::fopen(path.c_str(), "wb"));
    // The order matters: fsync sees only what fflush has handed over. Releasing the file lets the
    // result of closing count without closing twice.
    return file && std::fwrite(text.data(), 1, text.size(), file.get()) == text.size() &&
           std::fflush(file.get()) == 0 && (flush == Flush::No || fsync(fileno(file.get())) == 0) &&
           std::fclose(file.release()) == 0;
}

}  // namespace

std::optional<std::string> ReadFile(const std::string& path) {
    const File file(std::fopen(path.c_str(), "rb"));
    if (!file) {
        return std::nullopt;
    }
    std::string text;
    char block[1 << 16];
    while (const std::size_t size = std::fread(block, 1, sizeof block, file.get())) {
        text.append(block, size);
    }
    // A read of size 0 means the end or an error; after an error the partial text is dropped.
    return std::ferror(file.get()) ? std::nullopt : std::optional(std::move(text));
}

bool ReplaceFile(const std::string& path, std::string_view text, Flush flush) {
    const std::string beside = path + ".new";
    if (WriteNewFile(beside, text, flush) && std::rename(beside.c_str(), path.c_str()) == 0) {
        return true;
    }
    std::remove(beside.c_str());
    return false;
}

void KeepAside(const std::string& path) {
    // Replaces a copy kept aside earlier.
    std::rename(path.c_str(), (path + ".damaged").c_str());
}

}  // namespace Pendra
