// Who may watch a document's input: filters that change the pointer's point, monitors that comment on it,
// and reactors that hear when each prompt begins and ends.
#pragma once

#include "base/forward.h"
#include "geometry/points.h"
#include "requests/prompt_status.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrRxObject.h"

class ZrEdSSMessageHandler;

// Changes the point under the pointer. To be revoked before it ends.
class ZrEdInputPointFilter : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrEdInputPointFilter)

public:
    ~ZrEdInputPointFilter() override;
    virtual Zorv::ErrorStatus processInputPoint(const ZrEdInputPoint& input,
                                                ZrEdInputPointFilterResult& output);
    virtual ZrEdInputPointFilter* revokeInputFilter(ZrEdInputPointFilter* filter); // the one to go on with
    virtual bool mouseHasMoved();

private:
    int m_x = 0;
    int m_y = 0;
};

class ZrEdInputPointMonitor : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrEdInputPointMonitor)

public:
    ~ZrEdInputPointMonitor() override;
    virtual Zorv::ErrorStatus monitorInputPoint(const ZrEdInputPoint& input,
                                                ZrEdInputPointMonitorResult& output);
    virtual bool excludeFromOsnapCalculation(const ZrArray<ZrDbObjectId>& nestedEntity, long long marker);
    virtual bool mouseHasMoved(); // looks at most every 100 ms

private:
    int m_x = 0;
    int m_y = 0;
};

// Asked once more when all monitors have commented on the point: it sees the whole text beside the pointer.
class ZrEdInputPointMonitor2 : public ZrEdInputPointMonitor
{
    ZR_RX_MEMBERS(ZrEdInputPointMonitor2)

public:
    // Both points are in world coordinates. `tooltip` is null while there is none; what is added to it counts
    // if `appends` is set.
    virtual Zorv::ErrorStatus monitorInputPoint2(bool& appends, ZrString& added,
                                                 ZrGiViewportDraw* drawContext, ZrApDocument* document,
                                                 const ZrGePoint3d& lastPoint, const ZrGePoint3d& rawPoint,
                                                 const ZrArray<ZrDbObjectId>& pickedEntities,
                                                 const wchar_t* tooltip) = 0;
};

// Hears when a prompt begins and ends. Points are in world coordinates, bits are those of applications,
// `keyword` is what was typed when the status says so.
class ZrEdInputContextReactor
{
public:
    using Status = Zorv::PromptStatus;
    using Text = const wchar_t*;

    virtual ~ZrEdInputContextReactor(); // leaves all managers

    virtual void beginGetPoint(const ZrGePoint3d*, Text, int, Text) {}
    virtual void endGetPoint(Status, const ZrGePoint3d&, const Text&) {}
    virtual void beginGetAngle(const ZrGePoint3d*, Text, int, Text) {}
    virtual void endGetAngle(Status, double&, const Text&) {}
    virtual void beginGetDistance(const ZrGePoint3d*, Text, int, Text) {}
    virtual void endGetDistance(Status, double&, const Text&) {}
    virtual void beginGetOrientation(const ZrGePoint3d*, Text, int, Text) {}
    virtual void endGetOrientation(Status, double&, const Text&) {}
    virtual void beginGetCorner(const ZrGePoint3d*, Text, int, Text) {}
    virtual void endGetCorner(Status, ZrGePoint3d&, const Text&) {}
    virtual void beginGetScaleFactor(const ZrGePoint3d*, Text, int, Text) {}
    virtual void endGetScaleFactor(Status, double&, const Text&) {}
    virtual void beginGetString(Text, int) {}
    virtual void endGetString(Status, wchar_t*) {}
    virtual void beginGetKeyword(Text, int, Text) {}
    virtual void endGetKeyword(Status, const Text&) {}
    virtual void beginGetInteger(const int*, Text, int, Text) {}
    virtual void endGetInteger(Status, int&, const Text&) {}
    virtual void beginGetColor(const ZrCmColor*, Text, int, Text) {}
    virtual void endGetColor(Status, const ZrCmColor&, const Text&) {}
    virtual void beginGetColor(const int*, Text, int, Text) {}
    virtual void endGetColor(Status, int&, const Text&) {}
    virtual void beginGetReal(const double*, Text, int, Text) {}
    virtual void endGetReal(Status, double&, const Text&) {}
    virtual void beginEntsel(Text, int, Text) {}
    virtual void endEntsel(Status, ZrDbObjectId&, ZrGePoint3d&, const Text&) {}
    virtual void beginNentsel(Text, bool, int, Text) {}
    virtual void endNentsel(Status, ZrDbObjectId, const ZrGePoint3d&, const ZrGeMatrix3d&, const resbuf*,
                            const Text&)
    {
    }
    virtual void beginSSGet(Text, int, Text, Text, const ZrArray<ZrGePoint3d>&, const resbuf*) {}
    virtual void endSSGet(Status, const ZrArray<ZrDbObjectId>&) {}
    virtual void beginDragSequence(Text) {}
    virtual void endDragSequence(Status, ZrGePoint3d&, ZrGeVector3d&) {}
    virtual void beginQuiescentState() {}
    virtual void endQuiescentState() {}
    virtual void undoLastPoint(const ZrGePoint3d*) {}
};

// Hears of requests that others know as parts of a drag, or not at all.
class ZrEdInputContextReactorExtended
{
public:
    using Status = Zorv::PromptStatus;
    using Text = const wchar_t*;

    virtual ~ZrEdInputContextReactorExtended(); // leaves all managers

    // For a point whose sizes can be typed.
    virtual void beginDynDimGetpoint(const ZrGePoint3d*, Text, int, Text) {}
    virtual void endDynDimGetPoint(Status, const ZrGePoint3d*, Text) {}

    // One factor leaves the second at 0.
    virtual void beginGetScaleFactor2(const ZrGePoint2d*, Text, int, Text) {}
    virtual void endGetScaleFactor2(Status, const ZrGePoint2d*, Text) {}

    // As it was typed: without the drawing's base angle and direction.
    virtual void beginGetRawAngle(const ZrGePoint3d*, Text, int, Text) {}
    virtual void endGetRawAngle(Status, double, Text) {}

    // While the pointer moves and the command shows what would come of it: the length, and where that is read
    // off; world. Both begin before the first one ends.
    virtual void beginGetDistanceInterpret(const double*, Text, int, Text) {}
    virtual void beginGetPointInterpret(const ZrGePoint3d*, Text, int, Text) {}
    virtual void endGetPointInterpret(Status, const ZrGePoint3d&, Text) {}
    virtual void endGetDistanceInterpret(Status, double, Text) {}
};

class ZrEdInputPointManager
{
public:
    virtual ~ZrEdInputPointManager() = default;

    // One at a time.
    virtual Zorv::ErrorStatus registerPointFilter(ZrEdInputPointFilter* filter) = 0;
    virtual Zorv::ErrorStatus revokePointFilter() = 0;
    virtual ZrEdInputPointFilter* currentPointFilter() const = 0;

    virtual Zorv::ErrorStatus addPointMonitor(ZrEdInputPointMonitor* monitor) = 0;
    virtual Zorv::ErrorStatus removePointMonitor(ZrEdInputPointMonitor* monitor) = 0;
    virtual Zorv::ErrorStatus addInputContextReactor(ZrEdInputContextReactor* reactor) = 0;
    virtual Zorv::ErrorStatus removeInputContextReactor(ZrEdInputContextReactor* reactor) = 0;

    // These nest.
    virtual Zorv::ErrorStatus disableSystemCursorGraphics() = 0;
    virtual Zorv::ErrorStatus enableSystemCursorGraphics() = 0;
    virtual int systemCursorDisableCount() const = 0;
    virtual Zorv::ErrorStatus turnOnForcedPick() = 0;
    virtual Zorv::ErrorStatus turnOffForcedPick() = 0;
    virtual int forcedPickCount() const = 0;
    virtual bool mouseHasMoved() const = 0;
    virtual Zorv::ErrorStatus turnOnSubentityWindowSelection() = 0;
    virtual Zorv::ErrorStatus turnOffSubentityWindowSelection() = 0;
};
