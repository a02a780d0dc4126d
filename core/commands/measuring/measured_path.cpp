#include "measuring/measured_path.h"

#include <cmath>

#include "application/messages.h"
#include "database/coordinates.h"
#include "database/ZrDbPolyline.h"
#include "drawing/DrawnPath.h"
#include "drawing/new_curves.h"
#include "geometry/curves3d.h"
#include "geometry/samples.h"
#include "input/CZrGetUserInput.h"
#include "measuring/message_names.h"

namespace
{

struct Segment {
    double length = 0, area = 0; // the area between it and its chord, to its left above 0
};

Segment segment(const ZrGePoint3d& from, const ZrGePoint3d& to, double bulge)
{
    const double chord = from.distanceTo(to);
    if (bulge == 0)
        return {chord, 0};
    const double sweep = 4 * std::atan(std::fabs(bulge)), radius = chord / 2 / std::sin(sweep / 2),
                 area = radius * radius * (sweep - std::sin(sweep)) / 2;
    return {std::fabs(radius * sweep), bulge > 0 ? area : -area};
}

} // namespace

double lengthOf(const DrawnPath& path, const ZrGePoint3d* next)
{
    const std::vector<DrawnPath::Vertex>& vertices = path.vertices();
    double length = next ? path.last().distanceTo(*next) : 0;
    for (std::size_t i = 1; i < vertices.size(); ++i)
        length += segment(vertices[i - 1].point, vertices[i].point, vertices[i - 1].bulge).length;
    if (path.isClosed())
        length += segment(path.last(), path.first(), vertices.back().bulge).length;
    return length;
}

double areaOf(const DrawnPath& path)
{
    const std::vector<DrawnPath::Vertex>& vertices = path.vertices();
    const ZrGePoint3d& origin = path.first();
    double area = 0;
    for (std::size_t i = 0; i < vertices.size(); ++i) {
        const ZrGePoint3d &from = vertices[i].point, &to = vertices[(i + 1) % vertices.size()].point;
        const ZrGeVector3d a = from - origin, b = to - origin;
        const bool isLast = i + 1 == vertices.size() && !path.isClosed(); // it closes with a line
        area += (a.x * b.y - a.y * b.x) / 2 + segment(from, to, isLast ? 0 : vertices[i].bulge).area;
    }
    return std::fabs(area);
}

std::vector<ZrGePoint3d> outlineOf(const DrawnPath& path, const ZrGePoint3d* next)
{
    constexpr double tolerance = 1e-3; // of the whole
    std::vector<ZrGePoint3d> outline;
    const std::unique_ptr<ZrDbPolyline> polyline = path.polyline(next);
    const std::unique_ptr<ZrGeCurve3d> curve(polyline->numVerts() > 1 ? polyline->toGeCurve() : nullptr);
    if (!curve)
        return {path.first()};
    for (ZrGePoint3d& point : zr::samplesOf(*curve, tolerance * curve->length())) {
        cvwtl(point.data(), point.data());
        outline.push_back(point);
    }
    return outline;
}

namespace
{

enum class Answer { GoesOn, Ends, Cancelled };

Answer ask(DrawnPath& path, const PathQuestions& questions)
{
    enum Option { Arc = 1, Close, Length, Undo, Total };
    const bool isArc = path.drawsArcs();
    ZrGePoint3d point = path.last();
    const int status = askPoint(
        isArc ? rcCoreMsg(Message::AskArcOfOutline) : questions.nextPoint(path), point,
        rcCoreMsg(isArc ? Message::ArcOfOutlineKeywords : Message::PathKeywords),
        [&] {
            if (questions.moved)
                questions.moved(point);
            return path.polyline(&point);
        },
        &path.last());
    if (status == UDStatus::Value)
        path.add(point);
    else if (status == UDStatus::Null)
        return Answer::Ends;
    else if (status < 0)
        return Answer::Cancelled;
    else if (isArc)
        path.takeArcOption(status);
    else
        switch (status) {
        case Arc: path.setDrawsArcs(true); break;
        case Close: path.close(); break;
        case Length: path.askLength(); break;
        case Undo: path.undo(); break;
        case Total: return Answer::Ends;
        default: return Answer::Cancelled;
        }
    return path.isClosed() ? Answer::Ends : Answer::GoesOn;
}

} // namespace

bool askPath(DrawnPath& path, const PathQuestions& questions)
{
    for (;;)
        if (const Answer answer = ask(path, questions); answer != Answer::GoesOn)
            return answer == Answer::Ends;
}
