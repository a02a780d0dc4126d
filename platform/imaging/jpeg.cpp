#include "imaging/jpeg.h"

#include "imaging/PictureIntake.h"

#include <csetjmp>
#include <cstdio>
#include <cstdlib>
#include <jpeglib.h>

namespace zr
{

namespace
{

struct Errors {
    jpeg_error_mgr base;
    std::jmp_buf leave;
};

void leave(j_common_ptr info)
{
    std::longjmp(reinterpret_cast<Errors*>(info->err)->leave, 1);
}

// A block of 64 pixels takes a bit at least, or a small part of one where the codes are fractions of bits.
std::size_t pixelsPerByte(const jpeg_decompress_struct& info)
{
    return info.arith_code ? 64 * 8 * 64 : 64 * 8;
}

// Each pass goes over the whole picture. Real files have ten or so.
void leaveAfterManyPasses(j_common_ptr info)
{
    constexpr int mostPasses = 100;
    if (reinterpret_cast<j_decompress_ptr>(info)->input_scan_number > mostPasses)
        leave(info);
}

// The library jumps out of its calls on an error, so nothing here has a destructor to run.
bool readHead(jpeg_decompress_struct& info, Errors& errors, std::string_view bytes)
{
    if (setjmp(errors.leave))
        return false;
    jpeg_mem_src(&info, reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
    jpeg_read_header(&info, TRUE);
    info.out_color_space = JCS_EXT_RGBA;
    return std::size_t{info.image_width} * info.image_height / pixelsPerByte(info) <= bytes.size();
}

bool readRows(jpeg_decompress_struct& info, Errors& errors, PictureIntake& intake)
{
    if (setjmp(errors.leave))
        return false;
    jpeg_start_decompress(&info);
    while (info.output_scanline < info.output_height) {
        const int fromTop = static_cast<int>(info.output_scanline);
        auto* row = reinterpret_cast<JSAMPROW>(intake.row(fromTop));
        jpeg_read_scanlines(&info, &row, 1);
        intake.endRow(fromTop);
    }
    jpeg_finish_decompress(&info);
    return errors.base.num_warnings == 0; // a cut file only warns
}

bool writeRows(jpeg_compress_struct& info, Errors& errors, int width, int height, const std::string& pixels)
{
    if (setjmp(errors.leave))
        return false;
    constexpr int channels = 3, quality = 90;
    info.image_width = static_cast<JDIMENSION>(width);
    info.image_height = static_cast<JDIMENSION>(height);
    info.input_components = channels;
    info.in_color_space = JCS_RGB;
    jpeg_set_defaults(&info);
    jpeg_set_quality(&info, quality, TRUE);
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
    errors.base.emit_message = [](j_common_ptr common, int level) {
        if (level < 0)
            ++common->err->num_warnings;
    };
    jpeg_create_decompress(&info);
    constexpr long mostMemory = 1L << 30; // pictures of several passes are kept as a whole
    info.mem->max_memory_to_use = mostMemory;
    jpeg_progress_mgr progress{};
    progress.progress_monitor = leaveAfterManyPasses;
    info.progress = &progress;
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
    jpeg_mem_dest(&info, &bytes, &size);
    const bool done = writeRows(info, errors, width, height, redGreenBlue);
    jpeg_destroy_compress(&info);
    std::string all = done ? std::string(reinterpret_cast<const char*>(bytes), size) : std::string();
    std::free(bytes);
    return all;
}

} // namespace zr
