#include "imaging/PictureIntake.h"

#include <algorithm>

namespace zr
{

bool PictureIntake::begin(std::int64_t width, std::int64_t height)
{
    const bool mayComeSmaller = m_most < mostPixels;
    if (!(mayComeSmaller ? isPossibleScan(width, height) : isPossibleSize(width, height)))
        return false;
    m_width = static_cast<int>(width);
    m_height = static_cast<int>(height);
    const auto share = [&](int size) { return (size + m_side - 1) / m_side; };
    while (std::int64_t{share(m_width)} * share(m_height) > m_most)
        ++m_side;
    m_image = Imvel::Image(share(m_width), share(m_height));
    if (isSmaller()) {
        m_row.resize(static_cast<std::size_t>(m_width));
        m_sums.resize(static_cast<std::size_t>(m_image.width()));
    }
    return true;
}

Imvel::ImagePixel* PictureIntake::row(int fromTop)
{
    return isSmaller() ? m_row.data() : m_image.row(m_height - 1 - fromTop);
}

void PictureIntake::endRow(int fromTop)
{
    if (!isSmaller())
        return;
    for (std::size_t x = 0; x < m_row.size(); ++x) {
        auto& sums = m_sums[x / static_cast<std::size_t>(m_side)];
        const Imvel::ImagePixel pixel = m_row[x], alpha = pixel >> 24;
        for (std::size_t channel = 0; channel < 3; ++channel)
            sums[channel] += (pixel >> 8 * channel & 0xFF) * alpha;
        sums[3] += alpha;
    }
    const int square = fromTop / m_side;
    if (++m_rowsTaken < std::min(m_side, m_height - square * m_side))
        return;
    average(m_image.row(m_image.height() - 1 - square));
    m_rowsTaken = 0;
}

void PictureIntake::average(Imvel::ImagePixel* to)
{
    for (std::size_t x = 0; x < m_sums.size(); ++x) {
        const int columns = std::min(m_side, m_width - static_cast<int>(x) * m_side);
        const auto count = static_cast<std::uint32_t>(columns * m_rowsTaken);
        const auto [red, green, blue, alpha] = std::exchange(m_sums[x], {});
        const auto mean = [covered = alpha](std::uint32_t sum) {
            return covered ? (sum + covered / 2) / covered : 0;
        };
        to[x] = (alpha + count / 2) / count << 24 | mean(blue) << 16 | mean(green) << 8 | mean(red);
    }
}

// For those who want all of it.
static Imvel::Image whole(bool (*read)(std::string_view bytes, PictureIntake& intake), std::string_view bytes)
{
    PictureIntake intake;
    return read(bytes, intake) ? intake.take() : Imvel::Image();
}

Imvel::Image decodePng(std::string_view bytes)
{
    return whole(readPng, bytes);
}
Imvel::Image decodeBitmap(std::string_view bytes)
{
    return whole(readBitmap, bytes);
}

FilePicture decodeShown(std::string_view bytes, std::int64_t most)
{
    PictureIntake intake(most);
    const auto read = bytes.starts_with("\xFF\xD8")                        ? readJpeg
                      : bytes.starts_with("II") || bytes.starts_with("MM") ? readTiff
                      : bytes.starts_with("\x89PNG")                       ? readPng
                                                                           : readBitmap;
    if (!read(bytes, intake))
        return {};
    return {intake.take(), intake.width(), intake.height()};
}

Imvel::Image decodeImage(std::string_view bytes)
{
    return decodeShown(bytes, mostPixels).image;
}

} // namespace zr
