/*
 * Takes the rows that a reader decodes and keeps them as they are, or sums them into squares that
 * become one pixel each. A reader calls begin with the size in the file, then for each row fills
 * what row returns and calls endRow with the same number; take hands out the image at the end. The
 * decode functions choose a reader by the first bytes and run it on an intake made for a limit or
 * for a part of a page.
 */
#include "imaging/PictureIntake.h"

#include <algorithm>

namespace zr
{

bool PictureIntake::begin(std::int64_t width, std::int64_t height)
{
    const bool mayBeLarger = m_most < mostPixels; // than the memory
    if (!(mayBeLarger ? isPossibleScan(width, height) : isPossibleSize(width, height)))
        return false;
    m_width = static_cast<int>(width);
    m_height = static_cast<int>(height);
    chooseSide();
    const auto share = [&](int size) { return (size + m_side - 1) / m_side; };
    const bool isPart = m_part.pageWidth > 0;
    // The side is a whole number, so not all page widths can be met: 1000 pixels on a page 250
    // wide make squares of 4, but a width of 300 also leads to 4, which gives 250, and is refused.
    if (isPart && (m_part.pageWidth != share(m_width) || m_part.left < 0 || m_part.top < 0))
        return false;
    if (!isPart)
        m_part = {share(m_width), 0, 0, share(m_width), share(m_height)};
    m_image = Imvel::Image(std::min(m_part.width, share(m_width) - m_part.left),
                           std::min(m_part.height, share(m_height) - m_part.top));
    if (isPart || m_side > 1) {
        // isWhole takes an empty m_row as the sign that rows go straight into the image, so it
        // gets a size only where they are summed or cut.
        m_row.resize(static_cast<std::size_t>(m_width));
        m_sums.resize(static_cast<std::size_t>(m_image.width()));
    }
    return !m_image.isEmpty();
}

// Without a part the side grows until the squares fit the limit: 4000 by 3000 pixels with 1000000
// wanted end at 4, as 3 still gives 1334 by 1000.
void PictureIntake::chooseSide()
{
    const auto share = [&](int size) { return std::int64_t{(size + m_side - 1) / m_side}; };
    if (m_part.pageWidth > 0)
        m_side = (m_width + m_part.pageWidth - 1) / m_part.pageWidth;
    else
        while (share(m_width) * share(m_height) > m_most)
            ++m_side;
}

Imvel::ImagePixel* PictureIntake::row(int fromTop)
{
    // The image has its lowest row first.
    return isWhole() ? m_image.row(m_height - 1 - fromTop) : m_row.data();
}

void PictureIntake::endRow(int fromTop)
{
    const int square = fromTop / m_side - m_part.top;
    if (isWhole() || square < 0 || square >= m_image.height())
        return;
    const int first = m_part.left * m_side, last = std::min(m_width, first + m_image.width() * m_side);
    for (int x = first; x < last; ++x) {
        auto& sums = m_sums[static_cast<std::size_t>((x - first) / m_side)];
        const Imvel::ImagePixel pixel = m_row[static_cast<std::size_t>(x)], alpha = pixel >> 24;
        // Weighted by alpha, so that the colour of a transparent pixel doesn't tint its square.
        for (std::size_t channel = 0; channel < 3; ++channel)
            sums[channel] += (pixel >> 8 * channel & 0xFF) * alpha;
        sums[3] += alpha;
    }
    // The lowest squares may be cut off: of 10 rows with a side of 4 the last has 2. Rows are just
    // counted, so they may come upwards too, but those of one square must come together.
    if (++m_rowsTaken < std::min(m_side, m_height - fromTop / m_side * m_side))
        return;
    average(m_image.row(m_image.height() - 1 - square));
    m_rowsTaken = 0;
}

void PictureIntake::average(Imvel::ImagePixel* to)
{
    for (std::size_t x = 0; x < m_sums.size(); ++x) {
        const int columns = std::min(m_side, m_width - (m_part.left + static_cast<int>(x)) * m_side);
        const auto count = static_cast<std::uint32_t>(columns * m_rowsTaken);
        // Takes the sums and leaves zeros for the next row of squares.
        const auto [red, green, blue, alpha] = std::exchange(m_sums[x], {});
        const auto mean = [covered = alpha](std::uint32_t sum) {
            return covered ? (sum + covered / 2) / covered : 0;
        };
        // Colours are divided by the alpha they were weighted with, not by the count: one opaque
        // red pixel among three transparent ones gives alpha 64 and red still 255.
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

static FilePicture decode(std::string_view bytes, PictureIntake intake)
{
    const auto read = bytes.starts_with("\xFF\xD8")                        ? readJpeg
                      : bytes.starts_with("II") || bytes.starts_with("MM") ? readTiff
                      : bytes.starts_with("\x89PNG")                       ? readPng
                                                                           : readBitmap;
    if (!read(bytes, intake))
        return {};
    // The size is that of the file, however small the image became.
    return {intake.take(), intake.width(), intake.height()};
}

FilePicture decodeShown(std::string_view bytes, std::int64_t most)
{
    return decode(bytes, PictureIntake(most));
}

Imvel::Image decodePart(std::string_view bytes, const PagePart& part)
{
    return decode(bytes, PictureIntake(part)).image;
}

Imvel::Image decodeImage(std::string_view bytes)
{
    return decodeShown(bytes, mostPixels).image;
}

} // namespace zr
