/*
 * Measures round the pointer while points are being asked for, and sums up areas that are clicked.
 * At each preview, rays along the axes of the user's system look for the nearest visible edges;
 * what they hit becomes distances, radii, lengths and angles in the caller's marks. A click traces
 * an area and adds it or takes it away, and the totals go to the document's globals. Marks are
 * cleared before they are filled and shown last, with the area shades added before the measures.
 * Rays and hits are kept in local coordinates, so edges are transformed before they are crossed.
 */
#include "measuring/quick_measure.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "boundaries/traced_area.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImage.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbSpline.h"
#include "drawing/new_curves.h"
#include "geometry/composite.h"
#include "geometry/intersect.h"
#include "geometry/rounding.h"
#include "hatch/hatch_maker.h"
#include "input/points_show_things.h"
#include "input/ZrEdCompletable.h"
#include "measuring/MeasuredMarks.h"
#include "measuring/message_names.h"
#include "questions/questions.h"
#include "regeneration/seen_parts.h"
#include "regeneration/seen_surfaces.h"
#include "runtime/ZrRxVariableOverrule.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{

LocalPoint at(const ZrGePoint3d& place)
{
    return LocalPoint::ofNumbers(place);
}

// What lies nearest to the pointer in one of four directions: right, up, left, down. Local coordinates.
struct Neighbour {
    std::unique_ptr<ZrGeCurve3d> curve;
    ZrGePoint3d point;
    double distance = 0;

    const ZrGeLineSeg3d* line() const { return dynamic_cast<const ZrGeLineSeg3d*>(curve.get()); }
    const ZrGeCircArc3d* arc() const { return dynamic_cast<const ZrGeCircArc3d*>(curve.get()); }
};
using Neighbours = std::array<std::optional<Neighbour>, 4>;

// Start points alone would confuse two arcs that leave the same point, so the points at the middle
// of the parameter range are compared as well.
bool areSame(const Neighbour& a, const Neighbour& b)
{
    const ZrGeInterval own = a.curve->interval(), other = b.curve->interval();
    const double middle = own.lowerBound() + own.length() / 2,
                 there = other.lowerBound() + other.length() / 2;
    return a.curve->type() == b.curve->type() && a.curve->startPoint().isEqualTo(b.curve->startPoint()) &&
           a.curve->evalPoint(middle).isEqualTo(b.curve->evalPoint(there));
}

// The tolerance is relative above 1 and absolute below: 2000 and 2000.001 are equal, as 0.001 is
// under 0.002, while 0.5 and 0.500002 are not.
bool areEqual(double a, double b)
{
    return std::fabs(a - b) <= 1e-6 * std::max({1.0, std::fabs(a), std::fabs(b)});
}

// What ends at the border of a face that hides it is seen there as that border.
bool isSeenNear(const ZrGePoint3d& world)
{
    constexpr double pixels = 2;
    const ZrViewport& viewport = *GetCurVP();
    if (!showsNothingBehindFaces(viewport))
        return true;
    const double off = pixels * viewport.scale().displayPerPixel;
    // The point itself and four places beside it, given on the display and turned into world
    // vectors below. One of them before the faces is enough.
    const ZrGeVector3d places[] = {{0, 0, 0}, {off, 0, 0}, {-off, 0, 0}, {0, off, 0}, {0, -off, 0}};
    return std::ranges::any_of(places, [&](const ZrGeVector3d& aside) {
        return isBeforeFaces(viewport, world + viewport.projection().toWorld(aside));
    });
}

class Surroundings
{
public:
    explicit Surroundings(const ZrGePoint3d& point) : m_point(point)
    {
        const ViewportSettings& settings = GetCurVP()->settings();
        // A view 10 high with a ratio of 1.6 gives rays of length 16.
        m_reach = settings.view.height * std::max(1.0, settings.aspectRatio);
        ZrGePoint3d inUcs;
        cvltu(point.data(), inUcs.data());
        for (int i = 0; i < 4; ++i) {
            const double angle = i * M_PI / 2;
            // Rounding turns the tiny remainder of cos(90°) into a true 0, so the rays run exactly
            // along the axes.
            ZrGePoint3d end =
                inUcs + ZrGeVector3d(std::round(std::cos(angle)), std::round(std::sin(angle)), 0) * m_reach;
            cvutl(end.data(), end.data());
            lookAlong(end, m_neighbours[static_cast<std::size_t>(i)]);
        }
        // This has to wait until all four directions are filled, since it compares them with each
        // other.
        keepNearest();
    }

    void mark(MeasuredMarks& marks) const
    {
        // Right is paired with left and up with down. Both distances must be known before the
        // sides are marked, because a side with the same length stays silent.
        const std::array<std::optional<double>, 2> across{markAcross(0, marks), markAcross(1, marks)};
        for (std::size_t i = 0; i < m_neighbours.size(); ++i)
            if (m_neighbours[i])
                markOwnSize(i, across, marks);
        // The last direction is paired with the first again: (3 + 1) % 4 is 0.
        for (std::size_t i = 0; i < m_neighbours.size(); ++i)
            markAngle(m_neighbours[i], m_neighbours[(i + 1) % m_neighbours.size()], marks);
    }

private:
    // What surrounds the pointer counts once.
    void keepNearest()
    {
        // If one piece was hit in two directions, the farther hit is dropped; at equal distances
        // it is the outer loop's. That is why the outer one is tested again in each inner step: it
        // may just have been emptied.
        for (auto& one : m_neighbours)
            for (auto& other : m_neighbours)
                if (one && other && &one != &other && areSame(*one, *other))
                    (one->distance < other->distance ? other : one).reset();
    }

    void lookAlong(const ZrGePoint3d& end, std::optional<Neighbour>& nearest) const
    {
        const ZrGeLineSeg3d ray(m_point, end);
        const ZrGePoint3d from = GetCurVP()->cvltd(m_point), to = GetCurVP()->cvltd(end);
        const ZrGeMatrix3d toLocal = ZrGeMatrix3d::worldToPlane(planeNormal());
        // The ray may run either way on the display, so its ends are sorted to make a proper box.
        // The box merely narrows the search; take() finds the real crossings.
        const DisplayRect box{std::min(from.x, to.x), std::min(from.y, to.y), std::max(from.x, to.x),
                              std::max(from.y, to.y)};
        for (const ZrDbObjectId object : objectsIn(box))
            forEachSeenPart(object, [&](const SeenPart& part) {
                if (ZrDbHatch::cast(&part.entity) || ZrDbDimension::cast(&part.entity) ||
                    ZrDbSpline::cast(&part.entity) || ZrDbRasterImage::cast(&part.entity))
                    return true;
                // Unbounded edges are passed over, for they have neither a length to tell nor the
                // ends that areSame() compares.
                for (const auto& edge : part.edges())
                    if (edge->interval().isBounded())
                        for (auto& piece :
                             piecesOf(*std::unique_ptr<ZrGeCurve3d>(edge->transformedCopy(toLocal))))
                            take(std::move(piece), ray, nearest);
                return true;
            });
    }

    void take(std::unique_ptr<ZrGeCurve3d> piece, const ZrGeLineSeg3d& ray,
              std::optional<Neighbour>& nearest) const
    {
        const ZrGeCurveCurveInt3d crossings(ray, *piece, zr::ofSolids);
        for (int i = 0; i < crossings.numIntPoints(); ++i) {
            const ZrGePoint3d point = crossings.intPoint(i);
            const double distance = point.distanceTo(m_point);
            // Distance is tested first, so the look at the faces is spared for whatever couldn't
            // win anyway. At equal distances the earlier hit stays.
            if ((nearest && distance >= nearest->distance) || !isSeenNear(inWorld(at(point))))
                continue;
            // The piece is copied rather than moved, because a later crossing of the same piece
            // may be nearer still and needs it again.
            nearest = Neighbour{std::unique_ptr<ZrGeCurve3d>(piece->copy()), point, distance};
        }
    }

    // How far apart two lie between which the pointer stands; parallel lines at right angles to them.
    std::optional<double> markAcross(std::size_t first, MeasuredMarks& marks) const
    {
        const std::optional<Neighbour>&a = m_neighbours[first], &b = m_neighbours[first + 2];
        if (!a || !b)
            return std::nullopt;
        // Where one of the two isn't a line, the points that the rays hit are used as they are.
        ZrGePoint3d from = a->point, to = b->point;
        if (a->line() && b->line()) {
            if (!a->line()->isParallelTo(*b->line()))
                return std::nullopt;
            // The feet of the perpendiculars replace the hits, on the endless lines, so they may
            // lie beyond the ends of the segments. Between y = x and y = x + 2, with the pointer
            // at (0, 1), the hits are 2 apart, but the feet give the true 1.41.
            from = ZrGeLine3d(a->line()->pointOnLine(), a->line()->givenDirection()).closestPointTo(m_point);
            to = ZrGeLine3d(b->line()->pointOnLine(), b->line()->givenDirection()).closestPointTo(m_point);
        }
        marks.addLine({at(from), at(to)}, MeasuredMarks::Line::Dashed);
        // The label goes to the middle of the longer half, away from the pointer: with 3 on one
        // side and 7 on the other it stands 3.5 from it.
        const ZrGePoint3d farther = from.distanceTo(m_point) > to.distanceTo(m_point) ? from : to;
        marks.addLabel(at(m_point + (farther - m_point) / 2), lengthText(from.distanceTo(to)));
        return from.distanceTo(to);
    }

    // A side isn't told when the way across tells the same, or its opposite does, which is nearer.
    void markOwnSize(std::size_t which, const std::array<std::optional<double>, 2>& across,
                     MeasuredMarks& marks) const
    {
        // The caller has made sure that there is a neighbour in this direction.
        const Neighbour& own = *m_neighbours[which];
        const ZrGeVector3d out = own.point - m_point;
        if (const auto* const arc = own.arc()) {
            marks.addLabel(at(own.point),
                           ZrString::format(rcCoreMsg(Message::QuickRadius), lengthText(arc->radius())));
            return;
        }
        if (!own.line())
            return;
        const double length = own.line()->length();
        // A line to the right is compared with the way up and down, which runs beside it. In a
        // rectangle of 4 by 3 the sides equal the distances across, so none of them gets a label.
        const std::optional<double>& sameWay = across[(which + 1) % 2];
        const std::optional<Neighbour>& opposite = m_neighbours[(which + 2) % 4];
        // Of two opposite lines of equal length the nearer one is told. If they are equally far,
        // left and down give way, so exactly one label remains.
        const bool isTold =
            (sameWay && areEqual(*sameWay, length)) ||
            (opposite && opposite->line() && areEqual(opposite->line()->length(), length) &&
             (opposite->distance < own.distance || (opposite->distance == own.distance && which > 1)));
        // A tenth of the way back towards the pointer keeps the text off the line.
        if (!isTold)
            marks.addLabel(at(own.line()->midPoint() - out * 0.1), lengthText(length));
    }

    static void markAngle(const std::optional<Neighbour>& a, const std::optional<Neighbour>& b,
                          MeasuredMarks& marks)
    {
        if (!a || !b || !a->line() || !b->line())
            return;
        // The segments themselves must meet in one point; lines that would meet if they were
        // longer get no angle.
        const ZrGeCurveCurveInt3d corner(*a->line(), *b->line(), zr::ofSolids);
        if (corner.numIntPoints() != 1)
            return;
        const ZrGePoint3d vertex = corner.intPoint(0);
        // Both directions lead from the corner to the hits, so the angle is the one on the
        // pointer's side.
        const ZrGeVector3d first = (a->point - vertex).normal(), second = (b->point - vertex).normal();
        const double angle = first.angleTo(second),
                     size = std::min(a->point.distanceTo(vertex), b->point.distanceTo(vertex)) / 4;
        // A ray that goes right through the corner leaves no room for a mark, and one of the
        // directions has no length.
        if (!(size > 0))
            return;
        // A right angle gets the customary small square, others a text on the bisector, at half
        // the distance of the nearer hit.
        if (areEqual(angle, M_PI / 2))
            marks.addLine({at(vertex + first * size), at(vertex + (first + second) * size),
                           at(vertex + second * size)});
        else
            marks.addLabel(at(vertex + (first + second).normal() * (2 * size)), angleText(angle));
    }

    const ZrGePoint3d m_point;
    double m_reach = 0;
    Neighbours m_neighbours;
};

// Areas that the user clicked into. A second click takes one away again.
class ClickedAreas
{
public:
    void click(const ZrGePoint3d& point)
    {
        TracedArea traced = traceAreaOrTell(point, {.among = {}, .ray = {}, .seesPictures = false});
        if (traced.result != TraceResult::Found)
            return;
        // Text inside an area is no hole, so its loops go before anything is measured.
        std::erase_if(traced.loops, [](const TracedLoop& loop) { return loop.isText; });
        const AreaMark mark = traced.mark();
        // If nothing was erased, the area is new. The mark decides this, not the clicked point, so
        // the second click may be elsewhere in the same area.
        if (std::erase_if(m_areas, [&](const Area& each) { return each.mark == mark; }) == 0)
            m_areas.push_back(measured(std::move(traced), point.z));
        // Summed afresh each time, so taking the last area away stores and tells 0.
        double area = 0, length = 0;
        for (const Area& each : m_areas) {
            area += each.area;
            length += each.length;
        }
        GetDocGlobals()->SetArea(area, 0);
        GetDocGlobals()->SetPerimeter(length, 0);
        say(Message::AreaReport, areaText(area), rcCoreMsg(Message::Perimeter), length);
    }

    void mark(MeasuredMarks& marks) const
    {
        for (const Area& each : m_areas)
            marks.addShade(each.outline);
    }

private:
    struct Area {
        AreaMark mark;
        double area = 0, length = 0;
        std::vector<LocalPoint> outline; // with the way to each island and back
    };

    // What lies in an island is neither a part of the area nor a hole in it.
    static Area measured(TracedArea traced, double height)
    {
        constexpr double tolerance = 1e-3; // of each outline
        Area area{traced.mark(), 0, 0, {}};
        std::vector<ZrDbHatchLoop> loops =
            loopsBesideOthers(hatchLoops(std::move(traced.loops)), ZrDbHatch::kOuter);
        // Outlines come first, so that the shade begins on one and the ways to the islands start
        // there.
        std::ranges::partition(loops, &ZrDbHatchLoop::isOutline);
        for (const ZrDbHatchLoop& loop : loops) {
            // Holes take from the area but add to the length: a square of side 10 with a hole of
            // side 2 has area 96 and length 48.
            area.area += loop.isOutline() ? loop.area() : -loop.area();
            area.length += loop.length();
            const std::size_t begin = area.outline.size();
            for (const ZrGePoint2d& point : loop.outline(tolerance * loop.length()))
                area.outline.emplace_back(point.x, point.y, height);
            // Each loop is closed, and later ones lead back to the very first point. Outline A B C
            // with island P Q R becomes A B C A P Q R P A, a single polygon.
            area.outline.push_back(area.outline[begin]);
            if (begin > 0)
                area.outline.push_back(area.outline.front());
        }
        return area;
    }

    std::vector<Area> m_areas;
};

} // namespace

bool canMeasureQuickly()
{
    return GetCurVP() && GetCurVP()->isPlanView();
}

Answer measureQuickly(MeasuredMarks& marks)
{
    // It needs a name: an unnamed temporary would be gone at the end of this line instead of
    // lasting through the loop.
    const PointsShowThings clicksStayWhereTheyAre;
    ClickedAreas areas;
    for (;;) {
        LocalPoint point;
        // Captures the point by reference and so measures round the place it holds at the time of
        // the call. No entity is returned, since everything is shown through the marks.
        const auto follow = [&]() -> std::unique_ptr<ZrDbEntity> {
            marks.clear();
            areas.mark(marks);
            Surroundings(point.numbers()).mark(marks);
            marks.show();
            return nullptr;
        };
        // The state is set for the question alone and put back before the answer is looked at, so
        // that no way out of the loop leaves it behind.
        ZrEdCompletable::setState(ZrEdCompletable::kRepeat);
        const Answer answer = askPoint(Message::AskQuickly, point, {.preview = follow});
        ZrEdCompletable::setState(ZrEdCompletable::kNone);
        if (!answer.isGiven())
            return answer;
        // After a click the areas alone are shown, until the next preview measures the
        // surroundings again.
        areas.click(point.numbers());
        marks.clear();
        areas.mark(marks);
        marks.show();
    }
}

namespace
{
class QuickMeasureOverrule : public ZrRxVariableOverruleShort
{
    Zorv::ErrorStatus subGetValue(short& value) const override
    {
        value = canMeasureQuickly();
        return Zorv::eOk;
    }
};
} // namespace

void startQuickMeasuring()
{
    // Static, because its address is registered and must stay valid after this function returns.
    static QuickMeasureOverrule overrule;
    zrrxRegisterVariableOverrule(L"QUICKMEASUREENABLED", &overrule);
}
void stopQuickMeasuring()
{
    zrrxUnregisterVariableOverrule(L"QUICKMEASUREENABLED");
}
