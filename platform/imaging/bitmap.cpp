/*
 * Writes images as bitmaps of 24 bits, in memory or to a file, and reads those of 1, 4, 8, 16, 24
 * and 32 bits without compression. Both writers share headOf and appendRow, and put the lowest row
 * first. For reading, readHead checks the head and works out where palette, masks and pixels lie;
 * readBitmap then compares that with the length of the data before it passes rows to the intake.
 */
#include "imaging/bitmap.h"

#include "imaging/colour_words.h"
#include "imaging/PictureIntake.h"
#include "pal/FileSystem.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdlib>
#include <optional>

namespace zr
{

namespace
{

constexpr std::size_t fileHeadSize = 14, headSize = 40;

std::size_t strideOf(std::size_t width, std::size_t bits)
{
    // Rows are filled up to a multiple of 4 bytes: 5 pixels of 24 bits need 15 and take 16.
    return (width * bits + 31) / 32 * 4;
}

constexpr std::size_t bitsWritten = 24;

std::size_t sizeOf(int width, int height)
{
    return strideOf(static_cast<std::size_t>(width), bitsWritten) * static_cast<std::size_t>(height);
}

// The lowest byte comes first, as numbers in a bitmap are stored.
void append(std::vector<unsigned char>& bytes, std::size_t value, int count)
{
    for (int i = 0; i < count; ++i)
        bytes.push_back(static_cast<unsigned char>(value >> 8 * i));
}

std::vector<unsigned char> headOf(int width, int height)
{
    std::vector<unsigned char> head;
    append(head, headSize, 4);
    append(head, static_cast<std::size_t>(width), 4);
    // A height above 0 says that the lowest row comes first, so callers must append rows in that
    // order.
    append(head, static_cast<std::size_t>(height), 4);
    append(head, 1, 2);
    append(head, bitsWritten, 2);
    append(head, 0, 4);
    append(head, sizeOf(width, height), 4);
    // The fields that are left, resolution and numbers of colours, become 0.
    head.resize(headSize);
    return head;
}

void appendRow(std::vector<unsigned char>& bytes, const std::uint32_t* pixels, int width)
{
    const std::size_t end = bytes.size() + strideOf(static_cast<std::size_t>(width), bitsWritten);
    // The lowest three bytes of a pixel are written, so blue must be in the lowest one. The resize
    // below adds zeros up to the stride.
    for (int x = 0; x < width; ++x)
        append(bytes, pixels[x], 3);
    bytes.resize(end);
}

class Bytes
{
public:
    explicit Bytes(std::string_view bytes) : m_bytes(bytes) {}
    // Checks no bounds: whoever reads must have compared the place with the length before.
    std::uint32_t at(std::size_t place) const { return static_cast<unsigned char>(m_bytes[place]); }
    std::uint32_t number(std::size_t place, int count) const
    {
        std::uint32_t value = 0;
        // Begins at the last byte, which is the highest: 34 12 gives 0x1234. More than 4 bytes
        // don't fit.
        for (int i = count - 1; i >= 0; --i)
            value = value << 8 | at(place + static_cast<std::size_t>(i));
        return value;
    }

private:
    std::string_view m_bytes;
};

} // namespace

// Without the file head, so the result begins with the 40 bytes of headOf. Row 0 is the lowest
// one. An impossible size gives no bytes at all.
std::vector<unsigned char> packedBitmap(int width, int height,
                                        const std::function<const std::uint32_t*(int y)>& row)
{
    if (!isPossibleSize(width, height))
        return {};
    std::vector<unsigned char> bytes = headOf(width, height);
    bytes.reserve(headSize + sizeOf(width, height));
    for (int y = 0; y < height; ++y)
        appendRow(bytes, row(y), width);
    return bytes;
}

std::vector<unsigned char> packedBitmap(const Imvel::Image& image)
{
    std::vector<std::uint32_t> row(static_cast<std::size_t>(image.width()));
    return packedBitmap(image.width(), image.height(), [&](int y) {
        // Image pixels have red in the lowest byte, the file wants blue there. One buffer serves
        // all rows, since each is appended before the next is asked for.
        std::transform(image.row(y), image.row(y) + image.width(), row.begin(), swapRedAndBlue);
        return row.data();
    });
}

bool writeBitmap(int width, int height, const RowSource& rows, const wchar_t* path)
{
    if (!isPossibleSize(width, height))
        return false;
    const auto textOf = [](const std::vector<unsigned char>& bytes) {
        return std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    };
    return replaceFile(path, [&](const auto& write) {
        std::vector<unsigned char> bytes{'B', 'M'};
        const std::size_t start = fileHeadSize + headSize;
        // The length of the whole file: 2 by 2 pixels have a stride of 8, which makes 54 + 16 =
        // 70.
        append(bytes, start + sizeOf(width, height), 4);
        append(bytes, 0, 4);
        append(bytes, start, 4);
        const std::vector<unsigned char> head = headOf(width, height);
        bytes.insert(bytes.end(), head.begin(), head.end());
        std::vector<std::uint32_t> row(static_cast<std::size_t>(width));
        // rows counts from the top, the file from the bottom.
        for (int fromTop = height - 1; fromTop >= 0; --fromTop) {
            const Imvel::ImagePixel* const pixels = rows(fromTop);
            if (!pixels)
                return false;
            std::transform(pixels, pixels + width, row.begin(), swapRedAndBlue);
            appendRow(bytes, row.data(), width);
            // The heads go out together with the first row. After that one row at a time is held,
            // so large pictures need little memory.
            if (!write(textOf(bytes)))
                return false;
            bytes.clear();
        }
        return true;
    });
}

namespace
{

// Which bits of a pixel are one of its colours.
class ColourBits
{
public:
    // countr_zero of 0 is 32, and shifting by that is undefined, so an empty mask gets a shift of
    // 0. m_shift must stay declared before m_most, which is computed from it.
    explicit ColourBits(std::uint32_t mask)
        : m_mask(mask), m_shift(mask ? std::countr_zero(mask) : 0), m_most(mask >> m_shift)
    {
    }
    std::uint32_t of(std::uint32_t pixel) const // 0 to 255
    {
        constexpr std::uint64_t full = 255;
        // Stretched so that the highest value becomes 255: with the mask 0x7C00 a pixel of 0x4000
        // has 16 of 31, which gives 131. A wide mask times 255 needs the 64 bits.
        const std::uint64_t strength = (pixel & m_mask) >> m_shift;
        return static_cast<std::uint32_t>(m_most == full || m_most == 0 ? strength
                                                                        : strength * full / m_most);
    }

private:
    std::uint32_t m_mask;
    int m_shift;
    std::uint32_t m_most;
};

enum Packing : std::uint32_t { Plain = 0, ByMasks = 3 };

struct BitmapHead {
    std::size_t size = 0, bits = 0, colours = 0, pixels = 0; // where these begin
    std::int64_t width = 0, height = 0;                      // below 0: from the top down
    std::array<std::uint32_t, 3> masks{0xFF0000, 0xFF00, 0xFF};

    bool hasPalette() const { return bits == 1 || bits == 4 || bits == 8; }
};

// Without the file's own head.
std::optional<BitmapHead> readHead(std::string_view bytes)
{
    if (bytes.size() < headSize)
        return std::nullopt;
    const Bytes in(bytes);
    BitmapHead head{.size = in.number(0, 4),
                    .bits = in.number(14, 2),
                    .colours = in.number(32, 4),
                    .width = static_cast<std::int32_t>(in.number(4, 4)),
                    .height = static_cast<std::int32_t>(in.number(8, 4))};
    const std::uint32_t packing = in.number(16, 4);
    const bool hasMasks = packing == ByMasks && (head.bits == 16 || head.bits == 32);
    // The height has 64 bits here, so even the lowest one of 32 bits has a positive counterpart.
    if (head.size < headSize || head.size > 256 || !isPossibleSize(head.width, std::abs(head.height)) ||
        !(packing == Plain || hasMasks) ||
        !(head.hasPalette() || head.bits == 16 || head.bits == 24 || head.bits == 32))
        return std::nullopt;
    // A count of 0 stands for a full palette, and one too large is cut to that: 16 colours for 4
    // bits.
    if (head.hasPalette() && (head.colours == 0 || head.colours > 1u << head.bits))
        head.colours = std::size_t{1} << head.bits;
    if (head.colours > 256)
        return std::nullopt;
    // Counted from the start of this head, as are all places here. Pixels without a palette may
    // still have a colour table before them, which is skipped.
    head.pixels = head.size + 4 * head.colours;
    // Five bits a colour, unless masks say otherwise.
    if (head.bits == 16)
        head.masks = {0x7C00, 0x3E0, 0x1F};
    if (hasMasks) {
        // The masks take bytes 40 to 51. A head of 40 bytes has them behind it, which moves the
        // pixels on by 12; one of 52 or more has counted them already.
        const std::size_t end = headSize + 4 * head.masks.size(); // larger heads hold them
        if (bytes.size() < end)
            return std::nullopt;
        for (std::size_t i = 0; i < head.masks.size(); ++i)
            head.masks[i] = in.number(headSize + 4 * i, 4);
        head.pixels += head.size < end ? end - headSize : 0;
    }
    return head;
}

} // namespace

bool readBitmap(std::string_view bytes, PictureIntake& intake)
{
    // Data may come with the file head or without, as packedBitmap makes it. Dropping it lets the
    // places in readHead fit both.
    if (bytes.starts_with("BM") && bytes.size() > fileHeadSize)
        bytes.remove_prefix(fileHeadSize);
    const Bytes in(bytes);
    const std::optional<BitmapHead> head = readHead(bytes);
    if (!head)
        return false;
    const std::int64_t height = std::abs(head->height);
    const std::size_t bits = head->bits, stride = strideOf(static_cast<std::size_t>(head->width), bits);
    // The first comparison must come before the subtraction, which would wrap round otherwise. It
    // also covers the palette, which ends where the pixels begin.
    if (head->pixels > bytes.size() ||
        stride * static_cast<std::size_t>(height) > bytes.size() - head->pixels ||
        !intake.begin(head->width, height))
        return false;

    const auto opaque = [](std::uint32_t red, std::uint32_t green, std::uint32_t blue) {
        // Red goes into the lowest byte, as in all image pixels. The fourth byte of a 32-bit pixel
        // isn't used as alpha.
        return 0xFF000000 | blue << 16 | green << 8 | red;
    };
    const ColourBits red(head->masks[0]), green(head->masks[1]), blue(head->masks[2]);
    for (int y = 0; y < intake.height(); ++y) {
        const std::size_t from = head->pixels + stride * static_cast<std::size_t>(y);
        // Below 0 the first row stored is the topmost, else the lowest. The intake takes both
        // orders.
        const int fromTop = head->height < 0 ? y : intake.height() - 1 - y;
        auto* const to = intake.row(fromTop);
        for (std::size_t x = 0; x < static_cast<std::size_t>(head->width); ++x) {
            const std::size_t place = x * bits;
            if (!head->hasPalette()) {
                const std::uint32_t pixel = in.number(from + place / 8, static_cast<int>(bits / 8));
                to[x] = opaque(red.of(pixel), green.of(pixel), blue.of(pixel));
                continue;
            }
            // The leftmost pixel is in the highest bits: with 1 bit each, pixel 10 is in byte 1,
            // shifted down by 8 - 1 - 2 = 5.
            const std::size_t index = in.at(from + place / 8) >> (8 - bits - place % 8) & ((1u << bits) - 1);
            const std::size_t colour = head->size + 4 * index; // blue first
            // An index beyond the palette turns black rather than reading pixels as colours.
            to[x] = index < head->colours ? opaque(in.at(colour + 2), in.at(colour + 1), in.at(colour))
                                          : 0xFF000000;
        }
        // Must follow each row before the next is asked for: a picture made smaller reuses one
        // buffer and adds it up here.
        intake.endRow(fromTop);
    }
    return true;
}

} // namespace zr
