/*
 * Turns compiled shape files into pen drawings, one glyph at a time. load() keeps a font for each
 * state of a file, and read() only indexes its bytes, so that names and codes stay views into
 * them. glyph() draws a definition when it is first asked for and shares the result between
 * threads without a lock. letter() maps a character to the font's own number and otherwise borrows
 * an outline from DejaVu Sans, which is kept under a mutex.
 */
#include "fonts/stroke_font.h"

#include <sys/stat.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <fstream>
#include <iterator>
#include <map>
#include <mutex>
#include <tuple>
#include <unordered_map>

#include "fonts/src/pen.h"
#include "fonts/src/shape_format.h"
#include "fonts/ZrFontHandle.h"
#include "pal/folders.h"
#include "runtime/utf8.h"

namespace zr
{

namespace
{

constexpr std::size_t largestFile = 64 << 20;
constexpr char32_t degreeSign = 0xB0, plusMinusSign = 0xB1, diameterSign = 0x2205;

// Reading past the end yields zeros and still moves the place on. Loops therefore ask isGood()
// once per round instead of checking each number.
class Reader
{
public:
    Reader(std::string_view bytes, std::size_t at) : m_bytes(bytes), m_at(at) {}

    std::size_t take16()
    {
        // The low byte is taken in a statement of its own because the operands of | have no fixed
        // order. Bytes 34 12 (hex) give 0x1234.
        const auto low = take8();
        return low | take8() << 8;
    }
    std::size_t take32()
    {
        const auto low = take16();
        return low | take16() << 16;
    }
    bool isGood() const { return m_at <= m_bytes.size(); }
    std::size_t place() const { return m_at; }
    std::string_view takeBytes(std::size_t length)
    {
        // substr() throws when it starts beyond the end, hence the min. A piece that is too long
        // is cut, but m_at moves by the full length, so isGood() is false afterwards.
        const std::string_view piece = m_bytes.substr(std::min(m_at, m_bytes.size()), length);
        m_at += length;
        return piece;
    }

private:
    std::size_t take8()
    {
        const std::size_t at = m_at++;
        return at < m_bytes.size() ? static_cast<unsigned char>(m_bytes[at]) : 0;
    }

    std::string_view m_bytes;
    std::size_t m_at;
};

// Glyphs are made when somebody first asks, from then on they only are read.
class LatePenGlyph
{
public:
    LatePenGlyph() = default;
    ~LatePenGlyph() { delete m_glyph.load(); }

    // Several threads may run make() at once, but only one result is published and the others are
    // deleted. The reference lives as long as this object.
    template <class Make> const PenGlyph& get(Make make) const
    {
        if (const PenGlyph* const made = m_glyph.load(std::memory_order_acquire))
            return *made;
        const PenGlyph* none = nullptr;
        const auto* const own = new PenGlyph(make());
        // On failure the exchange writes the winner's pointer into `none`, which is returned
        // below. The weak form may fail without cause and leave `none` null.
        if (m_glyph.compare_exchange_strong(none, own, std::memory_order_acq_rel))
            return *own;
        delete own; // another thread was faster
        return *none;
    }

private:
    mutable std::atomic<const PenGlyph*> m_glyph{nullptr};
};

} // namespace

// The views in `entries` point into `bytes`, which must not change once add() has been called.
struct StrokeFont::Contents {
    struct Entry {
        std::string_view name, codes;
        LatePenGlyph drawn[2]; // along a line, and below one another
    };

    void add(int number, std::string_view definition)
    {
        // A definition is a name, a zero byte and the codes. Without a zero byte everything is the
        // name and the codes are empty. A number that comes twice keeps the later definition.
        const std::size_t end = std::min(definition.find('\0'), definition.size());
        Entry& entry = entries[number];
        entry.name = definition.substr(0, end);
        entry.codes = definition.substr(std::min(end + 1, definition.size()));
    }

    std::string bytes;
    std::unordered_map<int, Entry> entries;
    std::mutex mutex; // of what follows
    // A std::map leaves its elements in place when others are added. letter() relies on this, as
    // it returns references that are used after the lock is gone.
    std::map<std::pair<char32_t, bool>, PenGlyph> borrowed;
};

StrokeFont::StrokeFont() : m_contents(std::make_unique<Contents>()) {}
// Defined here because the unique_ptr can delete Contents only where that type is complete.
StrokeFont::~StrokeFont() = default;

// Returns null for what is no regular file, is too large or cannot be understood. The map owns the
// fonts and drops none, so pointers to an older state of a file stay valid after it is rewritten.
const StrokeFont* StrokeFont::load(const wchar_t* path)
{
    using Key = std::tuple<std::string, long long, long long>; // a file that is written anew is another font
    static std::mutex mutex;
    static std::map<Key, std::unique_ptr<StrokeFont>> fonts;

    const std::string name = toUtf8(path);
    struct stat file {
    };
    if (::stat(name.c_str(), &file) != 0 || !S_ISREG(file.st_mode) ||
        static_cast<std::size_t>(file.st_size) > largestFile)
        return nullptr;
    // Held while the file is read, so two threads asking for the same font do not both load it.
    const std::lock_guard lock(mutex);
    auto& font = fonts[{name, file.st_mtim.tv_sec * 1000000000LL + file.st_mtim.tv_nsec, file.st_size}];
    if (font)
        return font.get();
    std::ifstream stream(name, std::ios::binary);
    std::unique_ptr<StrokeFont> read(new StrokeFont);
    read->m_path = path;
    // The slot in the map stays null after a failure, and the next call tries again.
    if (!read->read({std::istreambuf_iterator<char>(stream), {}}))
        return nullptr;
    font = std::move(read);
    return font.get();
}

const StrokeFont* StrokeFont::fallback()
{
    static const StrokeFont* const font = [] {
        const ZrString path = zrudGetSpecialFolder(Folder::Support) + L"/txt.shx";
        if (const StrokeFont* const installed = load(path))
            return installed;
        auto* const empty = new StrokeFont; // a damaged installation: all letters are borrowed
        // letter() scales borrowed outlines by the height above the baseline, so even a font
        // without entries needs heights.
        empty->m_above = 21;
        empty->m_below = 7;
        return static_cast<const StrokeFont*>(empty);
    }();
    return font;
}

bool StrokeFont::read(std::string bytes)
{
    Contents& contents = *m_contents;
    contents.bytes = std::move(bytes);
    // Taken after the move, since moving a string may move its characters and leave earlier views
    // dangling.
    const std::string_view all = contents.bytes;
    if (all.starts_with(shx::shapes) || all.starts_with(shx::shapesWithSigns)) {
        // Both headers have the same length, so one size serves for either. The 4 bytes skipped
        // are the lowest and highest number.
        Reader index(all, shx::shapes.size() + 4);
        const std::size_t count = index.take16();
        // The index has 4 bytes per shape, number and length, and the definitions follow in the
        // same order. With 3 shapes they start 12 bytes after the count. Both readers advance
        // together, so a wrong length shifts all later definitions.
        Reader definitions(all, index.place() + 4 * count);
        for (std::size_t i = 0; i < count && index.isGood(); ++i) {
            const auto number = static_cast<int>(index.take16());
            contents.add(number, definitions.takeBytes(index.take16()));
        }
    } else if (all.starts_with(shx::unicode)) {
        m_kind = Unicode;
        Reader reader(all, shx::unicode.size());
        // Here each definition directly follows its own number and length, so one reader is
        // enough.
        for (std::size_t left = reader.take16(); left && reader.isGood(); --left) {
            const auto number = static_cast<int>(reader.take16());
            contents.add(number, reader.takeBytes(reader.take16()));
        }
    } else if (all.starts_with(shx::bigFont)) {
        m_kind = BigFont;
        Reader reader(all, shx::bigFont.size() + 2);
        const std::size_t size = reader.take16(), ranges = reader.take16();
        Reader slots(all, reader.place() + 4 * ranges);
        for (std::size_t i = 0; i < size && slots.isGood(); ++i) {
            const auto number = static_cast<int>(slots.take16());
            const std::size_t length = slots.take16(), place = slots.take32();
            // A length of 0 marks a free slot. Places count from the start of the file, and the
            // order of the slots does not matter because all of them go into the map.
            if (length > 0)
                contents.add(number, Reader(all, place).takeBytes(length));
        }
    } else
        return false;

    if (contents.entries.empty())
        return false;
    // Shape 0 tells that these are letters: height above and below the baseline, and how they can be written.
    if (const auto found = contents.entries.find(0); found != contents.entries.end()) {
        const std::string_view codes = found->second.codes;
        // Codes missing from a short shape 0 count as 0.
        const auto value = [&](std::size_t i) {
            return i < codes.size() ? static_cast<unsigned char>(codes[i]) : 0;
        };
        m_above = value(0);
        m_below = value(1);
        m_canBeVertical = value(2) == 2;
    }
    return true;
}

const PenGlyph* StrokeFont::glyph(int number, bool vertical) const
{
    const auto found = m_contents->entries.find(number);
    if (found == m_contents->entries.end())
        return nullptr;
    const Contents::Entry& entry = found->second;
    // The entries are only read after loading, so this needs no lock. `others` gives the codes of
    // shapes that this one may refer to, empty for an unknown number.
    return &entry.drawn[vertical].get([&] {
        const ShapeSource others = [&](int other) {
            const auto part = m_contents->entries.find(other);
            return part == m_contents->entries.end() ? std::string_view() : part->second.codes;
        };
        PenGlyph glyph = drawShape(entry.codes, {m_kind, m_above, vertical}, others);
        glyph.name = fromUtf8(entry.name);
        return glyph;
    });
}

// Several shapes may share a name. The map has no fixed order, so the lowest number is chosen to
// get the same answer each time. Shape 0 is skipped because it describes the font. The result is
// -1 if nothing matches.
int StrokeFont::find(const wchar_t* name) const
{
    int found = -1;
    const ZrString wanted(name);
    for (const auto& [number, entry] : m_contents->entries)
        if (number != 0 && !entry.name.empty() && wanted.equalsNoCase(fromUtf8(entry.name)) &&
            (found < 0 || number < found))
            found = number;
    return found;
}

ZrString StrokeFont::nameOf(int number) const
{
    const auto found = m_contents->entries.find(number);
    return found == m_contents->entries.end() ? ZrString() : fromUtf8(found->second.name);
}

// Older fonts have places of their own for the three signs of drawings.
const PenGlyph* StrokeFont::ownLetter(char32_t code, bool vertical) const
{
    if (m_kind == Unicode)
        return code == 0 ? nullptr : glyph(static_cast<int>(code), vertical);
    if (m_kind == BigFont)
        return nullptr; // numbered by the code page of its country
    const int sign = code == degreeSign ? 0 : code == plusMinusSign ? 1 : code == diameterSign ? 2 : -1;
    if (sign >= 0) {
        // The degree sign is sought at 256 and then at 127, plus-minus at 257 and 128, the
        // diameter at 258 and 129.
        const PenGlyph* const named = glyph(256 + sign, vertical);
        return named ? named : glyph(127 + sign, vertical);
    }
    // Lets through 32 to 126 and 160 to 255. The places from 127 to 159 are no characters here, as
    // some fonts keep the signs there.
    return code >= 32 && code < 256 && (code < 127 || code > 159) ? glyph(static_cast<int>(code), vertical)
                                                                  : nullptr;
}

const PenGlyph& StrokeFont::letter(char32_t code, bool vertical) const
{
    if (const PenGlyph* const own = ownLetter(code, vertical))
        return *own;
    // Held until the glyph is filled, so no other thread sees half of it.
    const std::lock_guard lock(m_contents->mutex);
    const auto [place, isNew] = m_contents->borrowed.try_emplace({code, vertical});
    PenGlyph& borrowed = place->second;
    // Only the first request loads the font. If that fails, the empty glyph is remembered and
    // returned from then on.
    ZrFontHandle* const font = isNew ? ZrFontHandle::load({L"DejaVu Sans"}) : nullptr;
    if (!font)
        return borrowed;
    const Glyph& outline = font->glyph(code);
    borrowed.isMissing = outline.isMissing;
    const double em = m_above * font->emPerHeight();
    // Vertical letters hang centred below the pen. With 21 above, an em of 30 and an advance of
    // 0.6, the outline moves by (-9, -21).
    const ZrGeVector2d shift = vertical ? ZrGeVector2d(-outline.advance * em / 2, -m_above) : ZrGeVector2d();
    constexpr double tolerance = 0.004;
    for (const auto& loop : outline.loops(tolerance)) {
        for (const ZrGePoint2d& point : loop)
            borrowed.points.push_back(ZrGePoint2d(point.x * em, point.y * em) + shift);
        // The first point is repeated to close the loop, so a loop of 4 points is stored with a
        // count of 5.
        borrowed.points.push_back(ZrGePoint2d(loop[0].x * em, loop[0].y * em) + shift);
        borrowed.counts.push_back(static_cast<int>(loop.size()) + 1);
    }
    // Vertical lines step down by 1.2 times the full height, 33.6 for heights of 21 and 7.
    borrowed.advance =
        vertical ? ZrGeVector2d(0, -(m_above + m_below) * 1.2) : ZrGeVector2d(outline.advance * em, 0);
    borrowed.measure();
    return borrowed;
}

} // namespace zr
