// A font whose letters are filled outlines. It lives as long as the program, and any thread may ask it.
// All measures are parts of the em, the size that a font is set in.
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <vector>

#include "geometry/points.h"
#include "runtime/ZrString.h"

struct VrelFontDescriptor {
    ZrString typeface; // or the name of a font file
    bool bold = false, italic = false;
    int charset = 1, pitch = 0, family = 0; // kept for drawings; the typeface decides

    bool operator==(const VrelFontDescriptor&) const = default;
};

namespace zr
{

struct Glyph {
    struct Piece { // from where the one before it ended
        enum Kind : std::uint8_t { Start, Line, Quadratic, Cubic } kind;
        float x[3], y[3]; // control points, then the end
    };
    std::vector<Piece> pieces; // closed loops; what an odd number of them surrounds is inside
    double advance = 0;
    double left = 0, low = 0, right = 0, high = 0; // the ink; all 0 for a blank
    bool isMissing = false;                        // no font of this machine has it: a box

    // Straight edges that leave the curves by no more than the tolerance.
    std::vector<std::vector<ZrGePoint2d>> loops(double tolerance) const;
};

} // namespace zr

class ZrFontHandle
{
public:
    // The same description always gives the same font. A missing typeface gives the most alike one of this
    // machine, and used says which. Null only where there is no font at all.
    static ZrFontHandle* load(const VrelFontDescriptor& wanted, VrelFontDescriptor* used = nullptr);

    // For what the program itself writes on the picture. Where there is no font its letters are blank.
    static const ZrFontHandle& ofProgram();

    ZrFontHandle(const ZrFontHandle&) = delete;
    ZrFontHandle& operator=(const ZrFontHandle&) = delete;

    const VrelFontDescriptor& description() const { return m_description; } // of the font that is used
    const ZrString& file() const { return m_file; }
    double ascent() const { return m_ascent; }
    double descent() const { return m_descent; } // below the baseline, above 0
    double lineGap() const { return m_lineGap; }
    double capitalHeight() const { return m_capitalHeight; }
    // Text heights are heights of capitals: times this they are sizes of the em.
    double emPerHeight() const { return 1 / m_capitalHeight; }

    static constexpr int needsSlant = 0x200; // italic was asked for, but the letters stand upright
    int flags() const { return m_flags; }

    bool hasGlyph(char32_t code) const; // itself, without others that stand in
    // From another font when this one lacks the letter, in this font's size.
    const zr::Glyph& glyph(char32_t code) const
    {
        constexpr char32_t last = 0x10FFFF;
        if (code > last)
            code = 0xFFFD;
        const Page* const page = m_pages[code / pageSize].load(std::memory_order_acquire);
        const zr::Glyph* const known =
            page ? page->glyphs[code % pageSize].load(std::memory_order_acquire) : nullptr;
        return known ? *known : read(code);
    }

private:
    static constexpr std::size_t pageSize = 256;
    struct Page {
        std::atomic<const zr::Glyph*> glyphs[pageSize] = {};
    };
    struct Face;
    friend class FontShelf;

    ZrFontHandle();
    ~ZrFontHandle();
    const zr::Glyph& read(char32_t code) const;

    std::unique_ptr<Face> m_face;
    VrelFontDescriptor m_description;
    ZrString m_file;
    double m_ascent = 0, m_descent = 0, m_lineGap = 0, m_capitalHeight = 1;
    int m_flags = 0;
    std::unique_ptr<std::atomic<Page*>[]> m_pages;
};
