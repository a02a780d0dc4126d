/*
 * Gathers the pointer's way into strokes and puts them into the drawing as lines, polylines or
 * splines when they are recorded. A loop asks for the pen's next place and obeys the answer;
 * points are gathered meanwhile, because the preview callback lengthens the open stroke before it
 * shows the strokes. The pen has to be lifted before recording or erasing: that adds the last
 * point and keeps the end from which later strokes can go on.
 */
#include "sketching/sketch.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/local_points.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpline.h"
#include "drawing/line.h"
#include "drawing/new_curves.h"
#include "pal/clock.h"
#include "properties/layer_names.h"
#include "questions/questions.h"
#include "reporting/command_telemetry.h"
#include "settings/small_services.h"
#include "sketching/message_names.h"
#include "sketching/private/pen_sketch.h"
#include "sketching/private/sketched_spline.h"
#include "sketching/private/strokes.h"
#include "throat/exported_lookup.h"
#include "variables/system_variables.h"

namespace
{
// The values are those stored in SKPOLY and also the places in the arrays of words and messages
// below, so the order here and there has to stay the same.
enum SketchType : int { Lines, Polylines, Splines }; // SKPOLY

// Steps that go on in the same direction are one.
Stroke withoutStepsInLine(const Stroke& stroke)
{
    Stroke result;
    for (const ZrGePoint3d& point : stroke) {
        const std::size_t count = result.size();
        // From (0,0), (1,0), (3,0), (3,2) the point (1,0) goes when (3,0) comes, and three points
        // are left. A step straight back has the opposite direction, so its turning point stays.
        if (count > 1 && (result[count - 1] - result[count - 2]).isCodirectionalTo(point - result[count - 1]))
            result.pop_back();
        result.push_back(point);
    }
    return result;
}

std::unique_ptr<ZrDbEntity> polylineOf(const Stroke& stroke)
{
    auto polyline = std::make_unique<ZrDbPolyline>(static_cast<unsigned>(stroke.size()));
    polyline->setNormal(planeNormal());
    // One height serves for the whole polyline, so the stroke must not be empty; the vertices
    // carry only x and y.
    polyline->setElevation(stroke.front().z);
    polyline->setThickness(activeHeader()->thickness());
    for (const ZrGePoint3d& point : stroke)
        polyline->addVertexAt(polyline->numVerts(), {point.x, point.y});
    return polyline;
}

// What isn't recorded yet stands out from what will be drawn.
unsigned short colourOfStrokes()
{
    constexpr unsigned short red = 1, green = 3;
    ZrCmColor colour = activeHeader()->cecolor();
    if (const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(activeHeader()->clayer(), ZrDb::kForRead);
        colour.isByLayer() && layer.openStatus() == Zorv::eOk)
        colour = colourSeenOf(*layer);
    return colour.colorIndex() == green ? red : green;
}

// The user's words are Type, Increment and Tolerance; in the old form Pen, Erase and Connect. The others are
// the same.
class Sketch
{
public:
    void run()
    {
        if (isPlaneOnEdge() || (m_isOld && !askReal(Message::AskRecordIncrement, L"SKETCHINC")))
            return;
        while (obey(ask())) {
        }
    }

private:
    Answer ask()
    {
        if (!m_isOld && std::exchange(m_areSettingsNew, false))
            say(Message::SketchSettings, nameOfType(getSysVarInt(L"SKPOLY")), getSysVarReal(L"SKETCHINC"),
                getSysVarReal(L"SKTOLERANCE"));
        const unsigned question = m_isConnecting ? Message::AskNearEnd
                                  : m_isOld      ? (m_isDown ? Message::AskOldPenUp : Message::AskOldPenDown)
                                  : m_isDown     ? Message::AskPenUp
                                                 : Message::AskPenDown;
        const unsigned options = m_isOld ? Message::AskOldPenDown : Message::AskPenDown;
        return askPen({rcCoreMsg(question), rcCoreOptions(options)}, m_place, [this] {
            follow();
            return shownStrokes(m_strokes, m_colour);
        });
    }

    // False: the command ends.
    bool obey(const Answer& answer)
    {
        if (answer.isGiven()) {
            takePlace();
        } else if (answer.is(L"Record")) {
            recordAndGoOn();
        } else if (answer.is(L".")) {
            drawToPointer();
        } else if (answer.isNothing() || answer.is(L"Exit")) {
            // An empty answer counts as Exit. The pen is lifted first so that the last stretch up
            // to the pointer is recorded, too.
            liftPen();
            record();
            return false;
        } else if (!answer.isOption() || answer.is(L"Quit")) {
            // A cancelled question ends up here like Quit: strokes not yet recorded are dropped,
            // while those recorded earlier stay in the drawing.
            return false;
        } else {
            m_isOld ? guidePen(answer) : change(answer);
        }
        return true;
    }

    void guidePen(const Answer& option)
    {
        option.is(L"Pen") ? toggle() : option.is(L"Erase") ? erase() : connect();
    }

    void change(const Answer& option)
    {
        m_areSettingsNew = true;
        if (option.is(L"Type"))
            askType();
        else if (option.is(L"Increment"))
            askReal(Message::AskIncrement, L"SKETCHINC");
        else
            askReal(Message::AskSketchTolerance, L"SKTOLERANCE", 1);
    }

    static ZrString nameOfType(int type)
    {
        constexpr unsigned names[] = {Message::TypeLine, Message::TypePolyline, Message::TypeSpline};
        // The clamp keeps the place inside the array whatever the variable holds: 7 is named a
        // spline, and record makes splines of it as well.
        return rcCoreMsg(names[std::clamp<int>(type, Lines, Splines)]);
    }

    static void askType()
    {
        constexpr const wchar_t* types[] = {L"Line", L"Polyline", L"Spline"};
        const Answer answer = askWord({Message::AskSketchType, nameOfType(getSysVarInt(L"SKPOLY"))});
        if (const int type = answer.placeIn(types); type >= 0)
            setSysVarInt(L"SKPOLY", type);
    }

    // False: the user cancels.
    static bool askReal(unsigned question, const wchar_t* variable, double most = INFINITY)
    {
        double value = getSysVarReal(variable, 0);
        const Answer answer = askDistance({question, value}, value, {.notNegative = true});
        // A value above the limit is refused with a message and the variable keeps its old one;
        // that isn't a cancel, so the result is still true.
        if (answer.isGiven() && value > most)
            say(Message::ToleranceTooLarge);
        else if (answer.isGiven())
            setSysVarReal(variable, value);
        return !answer.isCancelled();
    }

    // A click changes the pen over. Who draws with the button held lifts the pen by letting it go.
    void takePlace()
    {
        constexpr double clickStaysWithin = 10; // pixels
        // A press changes the pen over at once; its release matters only if the pen is now down.
        // At 0.5 units per pixel the limit is 5 units: let go 4 units from the press, it was a
        // click and the pen stays down; let go 6 units away, and the pen is lifted.
        if (!m_place.isRelease) {
            m_pressed = m_place.point;
            toggle();
        } else if (m_isDown && m_pressed.distanceTo(m_place.point) > clickStaysWithin * unitsPerPixel()) {
            liftPen();
        }
    }

    void toggle()
    {
        if (m_isDown) {
            liftPen();
        } else {
            m_isConnecting = false;
            putPenDown(m_place.point);
        }
    }

    void putPenDown(const ZrGePoint3d& start)
    {
        // A stroke has its first point from the start, so the last point of the last stroke can be
        // read as long as the pen is down.
        m_strokes.push_back({start});
        m_isDown = true;
    }

    // The last stretch counts, however short it is.
    void liftPen()
    {
        if (!m_isDown)
            return;
        addPlace();
        m_isDown = false;
        // Kept apart from the strokes, because recording empties them and the next stroke may
        // still begin here.
        m_end = m_strokes.back().back();
    }

    void follow()
    {
        const double step = std::abs(getSysVarReal(L"SKETCHINC"));
        constexpr double near = 5; // pixels
        // At 0.1 units per pixel, an increment of 2 catches the end from 2 units away, one of 0.2
        // from 0.5 units. The lines below may then add the pointer's place in the same call.
        if (m_isConnecting && m_place.point.distanceTo(*m_end) <= std::max(step, near * unitsPerPixel())) {
            m_isConnecting = false;
            putPenDown(*m_end);
        }
        if (!m_isDown || !m_place.hasMoved)
            return;
        const double way = m_strokes.back().back().distanceTo(m_place.point);
        // One point is added however far the pointer has come: a step of 1 and a way of 2.5 give a
        // single stretch of 2.5. With an increment of -1 that also asks for a beep, as 2.5 is more
        // than 2.
        if (way >= step)
            addPlace();
        if (getSysVarReal(L"SKETCHINC") < 0 && way > 2 * step)
            warnOfSpeed();
    }

    // With ORTHO by way of a corner.
    void addPlace()
    {
        Stroke& stroke = m_strokes.back();
        const ZrGePoint3d from = stroke.back(), to = m_place.point;
        if (to == from)
            return;
        if (getSysVarInt(L"ORTHOMODE")) {
            const double turn = getSysVarReal(L"SNAPANG");
            const ZrGeVector3d x(std::cos(turn), std::sin(turn), 0), y(-x.y, x.x, 0), way = to - from;
            const double along = way.dotProduct(x), across = way.dotProduct(y);
            // The longer leg comes first: with SNAPANG 0, the way from (0,0) to (5,2) goes by
            // (5,0). A way along one of the axes puts the corner on one of its ends, and then it
            // is left out.
            const ZrGePoint3d corner = from + (std::abs(along) > std::abs(across) ? x * along : y * across);
            if (!corner.isEqualTo(from) && !corner.isEqualTo(to))
                stroke.push_back(corner);
        }
        stroke.push_back(to);
    }

    // A negative increment asks for it.
    void warnOfSpeed()
    {
        constexpr std::uint64_t pause = 1500; // milliseconds
        if (const std::uint64_t now = zr::clockNow(); now - m_warned >= pause) {
            m_warned = now;
            errbeep();
        }
    }

    bool hasEnd() const
    {
        if (m_isDown || !m_end)
            say(m_isDown ? Message::PenIsDown : Message::NothingToGoOnFrom);
        return !m_isDown && m_end;
    }

    // The next stroke begins where the last one ends, as soon as the pointer comes there.
    void connect() { m_isConnecting = hasEnd(); }

    void drawToPointer()
    {
        if (!hasEnd())
            return;
        // A stroke of its own from the last end; lifting the pen adds the pointer's place. If that
        // is the same place, one point remains, which record passes over.
        putPenDown(*m_end);
        liftPen();
    }

    // Without all that was drawn from the place on that is nearest.
    static std::vector<Stroke> cutAt(std::vector<Stroke> strokes, const ZrGePoint3d& place)
    {
        std::size_t stroke = strokes.size(), point = 0;
        double least = INFINITY;
        for (std::size_t i = 0; i < strokes.size(); ++i)
            for (std::size_t k = 0; k < strokes[i].size(); ++k)
                if (const double away = strokes[i][k].distanceTo(place); away < least) {
                    least = away;
                    stroke = i;
                    point = k;
                }
        if (stroke < strokes.size()) {
            // The nearest point itself stays: if it is point 2 of stroke 1, strokes 0 and 1 are
            // left, the latter with three points. Only drawn points count, not the lines between
            // them.
            strokes.resize(stroke + 1);
            strokes.back().resize(point + 1);
        }
        return strokes;
    }

    void erase()
    {
        liftPen();
        const auto shown = [this] { return shownStrokes(cutAt(m_strokes, m_place.point), m_colour); };
        Answer answer = askPen(Message::AskEraseFrom, m_place, shown);
        // Letting the button go is no answer here, so the question is put again.
        while (answer.isGiven() && m_place.isRelease)
            answer = askPen(Message::AskEraseFrom, m_place, shown);
        if (!answer.isGiven() && !answer.is(L"Pen")) {
            say(Message::NothingErased);
            return;
        }
        m_strokes = cutAt(std::move(m_strokes), m_place.point);
        // The old end may have been cut off; what goes on from the last end has to use the new
        // one.
        m_end.reset();
        if (!m_strokes.empty())
            m_end = m_strokes.back().back();
    }

    void recordAndGoOn()
    {
        // Asked before the pen is lifted; afterwards a new stroke goes on from the old one's end
        // without a gap.
        const bool goesOn = m_isDown;
        liftPen();
        record();
        if (goesOn)
            putPenDown(*m_end);
    }

    void record()
    {
        const int type = getSysVarInt(L"SKPOLY");
        int count = 0, edges = 0;
        for (const Stroke& drawn : std::exchange(m_strokes, {})) {
            const Stroke stroke = withoutStepsInLine(drawn);
            if (stroke.size() < 2)
                continue;
            edges += static_cast<int>(stroke.size()) - 1;
            if (type != Lines) {
                // The spline gets the stroke as drawn, because the points on straight stretches
                // are needed to measure how far the curve strays.
                count += addToDrawing(type == Polylines ? polylineOf(stroke)
                                                        : splineAlong(drawn, getSysVarReal(L"SKTOLERANCE")));
                continue;
            }
            for (std::size_t i = 1; i < stroke.size(); ++i)
                count += enterLine(LocalPoint::ofNumbers(stroke[i - 1]), LocalPoint::ofNumbers(stroke[i])) ==
                         Zorv::eOk;
        }
        constexpr unsigned recorded[] = {Message::LinesRecorded, Message::PolylinesRecorded,
                                         Message::SplinesRecorded};
        if (count == 0)
            return say(Message::NothingRecorded);
        tellCommandDone(ZrTelemetryCommandEvent::Draw, L"SKETCH");
        say(recorded[std::clamp<int>(type, Lines, Splines)], count, edges);
    }

    const bool m_isOld = zredGetCommandVersion() < 2;
    const unsigned short m_colour = colourOfStrokes();
    std::vector<Stroke> m_strokes; // not yet in the drawing
    std::optional<ZrGePoint3d> m_end;
    PenPlace m_place;
    ZrGePoint3d m_pressed;
    bool m_areSettingsNew = true; // to the user
    bool m_isDown = false;
    bool m_isConnecting = false; // the pen goes down where the last stroke ends
    std::uint64_t m_warned = 0;
};
} // namespace

void sketchCmd()
{
    constexpr int firstWithPen = 3;
    if (zredGetCommandVersion() >= firstWithPen)
        sketchWithPen();
    else
        Sketch().run();
}
