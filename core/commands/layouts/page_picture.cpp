/*
 * Keeps a page as one opaque bitmap of the whole sheet and paints windows onto it. The resolution
 * is limited first, then the page is added in bands at its place on the sheet, and after that
 * views can be worked out and painted. A view is given in pixels of the sheet, so its limits
 * depend on the size of both the sheet and the window. Painting takes each pixel of the window
 * from the sheet or, beyond its edges, from the table with the shadow.
 */
#include "layouts/page_picture.h"

#include <algorithm>
#include <cmath>

#include "graphics/hardvrel.h"

namespace
{
constexpr double roomAroundSheet = 1.058;
constexpr std::uint32_t opaque = 0xFF000000, white = 0xFFFFFFFF;
constexpr int table = 138; // grey

constexpr std::uint32_t grey(int shade)
{
    // The factor repeats the shade in all three colours: 138 is 0x8A and gives 0xFF8A8A8A.
    return opaque | static_cast<std::uint32_t>(shade) * 0x010101;
}

// The table beside the sheet, by the distance in pixels of the window.
std::uint32_t shadowAt(int distance)
{
    constexpr int strengths[] = {46, 38, 30, 24, 18, 12, 8, 5, 2}; // of 255
    // At distance 0 the grey is 138 * 209 / 255 = 113; from 9 pixels on it is the plain 138.
    const bool isInShadow = distance < static_cast<int>(std::size(strengths));
    return grey(isInShadow ? table * (255 - strengths[distance]) / 255 : table);
}
} // namespace

// Large sheets are seen more coarsely than they are plotted.
double PagePicture::resolutionFor(const PageSheet& sheet, double ofDevice) const
{
    constexpr double mostPixels = 24e6;
    // A sheet of 841 by 594 millimetres gets at most 6.93 steps a millimetre, which makes 24
    // million pixels. The lower bound of 1 avoids dividing by zero for a sheet without a size.
    return std::min(ofDevice, std::sqrt(mostPixels / std::max(sheet.width * sheet.height, 1.)));
}

bool PagePicture::add(const HardVrel& page, const PageSheet& sheet)
{
    const auto steps = [&](double length) {
        return static_cast<int>(std::lround(length * sheet.stepsPerUnit));
    };
    // Rounding could leave the sheet a pixel smaller than the page. The clamps below need an upper
    // bound that isn't negative, so the page sets the least size.
    m_width = std::max(steps(sheet.width), page.width());
    m_height = std::max(steps(sheet.height), page.height());
    m_pixels.assign(std::size_t(m_width) * std::size_t(m_height), white);
    const int left = std::clamp(steps(sheet.left), 0, m_width - page.width());
    // The margin is measured from below but the rows count from above, hence the subtraction.
    const int above = std::clamp(m_height - page.height() - steps(sheet.bottom), 0, m_height - page.height());
    constexpr int rowsAtOnce = 256;
    for (int row = 0; row < page.height(); row += rowsAtOnce) {
        const int rows = std::min(rowsAtOnce, page.height() - row);
        // An empty band means that the page could not be painted or was interrupted.
        const std::vector<std::uint32_t> band = page.paintRows(row, rows);
        if (band.empty())
            return false;
        for (int i = 0; i < rows; ++i)
            std::transform(band.begin() + std::ptrdiff_t(i) * page.width(),
                           band.begin() + std::ptrdiff_t(i + 1) * page.width(),
                           m_pixels.begin() + std::ptrdiff_t(above + row + i) * m_width + left,
                           [](std::uint32_t pixel) { return opaque | pixel; });
    }
    // Reversing the whole row of pixels swaps top with bottom and left with right, which is a half
    // turn.
    if (sheet.isUpsideDown)
        std::ranges::reverse(m_pixels);
    return true;
}

PagePicture::View PagePicture::whole(int width, int height) const
{
    // The tighter direction decides: a sheet of 4000 by 3000 in a window of 800 by 600 gives 5 *
    // 1.058 = 5.29.
    return {{m_width / 2., m_height / 2.},
            roomAroundSheet * std::max(double(m_width) / width, double(m_height) / height)};
}

PagePicture::View PagePicture::keptInReach(View view, int width, int height) const
{
    const double farthest = whole(width, height).step;
    // A sheet much smaller than the window has a farthest step below 1. The smaller of both is the
    // lower bound, as std::clamp needs its bounds in order.
    view.step = std::clamp(view.step, std::min(1., farthest), farthest);
    const auto kept = [&](double place, double sheet, double window) {
        const double half = window * view.step / 2, most = std::max(sheet / 2, half);
        // A sheet that fits is centred. Otherwise the window stays within it: with 1000 pixels and
        // a half window of 200 the centre lies between 200 and 800.
        return 2 * half >= sheet ? sheet / 2
                                 : std::clamp(place, sheet / 2 - most + half, sheet / 2 + most - half);
    };
    view.centre = {kept(view.centre.x, m_width, width), kept(view.centre.y, m_height, height)};
    return view;
}

// From far away thin lines would fade: the darkest of the sheet's pixels counts as much as all together. By
// their product, as half of its darkness at each edge would make small letters bold.
std::uint32_t PagePicture::seenAround(double left, double top, double step) const
{
    const int x1 = std::clamp(static_cast<int>(left), 0, m_width - 1);
    const int y1 = std::clamp(static_cast<int>(top), 0, m_height - 1);
    // At least one pixel is covered even when a step is less than one, so count below can't be
    // zero.
    const int x2 = std::clamp(static_cast<int>(left + step), x1 + 1, m_width);
    const int y2 = std::clamp(static_cast<int>(top + step), y1 + 1, m_height);
    unsigned sum[3] = {}, least[3] = {255, 255, 255}, most[3] = {};
    for (int y = y1; y < y2; ++y)
        for (int x = x1; x < x2; ++x) {
            const std::uint32_t pixel = m_pixels[std::size_t(y) * std::size_t(m_width) + std::size_t(x)];
            for (int i = 0; i < 3; ++i) {
                const unsigned part = pixel >> 8 * i & 0xFF;
                sum[i] += part;
                least[i] = std::min(least[i], part);
                most[i] = std::max(most[i], part);
            }
        }
    const double count = (x2 - x1) * (y2 - y1);
    std::uint32_t seen = opaque;
    for (int i = 0; i < 3; ++i) {
        // One black pixel among 16 white ones has the mean 239, which would hardly be seen. The
        // root of 15.94 * 255 is 63.75, so the result is 191.
        const double darkness = std::sqrt((most[i] - sum[i] / count) * (most[i] - least[i]));
        seen |= static_cast<std::uint32_t>(std::lround(most[i] - darkness)) << 8 * i;
    }
    return seen;
}

std::vector<std::uint32_t> PagePicture::paint(const View& view, int width, int height) const
{
    std::vector<std::uint32_t> picture;
    picture.reserve(std::size_t(width) * std::size_t(height));
    const double left = view.centre.x - width * view.step / 2, top = view.centre.y - height * view.step / 2;
    const auto outside = [&](double place, int size) { // pixels of the window
        // Beyond the far edge 1 is added, because a place equal to the size is already outside and
        // has to give more than 0.
        return place < 0 ? -place / view.step : place >= size ? (place - size) / view.step + 1 : 0;
    };
    for (int row = 0; row < height; ++row) {
        const double y = top + row * view.step;
        for (int column = 0; column < width; ++column) {
            const double x = left + column * view.step;
            const double away = std::max(outside(x, m_width), outside(y, m_height));
            picture.push_back(away > 0 ? shadowAt(static_cast<int>(away)) : seenAround(x, y, view.step));
        }
    }
    return picture;
}
