#include "sketching/sketch.h"

#include "application/messages.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpline.h"
#include "dragging/ShownTogether.h"
#include "drawing/new_curves.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "sketching/message_names.h"
#include "sketching/ZrFitCurve.h"
#include "variables/system_variables.h"

namespace
{
using Stroke = std::vector<ZrGePoint3d>; // local

enum SketchType : int { Lines, Polylines, Splines }; // SKPOLY

// Steps that go on in the same direction are one.
Stroke withoutStepsInLine(const Stroke& stroke)
{
    Stroke result;
    for (const ZrGePoint3d& point : stroke) {
        const std::size_t count = result.size();
        if (count > 1 && (result[count - 1] - result[count - 2]).isCodirectionalTo(point - result[count - 1]))
            result.pop_back();
        result.push_back(point);
    }
    return result;
}

std::unique_ptr<ZrDbEntity> polylineOf(const Stroke& stroke)
{
    auto polyline = std::make_unique<ZrDbPolyline>();
    const ZrGeVector3d normal = planeNormal();
    polyline->setNormal(normal);
    polyline->setElevation(stroke.front().z);
    for (const ZrGePoint3d& point : stroke)
        polyline->addVertexAt(polyline->numVerts(), {point.x, point.y});
    return polyline;
}

// Null: too few points.
std::unique_ptr<ZrDbEntity> splineOf(const Stroke& stroke)
{
    constexpr int order = 4;
    ZrArray<ZrGePoint3d> points;
    for (const ZrGePoint3d& point : ZrFitCurve(stroke, getSysVarReal(L"SKTOLERANCE", 0)).fitCurve())
        points.append(inWorld(point));
    auto spline = std::make_unique<ZrDbSpline>(points, order, 0);
    return spline->isNull() ? nullptr : std::move(spline);
}

class Sketch
{
public:
    void run()
    {
        enum Option { Type = 1, Increment, Tolerance, Record, Exit, Quit };
        for (;;) {
            aprintf(rcCoreMsg(Message::SketchSettings), nameOfType(getSysVarInt(L"SKPOLY", Lines)),
                    getSysVarReal(L"SKETCHINC", 0), getSysVarReal(L"SKTOLERANCE", 0));
            ZrGePoint3d start;
            const int status = askPoint(rcCoreMsg(Message::AskPenDown), start,
                                        rcCoreMsg(Message::SketchKeywords), [this] { return shown(); });
            switch (status) {
            case UDStatus::Value:
                if (!draw(start))
                    return record();
                break;
            case Type: askType(); break;
            case Increment: askReal(Message::AskIncrement, L"SKETCHINC"); break;
            case Tolerance: askReal(Message::AskSketchTolerance, L"SKTOLERANCE"); break;
            case Record: record(); break;
            case UDStatus::Null:
            case Exit: return record();
            default: return;
            }
        }
    }

private:
    static ZrString nameOfType(int type)
    {
        constexpr unsigned names[] = {Message::TypeLine, Message::TypePolyline, Message::TypeSpline};
        return rcCoreMsg(names[type]);
    }

    static void askType()
    {
        CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                              rcCoreMsg(Message::SketchTypeKeywords));
        input.prompt(
            ZrString::format(rcCoreMsg(Message::AskSketchType), nameOfType(getSysVarInt(L"SKPOLY", Lines))));
        if (const int type = input.GetKeyword(); type > 0)
            setSysVarInt(L"SKPOLY", type - 1);
    }

    static void askReal(unsigned question, const wchar_t* variable)
    {
        double value = getSysVarReal(variable, 0);
        CZrGetUserInput input(InputControl::AllowNull | InputControl::NotNegative, nullptr);
        input.prompt(ZrString::format(rcCoreMsg(question), value));
        if (input.GetDistance(&value) == UDStatus::Value)
            setSysVarReal(variable, value);
    }

    // Each place of the pointer that lies a step farther on. False: the user presses Enter, and has finished.
    bool draw(const ZrGePoint3d& start)
    {
        const double step = getSysVarReal(L"SKETCHINC", 0);
        m_strokes.push_back({start});
        ZrGePoint3d place = start;
        const auto follow = [&] {
            if (Stroke& stroke = m_strokes.back();
                stroke.back().distanceTo(place) >= step && place != stroke.back())
                stroke.push_back(place);
            return shown();
        };
        const int status = askPoint(rcCoreMsg(Message::AskPenUp), place, nullptr, follow);
        if (status == UDStatus::Value)
            follow();
        if (status == UDStatus::Cancelled)
            m_strokes.clear();
        return status == UDStatus::Value;
    }

    std::unique_ptr<ZrDbEntity> shown() const
    {
        std::vector<std::unique_ptr<ZrDbEntity>> lines;
        for (const Stroke& stroke : m_strokes) {
            ZrArray<ZrGePoint3d> points;
            for (const ZrGePoint3d& point : stroke)
                points.append(inWorld(point));
            lines.push_back(std::make_unique<ZrDb3dPolyline>(ZrDb3dPolyline::kNoFit, points));
        }
        return shownTogether(std::move(lines));
    }

    void record()
    {
        const int type = getSysVarInt(L"SKPOLY", Lines);
        int count = 0;
        for (const Stroke& drawn : std::exchange(m_strokes, {})) {
            const Stroke stroke = withoutStepsInLine(drawn);
            if (stroke.size() < 2)
                continue;
            if (type != Lines) {
                count += addToDrawing(type == Polylines ? polylineOf(stroke) : splineOf(drawn));
                continue;
            }
            for (std::size_t i = 1; i < stroke.size(); ++i)
                count += addToDrawing(std::make_unique<ZrDbLine>(inWorld(stroke[i - 1]), inWorld(stroke[i])));
        }
        if (count == 0)
            aprint(rcCoreMsg(Message::NothingRecorded));
        else
            aprintf(rcCoreMsg(Message::Recorded), count);
    }

    std::vector<Stroke> m_strokes; // not yet in the drawing
};
} // namespace

void sketchCmd()
{
    Sketch().run();
}
