// Shows each point to whoever watches the pointer, before the command gets it.
#include <string_view>
#include <utility>

#include "application/current_drawing.h"
#include "database/ZrDbDatabase.h"
#include "display/ZrDisplay.h"
#include "documents/DocumentActivity.h"
#include "drawcontext/ZrGiContextImp.h"
#include "gi/ZrGiSubEntityTraits.h"
#include "gi/ZrGiWorldDraw.h"
#include "regeneration/Output.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "requests/ZrGiTransientInputRouter.h"
#include "viewports/generation_list.h"

namespace
{
// Filters and monitors may draw at the pointer. It stays until the next movement.
class TrackingGraphics
{
public:
    // Nothing is drawn without a display and a current viewport: no segment is opened and
    // drawContext stays null. The other methods take that null as the sign that there is nothing
    // to close or to set up, so it must be set only after OpenSegment().
    TrackingGraphics(InputPointEvent& point, Vrel::Segment& segment)
        : m_display(ZrDisplay::curDisplay()), m_point(point), m_segment(segment),
          m_viewport(GenerationListScope::Viewports::Current), m_context({.mode = mode})
    {
        constexpr std::int64_t helper = 1; // draws for no object
        if (!m_display || !GetCurVP())
            return;
        m_display->OpenSegment(helper, mode, 0, 1, SegmentHints::Entity);
        m_point.drawContext = &m_context.looseDraw();
    }
    // Closes only what the constructor opened, and hands the segment to the manager, whose
    // clearDragGraphics() removes it before the next point. The context ends with this object, so
    // the event must not keep a pointer to it.
    ~TrackingGraphics()
    {
        if (m_point.drawContext)
            m_segment = m_display->CloseSegment(mode);
        m_point.drawContext = nullptr;
    }
    // In the look of new objects, whatever another one has drawn with.
    void begin() const
    {
        // Called before each watcher, as they share one context and the traits of the previous one
        // would otherwise remain in force.
        if (!m_point.drawContext || !curDwg)
            return;
        ZrGiSubEntityTraits& traits = m_point.drawContext->subEntityTraits();
        traits.setLayer(curDwg->clayer());
        traits.setTrueColor(curDwg->cecolor().entityColor());
        traits.setFillType(kNotFilled);
    }
    TrackingGraphics(const TrackingGraphics&) = delete;
    TrackingGraphics& operator=(const TrackingGraphics&) = delete;

    static constexpr DrawingMode mode = kFeedbackMode;

private:
    ZrDisplay* const m_display;
    InputPointEvent& m_point;
    Vrel::Segment& m_segment;
    GenerationListScope m_viewport;
    ZrGiContextImp m_context;
};
// What a monitor speaks of is told by its class. Modules register these, or derive from them.
enum class Hint { Point, Object, RestedObject, Link };

// Climbs from the monitor's own class to its parents, so the nearest registered name decides. A
// class derived from CHLNKCursorMonitor gives Link; one without such a parent ends the loop and
// gives Point.
Hint hintOf(const ZrEdInputPointMonitor& monitor)
{
    constexpr std::pair<std::wstring_view, Hint> kinds[] = {
        {L"ZrEdDelayedRolloverToolTipPointMonitor", Hint::RestedObject},
        {L"ZrEdRolloverToolTipPointMonitor", Hint::Object},
        {L"CHLNKCursorMonitor", Hint::Link}};
    for (const ZrRxClass* kind = monitor.isA(); kind; kind = kind->myParent())
        for (const auto& [name, hint] : kinds)
            if (kind->name() == name)
                return hint;
    return Hint::Point;
}
} // namespace

void ZrEdImpInputPointManager::clearDragGraphics()
{
    // The segment's number is kept here, so that it can still be removed once this manager is the
    // current one again.
    if (currentInputPointManager() != this) // the next point in its own document does it
        return;
    if (ZrDisplay* const display = m_dragSegment ? ZrDisplay::curDisplay() : nullptr)
        display->RemoveSegment(m_dragSegment, TrackingGraphics::mode, Vrel::kDropHighlight);
    m_dragSegment = 0;
}

void ZrEdImpInputPointManager::beginPoint()
{
    // The reset also drops the document, which therefore has to be set again behind it.
    m_pointInfo = {};
    m_pointInfo.document = m_document;
    m_filterResult = {};
}

// Asks in a fixed order: the transients, the filter if none of them took the point, the monitors,
// then the later kind of monitor, which gets the joined tooltip. True means that a typed point was
// refused and the monitors weren't told. What the filter wants changed stays in m_filterResult.
bool ZrEdImpInputPointManager::sendIPNotification(int osnapOverrides,
                                                  const ZrArray<ZrDbCustomOsnapMode*>* customModes)
{
    // Comes before the early return, so that without watchers no answer to an earlier point is
    // left.
    m_filterResult = {};
    ZrGiTransientInputRouter* const transients = ZrGiTransientInputRouter::current();
    if (!hasFiltersOrMonitors() && !(transients && transients->hasInputTransient()))
        return false;
    InputPointEvent& point = m_pointInfo;
    if (m_forcedPicks)
        point.history |= PointHistory::ForcedPick;
    const bool isTyped = point.history & PointHistory::Typed;
    if (point.pointComputed && isTyped && !activity().userAnswers())
        point.history |= PointHistory::GivenByProgram;
    point.osnapOverrides = osnapOverrides;
    // A null list has to become an empty one, or the modes of the previous call would stay in the
    // event.
    point.customOsnapOverrides = customModes ? *customModes : ZrArray<ZrDbCustomOsnapMode*>();

    // Has to come before the new graphics: their destructor overwrites m_dragSegment, and the old
    // segment could no longer be found.
    clearDragGraphics();
    const OnePicture afterAll; // frames and icons would be drawn among what those who watch draw
    const TrackingGraphics graphics(point, m_dragSegment);
    // Refers to the event and doesn't copy it, so later watchers see the tooltip and history as
    // changed by earlier ones.
    const ZrEdInputPoint shown(&point);
    graphics.begin();
    const bool isTaken = transients && transients->routeInputPointToTransient(&shown, m_filterResult);
    if (m_pointFilter && !isTaken) {
        graphics.begin();
        m_pointFilter->processInputPoint(shown, m_filterResult);
        // Set before the monitors run, so that their texts are added behind the filter's and don't
        // get lost under it.
        point.tooltip = m_filterResult.newTooltipString();
        point.history |= PointHistory::Filtered;
    }
    // A movement can't be refused: the pointer is where it is.
    m_filterResult.setRetry(m_filterResult.retry() && isTyped);
    if (m_filterResult.retry())
        return true;
    ZrString ofObject, ofLink;
    m_monitors.visitReactors([&](ZrEdInputPointMonitor* monitor) {
        const Hint hint = hintOf(*monitor);
        // While the pointer rests these are asked separately, by the method named below. Otherwise
        // they are asked here like the others.
        if (hint == Hint::RestedObject && m_quiescent)
            return true; // sendDelayedTooltipNotification
        ZrEdInputPointMonitorResult comment;
        graphics.begin();
        monitor->monitorInputPoint(shown, comment);
        if (!comment.appendToTooltipStr())
            return true;
        const ZrString text = comment.additionalTooltipString();
        // Texts about the point are joined at once, in the order of the monitors. Of those about
        // objects or links the last one counts, and it waits until all have spoken.
        switch (hint) {
        case Hint::Point: point.tooltip += text; break;
        case Hint::Link: ofLink = text; break;
        default: ofObject = text;
        }
        return true;
    });
    // The object is named only if nobody said anything about the point. With "Endpoint" for the
    // point, "Line" for the object and "Open" for the link, the tooltip becomes "Endpoint  Open".
    if (point.tooltip.empty())
        point.tooltip = ofObject;
    if (!ofLink.empty())
        point.tooltip += (point.tooltip.empty() ? L"" : L"  ") + ofLink;
    // A second round, because these monitors are handed the tooltip so far. Each also sees what
    // the one before it has added.
    m_monitors.visitReactors([&](ZrEdInputPointMonitor* monitor) {
        auto* const later = ZrEdInputPointMonitor2::cast(monitor);
        if (!later)
            return true;
        bool appends = false;
        ZrString added;
        graphics.begin();
        later->monitorInputPoint2(appends, added, point.drawContext, m_document, shown.lastPoint(),
                                  point.rawPoint, point.pickedEntities, shown.tooltipString());
        if (appends)
            point.tooltip += added;
        return true;
    });
    return false;
}

// Works on the event that the last notification left, whose draw context is null by now, so
// nothing can be drawn here. The first monitor with a text ends the round; if none has one, the
// tooltip from before is returned.
ZrString ZrEdImpInputPointManager::sendDelayedTooltipNotification(ZrDbObjectId object)
{
    // Objects that were already picked take precedence. The one added here stays in the event
    // until beginPoint().
    if (m_pointInfo.pickedEntities.isEmpty())
        m_pointInfo.pickedEntities.append(object);
    const ZrEdInputPoint shown(&m_pointInfo);
    ZrString text;
    m_monitors.visitReactors([&](ZrEdInputPointMonitor* monitor) {
        if (hintOf(*monitor) != Hint::RestedObject)
            return true;
        ZrEdInputPointMonitorResult comment;
        monitor->monitorInputPoint(shown, comment);
        text = comment.additionalTooltipString();
        return text.empty();
    });
    return text.empty() ? m_pointInfo.tooltip : text;
}

// One monitor that objects is enough, and those behind it aren't asked. Without monitors nothing
// is excluded.
bool ZrEdImpInputPointManager::excludeCurrentEntityFromOsnap(const ZrArray<ZrDbObjectId>& nestedEntity,
                                                             long long marker)
{
    bool isExcluded = false;
    m_monitors.visitReactors([&](ZrEdInputPointMonitor* monitor) {
        isExcluded = monitor->excludeFromOsnapCalculation(nestedEntity, marker);
        return !isExcluded;
    });
    return isExcluded;
}
