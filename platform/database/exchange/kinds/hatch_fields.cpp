/*
 * Converts hatches to sequences of coded groups and back, and writes polygons of maps, which are
 * held as hatches too, in a layout of their own. Writing goes from the whole hatch through its
 * loops to single edges, then on to pattern, seed points and gradient. Reading takes the same path
 * with a Row, a cursor over the groups, because codes such as 10, 40 and 72 depend on what came
 * before them. Values that need no position are looked up by code through FieldReader instead.
 * Counts stand before the items they count, and the reader relies on that order.
 */
#include "database/exchange/kinds/hatch_fields.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <tuple>

#include "database/exchange/fields.h"
#include "database/exchange/kinds/hatch_rings.h"
#include "database/exchange/others/originals.h"
#include "database/exchange/others/others_forms.h"
#include "database/exchange/record_data.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbPolyline.h"

namespace zr
{

namespace
{

// Codes of our own for what the format has no place for; other programs skip them.
constexpr int borderCode = 290, backgroundCode = 423, originCode = 466;

// Writing

// Clockwise arcs count their angles clockwise, from the X axis.
double angleInFile(double angle, ZrGeVector2d reference, bool isClockWise)
{
    // The arc counts from `reference`, the file from the X axis, so the direction of `reference`
    // is added, or taken off where angles run clockwise. With reference (0, 1) an angle of 0
    // becomes 90 degrees, or -90 for a clockwise arc; both name the same point at the top.
    const double start = std::atan2(reference.y, reference.x);
    return angle + (isClockWise ? -start : start);
}

// Of a point on an ellipse: as it is seen from the centre, and as the ellipse counts it. Both agree at each
// quarter. `height`: by how much the ellipse is drawn out across its axis.
double drawnOut(double angle, double height)
{
    // Only the rest beyond the nearest quarter, at most 45 degrees, goes through the tangent,
    // which repeats every half turn. Full turns thus survive: with `height` 0.5, 30 degrees gives
    // 16.1 and 390 gives 376.1.
    const double quarters = std::round(angle / (std::numbers::pi / 2)) * (std::numbers::pi / 2),
                 further = angle - quarters;
    // Near the Y axis the rest is measured from that axis, which turns the ratio over. With
    // `height` 0.5, 60 degrees is 90 - 30; tan(-30) / 0.5 is -1.155, so the result is 90 - 49.1 =
    // 40.9. The reciprocal `height` undoes this.
    const bool isAcross = std::abs(std::sin(quarters)) > 0.5;
    return quarters + std::atan(std::tan(further) * (isAcross ? 1 / height : height));
}

void writeEllipse(FieldWriter& f, const ZrGeEllipArc2d& arc)
{
    // The first axis is the longer one there.
    const bool isExchanged = arc.minorRadius() > arc.majorRadius();
    // `side` points to where the ellipse is a quarter past its major axis in its own direction of
    // travel, hence the other sign for clockwise ones.
    const ZrGeVector2d major = arc.majorAxis(),
                       side = arc.isClockWise() ? -major.perpVector() : major.perpVector();
    // With the axes exchanged, angles count from `side`, a quarter further on. For radii 2 and 5
    // the axis written is 5 long, the ratio is 0.4, and a start of 90 degrees becomes 0.
    const double shift = isExchanged ? std::numbers::pi / 2 : 0;
    const ZrGeVector2d axis = isExchanged ? side * arc.minorRadius() : major * arc.majorRadius();
    f.put(10, arc.center());
    f.put(11, ZrGePoint2d(axis.x, axis.y));
    // Where the output has names, angles are written as seen from the centre, so drawnOut gets the
    // ratio; a height of 1 leaves them as they are.
    const double ratio = std::min(arc.majorRadius(), arc.minorRadius()) / axis.length(),
                 height = f.out.names() ? ratio : 1;
    f.put(40, ratio);
    f.putAngle(50, drawnOut(arc.startAng() - shift, height));
    f.putAngle(51, drawnOut(arc.endAng() - shift, height));
    f.put(73, !arc.isClockWise());
}

void writeSpline(FieldWriter& f, ZrGeNurbCurve3d spline)
{
    // Changes the curve, which is why the spline is passed by value. It has to come before the
    // counts, as knots and points are written in the form they have afterwards.
    spline.makeNonPeriodic();
    f.put(94, spline.degree());
    f.put(73, spline.isRational());
    f.put(74, 0);
    f.put(95, spline.knots().values().size());
    f.put(96, spline.points().size());
    for (const double knot : spline.knots().values())
        f.put(40, knot);
    for (std::size_t i = 0; i < spline.points().size(); ++i) {
        // Each weight follows its own point directly; readSpline looks for it there, before the
        // next point.
        f.put(10, ZrGePoint2d(spline.points()[i].x, spline.points()[i].y));
        if (spline.isRational())
            f.put(42, spline.weights()[i]);
    }
    constexpr int firstWithFitPoints = 29, fitPoints = 97;
    // The source objects of a loop are counted with 97 as well. readSpline tells the two apart by
    // the group behind: 97, 72 or 11 means this count, 330 the other.
    if (f.out.names() && f.out.release() >= firstWithFitPoints)
        f.put(fitPoints, 0);
}

void writeEdge(FieldWriter& f, const ZrGeCurve2d& edge)
{
    // Group 72 goes first, as readEdge chooses by it what to read next. What is none of the three
    // curved kinds is described by its end points alone.
    if (const auto* const arc = dynamic_cast<const ZrGeCircArc2d*>(&edge)) {
        f.put(72, ZrDbHatch::kCircArc);
        f.put(10, arc->center());
        f.put(40, arc->radius());
        f.putAngle(50, angleInFile(arc->startAng(), arc->refVec(), arc->isClockWise()));
        f.putAngle(51, angleInFile(arc->endAng(), arc->refVec(), arc->isClockWise()));
        f.put(73, !arc->isClockWise());
    } else if (const auto* const ellipse = dynamic_cast<const ZrGeEllipArc2d*>(&edge)) {
        f.put(72, ZrDbHatch::kEllArc);
        writeEllipse(f, *ellipse);
    } else if (const auto* const spline = dynamic_cast<const ZrGeNurbCurve2d*>(&edge)) {
        f.put(72, ZrDbHatch::kSpline);
        writeSpline(f, spline->spline());
    } else {
        f.put(72, ZrDbHatch::kLine);
        f.put(10, edge.startPoint());
        f.put(11, edge.endPoint());
    }
}

void writeLoop(FieldWriter& f, const ZrDbHatchLoop& loop)
{
    // The points decide what kind of loop it is, and the flag in `type` is set or cleared to
    // match, because readLoop goes by that flag alone.
    const bool isPolyline = !loop.points.empty();
    f.put(92, isPolyline ? loop.type | ZrDbHatch::kPolyline : loop.type & ~ZrDbHatch::kPolyline);
    if (isPolyline) {
        // `bulges` is either empty or has one entry for each point; this group tells the reader
        // which.
        f.put(72, !loop.bulges.empty());
        f.put(73, 1); // closed
    }
    f.put(93, loop.count());
    for (std::size_t i = 0; i < loop.count(); ++i) {
        if (!isPolyline) {
            writeEdge(f, *loop.curves[i]);
            continue;
        }
        f.put(10, loop.points[i]);
        if (!loop.bulges.empty())
            f.put(42, loop.bulges[i]);
    }
    const auto isLiving = [](ZrDbObjectId id) { return !id.isErased(); };
    f.put(97, std::count_if(loop.sources.begin(), loop.sources.end(), isLiving));
    for (const ZrDbObjectId source : loop.sources)
        f.put(330, source);
}

void writePattern(FieldWriter& f, const ZrDbImpHatch& hatch)
{
    // readPattern takes these groups strictly in this order. A group out of turn would stay
    // unread, and its usual value would be used.
    f.putAngle(52, hatch.patternAngle);
    f.put(41, hatch.patternScale);
    f.put(77, hatch.isDouble);
    writeLines(f, hatch.lines);
}

void writeGradient(FieldWriter& f, const ZrDbImpHatch::Gradient& gradient)
{
    f.put(450, gradient.isUsed);
    f.put(451, 0);
    f.put(460, gradient.angle);
    f.put(461, static_cast<double>(gradient.shift));
    f.put(452, gradient.isOneColor);
    f.put(462, static_cast<double>(gradient.tint));
    // Both colors go out even if isOneColor is set, so that this count holds. readGradient takes
    // them from 421 alone, in the order they come.
    f.put(453, 2);
    for (int i = 0; i < 2; ++i) {
        f.put(463, static_cast<double>(i));
        f.put(63, gradient.colors[i].colorIndex());
        f.put(421, gradient.colors[i].getRGB());
    }
    f.put(470, gradient.name);
}

} // namespace

void writeLines(FieldWriter& f, const ZrDbHatchLines& lines)
{
    f.put(78, lines.size());
    for (const ZrGiHatchPattern::Line& line : lines) {
        f.putAngle(53, line.angle);
        f.put(43, line.baseX);
        f.put(44, line.baseY);
        f.put(45, line.offsetX);
        f.put(46, line.offsetY);
        f.put(79, line.dashes.size());
        for (const double dash : line.dashes)
            f.put(49, dash);
    }
}

void writeLoops(FieldWriter& f, const ZrDbImpHatch& hatch)
{
    f.put(91, hatch.loops.size());
    for (const ZrDbHatchLoop& loop : hatch.loops)
        writeLoop(f, loop);
}

void fields(FieldWriter& f, ZrDbHatch& object)
{
    const ZrDbImpHatch& hatch = *object.impHatch();
    f.put(10, ZrGePoint3d(0, 0, hatch.elevation));
    f.put(210, hatch.extruded.normal());
    f.put(2, hatch.patternName);
    f.put(70, hatch.isSolid || hatch.gradient.isUsed);
    f.put(71, hatch.isAssociative);
    // From here on the order matters: the reader moves forward only from 91 to 75 or 76 and then
    // to 98, so a section written before its turn would be passed over.
    writeLoops(f, hatch);
    f.put(75, hatch.style);
    f.put(76, hatch.patternType);
    if (!hatch.isSolid)
        writePattern(f, hatch);
    f.put(98, hatch.seedPoints.size());
    for (const ZrGePoint2d seed : hatch.seedPoints)
        f.put(10, seed);
    if (hatch.gradient.isUsed)
        writeGradient(f, hatch.gradient);
    f.put(originCode, hatch.origin.x);
    f.put(originCode + 1, hatch.origin.y);
    if (!hatch.background.isNone())
        f.put(backgroundCode, hatch.background.getRGBM());
    if (hatch.hasBorder)
        f.put(borderCode, true);
}

bool isPolygonOfMap(const ZrDbHatch& object)
{
    const ZrDbImpHatch& hatch = *object.impHatch();
    // A loop made of curves rules the polygon out, as writeCorners can write points and bulges
    // only. A hatch without loops passes this test.
    return hatch.hasBorder && hatch.background.isNone() &&
           std::ranges::all_of(hatch.loops, [](const ZrDbHatchLoop& loop) { return !loop.points.empty(); });
}

std::unique_ptr<ZrDbHatch> unfilledPolygonOfMap(const ZrDbPolyline& outline)
{
    // Gives null unless the outline is closed, has no width, carries extended data and has the
    // type of polygons among its original numbers. The caller owns what is returned.
    const ZrDbImpObject::Extras* const extras = outline.imp()->extras();
    if (!extras || extras->xdata.empty() || !outline.isClosed() || outline.hasWidth())
        return nullptr;
    if (WrittenGroups(numbersOfOriginal(outline)).type() != typeOfPolygons)
        return nullptr;
    auto polygon = std::make_unique<ZrDbHatch>();
    ZrDbImpHatch& shape = *polygon->impHatch();
    polygon->setNormal(outline.normal());
    polygon->setElevation(outline.elevation());
    // Together with a gradient that isn't used, this makes writePolygonFields write the pattern
    // and not a fill.
    shape.isSolid = false;
    ZrDbHatchLoop& loop = shape.loops.emplace_back();
    loop.type = ZrDbHatch::kExternal;
    for (unsigned i = 0; i < outline.numVerts(); ++i) {
        // emplace_back adds an entry and hands it out to be filled, so points and bulges grow
        // together and share their index.
        outline.getPointAt(i, loop.points.emplace_back());
        outline.getBulgeAt(i, loop.bulges.emplace_back());
    }
    // If all sides are straight, the list is emptied, and the writers then set 72 to 0 and leave
    // out 42. Bulges 0, 0, 0 are cleared; 0, 0.5, 0 stay, zeros included.
    if (std::ranges::count(loop.bulges, 0.0) == std::ssize(loop.bulges))
        loop.bulges.clear();
    return polygon;
}

static void writeCorners(FieldWriter& f, const ZrDbHatchLoop& loop)
{
    // Here 73 stands before 72, the other way round from writeLoop, and no source objects follow
    // the corners.
    f.put(92, loop.type | ZrDbHatch::kPolyline);
    f.put(73, 1); // closed
    f.put(72, !loop.bulges.empty());
    f.put(93, loop.points.size());
    for (std::size_t i = 0; i < loop.points.size(); ++i) {
        f.put(10, loop.points[i]);
        if (!loop.bulges.empty())
            f.put(42, loop.bulges[i]);
    }
}

// A fill in one color is a gradient here, as the polygon's own color is that of its border.
static void writeFill(FieldWriter& f, const ZrDbImpHatch::Gradient& gradient, const ObjectGroups& came)
{
    // Three cases: a used gradient with equal colors writes one color index and then counts as no
    // gradient; one that isn't used writes the form for the color instead; one with differing
    // colors writes neither and fills the groups from 450 on.
    const bool isPlain = gradient.colors[0] == gradient.colors[1], hasColors = gradient.isUsed && !isPlain;
    if (gradient.isUsed && isPlain)
        f.put(63, gradient.colors[0].colorIndex());
    else if (!hasColors)
        writeInForm(f.out, "polygon color", {}, came); // behind a pattern, where none is shown here
    writeInForm(f.out, "polygon", {}, came);
    // These groups are written in each case. Without differing colors they hold 0 and an empty
    // name, and the loop over the colors doesn't run, in keeping with the count of 0 in 453.
    f.put(450, hasColors);
    f.put(451, 0);
    f.put(460, hasColors ? gradient.angle : 0);
    f.put(461, hasColors ? static_cast<double>(gradient.shift) : 0);
    f.put(452, hasColors && gradient.isOneColor);
    f.put(462, hasColors ? static_cast<double>(gradient.tint) : 0);
    f.put(453, hasColors ? 2 : 0);
    for (int i = 0; hasColors && i < 2; ++i) {
        f.put(463, static_cast<double>(i));
        f.put(421, gradient.colors[i].getRGB());
    }
    f.put(470, hasColors ? gradient.name : ZrString());
}

void writePolygonFields(FieldWriter& f, const ZrDbHatch& polygon, const ObjectGroups& came)
{
    // 70 and 71 differ from those of a hatch: here they are a version and whether the polygon is
    // filled, there whether it is solid and whether it is associative.
    const ZrDbImpHatch& hatch = *polygon.impHatch();
    const bool isFilled = hatch.isSolid || hatch.gradient.isUsed;
    f.put(70, 1); // version
    f.put(10, ZrGePoint3d(0, 0, hatch.elevation));
    f.put(210, hatch.extruded.normal());
    f.put(2, hatch.patternName);
    f.put(71, isFilled);
    f.put(91, hatch.loops.size());
    for (const ZrDbHatchLoop& loop : hatch.loops)
        writeCorners(f, loop);
    f.put(76, hatch.patternType);
    if (!isFilled)
        writePattern(f, hatch);
    writeFill(f, hatch.gradient, came);
}

// Reading

namespace
{

// Groups one after the other.
class Row
{
public:
    // Holds a view of the groups and no copy, so they must outlive the Row. The position only
    // moves forward; what was passed can't be read again.
    explicit Row(const FieldReader& f)
        : hasSeenAngles(f.from.hasSeenAngles), m_groups(f.from.fields()), m_angleUnit(f.from.angleUnit)
    {
    }

    // Whether the angles of ellipses are as seen from the centre; readEllipse then converts them
    // back.
    const bool hasSeenAngles;

    // The end of the groups counts as no match, so reads there give the usual value and stay put.
    bool isNext(int code) const { return m_next < m_groups.size() && m_groups[m_next].code == code; }
    bool isAfterNext(int code) const
    {
        return m_next + 1 < m_groups.size() && m_groups[m_next + 1].code == code;
    }
    std::size_t left() const { return m_groups.size() - m_next; }
    void skipTo(int code)
    {
        // If the code doesn't come any more, this ends behind the last group, and later reads find
        // nothing. For a code that may be missing, check first, as is done for styleCode.
        while (m_next < m_groups.size() && !isNext(code))
            ++m_next;
    }

    // What isn't there keeps its usual value.
    double real(int code, double usual = 0) { return isNext(code) ? m_groups[m_next++].real : usual; }
    std::int64_t integer(int code, std::int64_t usual = 0)
    {
        return isNext(code) ? m_groups[m_next++].integer : usual;
    }
    double angle(int code) { return real(code) * m_angleUnit; }
    ZrGePoint2d point(int code)
    {
        // Coordinates have codes ten apart: point(11) takes 11, 21 and, if there, 31. The reads
        // must run in this order, as each one moves the position.
        const double x = real(code), y = real(code + 10);
        real(code + 20); // others write a height as well
        return {x, y};
    }
    std::size_t count(int code) // never more than there can be
    {
        // A negative count becomes 0 and a huge one is cut to the groups that remain, so a wrong
        // count can't keep a loop running far beyond the input.
        return std::min(static_cast<std::size_t>(std::max<std::int64_t>(integer(code), 0)), left());
    }

private:
    std::span<const Group> m_groups;
    double m_angleUnit;
    std::size_t m_next = 0;
};

using Curve = std::unique_ptr<ZrGeCurve2d>;

double endAfter(double start, double end)
{
    // The end has to lie behind the start: 270 to 90 degrees gives a remainder of -180, so a sweep
    // of 180 and an end of 450. Equal angles make a full turn, and so do those that differ by
    // rounding alone.
    const double sweep = std::fmod(end - start, 2 * std::numbers::pi);
    return start + (sweep > 1e-12 ? sweep : sweep + 2 * std::numbers::pi);
}

Curve readArc(Row& row)
{
    const ZrGePoint2d center = row.point(10);
    const double radius = row.real(40), start = row.angle(50), end = row.angle(51);
    const bool isClockWise = !row.integer(73, 1);
    // All groups of the arc are consumed by now, so null drops this edge alone and the next one is
    // read from its start. The negated comparison also refuses a radius that is not a number.
    if (!(radius > 0) || !std::isfinite(radius + start + end))
        return nullptr;
    // angleInFile counted the angles from the X axis, so that is the reference here and they need
    // no further turning.
    return std::make_unique<ZrGeCircArc2d>(center, radius, start, endAfter(start, end), ZrGeVector2d(1, 0),
                                           isClockWise);
}

Curve readEllipse(Row& row)
{
    const ZrGePoint2d center = row.point(10), axis = row.point(11);
    // The reciprocal ratio reverses what writeEllipse did: at ratio 0.5, a seen angle of 16.1
    // degrees is 30 again. A ratio that isn't above 0 is not divided by, and is refused below.
    const double ratio = row.real(40), height = row.hasSeenAngles && ratio > 0 ? 1 / ratio : 1,
                 start = drawnOut(row.angle(50), height), end = drawnOut(row.angle(51), height);
    // `y` is `x` turned by a quarter and reversed for clockwise ellipses, just as `side` is in
    // writeEllipse.
    const ZrGeVector3d x(axis.x, axis.y, 0), y(-axis.y, axis.x, 0);
    const bool isClockWise = !row.integer(73, 1);
    if (!(x.length() > 0) || !(ratio > 0) || !std::isfinite(x.length() + ratio + start + end))
        return nullptr;
    return std::make_unique<ZrGeEllipArc2d>(ZrGeEllipArc3d({center.x, center.y, 0}, x, isClockWise ? -y : y,
                                                           x.length(), x.length() * ratio, start,
                                                           endAfter(start, end)));
}

Curve readSpline(Row& row)
{
    const std::int64_t degree = row.integer(94);
    const bool isRational = row.integer(73);
    // Read only to get past it; left standing, it would block the reads that follow.
    row.integer(74);
    const std::size_t knotCount = row.count(95), pointCount = row.count(96);
    std::vector<double> knots, weights;
    std::vector<ZrGePoint3d> points;
    while (row.isNext(40) && knots.size() < knotCount)
        knots.push_back(row.real(40));
    while (row.isNext(10) && points.size() < pointCount) {
        const ZrGePoint2d point = row.point(10);
        points.emplace_back(point.x, point.y, 0);
        // Taken off the row even if the spline isn't rational, or the next point wouldn't be
        // found. A missing weight counts as 1, so a rational spline has as many weights as points.
        const double weight = row.real(42, 1);
        if (isRational)
            weights.push_back(weight);
    }
    // Points that it was drawn through may follow; their count has the code of that of source objects.
    if (row.isNext(97) && !row.isAfterNext(330) &&
        (row.isAfterNext(97) || row.isAfterNext(72) || row.isAfterNext(11)))
        for (std::size_t left = row.count(97); left > 0; --left)
            row.point(11);
    // Passed over if there, so that the row stands at the next edge or at the count of source
    // objects.
    row.point(12);
    row.point(13);
    const ZrGeKnotVector vector(inOrder(std::move(knots)));
    const int order = static_cast<int>(degree);
    // The range is tested on the 64-bit degree, as the int made from 4294967299 would be 3. Points
    // and weights are moved away only after they have passed isValid.
    if (degree < 1 || degree > ZrGeNurbCurve3d::highestDegree ||
        !ZrGeNurbCurve3d::isValid(order, vector, points, weights, false))
        return nullptr;
    return std::make_unique<ZrGeNurbCurve2d>(
        ZrGeNurbCurve3d(order, vector, std::move(points), std::move(weights)));
}

// Edges without a length leave nothing behind.
bool readEdge(Row& row, std::vector<ZrDbHatchLoop::Curve>& edges)
{
    // An edge that can't be built is left out and its neighbours stay. With an unknown kind nobody
    // can tell where its groups end, so false gives up the whole loop.
    Curve edge;
    switch (row.integer(72)) {
    case ZrDbHatch::kLine: {
        const ZrGePoint2d from = row.point(10), to = row.point(11);
        edge = std::make_unique<ZrGeLineSeg2d>(from, to);
        break;
    }
    case ZrDbHatch::kCircArc: edge = readArc(row); break;
    case ZrDbHatch::kEllArc: edge = readEllipse(row); break;
    case ZrDbHatch::kSpline: edge = readSpline(row); break;
    default: return false;
    }
    if (edge)
        edges.push_back(std::move(edge));
    return true;
}

// False: nobody knows one of its edges.
bool readLoop(FieldReader& f, Row& row, ZrDbHatchLoop& loop)
{
    // Also finds the way back after a loop given up halfway: what is left of it is passed over up
    // to the next 92.
    row.skipTo(92);
    loop.type = static_cast<int>(row.integer(92));
    const bool isPolyline = loop.type & ZrDbHatch::kPolyline;
    bool hasBulges = false;
    while (isPolyline && (row.isNext(72) || row.isNext(73))) // in filled polygons the other way round
        row.isNext(72) ? void(hasBulges = row.integer(72) != 0) : void(row.integer(73));
    for (std::size_t left = row.count(93); left > 0; --left) {
        if (isPolyline) {
            loop.points.push_back(row.point(10));
            // The bulge is taken off the row in any case but kept only if 72 announced bulges, so
            // `bulges` ends up empty or as long as `points`.
            const double bulge = row.real(42);
            if (hasBulges)
                loop.bulges.push_back(bulge);
        } else if (!readEdge(row, loop.curves)) {
            return false;
        }
    }
    // A handle for which the finder returns null is left out, so there may be fewer sources than
    // counted.
    for (std::size_t left = row.count(97); left > 0 && row.isNext(330); --left)
        if (ZrDbStub* const source = f.finder.byHandle(static_cast<std::uint64_t>(row.integer(330))))
            loop.sources.append(ZrDbObjectId(source));
    return true;
}

void readPattern(Row& row, ZrDbImpHatch& hatch)
{
    hatch.patternAngle = row.angle(52);
    const double scale = row.real(41, 1);
    // A scale that is zero, negative or not a number becomes 1.
    hatch.patternScale = scale > 0 ? scale : 1;
    hatch.isDouble = row.integer(77);
    // The former lines are lost from here on; hasOldLines needs them, so the caller copies them
    // beforehand.
    hatch.lines.clear();
    for (std::size_t left = row.count(78); left > 0 && row.isNext(53); --left) {
        ZrGiHatchPattern::Line line;
        line.angle = row.angle(53);
        line.baseX = row.real(43);
        line.baseY = row.real(44);
        line.offsetX = row.real(45);
        line.offsetY = row.real(46);
        for (std::size_t dashes = row.count(79); dashes > 0 && row.isNext(49); --dashes)
            line.dashes.push_back(row.real(49));
        hatch.lines.push_back(std::move(line));
    }
}

using PatternLook = std::tuple<ZrString, double, double, bool>;
PatternLook lookOf(const ZrDbImpHatch& hatch)
{
    return {hatch.patternName, hatch.patternScale, hatch.patternAngle, hatch.isDouble};
}

void readGradient(FieldReader& f, ZrDbHatch& object)
{
    // These values are looked up by code and not through the Row, so it doesn't matter where the
    // row has stopped.
    ZrDbImpHatch::Gradient& gradient = object.impHatch()->gradient;
    gradient.isUsed = f.valueOr(450, 0) != 0;
    gradient.angle = f.valueOr(460, 0.0);
    gradient.shift = static_cast<float>(std::clamp(f.valueOr(461, 0.0), 0.0, 1.0));
    gradient.isOneColor = f.valueOr(452, 0) != 0;
    gradient.tint = static_cast<float>(std::clamp(f.valueOr(462, 1.0), 0.0, 1.0));
    // The first two colors count and further ones are ignored; one that is missing keeps its
    // earlier value. Each is packed as red, green, blue: 0xFF8000 gives 255, 128 and 0.
    int color = 0;
    for (const Group& group : f.from.fields())
        if (group.code == 421 && color < 2)
            gradient.colors[color++] = ZrCmEntityColor(static_cast<std::uint8_t>(group.integer >> 16),
                                                       static_cast<std::uint8_t>(group.integer >> 8),
                                                       static_cast<std::uint8_t>(group.integer));
    object.setGradient(0, f.valueOr(470, ZrString()));
}

} // namespace

// List programs change the name, the scale or the angle of a pattern, and leave its lines as they were.
static bool hasOldLines(const ZrDbImpHatch& hatch, const ZrDbHatchLines& before, const PatternLook& look)
{
    // If the scale went from 1 to 2 and the lines are still equal, they are out of date. Lines
    // that changed as well are taken as given.
    return look != lookOf(hatch) && hatch.lines == before;
}

void fields(FieldReader& f, ZrDbHatch& object)
{
    ZrDbImpHatch& hatch = *object.impHatch();
    // These three must be taken before anything is read, as the object is changed in place and may
    // already hold a pattern.
    const PatternLook look = lookOf(hatch);
    const ZrDbHatchLines before = hatch.lines;
    const PatternPlace former = placeOf(object);
    if (ZrGeVector3d normal; f.get(210, normal))
        object.setNormal(normal);
    ZrGePoint3d place;
    f.get(10, place);
    object.setElevation(place.z);
    f.get(2, hatch.patternName);
    hatch.isSolid = f.valueOr(70, 1) != 0;
    hatch.isAssociative = f.valueOr(71, 0) != 0;
    Row row(f);
    row.skipTo(91);
    hatch.loops.clear();
    for (std::size_t left = row.count(91); left > 0; --left) {
        ZrDbHatchLoop loop;
        // A loop with an unknown edge adds nothing, and otherwise all rings that ringsOf makes of
        // it are added, so the number of loops may differ from the count read.
        if (readLoop(f, row, loop))
            std::ranges::move(ringsOf(std::move(loop)), std::back_inserter(hatch.loops));
    }
    constexpr int styleCode = 75, patternCode = 76;
    // Looking for a missing 75 would run to the end and lose the pattern and the seed points, so
    // 76 is the target then.
    row.skipTo(f.from.find(styleCode) ? styleCode : patternCode); // polygons of maps have one style alone
    hatch.style = static_cast<int>(std::clamp<std::int64_t>(row.integer(styleCode), 0, 2));
    hatch.patternType = static_cast<int>(std::clamp<std::int64_t>(row.integer(patternCode, 1), 0, 2));
    if (!hatch.isSolid)
        readPattern(row, hatch);
    // Seed points share code 10 with the corners of loops, so they are read only from behind their
    // own count. Pattern groups left unread for a solid hatch are passed over here.
    row.skipTo(98);
    hatch.seedPoints.clear();
    for (std::size_t left = row.count(98); left > 0 && row.isNext(10); --left)
        hatch.seedPoints.push_back(row.point(10));
    readGradient(f, object);
    hatch.origin = {f.valueOr(originCode, 0.0), f.valueOr(originCode + 1, 0.0)};
    // Lines that came with the input stay unless there are none or they are out of date. If only
    // the scale went from 1 to 2, the name is the same and movePattern starts from the former
    // place; under a new name the pattern is set afresh.
    if (!hatch.isSolid && (hatch.lines.empty() || hasOldLines(hatch, before, look))) {
        if (hatch.patternName.equalsNoCase(std::get<0>(look)))
            movePattern(object, former);
        else
            object.setPattern(object.patternType(), ZrString(hatch.patternName));
    }
    // The writer leaves this group out if there is no border, so its absence means false.
    hatch.hasBorder = f.valueOr(borderCode, false);
    if (std::int64_t word = 0; f.get(backgroundCode, word))
        hatch.background.setRGBM(static_cast<std::uint32_t>(word));
    else if (const bool isFile = f.from.angleUnit == degree; isFile) // lists say all with that group
        readOthersData(f, object);
}

} // namespace zr
