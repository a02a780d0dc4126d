#include "imaging/bitmap.h"

#include "imaging/colour_words.h"
#include "imaging/PictureIntake.h"
#include "pal/FileSystem.h"

#include <algorithm>
#include <cstdlib>

namespace zr
{

namespace
{

constexpr std::size_t fileHeadSize = 14, headSize = 40;

std::size_t strideOf(std::size_t width, std::size_t bits)
{
    return (width * bits + 31) / 32 * 4;
}

constexpr std::size_t bitsWritten = 24;

std::size_t sizeOf(int width, int height)
{
    return strideOf(static_cast<std::size_t>(width), bitsWritten) * static_cast<std::size_t>(height);
}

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
    append(head, static_cast<std::size_t>(height), 4);
    append(head, 1, 2);
    append(head, bitsWritten, 2);
    append(head, 0, 4);
    append(head, sizeOf(width, height), 4);
    head.resize(headSize);
    return head;
}

void appendRow(std::vector<unsigned char>& bytes, const std::uint32_t* pixels, int width)
{
    const std::size_t end = bytes.size() + strideOf(static_cast<std::size_t>(width), bitsWritten);
    for (int x = 0; x < width; ++x)
        append(bytes, pixels[x], 3);
    bytes.resize(end);
}

class Bytes
{
public:
    explicit Bytes(std::string_view bytes) : m_bytes(bytes) {}
    std::uint32_t at(std::size_t place) const { return static_cast<unsigned char>(m_bytes[place]); }
    std::uint32_t number(std::size_t place, int count) const
    {
        std::uint32_t value = 0;
        for (int i = count - 1; i >= 0; --i)
            value = value << 8 | at(place + static_cast<std::size_t>(i));
        return value;
    }

private:
    std::string_view m_bytes;
};

} // namespace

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
        append(bytes, start + sizeOf(width, height), 4);
        append(bytes, 0, 4);
        append(bytes, start, 4);
        const std::vector<unsigned char> head = headOf(width, height);
        bytes.insert(bytes.end(), head.begin(), head.end());
        std::vector<std::uint32_t> row(static_cast<std::size_t>(width));
        for (int fromTop = height - 1; fromTop >= 0; --fromTop) {
            const Imvel::ImagePixel* const pixels = rows(fromTop);
            if (!pixels)
                return false;
            std::transform(pixels, pixels + width, row.begin(), swapRedAndBlue);
            appendRow(bytes, row.data(), width);
            if (!write(textOf(bytes)))
                return false;
            bytes.clear();
        }
        return true;
    });
}

bool readBitmap(std::string_view bytes, PictureIntake& intake)
{
    if (bytes.starts_with("BM") && bytes.size() > fileHeadSize)
        bytes.remove_prefix(fileHeadSize);
    const Bytes in(bytes);
    if (bytes.size() < headSize)
        return false;
    const std::size_t head = in.number(0, 4), bits = in.number(14, 2), packing = in.number(16, 4);
    const std::int64_t width = static_cast<std::int32_t>(in.number(4, 4)),
                       signedHeight = static_cast<std::int32_t>(in.number(8, 4)),
                       height = std::abs(signedHeight);
    const bool hasPalette = bits == 1 || bits == 4 || bits == 8;
    if (head < headSize || head > 256 || packing != 0 || !isPossibleSize(width, height) ||
        !(hasPalette || bits == 24 || bits == 32))
        return false;
    std::size_t colours = in.number(32, 4);
    if (hasPalette && (colours == 0 || colours > 1u << bits))
        colours = std::size_t{1} << bits;
    if (!hasPalette && colours > 256)
        return false;
    const std::size_t stride = strideOf(static_cast<std::size_t>(width), bits), pixels = head + 4 * colours;
    if (pixels > bytes.size() || stride * static_cast<std::size_t>(height) > bytes.size() - pixels ||
        !intake.begin(width, height))
        return false;

    const auto opaque = [&](std::size_t place) { // blue first
        return 0xFF000000 | in.at(place) << 16 | in.at(place + 1) << 8 | in.at(place + 2);
    };
    for (int y = 0; y < intake.height(); ++y) {
        const std::size_t from = pixels + stride * static_cast<std::size_t>(y);
        const int fromTop = signedHeight < 0 ? y : intake.height() - 1 - y;
        auto* const to = intake.row(fromTop);
        for (std::size_t x = 0; x < static_cast<std::size_t>(width); ++x) {
            if (!hasPalette) {
                to[x] = opaque(from + x * bits / 8);
                continue;
            }
            const std::size_t place = x * bits;
            const std::size_t index = in.at(from + place / 8) >> (8 - bits - place % 8) & ((1u << bits) - 1);
            to[x] = index < colours ? opaque(head + 4 * index) : 0xFF000000;
        }
        intake.endRow(fromTop);
    }
    return true;
}

} // namespace zr
