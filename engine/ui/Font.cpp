/*
 * Shapes text into placed glyphs and supplies their pictures. A font is an ordered list of files,
 * opened at first use; Shape splits the text into runs by the file that has each character and
 * lets HarfBuzz place the glyphs of each run. PictureOf then has FreeType load a glyph's outline
 * and stores its distance field in the shared atlas. Measures are given for size 1, so callers
 * multiply by the size they want.
 */
#include "engine/ui/Font.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <hb-ot.h>
#include <hb.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <unordered_map>

#include "engine/Content.h"
#include "engine/rendering/CreationOrder.h"
#include "engine/ui/Atlas.h"
#include "engine/ui/DistanceField.h"
#include "engine/ui/FontLibrary.h"
#include "engine/ui/Utf8.h"

namespace Pendra::Engine {
namespace {

namespace fs = std::filesystem;

constexpr int paintedSize = 64;  // pixels of the pictures of distances

std::string FindFontFile(const std::string& name) {
    std::vector<fs::path> folders{fs::path(Content::Folder()) / "fonts"};
    if (const char* home = std::getenv("HOME")) folders.push_back(fs::path(home) / ".local/share/fonts");
    folders.insert(folders.end(), {"/usr/local/share/fonts", "/usr/share/fonts", "/system/fonts"});
    // The first match wins, so a font in the content folder goes before one installed on the
    // system. With the error code, a folder that can't be opened is passed over.
    for (const fs::path& folder : folders) {
        std::error_code error;
        for (const auto& entry : fs::recursive_directory_iterator(folder, error)) {
            if (entry.path().filename() == name) return entry.path();
        }
    }
    throw std::runtime_error("The font file " + name + " is missing; tools/packages.txt lists the packages with fonts");
}

// Makes a C library's release function the deleter of a unique_ptr; as a template argument it
// takes no room in the pointer.
template <auto Destroy>
struct Destroyer {
    template <class T>
    void operator()(T* object) const {
        Destroy(object);
    }
};

}  // namespace

FT_Library FontLibrary() {
    // Opened at the first call and kept from then on. If opening throws, the static stays unset
    // and the next call tries again.
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        if (FT_Init_FreeType(&made) != 0) throw std::runtime_error("The text library can't be opened");
        return made;
    }();
    return library;
}

// One font file opened twice, by HarfBuzz for shaping and by FreeType for outlines. Both read the
// same file and face, so a glyph number from one is valid in the other.
struct Font::Face {
    std::unique_ptr<hb_font_t, Destroyer<hb_font_destroy>> shaper;
    std::unique_ptr<FT_FaceRec_, Destroyer<FT_Done_Face>> painter;
    float unitsPerSize = 1000;
    CreationOrder order;
    mutable std::unordered_map<std::uint32_t, Picture> pictures;  // by glyph

    explicit Face(const std::string& file) {
        const std::string path = FindFontFile(file);
        FT_Face opened = nullptr;
        if (FT_New_Face(FontLibrary(), path.c_str(), 0, &opened) != 0) {
            throw std::runtime_error("The font " + path + " can't be read");
        }
        // Handed over at once, so that the face is released if something later throws.
        painter.reset(opened);
        FT_Set_Pixel_Sizes(opened, 0, paintedSize);

        hb_blob_t* blob = hb_blob_create_from_file(path.c_str());
        hb_face_t* face = hb_face_create(blob, 0);
        shaper.reset(hb_font_create(face));
        unitsPerSize = static_cast<float>(hb_face_get_upem(face));
        // HarfBuzz counts references: the font keeps the face and the face keeps the blob, so both
        // can be let go here.
        hb_face_destroy(face);
        hb_blob_destroy(blob);
    }
    Face(Face&& other) noexcept = default;

    bool Has(char32_t character) const {
        hb_codepoint_t glyph = 0;
        return hb_font_get_nominal_glyph(shaper.get(), character, &glyph) != 0;
    }
};

// Defined here and not in the header, because the vector of faces needs the complete Face to
// destroy it.
Font::Font() = default;
Font::~Font() = default;

const std::vector<Font::Face>& Font::Faces() const {
    if (faces.empty()) {
        for (const std::string& file : files) faces.emplace_back(file);
        if (faces.empty()) throw std::runtime_error("The font " + Name() + " names no files");
    }
    return faces;
}

std::size_t Font::FaceFor(char32_t character, std::size_t current) const {
    // Marks stay with their letter, and what no file has shows the first one's empty box.
    const std::vector<Face>& all = Faces();
    const bool isMark = character >= 0x300 && character < 0x370;
    if (isMark && all[current].Has(character)) return current;
    // The search starts at the first file every time, not at the current one, so the order of the
    // files is their priority.
    const auto found = std::ranges::find_if(all, [&](const Face& face) { return face.Has(character); });
    return found == all.end() ? 0 : static_cast<std::size_t>(found - all.begin());
}

void Font::ShapeRun(std::string_view text, std::size_t begin, std::size_t end, std::size_t face,
                    std::vector<PlacedGlyph>& glyphs) const {
    const std::unique_ptr<hb_buffer_t, Destroyer<hb_buffer_destroy>> buffer(hb_buffer_create());
    // The whole text is passed along with the range, so that shaping sees the neighbours and
    // clusters count bytes from the start of the text, not of the run.
    hb_buffer_add_utf8(buffer.get(), text.data(), static_cast<int>(text.size()), static_cast<unsigned>(begin),
                       static_cast<int>(end - begin));
    // Set before the guess, which fills in only what is still unset, such as the script.
    hb_buffer_set_direction(buffer.get(), HB_DIRECTION_LTR);
    hb_buffer_guess_segment_properties(buffer.get());
    hb_shape(Faces()[face].shaper.get(), buffer.get(), nullptr, 0);
    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer.get(), &count);
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer.get(), &count);
    // A new HarfBuzz font measures in the file's own units: with 1000 of them to the size, an
    // advance of 550 becomes 0.55, or 22 pixels at size 40.
    const float unit = 1 / Faces()[face].unitsPerSize;
    for (unsigned i = 0; i < count; ++i) {
        glyphs.push_back(
            {.glyph = infos[i].codepoint,
             .face = static_cast<std::uint16_t>(face),
             .character = infos[i].cluster,
             .advance = static_cast<float>(places[i].x_advance) * unit,
             .offset = {static_cast<float>(places[i].x_offset) * unit, static_cast<float>(places[i].y_offset) * unit}});
    }
}

std::vector<PlacedGlyph> Font::Shape(std::string_view text) const {
    std::vector<PlacedGlyph> glyphs;
    std::size_t begin = 0, face = 0;
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t start = at;
        // NextCharacter moves the position on, so start keeps the character's first byte. Take
        // "ab", a two-byte character that only the second file has, and "c": the runs are 0 to 2,
        // 2 to 4 and 4 to 5.
        const std::size_t wanted = FaceFor(NextCharacter(text, at), face);
        if (wanted != face) {
            // Nothing lies before the first character, so a change of face there must not shape an
            // empty run.
            if (start > begin) ShapeRun(text, begin, start, face, glyphs);
            begin = start;
            face = wanted;
        }
    }
    if (text.size() > begin) ShapeRun(text, begin, text.size(), face, glyphs);
    return glyphs;
}

Font::Picture Font::PictureOf(const PlacedGlyph& glyph) const {
    const Face& face = Faces()[glyph.face];
    FT_Face painter = face.painter.get();
    // The high bit keeps these keys apart from owners numbered without it.
    const std::uint64_t owner = std::uint64_t{1} << 32 | face.order.Number();
    auto& known = face.pictures[glyph.glyph];
    // Glyphs known to have nothing to draw, such as a space, don't ask the atlas again.
    if (known.isEmpty) return known;
    // Asked on every call, since the atlas may have started anew and a remembered region would
    // then be wrong; the area stays valid.
    known.from = Atlas::Shared().Find({owner, glyph.glyph}, [&] {
        Image image({1, 1}, {255, 255, 255, 0});
        // Presumed empty until a field exists, so both early returns leave the mark set and hand
        // over a single clear pixel.
        known.isEmpty = true;
        if (FT_Load_Glyph(painter, glyph.glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0) return image;
        DistanceField field = MeasureDistances(painter->glyph->outline, Atlas::fieldReach);
        if (field.image.pixels.empty()) return image;
        image = std::move(field.image);
        const float2 size{static_cast<float>(image.size.x), static_cast<float>(image.size.y)};
        // Pixels become shares of the size: a corner at -5 and a width of 20 give -5 / 64 = -0.078
        // to 15 / 64 = 0.234.
        known.area = {field.corner / paintedSize, (field.corner + size) / paintedSize};
        known.isEmpty = false;
        return image;
    });
    return known;
}

float Font::CapHeight() const {
    const Face& face = Faces().front();
    hb_position_t height = 0;
    // Only the first file counts. Where it gives no usable height, 0.7 of the size stands in;
    // otherwise 660 of 1000 units give 0.66.
    if (!hb_ot_metrics_get_position(face.shaper.get(), HB_OT_METRICS_TAG_CAP_HEIGHT, &height) || height <= 0) {
        return 0.7f;
    }
    return static_cast<float>(height) / face.unitsPerSize;
}

}  // namespace Pendra::Engine
