/*
 * Finds the view at any share of the way between two views. The constructor decides once how to
 * go: views that look the same way, with the same upright and without perspective, are joined by a
 * rectangle that moves in the picture of the first; all others by turning the camera. at() only
 * reads what the constructor has laid down, so shares can be asked for in any order.
 */
#include "spaceviews/ViewPath.h"

#include <algorithm>
#include <cmath>

#include "geometry/matrices.h"
#include "viewports/view_setup.h"
#include "viewports/ViewProjection.h"

namespace
{
constexpr double shortest = 1e-7; // of an axis

double between(double from, double to, double share)
{
    return from + (to - from) * share;
}

// Through b and c, as if it came from a and went on to d.
double smoothly(double a, double b, double c, double d, double share)
{
    // This is a Catmull-Rom spline: share 0 gives b and share 1 gives c. The slope at c is (d - b)
    // / 2, which the next piece has at its beginning, so pieces join without a kink.
    const double square = share * share, cube = square * share;
    return (2 * b + (c - a) * share + (2 * a - 5 * b + 4 * c - d) * square + (3 * b - a - 3 * c + d) * cube) /
           2;
}

// Two pieces meet in the middle at share 0.5. The outer points that the spline needs are made up,
// a quarter of the way beyond each end: with start 0 and middle 10 the first one is -2.5.
double through(double start, double middle, double end, double share)
{
    constexpr double beyond = 1.25;
    return share < 0.5 ? smoothly(start * beyond - middle * (beyond - 1), start, middle, end, 2 * share)
                       : smoothly(start, middle, end, end * beyond - middle * (beyond - 1), 2 * share - 1);
}

// At least the mean size of both and three quarters of what encloses them, then widened to the
// shape of the end. Two squares of 10 whose centres lie 90 apart are enclosed by 100 by 10, which
// gives a square of 75 halfway between them.
DisplayRect overviewOf(const DisplayRect& from, const DisplayRect& to)
{
    constexpr double shareOfBoth = 0.75;
    const DisplayRect both = from.united(to);
    const double aspect = to.width() / to.height();
    const double width = std::max((from.width() + to.width()) / 2, both.width() * shareOfBoth),
                 height = std::max((from.height() + to.height()) / 2, both.height() * shareOfBoth);
    const double fitting = std::max(height, width / aspect);
    const ZrGePoint2d a = from.centre(), b = to.centre();
    return DisplayRect::around({(a.x + b.x) / 2, (a.y + b.y) / 2}, fitting * aspect, fitting);
}
} // namespace

ViewPath::ViewPath(const pview& from, const pview& to, double aspectRatio)
    : m_from(from), m_to(to), m_aspectRatio(aspectRatio)
{
    const ViewProjection first(from, aspectRatio), last(to, aspectRatio);
    m_startPoint = from.target + first.toWorld(ZrGeVector3d(from.centre.x, from.centre.y, 0));
    m_endPoint = to.target + last.toWorld(ZrGeVector3d(to.centre.x, to.centre.y, 0));
    m_startUp = first.toWorld(ZrGeVector3d(0, 1, 0));
    m_endUp = last.toWorld(ZrGeVector3d(0, 1, 0));
    // A perspective view takes the turning way even if its direction stays the same.
    m_turns = !from.direction.isCodirectionalTo(to.direction) || m_startUp != m_endUp ||
              first.isPerspective() || last.isPerspective();
    // The middle of the end is expressed in the display coordinates of the first view, so that
    // both rectangles can be compared even if the targets differ.
    const ZrGePoint3d end = first.toDisplay(m_endPoint, false);
    m_start = DisplayRect::around(from.centre, from.height * aspectRatio, from.height);
    m_end = DisplayRect::around({end.x, end.y}, to.height * aspectRatio, to.height);
    m_overview = overviewOf(m_start, m_end);
    // When the end lies within the start, the way goes straight in. Otherwise it passes through
    // the overview.
    m_leaves = !m_start.contains(m_end);
}

pview ViewPath::at(double share) const
{
    return m_turns ? turned(share) : inPicture(share);
}

pview ViewPath::inPicture(double share) const
{
    const auto value = [&](double DisplayRect::*side) {
        return m_leaves ? through(m_start.*side, m_overview.*side, m_end.*side, share)
                        : between(m_start.*side, m_end.*side, share);
    };
    const DisplayRect seen{value(&DisplayRect::xMin), value(&DisplayRect::yMin), value(&DisplayRect::xMax),
                           value(&DisplayRect::yMax)};
    // Target, direction and twist stay those of the first view. At share 1 the picture is that of
    // the end, though its target and centre may be other numbers than those of m_to.
    pview view = m_from;
    view.centre = seen.centre();
    view.height = seen.height();
    return view;
}

// Eye and upright turn together, about one axis.
pview ViewPath::turned(double share) const
{
    const ZrGeVector3d from = m_from.direction.normal(), to = m_to.direction.normal();
    ZrGeMatrix3d first, last;
    first.setCoordSystem(ZrGePoint3d(), from, m_startUp, from.crossProduct(m_startUp));
    last.setCoordSystem(ZrGePoint3d(), to, m_endUp, to.crossProduct(m_endUp));
    // This takes the first frame of eye, upright and side to the last one.
    const ZrGeMatrix3d turn = last * first.inverse();
    const double trace = turn(0, 0) + turn(1, 1) + turn(2, 2);
    // The trace of a rotation is 1 + 2 cos(angle): a quarter turn has trace 1, which gives
    // acos(0). Rounding may push the value just past 1, where acos() has no result, hence the
    // clamp.
    const double angle = std::acos(std::clamp((trace - 1) / 2, -1., 1.));
    ZrGeVector3d axis(turn(2, 1) - turn(1, 2), turn(0, 2) - turn(2, 0), turn(1, 0) - turn(0, 1));
    // The axis found above has length 2 sin(angle) and so vanishes at both extremes. With no turn,
    // any axis will do. In half a turn, a vector and its turned self add up to one along the axis,
    // unless they are opposite.
    if (axis.length() < shortest) // half a turn, or none
        axis = angle < 1 ? m_startUp : (from + to).length() > 1 ? from + to : m_startUp + m_endUp;
    // Eye and upright have both become their opposites, so the axis is perpendicular to both.
    if (axis.length() < shortest)
        axis = from.crossProduct(m_startUp);
    const auto turnedBy = [&](ZrGeVector3d vector) { return vector.rotateBy(angle * share, axis.normal()); };

    // What isn't set below is that of the end view along the whole way, even at share 0.
    pview view = m_to;
    view.direction = turnedBy(from) * between(m_from.direction.length(), m_to.direction.length(), share);
    view.twist = calcviewtwist(turnedBy(m_startUp), view.direction);
    view.target = m_startPoint + (m_endPoint - m_startPoint) * share;
    // The target already lies in the middle of what is seen, so nothing is left to shift.
    view.centre = {};
    view.height = between(m_from.height, m_to.height, share);
    view.lensLength = between(m_from.lensLength, m_to.lensLength, share);
    return view;
}
