// Fonts and shapes that are drawn with a pen: compiled shape files (.shx). Units are the file's own. A font
// lives as long as the program, and any thread may ask it.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "geometry/points.h"
#include "runtime/ZrString.h"

namespace zr
{

struct PenGlyph {
    ZrString name;
    std::vector<ZrGePoint2d> points; // of all strokes, one after the other
    std::vector<int> counts;         // points of each stroke
    ZrGeVector2d advance;            // where the pen stands in the end
    ZrGePoint2d low, high;           // the box round the strokes; both 0 without any
    bool isMissing = false;          // from another font, which hasn't got it either
    void measure();
};

class StrokeFont
{
public:
    enum Kind : int { Shapes = 0, BigFont = 1, Unicode = 2 };

    // The same file always gives the same font. Null: it can't be read, or is no compiled shape file.
    static const StrokeFont* load(const wchar_t* path);
    static const StrokeFont* fallback(); // what drawings get when theirs is missing; never null

    ~StrokeFont();
    StrokeFont(const StrokeFont&) = delete;
    StrokeFont& operator=(const StrokeFont&) = delete;

    Kind kind() const { return m_kind; }
    const ZrString& path() const { return m_path; }
    bool isTextFont() const { return m_above > 0; } // else it holds shapes only
    double above() const { return m_above; }        // height of capitals
    double below() const { return m_below; }        // how far letters hang below the baseline
    bool canBeVertical() const { return m_canBeVertical; }

    // Null: there is none. Vertical text has a drawing and an advance of its own.
    const PenGlyph* glyph(int number, bool vertical = false) const;
    int find(const wchar_t* name) const; // the number of a shape, -1 without one
    ZrString nameOf(int number) const;

    // By its Unicode number. What the font lacks is drawn round the outline of another font's letter.
    bool hasLetter(char32_t code) const { return ownLetter(code, false) != nullptr; }
    const PenGlyph& letter(char32_t code, bool vertical = false) const;

private:
    struct Contents;
    StrokeFont();
    bool read(std::string bytes);
    const PenGlyph* ownLetter(char32_t code, bool vertical) const;

    std::unique_ptr<Contents> m_contents;
    Kind m_kind = Shapes;
    ZrString m_path;
    double m_above = 0, m_below = 0;
    bool m_canBeVertical = false;
};

} // namespace zr
