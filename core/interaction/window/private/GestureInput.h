// What the gestures of one window are turned into.
#pragma once

#include <optional>
#include <span>

#include "notices/ZrEditorReactor.h"
#include "requests/ZrEdInputPointManager.h"
#include "runtime/ZrPoint.h"
#include "window/gestures.h"
#include "window/ZrApViewImp.h"

struct grip;

namespace Quenlark::Zorvexa::ZrApGesture
{

class Processor::Imp : private ZrEdInputContextReactor, private ZrEditorReactor
{
public:
    explicit Imp(ZrApViewImp& view);
    ~Imp() override;

    bool handle(const GestureData& data);
    bool panAndZoom(const GestureData& data, unsigned button);
    bool isPanning() const { return m_panned.has_value(); }
    bool pansWithOneFinger(const GestureData& data) const;

    struct Overrule {
        EventHandler* handler;
        int depth; // of nested commands, where it counts
    };
    std::vector<Overrule> overrules;
    int contacts = 0;
    bool isPenNear = false;
    std::optional<Device> device; // that was used last; none: the mouse
    int echoes = 0;               // moves of the mouse that may come of a gesture
    const std::shared_ptr<bool> tapsAlways = std::make_shared<bool>(); // a PointOverruleSetter lives
    bool isIdle() const;                                               // no command runs

private:
    // What the command asks for, as far as gestures are concerned.
    enum class Asked { Else, Point, Measure, Corner, Selection, Entity, Drag };
    enum class Meaning { Else, PickFirst, Point, Selection, Corner, Entity };
    using Ingredient = bool (Imp::*)(const GestureData& data); // true: it was for it
    static std::span<const Ingredient> ingredientsOf(Meaning meaning);
    static Meaning within(Meaning outer, Asked asked);
    Meaning meaning() const;

    void begin(Asked asked);
    void end(Asked asked);
    void end(Asked asked, Status status); // of a point, or of a drag to one
    void countForPoint(const GestureData& data) const;

    // For everything
    bool blockTouch(const GestureData& data);
    bool editText(const GestureData& data);
    bool followHold(const GestureData& data);
    bool holdOnGrip(const GestureData& data);
    bool panOrZoom(const GestureData& data);
    bool leaveByDoubleTap(const GestureData& data);
    bool doubleClick(const GestureData& data);
    bool hover(const GestureData& data);
    bool doubleClickMiddle(const GestureData& data);
    bool openMenu(const GestureData& data);
    // For points
    bool endGripEdit(const GestureData& data);
    bool clickByPressure(const GestureData& data);
    bool clickAtCursor(const GestureData& data);
    bool drawByDrag(const GestureData& data);
    bool moveByDrag(const GestureData& data);
    bool moveByHold(const GestureData& data);
    // For objects
    bool drawOutline(const GestureData& data);
    bool clickByTap(const GestureData& data);
    bool clickWhereDragBegins(const GestureData& data);
    bool clickWhereDragEnds(const GestureData& data);
    bool clickAwayWhereDragEnds(const GestureData& data);
    bool clickWhereHoldEnds(const GestureData& data);
    // Without a command
    bool undoByTwoFingers(const GestureData& data);
    bool warmGrip(const GestureData& data);
    bool coolGrips(const GestureData& data);

    static ZrPoint<int> pointOf(const GestureData& data);
    ZrPoint<int> besideFinger(const GestureData& data) const; // so that it doesn't hide the cursor
    void move(ZrPoint<int> point, unsigned source);
    void click(ZrPoint<int> point, unsigned source);
    void placePointer(ZrPoint<int> point) const;
    void placeCursorInMiddle();
    bool follow(const GestureData& data, ZrPoint<int> point, bool clicksAtEnd);
    void cancelInput(int times) const;
    void letTapTake(std::optional<ZrPoint<int>> place); // none: it takes nothing
    grip* gripAt(ZrPoint<int> point) const;
    bool isObjectAt(ZrPoint<int> point, bool& isSelected) const;

    void commandWillStart(const wchar_t* name) override;
    void commandEnded(const wchar_t* name) override;
    void commandCancelled(const wchar_t* name) override { commandEnded(name); }
    void commandFailed(const wchar_t* name) override { commandEnded(name); }

    using Point = const ZrGePoint3d*;
    void beginGetPoint(Point, Text, int, Text) override;
    void endGetPoint(Status status, const ZrGePoint3d&, const Text&) override { end(Asked::Point, status); }
    void beginGetAngle(Point, Text, int, Text) override { begin(Asked::Measure); }
    void endGetAngle(Status, double&, const Text&) override { end(Asked::Measure); }
    void beginGetDistance(Point, Text, int, Text) override { begin(Asked::Measure); }
    void endGetDistance(Status, double&, const Text&) override { end(Asked::Measure); }
    void beginGetOrientation(Point, Text, int, Text) override { begin(Asked::Measure); }
    void endGetOrientation(Status, double&, const Text&) override { end(Asked::Measure); }
    void beginGetCorner(Point, Text, int, Text) override { begin(Asked::Corner); }
    void endGetCorner(Status, ZrGePoint3d&, const Text&) override { end(Asked::Corner); }
    void beginGetScaleFactor(Point, Text, int, Text) override { begin(Asked::Else); }
    void endGetScaleFactor(Status, double&, const Text&) override { end(Asked::Else); }
    void beginGetString(Text, int) override { begin(Asked::Else); }
    void endGetString(Status, wchar_t*) override { end(Asked::Else); }
    void beginGetKeyword(Text, int, Text) override { begin(Asked::Else); }
    void endGetKeyword(Status, const Text&) override { end(Asked::Else); }
    void beginGetInteger(const int*, Text, int, Text) override { begin(Asked::Else); }
    void endGetInteger(Status, int&, const Text&) override { end(Asked::Else); }
    void beginGetReal(const double*, Text, int, Text) override { begin(Asked::Else); }
    void endGetReal(Status, double&, const Text&) override { end(Asked::Else); }
    void beginEntsel(Text, int, Text) override { begin(Asked::Entity); }
    void endEntsel(Status, ZrDbObjectId&, ZrGePoint3d&, const Text&) override { end(Asked::Entity); }
    void beginNentsel(Text, bool, int, Text) override { begin(Asked::Entity); }
    void endNentsel(Status, ZrDbObjectId, const ZrGePoint3d&, const ZrGeMatrix3d&, const resbuf*,
                    const Text&) override
    {
        end(Asked::Entity);
    }
    void beginSSGet(Text, int, Text, Text, const ZrArray<ZrGePoint3d>&, const resbuf*) override
    {
        begin(Asked::Selection);
    }
    void endSSGet(Status, const ZrArray<ZrDbObjectId>&) override { end(Asked::Selection); }
    void beginDragSequence(Text) override { begin(Asked::Drag); }
    void endDragSequence(Status status, ZrGePoint3d&, ZrGeVector3d&) override { end(Asked::Drag, status); }

    ZrApViewImp& m_view;
    std::vector<Asked> m_asked; // the innermost request last
    bool m_wantsCursorInMiddle = false;

    // These outlive the request under which a finger came down.
    struct Panned {
        GestureType kind;
        double scale;
        std::optional<ZrGePoint3d> chosen = {}; // where the cursor stands, for the next tap
    };
    std::optional<Panned> m_panned;
    std::optional<GestureType> m_tapped; // while the finger is down
    bool m_isTapReady = false;           // a drag has brought the cursor to a place
    bool m_isPressReady = false;         // the pen was light enough since its last click
    ZrPoint<int> m_held;                 // where a finger rests
    bool m_hasLeftHold = false;
    bool m_holdsGrip = false;
};

} // namespace Quenlark::Zorvexa::ZrApGesture
