#include "imaging/image.h"

#include "pal/FileSystem.h"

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
    return width > 0 && height > 0 && width <= largestSide && height <= largestSide &&
           width * height <= mostPixels;
}

Imvel::Image imageFromFrame(const std::uint32_t* pixels, int width, int height, int stride)
{
    Imvel::Image image(width, height);
    for (int y = 0; y < image.height(); ++y) {
        const auto* from =
            pixels + static_cast<std::size_t>(height - 1 - y) * static_cast<std::size_t>(stride);
        auto* to = image.row(y);
        for (int x = 0; x < width; ++x)
            to[x] = 0xFF000000 | (from[x] & 0xFF) << 16 | (from[x] & 0xFF00) | (from[x] >> 16 & 0xFF);
    }
    return image;
}

Imvel::Image decodeImage(std::string_view bytes)
{
    return bytes.starts_with("\xFF\xD8") ? decodeJpeg(bytes) : decodePng(bytes);
}

bool writePng(const Imvel::Image& image, const wchar_t* path)
{
    const auto bytes = encodePng(image);
    return !bytes.empty() && replaceFile(path, bytes);
}

Imvel::Image readImage(const wchar_t* path)
{
    std::string bytes;
    return readFile(path, bytes) ? decodeImage(bytes) : Imvel::Image();
}

} // namespace zr
