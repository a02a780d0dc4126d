// How a line of text looks that is drawn, apart from its place.
#pragma once

#include "geometry/points.h"
#include "runtime/ZrString.h"

struct ZrFontDescription;
class ZrDbDatabase;
class ZrGiWorldDraw;

class ZrGiTextStyle
{
public:
    ZrGiTextStyle() = default;

    const ZrString& styleName() const { return m_styleName; }
    void setStyleName(const wchar_t* name) { m_styleName = name; }

    // A typeface means an outline font, without one the font file holds strokes.
    void setFont(const wchar_t* typeface, bool bold, bool italic, int charset, int pitch, int family);
    void font(ZrString& typeface, bool& bold, bool& italic, int& charset, int& pitch, int& family) const;
    const ZrString& fileName() const { return m_fileName; }
    const ZrString& bigFontFileName() const { return m_bigFontFileName; }
    void setFileName(const wchar_t* file);
    void setBigFontFileName(const wchar_t* file);

    double textSize() const { return m_textSize; } // the height of capitals
    double xScale() const { return m_xScale; }
    double obliquingAngle() const { return m_obliquingAngle; }
    double trackingPercent() const { return m_trackingPercent; } // 1: as the font has it
    void setTextSize(double size) { m_textSize = size; }
    void setXScale(double scale) { m_xScale = scale; }
    void setObliquingAngle(double angle) { m_obliquingAngle = angle; }
    void setTrackingPercent(double tracking) { m_trackingPercent = tracking; }

    bool isBackward() const { return m_isBackward; }
    bool isUpsideDown() const { return m_isUpsideDown; }
    bool isVertical() const { return m_isVertical; }
    bool isUnderlined() const { return m_isUnderlined; }
    bool isOverlined() const { return m_isOverlined; }
    bool isStrikethrough() const { return m_isStrikethrough; }
    void setBackward(bool on) { m_isBackward = on; }
    void setUpsideDown(bool on) { m_isUpsideDown = on; }
    void setVertical(bool on) { m_isVertical = on; }
    void setUnderlined(bool on) { m_isUnderlined = on; }
    void setOverlined(bool on) { m_isOverlined = on; }
    void setStrikethrough(bool on) { m_isStrikethrough = on; }

    // Makes its fonts the current ones. Bit 0: there are any.
    int load(ZrDbDatabase* database = nullptr) const;
    // Width and height of the text; blanks at its end count if asked for.
    ZrGePoint2d extents(const wchar_t* text, bool countsBlanks, int length, bool raw,
                        ZrGiWorldDraw* draw = nullptr) const;

    // Found once and kept; the database layer knows what it is.
    const ZrFontDescription* fonts() const { return m_fonts; }
    void setFonts(const ZrFontDescription* fonts) const { m_fonts = fonts; }

private:
    ZrString m_styleName, m_typeface, m_fileName, m_bigFontFileName;
    double m_textSize = 1, m_xScale = 1, m_obliquingAngle = 0, m_trackingPercent = 1;
    int m_charset = 1, m_pitch = 0, m_family = 0;
    bool m_isBold = false, m_isItalic = false;
    bool m_isBackward = false, m_isUpsideDown = false, m_isVertical = false;
    bool m_isUnderlined = false, m_isOverlined = false, m_isStrikethrough = false;
    mutable const ZrFontDescription* m_fonts = nullptr;
};

// The database layer finds and measures fonts; it fills these in when it starts.
struct ZrGiTextHooks {
    int (*load)(const ZrGiTextStyle& style, ZrDbDatabase* database) = nullptr;
    ZrGePoint2d (*extents)(const ZrGiTextStyle& style, const wchar_t* text, bool countsBlanks, int length,
                           bool raw) = nullptr;
};
ZrGiTextHooks& zrgiTextHooks();
