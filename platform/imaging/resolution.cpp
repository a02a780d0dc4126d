#include "imaging/resolution.h"

#include <cmath>
#include <cstdint>
#include <fstream>
#include <string>
#include <string_view>
#include <tiffio.h>

#include "runtime/units.h"
#include "runtime/utf8.h"

namespace
{

constexpr double metre = 1000 / zr::inch; // in inches

std::uint32_t numberAt(std::string_view bytes, std::size_t at, int length)
{
    std::uint32_t number = 0;
    for (int i = 0; i < length; ++i, ++at)
        number = number << 8 | (at < bytes.size() ? static_cast<unsigned char>(bytes[at]) : 0);
    return number;
}

double ofPng(std::string_view head)
{
    const std::size_t at = head.substr(0, head.find("IDAT")).find("pHYs");
    constexpr std::size_t across = 4, unit = 12;
    return at != head.npos && numberAt(head, at + unit, 1) == 1 ? numberAt(head, at + across, 4) / metre : 0;
}

double ofJpeg(std::string_view head)
{
    const std::size_t at = head.find("JFIF");
    constexpr std::size_t firstMark = 6, unit = 7, across = 8;
    if (at != firstMark)
        return 0;
    constexpr double inch = zr::inch / 10; // in centimetres
    const std::uint32_t dots = numberAt(head, at + across, 2);
    switch (numberAt(head, at + unit, 1)) {
    case 1: return dots;
    case 2: return dots * inch;
    default: return 0;
    }
}

double ofTiff(const ZrString& path)
{
    TIFF* const file = TIFFOpen(zr::toUtf8(path).c_str(), "r");
    if (!file)
        return 0;
    float dots = 0;
    std::uint16_t unit = 0;
    TIFFGetField(file, TIFFTAG_XRESOLUTION, &dots);
    TIFFGetFieldDefaulted(file, TIFFTAG_RESOLUTIONUNIT, &unit);
    TIFFClose(file);
    return unit == RESUNIT_CENTIMETER ? dots * zr::inch / 10 : unit == RESUNIT_INCH ? dots : 0;
}

} // namespace

double zr::dotsPerInch(const ZrString& path)
{
    std::string head(64 * 1024, '\0');
    std::ifstream file(zr::toUtf8(path), std::ios::binary);
    head.resize(static_cast<std::size_t>(file.read(head.data(), static_cast<long>(head.size())).gcount()));
    const double dots = head.starts_with("\x89PNG")                         ? ofPng(head)
                        : head.starts_with("\xFF\xD8")                      ? ofJpeg(head)
                        : head.starts_with("II*") || head.starts_with("MM") ? ofTiff(path)
                                                                            : 0;
    constexpr double saysNothing = 72; // what cameras write, and programs that don't know
    constexpr double exact = 100;      // files in metric units round it
    return dots > 1 && std::abs(dots - saysNothing) > 0.5 ? std::round(dots * exact) / exact : 0;
}
