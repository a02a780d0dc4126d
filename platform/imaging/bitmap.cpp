#include "imaging/bitmap.h"

#include <cstdlib>

namespace zr
{

namespace
{

constexpr std::size_t headSize = 40;

std::size_t strideOf(std::size_t width, std::size_t bits)
{
    return (width * bits + 31) / 32 * 4;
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
    constexpr int bits = 24;
    const std::size_t stride = strideOf(static_cast<std::size_t>(width), bits),
                      size = stride * static_cast<std::size_t>(height);
    std::vector<unsigned char> bytes(headSize + size);
    const auto put = [&](std::size_t place, std::size_t value, int count) {
        for (int i = 0; i < count; ++i)
            bytes[place + static_cast<std::size_t>(i)] = static_cast<unsigned char>(value >> 8 * i);
    };
    put(0, headSize, 4);
    put(4, static_cast<std::size_t>(width), 4);
    put(8, static_cast<std::size_t>(height), 4);
    put(12, 1, 2);
    put(14, bits, 2);
    put(20, size, 4);
    for (int y = 0; y < height; ++y) {
        const std::uint32_t* const pixels = row(y);
        for (int x = 0; x < width; ++x)
            put(headSize + stride * static_cast<std::size_t>(y) + 3 * static_cast<std::size_t>(x), pixels[x],
                3);
    }
    return bytes;
}

std::vector<unsigned char> packedBitmap(const Imvel::Image& image)
{
    std::vector<std::uint32_t> swapped;
    return packedBitmap(image.width(), image.height(), [&](int y) {
        swapped.assign(image.row(y), image.row(y) + image.width());
        for (std::uint32_t& pixel : swapped)
            pixel = (pixel & 0xFF) << 16 | (pixel & 0xFF00) | (pixel >> 16 & 0xFF);
        return swapped.data();
    });
}

Imvel::Image decodeBitmap(std::string_view bytes)
{
    if (bytes.starts_with("BM") && bytes.size() > 14)
        bytes.remove_prefix(14); // that of a file
    const Bytes in(bytes);
    if (bytes.size() < headSize)
        return {};
    const std::size_t head = in.number(0, 4), bits = in.number(14, 2), packing = in.number(16, 4);
    const std::int64_t width = static_cast<std::int32_t>(in.number(4, 4)),
                       signedHeight = static_cast<std::int32_t>(in.number(8, 4)),
                       height = std::abs(signedHeight);
    const bool hasPalette = bits == 1 || bits == 4 || bits == 8;
    if (head < headSize || head > 256 || packing != 0 || !isPossibleSize(width, height) ||
        !(hasPalette || bits == 24 || bits == 32))
        return {};
    std::size_t colours = in.number(32, 4);
    if (hasPalette && (colours == 0 || colours > 1u << bits))
        colours = std::size_t{1} << bits;
    if (!hasPalette && colours > 256)
        return {};
    const std::size_t stride = strideOf(static_cast<std::size_t>(width), bits), pixels = head + 4 * colours;
    if (pixels > bytes.size() || stride * static_cast<std::size_t>(height) > bytes.size() - pixels)
        return {};

    Imvel::Image image(static_cast<int>(width), static_cast<int>(height));
    const auto opaque = [&](std::size_t place) { // blue first
        return 0xFF000000 | in.at(place) << 16 | in.at(place + 1) << 8 | in.at(place + 2);
    };
    for (int y = 0; y < image.height(); ++y) {
        const std::size_t from = pixels + stride * static_cast<std::size_t>(y);
        auto* const to = image.row(signedHeight < 0 ? image.height() - 1 - y : y);
        for (std::size_t x = 0; x < static_cast<std::size_t>(width); ++x) {
            if (!hasPalette) {
                to[x] = opaque(from + x * bits / 8);
                continue;
            }
            const std::size_t place = x * bits;
            const std::size_t index = in.at(from + place / 8) >> (8 - bits - place % 8) & ((1u << bits) - 1);
            to[x] = index < colours ? opaque(head + 4 * index) : 0xFF000000;
        }
    }
    return image;
}

} // namespace zr
