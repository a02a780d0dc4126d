#include "imaging/PictureIntake.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <mutex>
#include <span>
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

using File = std::unique_ptr<TIFF, decltype(&TIFFClose)>;

// Where they are see-through: many files hold them so, and of others the library darkens all but greys.
bool hasDarkColours(TIFF* file)
{
    std::uint16_t kind = 0, count = 0, *extra = nullptr;
    TIFFGetField(file, TIFFTAG_PHOTOMETRIC, &kind);
    return TIFFGetField(file, TIFFTAG_EXTRASAMPLES, &count, &extra) && count > 0 &&
           (extra[0] == EXTRASAMPLE_ASSOCALPHA ||
            (extra[0] == EXTRASAMPLE_UNASSALPHA && kind > PHOTOMETRIC_MINISBLACK));
}

void brighten(Imvel::ImagePixel* pixels, std::size_t count)
{
    constexpr std::uint32_t full = 0xFF;
    for (Imvel::ImagePixel& pixel : std::span(pixels, count)) {
        const std::uint32_t alpha = pixel >> 24;
        if (alpha == 0 || alpha == full)
            continue;
        const auto part = [&](int shift) {
            return std::min(((pixel >> shift & full) * full + alpha / 2) / alpha, full) << shift;
        };
        pixel = alpha << 24 | part(16) | part(8) | part(0);
    }
}

// Rows that are packed together. False: they don't fit, or the file is damaged.
class Bands
{
public:
    Bands(TIFF* file, int width, int height)
        : m_file(file), m_width(width), m_height(height), m_isDark(hasDarkColours(file))
    {
        std::uint32_t rows = 0, across = 0;
        if (TIFFIsTiled(file)) {
            TIFFGetField(file, TIFFTAG_TILEWIDTH, &across);
            TIFFGetField(file, TIFFTAG_TILELENGTH, &rows);
            m_tile = static_cast<int>(std::min<std::uint32_t>(across, longestScan));
        } else {
            TIFFGetFieldDefaulted(file, TIFFTAG_ROWSPERSTRIP, &rows);
            rows = std::min(rows, fittingRows());
        }
        m_rows = static_cast<int>(std::min<std::uint32_t>(rows, static_cast<std::uint32_t>(height)));
    }

    bool read(PictureIntake& intake)
    {
        if (m_rows <= 0 || std::int64_t{m_rows} * std::max(m_width, m_tile) > most ||
            (TIFFIsTiled(m_file) && m_tile <= 0))
            return false;
        m_band.resize(static_cast<std::size_t>(m_rows) * static_cast<std::size_t>(m_width));
        for (int top = 0; top < m_height; top += m_rows) {
            const int rows = std::min(m_rows, m_height - top);
            if (!(m_tile ? readTiles(top, rows) : readRows(top, rows)))
                return false;
            for (int row = 0; row < rows; ++row) { // the library begins with the lowest one
                std::copy_n(at(rows - 1 - row), m_width, intake.row(top + row));
                if (m_isDark)
                    brighten(intake.row(top + row), static_cast<std::size_t>(m_width));
                intake.endRow(top + row);
            }
        }
        return true;
    }

private:
    // Scanners pack a whole sheet into one strip.
    std::uint32_t fittingRows() const
    {
        constexpr std::uint32_t together = 16; // colours of so many may stand side by side
        return std::max(static_cast<std::uint32_t>(most / m_width) / together * together, together);
    }
    Imvel::ImagePixel* at(int row)
    {
        return m_band.data() + static_cast<std::size_t>(row) * static_cast<std::size_t>(m_width);
    }
    bool readRows(int top, int rows)
    {
        TIFFRGBAImage image;
        char reason[1024];
        if (!TIFFRGBAImageOK(m_file, reason) || !TIFFRGBAImageBegin(&image, m_file, stopsAtErrors, reason))
            return false;
        image.row_offset = top;
        const bool isRead = TIFFRGBAImageGet(&image, m_band.data(), static_cast<std::uint32_t>(m_width),
                                             static_cast<std::uint32_t>(rows));
        TIFFRGBAImageEnd(&image);
        return isRead;
    }
    bool readTiles(int top, int rows)
    {
        std::uint32_t high = 0;
        TIFFGetField(m_file, TIFFTAG_TILELENGTH, &high);
        const auto across = static_cast<std::size_t>(m_tile);
        std::vector<Imvel::ImagePixel> tile(across * high);
        for (int left = 0; left < m_width; left += m_tile) {
            if (!TIFFReadRGBATileExt(m_file, static_cast<std::uint32_t>(left),
                                     static_cast<std::uint32_t>(top), tile.data(), stopsAtErrors))
                return false;
            for (int row = 0; row < rows; ++row) // a tile begins at its lowest row, also beyond the picture
                std::copy_n(tile.data() + (high - static_cast<std::size_t>(rows - row)) * across,
                            std::min(m_tile, m_width - left), at(row) + left);
        }
        return true;
    }

    static constexpr int stopsAtErrors = 1;
    static constexpr std::int64_t most = 50'000'000; // pixels at a time
    TIFF* const m_file;
    const int m_width, m_height;
    const bool m_isDark;
    int m_rows = 0, m_tile = 0; // of a band; the width of its tiles, 0: it is a strip
    std::vector<Imvel::ImagePixel> m_band;
};

} // namespace

void silenceTiff()
{
    static std::once_flag once;
    std::call_once(once, [] {
        TIFFSetErrorHandler(nullptr);
        TIFFSetWarningHandler(nullptr);
    });
}

bool readTiff(std::string_view bytes, PictureIntake& intake)
{
    silenceTiff();
    Source source{bytes};
    const File file(
        TIFFClientOpen("picture", "rm", &source, readBytes, refuse, moveTo, close, sizeOf, nullptr, nullptr),
        TIFFClose);
    std::uint32_t width = 0, height = 0;
    if (!file || !TIFFGetField(file.get(), TIFFTAG_IMAGEWIDTH, &width) ||
        !TIFFGetField(file.get(), TIFFTAG_IMAGELENGTH, &height) ||
        !holdsSoMuch(bytes, std::int64_t{width} * height) || !intake.begin(width, height))
        return false;
    if (intake.isSmaller())
        return Bands(file.get(), intake.width(), intake.height()).read(intake);
    // The library fills it from the lowest row up, too, and stops at the first error.
    constexpr int stopsAtErrors = 1;
    Imvel::ImagePixel* const lowest = intake.row(intake.height() - 1);
    const bool isRead = TIFFReadRGBAImage(file.get(), width, height, lowest, stopsAtErrors);
    if (hasDarkColours(file.get()))
        brighten(lowest, std::size_t{width} * height);
    return isRead;
}

} // namespace zr
