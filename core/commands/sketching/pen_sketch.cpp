/*
 * Runs SKETCH as a loop of questions: a press begins a stroke, a keyword changes the tool or
 * colour or takes a stroke back. While the button is held, the preview function gathers the
 * points; at the end they are thinned and posted, as a spline for the pen or a wide polyline for
 * the highlighter. Touch and pen gestures are turned into the window's pointer calls, so the
 * questions needn't know about them. m_place carries the latest place from each question to the
 * code that uses it.
 */
#include "sketching/private/pen_sketch.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/local_points.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpline.h"
#include "drawing/new_curves.h"
#include "pal/messages.h"
#include "questions/questions.h"
#include "regeneration/append.h"
#include "reporting/command_telemetry.h"
#include "sketching/message_names.h"
#include "sketching/private/strokes.h"
#include "sketching/sketch.h"
#include "sketching/sketch_grips.h"
#include "sketching/ZrFitCurve.h"
#include "undo/undo_records.h"
#include "undo/ZrDocUndoController.h"
#include "variables/colour_text.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"
#include "window/dynamic_input_pause.h"
#include "window/gestures.h"
#include "window/ZrApViewImp.h"
#include "winemu/messages.h"

namespace
{
namespace Gestures = Quenlark::Zorvexa::ZrApGesture;

// A finger or the tip of a pen draws as the pointer does with its button held. Two fingers move the view.
class SketchV3GestureOverruleHandler : public Gestures::EventHandler
{
public:
    explicit SketchV3GestureOverruleHandler(ZrApViewImp& window) : m_window(window)
    {
        // Needs a gesture processor; run() makes a handler only for a window that has one.
        m_window.gestureProcessor()->addOverruleHandler(this);
    }
    ~SketchV3GestureOverruleHandler() override
    {
        // Asked for again, since the window may have no processor any more.
        if (Gestures::Processor* const gestures = m_window.gestureProcessor())
            gestures->removeOverruleHandler(this);
    }
    // The processor is given this object's address, so a copy would take away a registration that
    // isn't its own.
    SketchV3GestureOverruleHandler(const SketchV3GestureOverruleHandler&) = delete;
    SketchV3GestureOverruleHandler& operator=(const SketchV3GestureOverruleHandler&) = delete;

    bool handleEvent(const Gestures::GestureData& data) override
    {
        const bool ends = data.phase == Gestures::kPhaseEnded;
        if (data.kind == Gestures::kGesturePanZoom)
            m_movesView = !ends;
        // While two fingers move the view, drags are left alone too, or they would draw. The event
        // that ends the movement clears the flag and still yields false, through the default case.
        if (m_movesView)
            return false;
        switch (data.kind) {
        case Gestures::kGesturePressAndHold: return true;
        case Gestures::kGestureTap:
        case Gestures::kGestureDoubleTap:
            // Press and release at one place; smoothed() makes a dot of so short a stroke.
            if (!ends) {
                press(data);
                release(data);
            }
            return true;
        case Gestures::kGestureDrag:
            if (data.phase == Gestures::kPhaseBegan)
                press(data);
            else
                ends ? release(data) : move(data);
            return true;
        case Gestures::kGestureInAirMove: move(data); return true;
        default: return false;
        }
    }

private:
    static ZrPoint<int> pointOf(const Gestures::GestureData& data)
    {
        // Rounds to the nearest pixel, where a plain cast would cut off: 10.6 becomes 11.
        return {static_cast<int>(std::lround(data.x)), static_cast<int>(std::lround(data.y))};
    }
    static unsigned sourceOf(const Gestures::GestureData& data)
    {
        return data.device == Gestures::kDevicePen ? PointerSource::Pen : PointerSource::Touch;
    }
    void press(const Gestures::GestureData& data)
    {
        m_window.OnLButtonDown(zr::KeyFlag::Left, pointOf(data), sourceOf(data));
    }
    void move(const Gestures::GestureData& data) { m_window.OnMouseMove(0, pointOf(data), sourceOf(data)); }
    void release(const Gestures::GestureData& data)
    {
        // The last place has to arrive as a move before the button goes up.
        move(data);
        m_window.OnLButtonUp(0, pointOf(data), sourceOf(data));
        const ZrPoint<int> onScreen = m_window.clientToScreen(pointOf(data));
        // Leaves the system's pointer where the finger was lifted; it wants screen coordinates,
        // not those of the window.
        SetCursorPos(onScreen.x, onScreen.y);
    }

    // Must outlive the handler, which run() destroys when it returns.
    ZrApViewImp& m_window;
    bool m_movesView = false;
};

short strokeColour = 1; // as long as the program runs

// The width that the user has set, else a part of the view's diagonal.
double widthOfHighlighter()
{
    constexpr double share = 0.01;
    double width = getSysVarReal(L"SKETCHHLWIDTH");
    // 0 stands for a width not yet set. In a view of 1600 by 1200 pixels the diagonal is 2000, so
    // at 0.5 units a pixel the width is 10. It is stored, so later zooming doesn't change it.
    if (width == 0) {
        const ZrViewport& view = *GetCurVP();
        width = share * unitsPerPixel() * std::hypot(view.pixelWidth(), view.pixelHeight());
        setSysVarReal(L"SKETCHHLWIDTH", width);
    }
    return width;
}

// One run of the command. The tool and the count of strokes end with it; the colour doesn't.
class PenSketch
{
public:
    void run()
    {
        const DynamicInputPause noSizes;
        // Stays empty if the window takes no gestures. Otherwise its destructor ends the
        // overruling, however the loop is left.
        std::optional<SketchV3GestureOverruleHandler> fingers;
        if (ZrApViewImp* const window = ZrApViewImp::getImp(curView()); window && window->gestureProcessor())
            fingers.emplace(*window);
        // The plane is tested before each question, since the view may have been turned since the
        // last stroke.
        while (!isPlaneOnEdge() && obey(askStart())) {
        }
    }

    bool hasStrokes() const { return m_strokes > 0; }

private:
    void tellTool()
    {
        const std::pair now(m_highlights ? SketchTool::Highlighter : SketchTool::Pen, strokeColour);
        // Stores the new pair and compares it with the old one in a single step. m_told is empty
        // at first, so the first call does tell.
        if (std::exchange(m_told, now) != now)
            sketchToolChanged.tell(now.first, now.second);
    }

    Answer askStart()
    {
        tellTool();
        const ZrString tool = rcCoreMsg(m_highlights ? Message::ToolHighlighter : Message::ToolPen);
        ZrCmColor colour;
        colour.setColorIndex(strokeColour);
        for (;;) {
            const Answer answer = askPen({Message::AskStroke, tool, BagVars::colourInWords(colour)}, m_place,
                                         [] { return nullptr; });
            // A release without a press, perhaps left over from before, mustn't begin a stroke;
            // the question is put again.
            if (!answer.isGiven() || !m_place.isRelease)
                return answer;
        }
    }

    // False: the command ends.
    bool obey(const Answer& answer)
    {
        if (answer.isGiven())
            return draw();
        if (answer.is(L"Color"))
            return askColour();
        // These keywords lead to the next question. An answer that is none of those named here
        // ends the command.
        if (answer.is(L"Undo"))
            undo();
        else if (answer.is(L"Pen") || answer.is(L"Highlighter"))
            m_highlights = answer.is(L"Highlighter");
        else
            return false;
        return true;
    }

    // Until the button is let go, or to the second of two typed points.
    bool draw()
    {
        // Starts with the place of the press, which must be copied before the next question
        // overwrites m_place.
        Stroke stroke{m_place.point};
        const auto follow = [&] {
            if (m_place.point != stroke.back())
                stroke.push_back(m_place.point);
        };
        const auto shown = [&]() -> std::unique_ptr<ZrDbEntity> {
            // The preview also collects the stroke: each call adds the current place. Before the
            // first move there is nothing new to add.
            if (m_place.hasMoved)
                follow();
            return m_highlights ? highlighted(stroke) : shownStrokes({stroke}, strokeColour);
        };
        const Answer answer = askPen({ZrString(), ZrString()}, m_place, shown);
        // Cancelling ends the command; another answer without a point only drops this stroke.
        if (!answer.isGiven())
            return !answer.isCancelled();
        // The final place may not have been seen by the preview, as with a typed second point. If
        // it was, follow() doesn't add it twice.
        follow();
        post(m_highlights ? highlighted(smoothed(stroke)) : splineOf(smoothed(stroke)));
        return true;
    }

    // A short stroke is a dot.
    static Stroke smoothed(const Stroke& stroke)
    {
        constexpr double leastPixels = 4, tolerance = 5e-5;
        const double half = leastPixels / 2 * unitsPerPixel();
        const ZrGePoint3d& p = stroke.front();
        // At 0.5 units a pixel, `half` is 1, so a stroke that stays within 4 units of its start
        // becomes a square 2 units wide.
        if (std::ranges::any_of(
                stroke, [&](const ZrGePoint3d& each) { return each.distanceTo(p) > leastPixels * half; }))
            return ZrFitCurve(stroke, tolerance).fitCurve();
        const ZrGeVector3d x(half, 0, 0), y(0, half, 0);
        // The first corner comes again at the end, which highlighted() takes as the sign of a
        // closed outline.
        return {p - x + y, p + x + y, p + x - y, p - x - y, p - x + y};
    }

    std::unique_ptr<ZrDbEntity> highlighted(const Stroke& stroke) const
    {
        auto band = std::make_unique<ZrDbPolyline>(static_cast<unsigned>(stroke.size()));
        // The vertices hold only x and y within the sketching plane; normal and elevation put them
        // in their place in space.
        band->setNormal(planeNormal());
        band->setElevation(planeElevation());
        for (const ZrGePoint3d& point : stroke)
            band->addVertexAt(band->numVerts(), {point.x, point.y}, 0, m_width, m_width);
        // The repeated point gives way to the closed flag, so the band joins there instead of
        // having two ends. Two equal points are left as they are, or a single vertex would remain.
        if (stroke.size() > 2 && stroke.front() == stroke.back()) {
            band->removeVertexAt(band->numVerts() - 1);
            band->setClosed(true);
        }
        // A setting of 5 gives an opacity of 0.5; 0 would give none, and giveLook() raises it to
        // 0.1.
        giveLook(*band, getSysVarInt(L"SKETCHHLTRANSPARENCY") / 10.0); // 10 covers, whatever its name says
        return band;
    }

    static std::unique_ptr<ZrDbEntity> splineOf(const Stroke& stroke)
    {
        constexpr int order = 4;
        ZrArray<ZrGePoint3d> points;
        // Unlike the polyline, the spline is given world points, so each one is converted from the
        // plane.
        for (const ZrGePoint3d& point : stroke)
            points.append(inWorld(LocalPoint::ofNumbers(point)));
        auto spline = std::make_unique<ZrDbSpline>(points, order, 0);
        giveLook(*spline, 1);
        return spline;
    }

    static void giveLook(ZrDbEntity& entity, double opacity)
    {
        // Comes first, since the lines below replace some of these defaults.
        setEntityDefaultProps(&entity);
        entity.setLinetype(L"Continuous");
        entity.setColorIndex(strokeColour);
        ZrCmTransparency transparency;
        transparency.setAlphaPercent(std::max(opacity, 0.1)); // nobody would find it again
        entity.setTransparency(transparency);
    }

    void post(std::unique_ptr<ZrDbEntity> entity)
    {
        markAsStroke(*entity);
        // The boundary stands before the new entity, so that Undo takes back one stroke at a time.
        curDocUndoController()->writeBoundary(UndoBoundary::SubCommand, nullptr);
        // Ownership passes on with release(). Only a stroke that was really appended counts, as
        // the comparison adds 1 or 0.
        m_strokes += apndrZrDbEntity(entity.release()) == Zorv::eOk;
    }

    void undo()
    {
        // The count covers this run only, so Undo doesn't reach back to what was drawn before the
        // command.
        if (m_strokes == 0)
            say(Message::NoStrokeToUndo);
        else if (undoSubCommand() == 0)
            --m_strokes;
    }

    static bool askColour()
    {
        constexpr int first = 1, last = 7;
        int colour = first;
        const Answer answer =
            askInteger(Message::AskStrokeColour, colour, {.byDefault = first, .least = first, .most = last});
        // Without a number the old colour stays, and only cancelling ends the command.
        if (answer.isGiven())
            strokeColour = static_cast<short>(colour);
        return !answer.isCancelled();
    }

    PenPlace m_place;
    // Read once, when the command starts, so all strokes of one run are equally wide.
    const double m_width = widthOfHighlighter();
    bool m_highlights = false;
    int m_strokes = 0;
    std::optional<std::pair<SketchTool, short>> m_told;
};
} // namespace

Notice<SketchTool, short> sketchToolChanged;

void sketchWithPen()
{
    PenSketch sketch;
    sketch.run();
    // Strokes taken back no longer count: if none is left, nothing is reported.
    if (sketch.hasStrokes())
        tellCommandDone(ZrTelemetryCommandEvent::Draw, L"SKETCH");
}
