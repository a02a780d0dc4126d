/*
 * Holds what describes a text style and leaves loading and measuring to functions in a shared set
 * of hooks. The three setters clear m_fonts, so that nothing found for the former description
 * stays in use.
 */
#include "gi/ZrGiTextStyle.h"

ZrGiTextHooks& zrgiTextHooks()
{
    // Made at the first call, so it exists even for code that runs during static initialisation.
    static ZrGiTextHooks hooks;
    return hooks;
}

void ZrGiTextStyle::setFont(const wchar_t* typeface, bool bold, bool italic, int charset, int pitch,
                            int family)
{
    m_typeface = typeface;
    m_isBold = bold;
    m_isItalic = italic;
    m_charset = charset;
    m_pitch = pitch;
    m_family = family;
    m_fonts = nullptr;
}

void ZrGiTextStyle::font(ZrString& typeface, bool& bold, bool& italic, int& charset, int& pitch,
                         int& family) const
{
    typeface = m_typeface;
    bold = m_isBold;
    italic = m_isItalic;
    charset = m_charset;
    pitch = m_pitch;
    family = m_family;
}

void ZrGiTextStyle::setFileName(const wchar_t* file)
{
    m_fileName = file;
    m_fonts = nullptr;
}

void ZrGiTextStyle::setBigFontFileName(const wchar_t* file)
{
    m_bigFontFileName = file;
    m_fonts = nullptr;
}

// Without a hook the answer is 0.
int ZrGiTextStyle::load(ZrDbDatabase* database) const
{
    return zrgiTextHooks().load ? zrgiTextHooks().load(*this, database) : 0;
}

// Without a hook the size is a default point. The hook isn't given the last argument.
ZrGePoint2d ZrGiTextStyle::extents(const wchar_t* text, bool countsBlanks, int length, bool raw,
                                   ZrGiWorldDraw*) const
{
    return zrgiTextHooks().extents ? zrgiTextHooks().extents(*this, text, countsBlanks, length, raw)
                                   : ZrGePoint2d();
}
