/*
 * Makes pictures in memory, turns and resizes them, and joins encoding and decoding to file
 * access. A picture of an impossible size comes out empty, with both sides 0, and the other
 * functions build on that instead of reporting errors. imageFromFrame brings the display's rows
 * and colours into the order used here. resampled first works out the shares of old pixels for
 * columns and rows apart, then mixes each new pixel from the two.
 */
#include "imaging/image.h"

#include "imaging/colour_words.h"
#include "pal/FileSystem.h"

#include <algorithm>
#include <cmath>

Imvel::Image::Image(int width, int height, ImagePixel fill)
{
    if (!zr::isPossibleSize(width, height))
        return;
    m_width = width;
    m_height = height;
    m_pixels.assign(static_cast<std::size_t>(width) * static_cast<std::size_t>(height), fill);
}

namespace zr
{

bool isPossibleSize(std::int64_t width, std::int64_t height)
{
    // The sides are tested before they are multiplied, so the product can't overflow. Both limits
    // count: 30000 by 13333 passes, 30000 by 30000 doesn't.
    return width > 0 && height > 0 && width <= largestSide && height <= largestSide &&
           width * height <= mostPixels;
}

bool isPossibleScan(std::int64_t width, std::int64_t height)
{
    constexpr std::int64_t most = 2'000'000'000;
    return width > 0 && height > 0 && width <= longestScan && height <= longestScan && width * height <= most;
}

Imvel::Image imageFromFrame(const std::uint32_t* pixels, int width, int height, int stride)
{
    Imvel::Image image(width, height);
    // image.height() is 0 for an impossible size, so no pixel is read then. stride counts pixels,
    // not bytes; of three rows, row 0 comes from the frame's row 2.
    for (int y = 0; y < image.height(); ++y) {
        const auto* from =
            pixels + static_cast<std::size_t>(height - 1 - y) * static_cast<std::size_t>(stride);
        auto* to = image.row(y);
        for (int x = 0; x < width; ++x)
            to[x] = opaque | swapRedAndBlue(from[x]);
    }
    return image;
}

namespace
{

// Which pixels along one side make one of the new ones, and how much of each.
struct Share {
    int first;
    std::vector<float> parts;
};

std::vector<Share> sharesOf(int from, int to)
{
    // When shrinking, a new pixel spans scale old ones: from 5 to 2, the first gets parts of 0.4,
    // 0.4 and 0.2. When enlarging, it spans one, which mixes neighbours.
    const double scale = static_cast<double>(from) / to, reach = std::max(scale, 1.0);
    std::vector<Share> shares;
    for (int i = 0; i < to; ++i) {
        const double middle = (i + 0.5) * scale;
        const int first = static_cast<int>(std::floor(middle - reach / 2)),
                  last = static_cast<int>(std::ceil(middle + reach / 2)) - 1;
        Share share{std::clamp(first, 0, from - 1), {}};
        for (int pixel = first; pixel <= last; ++pixel) {
            const double part =
                (std::min(pixel + 1.0, middle + reach / 2) - std::max<double>(pixel, middle - reach / 2)) /
                reach;
            // What lies beyond an edge counts for the edge pixel, so the parts still add up to 1:
            // from 2 to 4, the first gets 0.25 and 0.75, both of pixel 0.
            const auto place = static_cast<std::size_t>(std::clamp(pixel, 0, from - 1) - share.first);
            share.parts.resize(std::max(share.parts.size(), place + 1));
            share.parts[place] += static_cast<float>(part);
        }
        shares.push_back(std::move(share));
    }
    return shares;
}

} // namespace

Imvel::Image resampled(const Imvel::Image& image, int width, int height)
{
    Imvel::Image result(width, height);
    // Must come before sharesOf, which divides by the new side and clamps to the old one.
    if (image.isEmpty() || result.isEmpty())
        return {};
    const auto columns = sharesOf(image.width(), width), rows = sharesOf(image.height(), height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const Share &across = columns[static_cast<std::size_t>(x)],
                        &down = rows[static_cast<std::size_t>(y)];
            float sum[4] = {}; // colours count as much as they cover
            for (std::size_t j = 0; j < down.parts.size(); ++j)
                for (std::size_t i = 0; i < across.parts.size(); ++i) {
                    const auto pixel =
                        image.row(down.first + static_cast<int>(j))[across.first + static_cast<int>(i)];
                    // Opaque red mixed evenly with a clear pixel stays full red, at alpha 128.
                    const float alpha = static_cast<float>(pixel >> 24) * down.parts[j] * across.parts[i];
                    sum[3] += alpha;
                    for (int channel = 0; channel < 3; ++channel)
                        sum[channel] += alpha * static_cast<float>(pixel >> 8 * channel & 0xFF);
                }
            auto mixed = static_cast<Imvel::ImagePixel>(std::min(sum[3] + 0.5f, 255.0f)) << 24;
            // Where nothing covers, the pixel stays 0 and nothing is divided by 0.
            for (int channel = 0; channel < 3 && sum[3] > 0; ++channel)
                mixed |= static_cast<Imvel::ImagePixel>(std::min(sum[channel] / sum[3] + 0.5f, 255.0f))
                         << 8 * channel;
            result.row(y)[x] = mixed;
        }
    return result;
}

bool writePng(const Imvel::Image& image, const wchar_t* path)
{
    // Encoded before the file is touched, so a failure here leaves the old one as it was.
    const auto bytes = encodePng(image);
    return !bytes.empty() && replaceFile(path, bytes);
}

Imvel::Image readImage(const wchar_t* path)
{
    std::string bytes;
    return readFile(path, bytes) ? decodeImage(bytes) : Imvel::Image();
}

} // namespace zr
