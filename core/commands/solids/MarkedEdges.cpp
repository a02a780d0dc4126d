/*
 * Draws edges as highlighted polylines in a transient drawable and keeps them in step with the
 * pointer. The public show calls turn edges into lists of points and end in show(Lines), which
 * adds, updates or hides the transient. PointedEdges hands a changed pointer position or Control
 * state, by way of Patience, to the mark function it was given, which fills the marks.
 */
#include "solids/MarkedEdges.h"

#include <chrono>
#include <numeric>

#include "database/local_points.h"
#include "database/ZrDbEntity.h"
#include "geometry/curves3d.h"
#include "gi/ZrGiWorldDraw.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "transients/transient_calls.h"

bool isControlHeld()
{
    return Quenlark::Zorvexa::PAL::Operation::isKeyPressed(zr::Key::Control);
}

static std::vector<ZrGePoint3d> pointsAlong(const ZrGeCurve3d& curve)
{
    constexpr int chords = 96; // of a bent edge: a circle that fills the window looks round
    std::vector<ZrGePoint3d> points;
    const ZrGeInterval range = curve.interval();
    const int count = curve.type() == ZrGe::kLineSeg3d ? 1 : chords;
    // Both ends are included: a straight edge gives 2 points, a bent one 97 points for its 96
    // chords.
    for (int i = 0; i <= count; ++i)
        points.push_back(curve.evalPoint(range.lowerBound() + range.length() * i / count));
    return points;
}

std::vector<ZrGePoint3d> pointsAlong(const zr::Shape& shape, int edge)
{
    const std::unique_ptr<ZrGeCurve3d> curve = shape.edgeCurve(edge);
    return curve ? pointsAlong(*curve) : std::vector<ZrGePoint3d>();
}

void MarkedEdges::show(Lines lines)
{
    m_lines = std::move(lines);
    // The flag takes the result of AddTransient, so after a failed add the next call adds again
    // and doesn't update.
    if (m_lines.empty())
        hide();
    else if (m_isShown)
        UpdateTransient(this);
    else
        m_isShown = AddTransient(this, kTransientHighlight);
}

void MarkedEdges::show(const zr::SharedShape& shape, const std::vector<int>& edges)
{
    Lines lines;
    for (const int edge : edges)
        if (shape)
            lines.push_back(pointsAlong(*shape, edge));
    show(std::move(lines));
}

void MarkedEdges::show(const ZrDbEntity& curve)
{
    Lines lines;
    if (zr::FaceCurves pieces; curve.getEdges(pieces) == Zorv::eOk)
        for (const auto& piece : pieces)
            lines.push_back(pointsAlong(*piece));
    show(std::move(lines));
}

void MarkedEdges::show(const zr::SharedShape& shape)
{
    std::vector<int> all(shape ? shape->tables().edges.size() : 0);
    std::iota(all.begin(), all.end(), 0);
    show(shape, all);
}

void MarkedEdges::hide()
{
    // The flag falls first, so the destructor erases nothing after an earlier hide.
    if (std::exchange(m_isShown, false))
        EraseTransient(this);
}

bool MarkedEdges::subWorldDraw(ZrGiWorldDraw* draw)
{
    draw->subEntityTraits().setTrueColor(ZrCmEntityColor(80, 160, 255));
    draw->subEntityTraits().setLineWeight(ZrDb::kWidthInPixels, 3);
    // An edge without a curve left an empty line here, and a polyline needs two points.
    for (const std::vector<ZrGePoint3d>& line : m_lines)
        if (line.size() > 1)
            draw->geometry().polyline(static_cast<int>(line.size()), line.data());
    return true;
}

PointedEdges::PointedEdges(Mark mark) : m_mark(std::move(mark))
{
    currentInputPointManager()->addPointMonitor(this);
}

bool Patience::allows(const std::function<void()>& work)
{
    constexpr std::chrono::milliseconds longest{150};
    const auto start = std::chrono::steady_clock::now();
    if (!m_isOver)
        work();
    // One run longer than 150 ms ends it for good: that run already answers false, and later calls
    // skip the work.
    m_isOver = m_isOver || std::chrono::steady_clock::now() - start > longest;
    return !m_isOver;
}

Zorv::ErrorStatus PointedEdges::monitorInputPoint(const ZrEdInputPoint& input, ZrEdInputPointMonitorResult&)
{
    const bool isHeld = isControlHeld();
    // Pressing or releasing Control counts as a change even where the pointer rests.
    const bool isSame = m_isKnown && input.rawPoint() == m_place && isHeld == m_isControlHeld;
    if (isSame)
        return Zorv::eOk;
    m_isKnown = true;
    m_place = input.rawPoint();
    m_isControlHeld = isHeld;
    if (!m_patience.allows([this] { m_mark(LocalPoint::fromWorld(m_place).numbers(), m_marks); }))
        m_marks.hide();
    return Zorv::eOk;
}
