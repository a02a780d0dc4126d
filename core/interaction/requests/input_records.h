// What watchers of a document's input see of the pointer's point, and what they answer.
#pragma once

#include "base/forward.h"
#include "geometry/points.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

// How the point came about.
namespace PointHistory
{
// Only points with this bit can be refused by a filter; sendIPNotification() drops the wish for
// others.
inline constexpr int Typed = 0x2;
// Needn't be stored in an event: history() adds it to what watchers read.
inline constexpr int Ordinary = 0x4;
inline constexpr int GridSnapped = 0x10;
inline constexpr int Ortho = 0x20;
inline constexpr int ObjectSnapped = 0x80;
inline constexpr int PolarTracked = 0x100;  // on a way from the last point
inline constexpr int ObjectTracked = 0x400; // on one through another place
// Set once the filter has run, so monitors can see it but the filter itself can't yet.
inline constexpr int Filtered = 0x800;
inline constexpr int ForcedPick = 0x1000;
// Three bits, 0x10000 to 0x40000. A test against the whole mask succeeds as soon as one of them is
// set.
inline constexpr int FilteredCoordinates = 0x70000; // X, Y, Z: given one by one
inline constexpr int GivenByProgram = 0x100000;
inline constexpr int Distance = 0x200000; // a bare number, from the last point towards the pointer
} // namespace PointHistory

// One movement or pick, filled in by whoever computes the point. World coordinates.
struct InputPointEvent {
    using Entities = ZrArray<ZrDbObjectId>;

    ZrApDocument* document = nullptr;
    // Together with Typed this leads to GivenByProgram when it isn't the user who answers.
    bool pointComputed = false;
    int history = 0;
    ZrGePoint3d rawPoint, grippedPoint, cartesianSnappedPoint, osnappedPoint, computedPoint;
    int osnapMask = 0, osnapOverrides = 0;
    ZrArray<ZrDbCustomOsnapMode*> customOsnapModes, customOsnapOverrides;
    Entities pickedEntities, keyPointEntities;
    ZrArray<Entities> nestedPickedEntities, nestedKeyPointEntities;
    ZrArray<long long> gsSelectionMark, keyPointGsSelectionMark;
    ZrArray<const ZrGeCurve3d*> alignmentPaths; // of tracking; they last as long as the point does
    // Grows while watchers are being told. A pointer to its text may be stale after the next
    // addition.
    ZrString tooltip;
    // Set only while sendIPNotification() runs and something can be drawn. At other times it is
    // null, so watchers have to test it.
    ZrGiViewportDraw* drawContext = nullptr;
};

// A view of an event that can't be changed through it. It holds a reference, so the event has to
// outlive it, and changes made to the event meanwhile show at once.
class ZrEdInputPoint
{
public:
    using Entities = InputPointEvent::Entities;

    // Null is allowed and stands for the shared empty event, so the getters need no test.
    explicit ZrEdInputPoint(const InputPointEvent* event = nullptr) : m_event(event ? *event : nobody()) {}

    ZrApDocument* document() const { return m_event.document; }
    bool pointComputed() const { return m_event.pointComputed; }
    // A real event has at least Ordinary: a typed one with 0x2 reads as 0x6. Zero therefore means
    // that there is no event at all.
    int history() const { return &m_event == &nobody() ? 0 : m_event.history | PointHistory::Ordinary; }
    const ZrGePoint3d& rawPoint() const { return m_event.rawPoint; }
    const ZrGePoint3d& grippedPoint() const { return m_event.grippedPoint; }
    const ZrGePoint3d& cartesianSnappedPoint() const { return m_event.cartesianSnappedPoint; }
    const ZrGePoint3d& osnappedPoint() const { return m_event.osnappedPoint; }
    const ZrGePoint3d& computedPoint() const { return m_event.computedPoint; }
    static const ZrGePoint3d& lastPoint(); // that was given before, as it is now
    int osnapMask() const { return m_event.osnapMask; }
    int osnapOverrides() const { return m_event.osnapOverrides; }
    const ZrArray<ZrDbCustomOsnapMode*>& customOsnapModes() const { return m_event.customOsnapModes; }
    const ZrArray<ZrDbCustomOsnapMode*>& customOsnapOverrides() const { return m_event.customOsnapOverrides; }
    const Entities& pickedEntities() const { return m_event.pickedEntities; }
    const ZrArray<Entities>& nestedPickedEntities() const { return m_event.nestedPickedEntities; }
    const ZrArray<long long>& gsSelectionMark() const { return m_event.gsSelectionMark; }
    const Entities& keyPointEntities() const { return m_event.keyPointEntities; }
    const ZrArray<Entities>& nestedKeyPointEntities() const { return m_event.nestedKeyPointEntities; }
    const ZrArray<long long>& keyPointGsSelectionMark() const { return m_event.keyPointGsSelectionMark; }
    const ZrArray<const ZrGeCurve3d*>& alignmentPaths() const { return m_event.alignmentPaths; }
    // Null, not an empty text, when there is no tooltip. The pointer belongs to the event and
    // holds until its tooltip changes.
    const wchar_t* tooltipString() const
    {
        return m_event.tooltip.empty() ? nullptr : m_event.tooltip.c_str();
    }
    ZrGiViewportDraw* drawContext() const { return m_event.drawContext; }

private:
    const InputPointEvent& m_event;

    static const InputPointEvent& nobody();
};

// The manager keeps one of these and empties it for each point. Transients and the filter write
// into the same one, so the filter finds what a transient has left there.
class ZrEdInputPointFilterResult
{
public:
    void setNewPoint(const ZrGePoint3d& point);
    const ZrGePoint3d& newPoint() const { return m_point; }
    // Tells a point that was set from the initial one, which newPoint() returns just the same.
    bool hasNewPoint() const { return m_hasPoint; }
    void setDisplayOsnapGlyph(bool display) { m_displayGlyph = display; }
    bool displayOsnapGlyph() const { return m_displayGlyph; }
    void setNewTooltipString(const wchar_t* text) { m_tooltip = text; }
    // Points into this object, and lasts until another text is set.
    const wchar_t* newTooltipString() const { return m_tooltip; }
    void setRetry(bool retry) { m_retry = retry; }
    // Only a wish: the manager clears it unless the point was typed.
    bool retry() const { return m_retry; }

private:
    ZrGePoint3d m_point;
    ZrString m_tooltip;
    bool m_hasPoint = false;
    bool m_displayGlyph = false;
    bool m_retry = false;
};

// Made anew for each monitor, so no text passes from one to the next. The flag follows from the
// text and can't be set by itself.
class ZrEdInputPointMonitorResult
{
public:
    void setAdditionalTooltipString(const wchar_t* text);
    bool appendToTooltipStr() const { return m_appends; }
    const wchar_t* additionalTooltipString() const { return m_tooltip; }

private:
    ZrString m_tooltip;
    bool m_appends = false;
};
