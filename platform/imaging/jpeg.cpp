/*
 * Reads and writes JPEG pictures with libjpeg, and finds out how a photograph was held. readJpeg
 * checks the head, lets the intake accept the size and then hands it one row after the other;
 * encodeJpeg goes the other way, from packed bytes to a file in memory. Errors of the library
 * leave its calls by a jump, which the helper that is running catches with its own setjmp and
 * turns into false. Apart from that, turnOfPhoto walks through the bytes of the file without the
 * library, and photoTurn gives the geometry for its result.
 */
#include "imaging/jpeg.h"

#include "imaging/PictureIntake.h"

#include <algorithm>
#include <csetjmp>
#include <cstdio>
#include <cstdlib>
#include <jpeglib.h>
#include <string_view>

namespace zr
{

namespace
{

struct Errors {
    // Must stay the first member: the library knows only this part, and leave casts its address
    // back to Errors.
    jpeg_error_mgr base;
    std::jmp_buf leave;
};

void leave(j_common_ptr info)
{
    // The library requires that an error handler doesn't return. The jump goes to the setjmp armed
    // last, whose function must still be running, so each helper that calls the library arms its
    // own.
    std::longjmp(reinterpret_cast<Errors*>(info->err)->leave, 1);
}

// A block of 64 pixels takes a bit at least, or a small part of one where the codes are fractions of bits.
std::size_t pixelsPerByte(const jpeg_decompress_struct& info)
{
    // Eight blocks of 64 pixels to a byte make 512, so 10000 by 10000 pixels need at least 195312
    // bytes. Arithmetic codes are allowed 64 times as many pixels.
    return info.arith_code ? 64 * 8 * 64 : 64 * 8;
}

// Each pass goes over the whole picture. Real files have ten or so.
void leaveAfterManyPasses(j_common_ptr info)
{
    constexpr int mostPasses = 100;
    if (reinterpret_cast<j_decompress_ptr>(info)->input_scan_number > mostPasses)
        leave(info);
}

// Printers' pictures have four inks. Most programs note that they store them the other way round: 255 is
// none.
bool isOfInks(const jpeg_decompress_struct& info)
{
    return info.jpeg_color_space == JCS_CMYK || info.jpeg_color_space == JCS_YCCK;
}

// Works in place: the four ink bytes become red, green, blue and alpha. With 255 as no ink, a
// value of 200 under a black of 128 gives 200 * 128 / 255 = 100.
void mixInks(unsigned char* row, JDIMENSION width, bool isPaperWhite)
{
    constexpr int full = 255, inks = 4, black = 3;
    for (unsigned char* pixel = row; pixel != row + std::size_t{width} * inks; pixel += inks) {
        const int light = isPaperWhite ? pixel[black] : full - pixel[black];
        for (int i = 0; i < black; ++i)
            pixel[i] = static_cast<unsigned char>((isPaperWhite ? pixel[i] : full - pixel[i]) * light / full);
        // Last, because light was taken from this byte.
        pixel[black] = full; // now opaque
    }
}

// The library jumps out of its calls on an error, so nothing here has a destructor to run.
bool readHead(jpeg_decompress_struct& info, Errors& errors, std::string_view bytes)
{
    if (setjmp(errors.leave))
        return false;
    // The library reads straight from these bytes without copying them, so they must outlive the
    // decompression.
    jpeg_mem_src(&info, reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
    jpeg_read_header(&info, TRUE);
    // Both choices give four bytes a pixel, so the rows of the intake fit either. The library
    // turns YCCK into CMYK itself, but not into RGB.
    info.out_color_space = isOfInks(info) ? JCS_CMYK : JCS_EXT_RGBA;
    return std::size_t{info.image_width} * info.image_height / pixelsPerByte(info) <= bytes.size();
}

bool readRows(jpeg_decompress_struct& info, Errors& errors, PictureIntake& intake)
{
    if (setjmp(errors.leave))
        return false;
    jpeg_start_decompress(&info);
    while (info.output_scanline < info.output_height) {
        // Kept in a variable because reading the row moves output_scanline on, and endRow needs
        // the same number as row.
        const int fromTop = static_cast<int>(info.output_scanline);
        auto* row = reinterpret_cast<JSAMPROW>(intake.row(fromTop));
        jpeg_read_scanlines(&info, &row, 1);
        if (isOfInks(info))
            mixInks(row, info.output_width, info.saw_Adobe_marker);
        intake.endRow(fromTop);
    }
    jpeg_finish_decompress(&info);
    // By now the intake has had all the rows, so a false result means that it must not use them.
    return errors.base.num_warnings == 0; // a cut file only warns
}

// pixels must hold width * height * 3 bytes; the length isn't checked here.
bool writeRows(jpeg_compress_struct& info, Errors& errors, int width, int height, const std::string& pixels)
{
    if (setjmp(errors.leave))
        return false;
    constexpr int channels = 3, quality = 90;
    info.image_width = static_cast<JDIMENSION>(width);
    info.image_height = static_cast<JDIMENSION>(height);
    info.input_components = channels;
    info.in_color_space = JCS_RGB;
    // Needs the colour space set above, and resets the quality and the sampling, so these follow
    // it.
    jpeg_set_defaults(&info);
    jpeg_set_quality(&info, quality, TRUE);
    // By default the library would store colour at half the resolution each way.
    info.comp_info[0].h_samp_factor = info.comp_info[0].v_samp_factor = 1; // lines keep their colours
    jpeg_start_compress(&info, TRUE);
    while (info.next_scanline < info.image_height) {
        const std::size_t start = std::size_t{info.next_scanline} * info.image_width * channels;
        auto* row = reinterpret_cast<JSAMPROW>(const_cast<char*>(pixels.data() + start));
        jpeg_write_scanlines(&info, &row, 1);
    }
    jpeg_finish_compress(&info);
    return true;
}

} // namespace

bool readJpeg(std::string_view bytes, PictureIntake& intake)
{
    jpeg_decompress_struct info;
    Errors errors;
    info.err = jpeg_std_error(&errors.base);
    errors.base.error_exit = leave;
    // Negative levels are warnings. They are counted for readRows and not printed; traces are
    // dropped.
    errors.base.emit_message = [](j_common_ptr common, int level) {
        if (level < 0)
            ++common->err->num_warnings;
    };
    // Clears the struct except for its error handler, so err is set before it, and the memory
    // limit and the progress monitor after it.
    jpeg_create_decompress(&info);
    constexpr long mostMemory = 1L << 30; // pictures of several passes are kept as a whole
    info.mem->max_memory_to_use = mostMemory;
    jpeg_progress_mgr progress{};
    progress.progress_monitor = leaveAfterManyPasses;
    info.progress = &progress;
    // Each step runs only if the one before succeeded: the intake never hears of a size that the
    // file is too short for, and no row is decoded for a size it refused.
    const bool done = readHead(info, errors, bytes) && intake.begin(info.image_width, info.image_height) &&
                      readRows(info, errors, intake);
    jpeg_destroy_decompress(&info);
    return done;
}

std::string encodeJpeg(int width, int height, const std::string& redGreenBlue)
{
    jpeg_compress_struct info;
    Errors errors;
    info.err = jpeg_std_error(&errors.base);
    errors.base.error_exit = leave;
    jpeg_create_compress(&info);
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    // The library allocates the buffer and sets bytes and size when it finishes, so they are read
    // only after writeRows; freeing it is left to the caller.
    jpeg_mem_dest(&info, &bytes, &size);
    const bool done = writeRows(info, errors, width, height, redGreenBlue);
    jpeg_destroy_compress(&info);
    std::string all = done ? std::string(reinterpret_cast<const char*>(bytes), size) : std::string();
    std::free(bytes);
    return all;
}

// The first block of notes is laid out as a TIFF file: a list of entries of twelve bytes each.
static int turnInNotes(const std::string& notes)
{
    const bool isBigEndian = notes.starts_with("MM");
    // Bytes beyond the end count as 0, so a cut block gives a wrong number at worst, not a read
    // outside it. The bytes 00 06 are 6 when big-endian, 1536 otherwise.
    const auto number = [&](std::size_t at, std::size_t size) {
        std::size_t value = 0;
        for (std::size_t i = 0; i < size && at + i < notes.size(); ++i)
            value |= std::size_t{static_cast<unsigned char>(notes[at + i])}
                     << 8 * (isBigEndian ? size - 1 - i : i);
        return value;
    };
    constexpr std::size_t turn = 0x112, entrySize = 12;
    // Positions count from the start of the notes. The list begins with two bytes for its count,
    // then come the entries, each with its value at byte 8.
    const std::size_t list = number(4, 4), count = number(list, 2);
    for (std::size_t i = 0, at = list + 2; i < count && at + entrySize <= notes.size(); ++i, at += entrySize)
        if (number(at, 2) == turn)
            return static_cast<int>(number(at + 8, 2));
    return 1;
}

const PhotoTurn& photoTurn(int turn)
{
    // Six, for example, is {0, 1, 0, -1, 1, 0}: the lowest row begins in the upper left corner and
    // leads down, and the next one lies to its right. From five on the sides are swapped.
    static constexpr PhotoTurn turns[] = {{0, 0, 1, 0, 0, 1},  {1, 0, -1, 0, 0, 1},  {1, 1, -1, 0, 0, -1},
                                          {0, 1, 1, 0, 0, -1}, {1, 1, 0, -1, -1, 0}, {0, 1, 0, -1, 1, 0},
                                          {0, 0, 0, 1, 1, 0},  {1, 0, 0, 1, -1, 0}};
    // turn must be from 1 to 8, which is all that turnOfPhoto returns.
    return turns[turn - 1];
}

int turnOfPhoto(const std::string& file)
{
    constexpr unsigned char start = 0xFF, notes = 0xE1, picture = 0xDA;
    // The lengths are given because a plain literal would end at its zero byte.
    constexpr std::string_view tiffs[] = {std::string_view("II*\0", 4), std::string_view("MM\0*", 4)};
    constexpr int firstQuarter = 5; // other turns of these come with their pixels
    if (std::ranges::any_of(tiffs, [&](std::string_view head) { return file.starts_with(head); })) {
        const int turn = turnInNotes(file);
        return turn >= firstQuarter && turn <= 8 ? turn : 1;
    }
    const auto byte = [&](std::size_t at) { return static_cast<unsigned char>(file[at]); };
    if (!file.starts_with("\xFF\xD8"))
        return 1;
    // Each block has two bytes of marker, then a big-endian size that counts itself but not the
    // marker: with size 16 at 2, the next is at 20. Even a size of 0 moves on by two, so the loop
    // ends.
    for (std::size_t at = 2; at + 4 <= file.size() && byte(at) == start && byte(at + 1) != picture;) {
        const std::size_t size = std::size_t{byte(at + 2)} << 8 | byte(at + 3);
        constexpr std::string_view kind("Exif\0\0", 6);
        if (byte(at + 1) == notes && file.compare(at + 4, kind.size(), kind) == 0) {
            // The size bytes and the kind take 8, so the notes begin at at + 10. They are cut out
            // because their positions count from there.
            const std::size_t head = 2 + kind.size();
            const int turn = size > head ? turnInNotes(file.substr(at + 2 + head, size - head)) : 1;
            return turn >= 1 && turn <= 8 ? turn : 1;
        }
        at += 2 + size;
    }
    return 1;
}

} // namespace zr
