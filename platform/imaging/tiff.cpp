/*
 * Unpacks the first sheet of a TIFF that lies in memory into a PictureIntake. libtiff reads the
 * bytes through callbacks that share one Source. readTiff checks the claimed size before
 * intake.begin, then Bands unpacks some rows at a time, corrects see-through colours and gives the
 * rows on, upright unless they are turned by a quarter. Damage that the library reports ends it
 * with false, though rows may have been given on by then.
 */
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
    // The place may lie beyond the end, as moveTo doesn't check it; then nothing is left. With 100
    // bytes, 20 wanted at 90 give 10, and at 120 give 0.
    const toff_t left = source.bytes.size() - std::min<toff_t>(source.place, source.bytes.size());
    const auto count = std::min<toff_t>(left, static_cast<toff_t>(std::max<tmsize_t>(wanted, 0)));
    // With nothing to copy the place is left out, so that no pointer beyond the bytes is formed.
    std::memcpy(to, source.bytes.data() + source.place * (count > 0), count);
    source.place += count;
    return static_cast<tmsize_t>(count);
}
toff_t moveTo(thandle_t handle, toff_t offset, int from)
{
    Source& source = sourceOf(handle);
    // A step back arrives as a huge unsigned offset, and the sum wraps round to the right place.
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
    // 10000 by 10000 pixels need a file of at least 2500 bytes.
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

// Undoes the multiplication by alpha, rounding to the nearest: 64 at alpha 128 becomes (64 * 255 +
// 64) / 128 = 128. Alpha 0 would divide by zero, and full alpha changes nothing. A colour above
// its alpha, as 120 at 100, would come to 306 and is held at 255.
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

// As the file counts it: from 1, which is upright.
int turnOf(TIFF* file)
{
    std::uint16_t turn = 1;
    TIFFGetFieldDefaulted(file, TIFFTAG_ORIENTATION, &turn);
    return turn;
}

// Rows that are packed together. False: they don't fit, or the file is damaged.
class Bands
{
public:
    // intake.begin must have succeeded before, since the band is measured by the intake's width
    // and height.
    Bands(TIFF* file, PictureIntake& intake) : m_file(file), m_intake(intake)
    {
        std::uint32_t rows = 0;
        if (TIFFIsTiled(file))
            TIFFGetField(file, TIFFTAG_TILELENGTH, &rows);
        else
            TIFFGetFieldDefaulted(file, TIFFTAG_ROWSPERSTRIP, &rows);
        // A file that doesn't say how many rows a strip has gets the largest 32-bit number; the
        // smallest of the three is taken before the cast, so the height bounds it.
        m_rows =
            static_cast<int>(std::min({rows, fittingRows(), static_cast<std::uint32_t>(intake.height())}));
    }

    bool read()
    {
        // With 0 rows the loop below would never move on. Tiles are unpacked whole, however few of
        // their rows are wanted, so their size has a limit too.
        if (m_rows <= 0 || (TIFFIsTiled(m_file) && TIFFTileSize64(m_file) > mostTogether))
            return false;
        m_band.resize(static_cast<std::size_t>(m_rows) * width());
        const bool isDark = hasDarkColours(m_file);
        for (int top = 0; top < m_intake.height(); top += m_rows) {
            // The last band may be shorter: of 100 rows in bands of 16, it begins at 96 and has 4.
            const int rows = std::min(m_rows, m_intake.height() - top);
            if (!unpack(top, rows))
                return false;
            if (isDark)
                brighten(m_band.data(), static_cast<std::size_t>(rows) * width());
            for (int row = 0; row < rows; ++row)
                give(m_band.data() + static_cast<std::size_t>(row) * width(), top + row);
        }
        return true;
    }

private:
    // Scanners pack a whole sheet into one strip.
    std::uint32_t fittingRows() const
    {
        constexpr std::uint32_t together = 16; // colours of so many may stand side by side
        // At a width of 6000, 8333 rows would fit and 8320 are taken, so that no band begins in
        // the middle of 16 rows that share colours. Very wide pictures still get 16.
        return std::max(static_cast<std::uint32_t>(mostTogether / width()) / together * together, together);
    }
    std::size_t width() const { return static_cast<std::size_t>(m_intake.width()); }

    // As they lie in the file: the library would mirror what is turned by a quarter.
    bool unpack(int top, int rows)
    {
        constexpr int stopsAtErrors = 1;
        TIFFRGBAImage image;
        char reason[1024];
        if (!TIFFRGBAImageOK(m_file, reason) || !TIFFRGBAImageBegin(&image, m_file, stopsAtErrors, reason))
            return false;
        // The library mirrors only where these two differ. Made equal, the rows come in the file's
        // order, which read and give count on.
        image.orientation = image.req_orientation;
        // Lets the library begin at this band instead of at the top of the sheet.
        image.row_offset = top;
        const bool isRead = TIFFRGBAImageGet(&image, m_band.data(), static_cast<std::uint32_t>(width()),
                                             static_cast<std::uint32_t>(rows));
        TIFFRGBAImageEnd(&image);
        return isRead;
    }

    // Upright, unless it is turned by a quarter: then whoever places it turns it.
    void give(const Imvel::ImagePixel* row, int number)
    {
        const int turn = turnOf(m_file);
        const bool isMirrored = turn == ORIENTATION_TOPRIGHT || turn == ORIENTATION_BOTRIGHT,
                   isUpsideDown = turn == ORIENTATION_BOTRIGHT || turn == ORIENTATION_BOTLEFT;
        // At turn 3 in a picture of 100 rows, row 0 goes to 99 and is reversed. Upside-down sheets
        // therefore reach endRow from the bottom up.
        const int fromTop = isUpsideDown ? m_intake.height() - 1 - number : number;
        if (isMirrored)
            std::reverse_copy(row, row + width(), m_intake.row(fromTop));
        else
            std::copy_n(row, width(), m_intake.row(fromTop));
        m_intake.endRow(fromTop);
    }

    static constexpr std::uint64_t mostTogether = 50'000'000; // pixels
    // Both belong to the caller and must outlive this object.
    TIFF* const m_file;
    PictureIntake& m_intake;
    int m_rows = 0; // of a band
    std::vector<Imvel::ImagePixel> m_band;
};

} // namespace

void silenceTiff()
{
    // libtiff keeps these handlers for the whole process, and pictures may be read on several
    // threads at once.
    static std::once_flag once;
    std::call_once(once, [] {
        TIFFSetErrorHandler(nullptr);
        TIFFSetWarningHandler(nullptr);
    });
}

bool readTiff(std::string_view bytes, PictureIntake& intake)
{
    silenceTiff();
    // Declared before the file, so it is still there when TIFFClose runs. The "m" below turns off
    // memory mapping, which is why the last two callbacks can be null.
    Source source{bytes};
    const File file(
        TIFFClientOpen("picture", "rm", &source, readBytes, refuse, moveTo, close, sizeOf, nullptr, nullptr),
        TIFFClose);
    std::uint32_t width = 0, height = 0;
    if (!file || !TIFFGetField(file.get(), TIFFTAG_IMAGEWIDTH, &width) ||
        !TIFFGetField(file.get(), TIFFTAG_IMAGELENGTH, &height) ||
        !holdsSoMuch(bytes, std::int64_t{width} * height) || !intake.begin(width, height))
        return false;
    return Bands(file.get(), intake).read();
}

} // namespace zr
