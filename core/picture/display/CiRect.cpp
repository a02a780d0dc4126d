#include "display/CiRect.h"

#include <algorithm>
#include <climits>

#include "display/pixel_conversions.h"

namespace
{
// The bit, when the side had to move.
unsigned raise(int& side, int least, unsigned bit)
{
    const bool moves = side < least;
    side = std::max(side, least);
    return moves ? bit : 0;
}

unsigned lower(int& side, int most, unsigned bit)
{
    const bool moves = side > most;
    side = std::min(side, most);
    return moves ? bit : 0;
}
} // namespace

void CiRect::Move(const ZrPoint<int>& to)
{
    right += to.x - left;
    bottom += to.y - top;
    left = to.x;
    top = to.y;
}

void CiRect::FlipVertical(int height)
{
    top = height - top;
    bottom = height - bottom;
}

bool CiRect::ContainedBy(const CiRect& bounds) const
{
    return left >= bounds.left && top >= bounds.top && right <= bounds.right && bottom <= bounds.bottom;
}

unsigned CiRect::Fit(const CiRect& bounds)
{
    const unsigned sides = (left < bounds.left ? Left : 0) | (top < bounds.top ? Top : 0) |
                           (right > bounds.right ? Right : 0) | (bottom > bounds.bottom ? Bottom : 0);
    const int x = sides & Right ? bounds.right - (right - left) : left;
    const int y = sides & Bottom ? bounds.bottom - (bottom - top) : top;
    if (sides)
        Move({std::max(x, bounds.left), std::max(y, bounds.top)});
    return sides;
}

void CiRect::Fix(const CiRect& source, unsigned sides)
{
    left = sides & Left ? source.left : left;
    top = sides & Top ? source.top : top;
    right = sides & Right ? source.right : right;
    bottom = sides & Bottom ? source.bottom : bottom;
}

unsigned CiRect::ClipToUpper(const CiRect& clip)
{
    if (left > clip.right || bottom < clip.top || right < clip.left || top > clip.bottom)
        return 0;
    return raise(left, clip.left, Left) | lower(bottom, clip.bottom, Bottom) |
           lower(right, clip.right, Right) | raise(top, clip.top, Top);
}

unsigned CiRect::ClipTo(const CiRect& clip)
{
    if (left > clip.right || bottom > clip.top || right < clip.left || top < clip.bottom)
        return 0;
    return raise(left, clip.left, Left) | raise(bottom, clip.bottom, Bottom) |
           lower(right, clip.right, Right) | lower(top, clip.top, Top);
}

unsigned CiRect::ClipLogical(unsigned most)
{
    const long long limit = most ? most : INT_MAX;
    const auto drop = [&](int& side, unsigned bit) {
        const bool isOutside = side < 0 || side > limit;
        side = isOutside ? 0 : side;
        return isOutside ? bit : 0;
    };
    const unsigned across = drop(left, Left) | drop(right, Right);
    if (across == (Left | Right))
        return Nothing;
    const unsigned down = drop(bottom, Bottom) | drop(top, Top);
    return down == (Top | Bottom) ? Nothing : across | down;
}

void CiRect::LogicalToPixel(int height, int viewport)
{
    ZrPoint<int> from{left, top}, to{right, bottom};
    CCvPixel::LogicalToPixel(from, height, viewport);
    CCvPixel::LogicalToPixel(to, height, viewport);
    *this = {from.x, from.y, to.x, to.y};
}

void CiRect::ScaleOffset(double sx, double sy, int dx, int dy)
{
    const auto scaled = [](int side, double factor, int shift) {
        return static_cast<int>(side * factor) + shift;
    };
    *this = {scaled(left, sx, dx), scaled(top, sy, dy), scaled(right, sx, dx), scaled(bottom, sy, dy)};
}
