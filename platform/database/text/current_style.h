// The style and fonts that calls without one mean.
#pragma once

#include "database/classic_text.h"
#include "database/text/place.h"
#include "database/text/written_line.h"

namespace zr
{

// How calls without an object say where a text stands; the generation holds bits of TextStyleRecord.
struct ClassicPlace {
    ZrGePoint3d position;
    ZrGeVector3d normal;
    double height, rotation, widthFactor, obliquing;
    int generation;

    TextPlace::Frame frame() const;
};

ZrFontDescription& currentFonts(); // usable also before any style was loaded
double currentTracking();
inline WrittenLine lineOf(const wchar_t* text, int length, bool raw)
{
    return {text, length, raw ? Codes::Literal : Codes::Resolve};
}

} // namespace zr
