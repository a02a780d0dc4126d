// Pictures in memory, and their files.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Imvel
{

using ImagePixel = std::uint32_t; // red in the low byte, then green, blue, alpha

// Row 0 is the lowest one.
class Image
{
public:
    Image() = default;
    Image(int width, int height, ImagePixel fill = 0);

    int width() const { return m_width; }
    int height() const { return m_height; }
    bool isEmpty() const { return m_pixels.empty(); }
    ImagePixel* row(int y)
    {
        return &m_pixels[static_cast<std::size_t>(y) * static_cast<std::size_t>(m_width)];
    }
    const ImagePixel* row(int y) const
    {
        return &m_pixels[static_cast<std::size_t>(y) * static_cast<std::size_t>(m_width)];
    }
    std::vector<ImagePixel> takePixels() && { return std::move(m_pixels); }
    bool operator==(const Image&) const = default;

private:
    int m_width = 0, m_height = 0;
    std::vector<ImagePixel> m_pixels;
};

} // namespace Imvel

namespace zr
{

// Asked before anything is allocated: pictures come from strangers.
inline constexpr int largestSide = 30000;
inline constexpr std::int64_t mostPixels = 400'000'000;
bool isPossibleSize(std::int64_t width, std::int64_t height);
// Of files whose rows come and go one by one, such as scans of large sheets: they take time, but no memory.
inline constexpr int longestScan = 100'000;
bool isPossibleScan(std::int64_t width, std::int64_t height);

// From a frame as the display hands it out: blue in the low byte, the topmost row first.
Imvel::Image imageFromFrame(const std::uint32_t* pixels, int width, int height, int stride);

// Empty when the bytes are no whole picture.
std::string encodePng(const Imvel::Image& image);
Imvel::Image decodePng(std::string_view bytes);
Imvel::Image decodeImage(std::string_view bytes); // by content: also JPEG, the first page of a TIFF, a bitmap

struct FilePicture {
    Imvel::Image image;
    int width = 0, height = 0; // in the file
};
// One with more pixels comes smaller, and takes no memory for the others.
FilePicture decodeShown(std::string_view bytes, std::int64_t mostPixels);
// Where all of it is so many pixels wide that 1, 2, 3 ... of the file fall together.
struct PagePart;
Imvel::Image decodePart(std::string_view bytes, const PagePart& part);

// The mean of the pixels that fall together; between pixels their mixture.
Imvel::Image resampled(const Imvel::Image& image, int width, int height);

bool writePng(const Imvel::Image& image, const wchar_t* path);
// For pictures too large for the memory: asks for one row after the other, the topmost first. Null gives up;
// then the old file is still there.
using RowSource = std::function<const Imvel::ImagePixel*(int fromTop)>;
bool writePng(int width, int height, const RowSource& rows, const wchar_t* path,
              double dotsPerMetre = 0); // on paper; 0: it has no size there
Imvel::Image readImage(const wchar_t* path);

} // namespace zr
