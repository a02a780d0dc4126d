/*
 * Writes pictures as PNGs of eight-bit colours with alpha, and unpacks PNGs into a PictureIntake,
 * both through libpng. Bytes go in and out through callbacks, so the same code serves memory and
 * files. An error in the library jumps back to the setjmp of the step that is running, which
 * returns false, and the caller then frees the library's structures. Reading has a fixed order:
 * signature, head, intake.begin with the size from the head, then pixels.
 */
#include "imaging/PictureIntake.h"

#include "pal/FileSystem.h"

#include <cmath>
#include <cstring>
#include <functional>
#include <png.h>

namespace zr
{

namespace
{

struct Source {
    std::string_view bytes;
    std::size_t place = 0;
};

void readBytes(png_structp png, png_bytep to, std::size_t count)
{
    auto& source = *static_cast<Source*>(png_get_io_ptr(png));
    // The place never passes the end, so this difference can't wrap below zero.
    if (source.bytes.size() - source.place < count)
        png_error(png, "too short");
    std::memcpy(to, source.bytes.data() + source.place, count);
    source.place += count;
}

using ByteTaker = std::function<bool(std::string_view bytes)>;

void handOn(png_structp png, png_bytep from, std::size_t count)
{
    // A taker that returns false ends the whole encoding: png_error comes back at the setjmp in
    // write.
    if (!(*static_cast<const ByteTaker*>(png_get_io_ptr(png)))({reinterpret_cast<const char*>(from), count}))
        png_error(png, "not written");
}

// The library jumps out of its calls on an error, so nothing here has a destructor to run.
bool write(png_structp png, png_infop info, int width, int height, const RowSource& rows,
           const ByteTaker& take, double dotsPerMetre)
{
    // Each step sets its own jump target, since one that was set in a function that has returned
    // must not be jumped to.
    if (setjmp(png_jmpbuf(png)))
        return false;
    png_set_write_fn(png, const_cast<ByteTaker*>(&take), handOn, nullptr);
    png_set_IHDR(png, info, static_cast<png_uint_32>(width), static_cast<png_uint_32>(height), 8,
                 PNG_COLOR_TYPE_RGB_ALPHA, PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT,
                 PNG_FILTER_TYPE_DEFAULT);
    // 300 dots in an inch are 11811 in a metre. With 0, the default, the file says nothing of its
    // resolution.
    if (const auto dots = static_cast<png_uint_32>(std::lround(dotsPerMetre)))
        png_set_pHYs(png, info, dots, dots, PNG_RESOLUTION_METER);
    png_set_compression_level(png, 3);
    png_write_info(png, info);
    for (int y = 0; y < height; ++y) {
        const Imvel::ImagePixel* const row = rows(y);
        if (!row)
            return false;
        png_write_row(png, reinterpret_cast<png_const_bytep>(row));
    }
    png_write_end(png, nullptr);
    return true;
}

// Packing shrinks a thousandfold at the best: a few bytes can't claim a picture that fills the memory.
bool holdsSoMuch(const Source& source, std::size_t rowBytes, std::size_t rows)
{
    constexpr std::size_t bestPacking = 1040;
    // A picture of 10000 by 10000 pixels with four bytes each has 400,000,000 bytes, so its file
    // must have at least 384,615.
    return rowBytes * rows / bestPacking <= source.bytes.size();
}

bool readHead(png_structp png, png_infop info, Source& source)
{
    if (setjmp(png_jmpbuf(png)))
        return false;
    png_set_read_fn(png, &source, readBytes);
    png_set_user_limits(png, longestScan, longestScan);
    png_read_info(png, info);
    // Asked before the conversions below are set, so the row is measured as the file packs it, not
    // as the four bytes a pixel gets later.
    if (!holdsSoMuch(source, png_get_rowbytes(png, info), png_get_image_height(png, info)))
        return false;
    // Palettes, greys and 16-bit colours all come out as four bytes a pixel, as the intake's rows
    // take them; 0xFF fills in alpha only where the file has none. png_read_update_info has to
    // come after these calls, or they would not count.
    png_set_expand(png);
    png_set_strip_16(png);
    png_set_gray_to_rgb(png);
    png_set_add_alpha(png, 0xFF, PNG_FILLER_AFTER);
    png_set_interlace_handling(png);
    png_read_update_info(png, info);
    return true;
}

// Interlaced ones come in several passes over the whole picture.
bool readPasses(png_structp png, png_bytepp rows)
{
    if (setjmp(png_jmpbuf(png)))
        return false;
    png_read_image(png, rows);
    png_read_end(png, nullptr);
    return true;
}

// Each row is handed on before the next is unpacked. On an error midway the rows before it have
// already gone to the intake.
bool readRows(png_structp png, PictureIntake& intake)
{
    if (setjmp(png_jmpbuf(png)))
        return false;
    for (int y = 0; y < intake.height(); ++y) {
        png_read_row(png, reinterpret_cast<png_bytep>(intake.row(y)), nullptr);
        intake.endRow(y);
    }
    png_read_end(png, nullptr);
    return true;
}

bool readPixels(png_structp png, png_infop info, PictureIntake& intake)
{
    if (png_get_interlace_type(png, info) == PNG_INTERLACE_NONE)
        return readRows(png, intake);
    // Later passes fill gaps in rows that earlier ones began, so all rows must be there at once.
    // The vector lives outside readPasses, where no jump can skip its destructor.
    std::vector<png_bytep> rows;
    for (int y = 0; y < intake.height(); ++y)
        rows.push_back(reinterpret_cast<png_bytep>(intake.row(y)));
    return intake.isWhole() && readPasses(png, rows.data());
}

void ignore(png_structp, png_const_charp) {}
// libpng requires that its error function doesn't return.
void leave(png_structp png, png_const_charp)
{
    png_longjmp(png, 1);
}

} // namespace

static bool encode(int width, int height, const RowSource& rows, const ByteTaker& take,
                   double dotsPerMetre = 0)
{
    auto* png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, leave, ignore);
    auto* info = png_create_info_struct(png);
    const bool done = write(png, info, width, height, rows, take, dotsPerMetre);
    png_destroy_write_struct(&png, &info);
    return done;
}

std::string encodePng(const Imvel::Image& image)
{
    std::string bytes;
    // PNG begins at the top, the image at the bottom: of three rows, row 0 of the file is row 2 of
    // the image.
    const auto row = [&](int fromTop) { return image.row(image.height() - 1 - fromTop); };
    const auto append = [&](std::string_view more) {
        bytes.append(more);
        return true;
    };
    return !image.isEmpty() && encode(image.width(), image.height(), row, append) ? bytes : std::string();
}

bool writePng(int width, int height, const RowSource& rows, const wchar_t* path, double dotsPerMetre)
{
    return isPossibleScan(width, height) && replaceFile(path, [&](const ByteTaker& write) {
               return encode(width, height, rows, write, dotsPerMetre);
           });
}

bool readPng(std::string_view bytes, PictureIntake& intake)
{
    if (bytes.size() < 8 || png_sig_cmp(reinterpret_cast<png_const_bytep>(bytes.data()), 0, 8))
        return false;
    // Begins at 0 again, because libpng reads the signature itself too.
    Source source{bytes};
    auto* png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, leave, ignore);
    auto* info = png_create_info_struct(png);
    const bool done = readHead(png, info, source) &&
                      intake.begin(png_get_image_width(png, info), png_get_image_height(png, info)) &&
                      readPixels(png, info, intake);
    png_destroy_read_struct(&png, &info, nullptr);
    return done; // half a picture is none
}

} // namespace zr
