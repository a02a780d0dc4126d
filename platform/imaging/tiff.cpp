#include "imaging/image.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <tiffio.h>

namespace zr
{

namespace
{

struct Source {
    std::string_view bytes;
    toff_t place = 0;
};
Source& sourceOf(thandle_t handle)
{
    return *static_cast<Source*>(handle);
}

tmsize_t readBytes(thandle_t handle, void* to, tmsize_t wanted)
{
    Source& source = sourceOf(handle);
    const toff_t left = source.bytes.size() - std::min<toff_t>(source.place, source.bytes.size());
    const auto count = std::min<toff_t>(left, static_cast<toff_t>(std::max<tmsize_t>(wanted, 0)));
    std::memcpy(to, source.bytes.data() + source.place * (count > 0), count);
    source.place += count;
    return static_cast<tmsize_t>(count);
}
toff_t moveTo(thandle_t handle, toff_t offset, int from)
{
    Source& source = sourceOf(handle);
    return source.place = offset + (from == SEEK_CUR   ? source.place
                                    : from == SEEK_END ? source.bytes.size()
                                                       : 0);
}
toff_t sizeOf(thandle_t handle)
{
    return sourceOf(handle).bytes.size();
}
tmsize_t refuse(thandle_t, void*, tmsize_t)
{
    return -1;
}
int close(thandle_t)
{
    return 0;
}

// Packing shrinks some thousandfold at the best: a few bytes can't claim a picture that fills the memory.
bool holdsSoMuch(std::string_view bytes, std::int64_t pixels)
{
    constexpr std::int64_t bestPacking = 8 * 5000; // pixels of one bit each
    return pixels / bestPacking <= static_cast<std::int64_t>(bytes.size());
}

} // namespace

Imvel::Image decodeTiff(std::string_view bytes)
{
    static const bool isQuiet = [] {
        TIFFSetErrorHandler(nullptr);
        TIFFSetWarningHandler(nullptr);
        return true;
    }();
    Source source{bytes};
    const std::unique_ptr<TIFF, decltype(&TIFFClose)> file(
        isQuiet ? TIFFClientOpen("picture", "rm", &source, readBytes, refuse, moveTo, close, sizeOf, nullptr,
                                 nullptr)
                : nullptr,
        TIFFClose);
    std::uint32_t width = 0, height = 0;
    if (!file || !TIFFGetField(file.get(), TIFFTAG_IMAGEWIDTH, &width) ||
        !TIFFGetField(file.get(), TIFFTAG_IMAGELENGTH, &height) || !isPossibleSize(width, height) ||
        !holdsSoMuch(bytes, std::int64_t{width} * height))
        return {};
    Imvel::Image image(static_cast<int>(width), static_cast<int>(height));
    // The library fills it from the lowest row up, too, and stops at the first error.
    constexpr int stopsAtErrors = 1;
    return TIFFReadRGBAImage(file.get(), width, height, image.row(0), stopsAtErrors) ? image : Imvel::Image();
}

} // namespace zr
