#include "properties/font_names.h"

#include "application/current_drawing.h"
#include "database/classic_text.h"
#include "database/font_info.h"
#include "database/ZrFontDescription.h"
#include "fonts/stroke_font.h"

static ZrString endingOf(const ZrString& name)
{
    const std::size_t dot = name.rfind(L'.');
    return dot == ZrString::npos ? ZrString() : name.substr(dot).makeLower();
}

static bool isInstalled(const ZrString& name)
{
    ZrString found;
    return zrFontInfo().IsInstalledByFullName(name) || zrFontInfo().FontNameToFile(name, false, false, found);
}

FontKind fontKindOf(const ZrString& name)
{
    constexpr int textFont = 1;
    const ZrString ending = endingOf(name);
    ZrString typeface;
    bool bold = false, italic = false;
    if (name.empty())
        return FontKind::None;
    if (ending == L".ttc")
        return FontKind::Collection;
    if (ending == L".pfa" || ending == L".pfb")
        return FontKind::PostScript;
    if (ending == L".ttf" || ending == L".otf")
        return zrFontInfo().FileToFontName(name, typeface, bold, italic) ? FontKind::Outlines
                                                                         : FontKind::Missing;
    ZrFontDescription found;
    if (ldfile(name, textFont, curDwg, &found) && found.strokes)
        return found.strokes->kind() == zr::StrokeFont::BigFont ? FontKind::BigFont
               : found.strokes->isTextFont()                    ? FontKind::Strokes
                                                                : FontKind::Missing;
    return isInstalled(name) ? FontKind::Outlines : FontKind::Missing;
}

ChosenFont fontNamed(const ZrString& name)
{
    ChosenFont font{.file = name};
    if (fontKindOf(name) != FontKind::Outlines) {
        if (endingOf(name).empty())
            font.file += L".shx";
        return font;
    }
    const CFontInfo& fonts = zrFontInfo();
    if (fonts.FileToFontName(name, font.typeface, font.bold, font.italic)) {
        font.file = fonts.GetFileNameWithoutPath(name);
        return font;
    }
    if (!fonts.FullNameToFontName(name, font.typeface, font.bold, font.italic, font.charset, font.pitch,
                                  font.family))
        font.typeface = name;
    fonts.FontNameToFile(font.typeface, font.bold, font.italic, font.file);
    font.file = fonts.GetFileNameWithoutPath(font.file);
    return font;
}
