/*
 * Finds a picture's size, resolution, sheets and turn without unpacking pixels. readPictureHead
 * reads the first 64 KB and chooses by the bytes at the very start. PNGs and bitmaps are answered
 * from that piece alone, JPEGs are followed further through the open stream, and TIFFs are opened
 * anew by their path with libtiff. What each finds as resolution is turned into dots in an inch
 * and judged by giveDots.
 */
#include "imaging/resolution.h"

#include <cmath>
#include <cstdint>
#include <fstream>
#include <string>
#include <string_view>
#include <tiffio.h>

#include "imaging/jpeg.h"
#include "imaging/PictureIntake.h"
#include "runtime/units.h"
#include "runtime/utf8.h"

namespace
{

constexpr double metre = 1000 / zr::inch; // in inches

// The highest byte first: 01 2C is 300. Bytes beyond the end count as 0, so a file that is cut
// short gives small numbers and nothing is read outside. Four bytes are the most that fit.
std::uint32_t numberAt(std::string_view bytes, std::size_t at, int length)
{
    std::uint32_t number = 0;
    for (int i = 0; i < length; ++i, ++at)
        number = number << 8 | (at < bytes.size() ? static_cast<unsigned char>(bytes[at]) : 0);
    return number;
}

// Of a file whose dots lie so close. Cameras, and programs that don't know, write 72.
void giveDots(zr::PictureHead& head, double across, double up)
{
    constexpr double saysNothing = 72;
    constexpr double exact = 100;                 // files in metric units round it
    constexpr double least = 0.2, unseen = 0.001; // of rows in dots: more is no scan
    // 11811 dots in a metre come to 299.9994 in an inch and are rounded to 300.
    if (across > 1 && std::abs(across - saysNothing) > 0.5)
        head.dotsInInch = std::round(across * exact) / exact;
    // 200 dots across and 100 up give rows 2 dots high. This is kept even where the resolution
    // itself says nothing, as with 72 by 36.
    const double rowHeight = up > 0 ? across / up : 1;
    if (rowHeight > least && rowHeight < 1 / least && std::abs(rowHeight - 1) > unseen)
        head.rowHeight = rowHeight;
}

zr::PictureHead ofPng(std::string_view bytes)
{
    // The first two count from the start of the file, the others from the name of the pHYs chunk.
    constexpr std::size_t width = 16, height = 20, across = 4, up = 8, unit = 12;
    zr::PictureHead head{.width = static_cast<double>(numberAt(bytes, width, 4)),
                         .height = static_cast<double>(numberAt(bytes, height, 4))};
    // Searched only before the pixels, whose packed bytes might hold the same letters by chance.
    // The standard puts pHYs before them.
    const std::size_t at = bytes.substr(0, bytes.find("IDAT")).find("pHYs");
    if (at != bytes.npos && numberAt(bytes, at + unit, 1) == 1)
        giveDots(head, numberAt(bytes, at + across, 4) / metre, numberAt(bytes, at + up, 4) / metre);
    return head;
}

// The size stands behind notes of any length, such as small pictures.
zr::PictureHead ofJpeg(const std::string& start, std::istream& file)
{
    zr::PictureHead head{.turn = zr::turnOfPhoto(start)};
    char part[20];
    constexpr std::uint32_t notes = 0xFFE0, firstSize = 0xFFC0, lastSize = 0xFFCF, tables = 0xFFC4,
                            later = 0xFFC8, arithmetic = 0xFFCC, pixels = 0xFFDA;
    // Counted from the mark that begins each part. In the part with the size the height comes
    // before the width.
    constexpr std::size_t mark = 4, unit = 11, across = 12, up = 14, height = 5, width = 7;
    for (std::streamoff at = 2; file.seekg(at).read(part, sizeof part);) {
        const std::string_view bytes(part, sizeof part);
        const std::uint32_t kind = numberAt(bytes, 0, 2);
        if (kind == notes && bytes.substr(mark).starts_with("JFIF")) {
            const double factor = numberAt(bytes, unit, 1) == 2 ? zr::inch / 10 : 1; // centimetres
            // With unit 0 the two numbers only give a ratio, not a resolution.
            if (numberAt(bytes, unit, 1) != 0)
                giveDots(head, numberAt(bytes, across, 2) * factor, numberAt(bytes, up, 2) * factor);
        } else if (kind >= firstSize && kind <= lastSize && kind != tables && kind != later &&
                   kind != arithmetic) {
            head.width = numberAt(bytes, width, 2);
            head.height = numberAt(bytes, height, 2);
            return head;
        } else if (kind < firstSize || kind == pixels) {
            return head;
        }
        // A part's length counts its own two bytes but not the mark: a part at 2 with length 16 is
        // followed by one at 20. Even a length of 0 moves on, so the loop ends.
        at += 2 + static_cast<std::streamoff>(numberAt(bytes, 2, 2));
    }
    return head;
}

// Others are smaller copies and masks of these.
int countSheets(TIFF* file)
{
    constexpr std::uint32_t ofOthers = FILETYPE_REDUCEDIMAGE | FILETYPE_MASK;
    constexpr int most = 10'000; // a damaged file may lead round and round
    int sheets = 0;
    for (int i = 0; i < most; ++i) {
        // Set anew for each directory: where the tag is absent the library leaves it alone, and 0
        // means a full sheet.
        std::uint32_t kind = 0;
        TIFFGetField(file, TIFFTAG_SUBFILETYPE, &kind);
        sheets += (kind & ofOthers) == 0;
        if (!TIFFReadDirectory(file))
            break;
    }
    return sheets;
}

zr::PictureHead ofTiff(const ZrString& path)
{
    zr::silenceTiff();
    TIFF* const file = TIFFOpen(zr::toUtf8(path).c_str(), "r");
    if (!file)
        return {};
    float across = 0, up = 0;
    std::uint16_t unit = 0, turn = 1;
    std::uint32_t width = 0, height = 0;
    TIFFGetField(file, TIFFTAG_IMAGEWIDTH, &width);
    TIFFGetField(file, TIFFTAG_IMAGELENGTH, &height);
    TIFFGetField(file, TIFFTAG_XRESOLUTION, &across);
    TIFFGetField(file, TIFFTAG_YRESOLUTION, &up);
    TIFFGetFieldDefaulted(file, TIFFTAG_RESOLUTIONUNIT, &unit);
    TIFFGetFieldDefaulted(file, TIFFTAG_ORIENTATION, &turn);
    // countSheets leaves the file at another directory, so the tags of the first sheet are read
    // before this. Turns 2 to 4 count as 1, because readTiff rights those itself; only quarter
    // turns are passed on.
    zr::PictureHead head{.width = static_cast<double>(width),
                         .height = static_cast<double>(height),
                         .sheets = countSheets(file),
                         .turn = turn >= ORIENTATION_LEFTTOP && turn <= ORIENTATION_LEFTBOT ? turn : 1};
    TIFFClose(file);
    // Without a unit the factor is 0, and giveDots then changes nothing.
    const double factor = unit == RESUNIT_CENTIMETER ? zr::inch / 10 : unit == RESUNIT_INCH ? 1 : 0;
    giveDots(head, across * factor, up * factor);
    return head;
}

// The lowest byte first.
std::int32_t smallFirst(std::string_view bytes, std::size_t at)
{
    std::uint32_t value = 0;
    for (std::size_t i = 4; i-- > 0;)
        value = value << 8 | numberAt(bytes, at + i, 1);
    return static_cast<std::int32_t>(value);
}

zr::PictureHead ofBitmap(std::string_view bytes)
{
    constexpr std::size_t width = 18, height = 22, across = 38, up = 42;
    // Made double before the sign is dropped, since the lowest 32-bit number has no positive
    // counterpart.
    zr::PictureHead head{
        .width = std::abs(static_cast<double>(smallFirst(bytes, width))),
        .height = std::abs(static_cast<double>(smallFirst(bytes, height)))}; // from the top: below 0
    // 2835 dots in a metre are 72.009 in an inch, which giveDots takes as saying nothing.
    giveDots(head, smallFirst(bytes, across) / metre, smallFirst(bytes, up) / metre);
    return head;
}

} // namespace

zr::PictureHead zr::readPictureHead(const ZrString& path)
{
    std::string head(64 * 1024, '\0');
    std::ifstream file(zr::toUtf8(path), std::ios::binary);
    // Cut to what was read. A file that can't be opened leaves it empty, matches no kind and gets
    // a size of 0.
    head.resize(static_cast<std::size_t>(file.read(head.data(), static_cast<long>(head.size())).gcount()));
    // A file shorter than 64 KB leaves the stream failed at its end, and ofJpeg could read nothing
    // more from it.
    file.clear();
    return head.starts_with("\x89PNG")                        ? ofPng(head)
           : head.starts_with("\xFF\xD8")                     ? ofJpeg(head, file)
           : head.starts_with("II") || head.starts_with("MM") ? ofTiff(path)
           : head.starts_with("BM")                           ? ofBitmap(head)
                                                              : PictureHead();
}
