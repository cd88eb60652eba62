/*
 * Writes an image as a PNG file without any outside library. The pixels become filtered rows, the
 * rows are compressed into a zlib stream, and the stream is wrapped in chunks with checksums. The
 * whole file is put together in memory before it is written to disk. Opacity is not stored.
 */
#include "engine/rendering/Image.h"

#include <array>
#include <fstream>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>

namespace Pendra::Engine {

namespace {

using Bytes = std::vector<std::uint8_t>;

void AppendBigEndian(Bytes& bytes, std::uint32_t value) {
    for (int shift = 24; shift >= 0; shift -= 8) bytes.push_back(static_cast<std::uint8_t>(value >> shift));
}

// The CRC-32 that PNG asks for, lowest bit first. The table holds the effect of each possible
// byte, so the loop takes one step per byte instead of eight.
std::uint32_t Crc(std::span<const std::uint8_t> bytes) {
    static const auto table = [] {
        std::array<std::uint32_t, 256> entries{};
        for (std::uint32_t i = 0; i < 256; ++i) {
            std::uint32_t value = i;
            for (int bit = 0; bit < 8; ++bit) value = (value >> 1) ^ (value & 1 ? 0xEDB88320u : 0);
            entries[i] = value;
        }
        return entries;
    }();
    std::uint32_t crc = ~0u;
    for (const std::uint8_t byte : bytes) crc = table[(crc ^ byte) & 255] ^ (crc >> 8);
    return ~crc;
}

// The checksum at the end of a zlib stream. Taking the remainder at every step keeps both sums
// below 65521, so each fits its 16 bits.
std::uint32_t Adler(std::span<const std::uint8_t> bytes) {
    std::uint32_t a = 1, b = 0;
    for (const std::uint8_t byte : bytes) {
        a = (a + byte) % 65521;
        b = (b + a) % 65521;
    }
    return b << 16 | a;
}

// Deflate with the fixed code table, finding repeats through the last place where the same three bytes began.
class Deflater {
public:
    static Bytes Compress(std::span<const std::uint8_t> input) {
        Deflater deflater;
        // The two bytes that open a zlib stream; read as one big-endian number they must be
        // divisible by 31, and 0x7801 is.
        deflater.bytes = {0x78, 0x01};
        deflater.Bits(0b011, 3);  // last block, fixed codes
        deflater.Encode(input);
        // Symbol 256 ends the block.
        deflater.Literal(256);
        // Seven zero bits push out a last byte that is only partly filled; if none is pending,
        // they stay behind and add nothing.
        deflater.Bits(0, 7);
        AppendBigEndian(deflater.bytes, Adler(input));
        return std::move(deflater.bytes);
    }

private:
    // Limits of the Deflate format: a longer match or a greater distance has no code.
    static constexpr std::size_t longestMatch = 258, window = 32768;

    void Encode(std::span<const std::uint8_t> input) {
        std::vector<std::int64_t> lastPlace(1 << 15, -1);
        std::size_t at = 0;
        while (at < input.size()) {
            std::size_t length = 0, distance = 0;
            if (at + 3 <= input.size()) {
                const std::uint32_t key = input[at] | input[at + 1] << 8 | input[at + 2] << 16;
                // The top 15 bits of the product choose one of the 32768 entries. Different byte
                // triples may share an entry, which does no harm because the bytes themselves are
                // compared below.
                std::int64_t& place = lastPlace[(key * 2654435761u) >> 17];
                if (place >= 0 && at - place <= window) {
                    distance = at - place;
                    // The match may run on past `at` into the bytes it is itself producing: in a
                    // row of equal bytes, distance 1 covers up to 258 of them.
                    while (length < longestMatch && at + length < input.size() &&
                           input[at + length] == input[place + length]) {
                        ++length;
                    }
                }
                // Stored only after the lookup, or the place would find itself. Places inside a
                // match are skipped, which costs some compression but saves time.
                place = static_cast<std::int64_t>(at);
            }
            if (length >= 3) {
                Match(static_cast<int>(length), static_cast<int>(distance));
                at += length;
            } else {
                Literal(input[at++]);
            }
        }
    }

    // The fixed code table: four ranges of symbols with codes of 8, 9, 7 and 8 bits. Symbols from
    // 256 on are the end mark and the lengths of matches.
    void Literal(int symbol) {
        if (symbol < 144) {
            Code(0x30 + symbol, 8);
        } else if (symbol < 256) {
            Code(0x190 + symbol - 144, 9);
        } else if (symbol < 280) {
            Code(symbol - 256, 7);
        } else {
            Code(0xC0 + symbol - 280, 8);
        }
    }

    void Match(int length, int distance) {
        // Both scales double the width of their steps after every few codes.
        if (length == 258) {
            Literal(285);
        } else if (length < 11) {
            Literal(254 + length);
        } else {
            // Length 20: extra becomes 2 and offset 17 - 16 = 1, which gives symbol 269, followed
            // by the value 1 in two bits.
            int extra = 1;
            while (length - 3 >= 8 << extra) ++extra;
            const int offset = length - 3 - (4 << extra);
            Literal(261 + 4 * extra + (offset >> extra));
            Bits(offset & ((1 << extra) - 1), extra);
        }
        if (distance < 5) {
            Code(distance - 1, 5);
        } else {
            // Distance 100: extra becomes 5 and offset 99 - 64 = 35, which gives code 13, followed
            // by the value 3 in five bits.
            int extra = 1;
            while (distance - 1 >= 4 << extra) ++extra;
            const int offset = distance - 1 - (2 << extra);
            Code(2 + 2 * extra + (offset >> extra), 5);
            Bits(offset & ((1 << extra) - 1), extra);
        }
    }

    // Codes go out with their highest bit first, whereas Bits sends plain numbers from the lowest
    // bit up.
    void Code(int code, int length) {
        for (int bit = length - 1; bit >= 0; --bit) Bits(code >> bit & 1, 1);
    }
    void Bits(std::uint32_t value, int count) {
        pending |= value << pendingCount;
        // Fewer than eight bits remain after each call, so the next value always fits into
        // `pending`.
        for (pendingCount += count; pendingCount >= 8; pendingCount -= 8, pending >>= 8) {
            bytes.push_back(static_cast<std::uint8_t>(pending));
        }
    }

    Bytes bytes;
    std::uint32_t pending = 0;
    int pendingCount = 0;
};

void AppendChunk(Bytes& file, std::string_view type, std::span<const std::uint8_t> data) {
    AppendBigEndian(file, static_cast<std::uint32_t>(data.size()));
    const std::size_t start = file.size();
    file.insert(file.end(), type.begin(), type.end());
    file.insert(file.end(), data.begin(), data.end());
    // The checksum covers type and data but not the length in front of them.
    AppendBigEndian(file, Crc(std::span(file).subspan(start)));
}

// From the top row down, each row led by the filter that stores the difference to the pixel on the left.
Bytes FilteredRows(const Image& image) {
    constexpr std::uint8_t differenceToLeft = 1;
    Bytes rows;
    rows.reserve(std::size_t{image.size.y} * (image.size.x * 3 + 1));
    // Comparing before counting down lets the unsigned y reach row 0 and also copes with a height
    // of zero.
    for (std::uint32_t y = image.size.y; y-- > 0;) {
        rows.push_back(differenceToLeft);
        Color32 left{0, 0, 0};
        for (std::uint32_t x = 0; x < image.size.x; ++x) {
            const Color32 pixel = image.At(x, y);
            // The difference wraps around at 256: from 20 to 10 it is stored as 246, and the
            // reader's addition wraps back to 10.
            rows.push_back(pixel.r - left.r);
            rows.push_back(pixel.g - left.g);
            rows.push_back(pixel.b - left.b);
            left = pixel;
        }
    }
    return rows;
}

}  // namespace

void WritePng(const Image& image, const std::filesystem::path& path) {
    Bytes file{0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'};
    Bytes header;
    AppendBigEndian(header, image.size.x);
    AppendBigEndian(header, image.size.y);
    constexpr std::uint8_t eightBits = 8, redGreenBlue = 2;
    // The three zeros stand for the standard compression, the standard set of filters and no
    // interlacing.
    header.insert(header.end(), {eightBits, redGreenBlue, 0, 0, 0});
    AppendChunk(file, "IHDR", header);
    AppendChunk(file, "IDAT", Deflater::Compress(FilteredRows(image)));
    AppendChunk(file, "IEND", {});

    std::ofstream out(path, std::ios::binary);
    out.write(reinterpret_cast<const char*>(file.data()), static_cast<std::streamsize>(file.size()));
    // Flushing first brings out errors that would otherwise show only on closing; a file that
    // couldn't be opened ends here too.
    if (!out.flush()) throw std::runtime_error("Can't write the picture " + path.string());
}

}  // namespace Pendra::Engine
