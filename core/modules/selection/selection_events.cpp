/*
 * Turns the user's selection answers into events that can be written out as input text. The four
 * filter callbacks, for objects added or removed and for tries that failed, all lead to tell,
 * which takes the way of selecting and the points from the service and passes the event to
 * selectOperation. selectString builds the text from such an event.
 */
#include "modules/selection/ZrPiSelectionFilter.h"

#include "selected/document_selections.h"
#include "selection/private/filter_notices.h"
#include "selection/ZrEdSelectionSetService.h"

namespace
{
enum Mode {
    Window = 1,
    Crossing,
    Box,
    Last,
    All = 6,
    Fence,
    CrossingPolygon,
    WindowPolygon,
    Group = 13,
    Previous
};
constexpr int byClick = 10;

// Empty: no user's answer, or one that can't be repeated.
ZrString nameOf(int mode, int subMode)
{
    // Box and modes not listed take their name from the sub mode: 2 gives Crossing, 10 gives Pick
    // and 0 gives nothing. The inner call passes 0 as its sub mode, so it can't go deeper than
    // once.
    switch (mode) {
    case Window: return L"Window";
    case Crossing: return L"Crossing";
    case Last: return L"Last";
    case All: return L"All";
    case Fence: return L"Fence";
    case CrossingPolygon: return L"CPolygon";
    case WindowPolygon: return L"WPolygon";
    case Group: return L"Group";
    case Previous: return L"Previous";
    case Box:
    default: return subMode == byClick ? ZrString(L"Pick") : subMode ? nameOf(subMode, 0) : ZrString();
    }
}
} // namespace

// Adding by a window from 0,0,0 to 5,5,0 gives "_Object _Add _Window *0,0,0 *5,5,0 ". Seventeen
// digits are enough to read back the same double.
ZrString ZrPiSelectionEvent::selectString() const
{
    const bool isPolygon = eventName.ends_with(L"Polygon") || eventName == L"Fence";
    ZrString text = isSubEntitySelection ? L"_SUbobject" : L"_Object";
    text += adds ? L" _Add " : L" _Remove ";
    if (eventName != L"Pick")
        text += L"_" + eventName + L" ";
    if (!name.empty())
        text += name + L"\n";
    for (const ZrGePoint3d& point : points)
        text += ZrString::format(L"*%.17g,%.17g,%.17g ", point.x, point.y, point.z);
    // The number of points is open for polygons and fences, so one more blank ends their list.
    return isPolygon ? text + L" " : text;
}

void ZrPiSelectionFilter::tell(int flags, const ZrEdSelectionSetService& service, bool adds)
{
    if (flags & SelectionFilterFlag::PickedFirst)
        return; // nobody was asked
    ZrPiSelectionEvent event;
    event.adds = adds;
    event.isSubEntitySelection = flags & SelectionFilterFlag::Parts;
    event.eventName = nameOf(service.subSelectionMode(), service.subSelectionSubMode());
    if (event.eventName == L"Group")
        event.name = documentSelections()->lastGroup;
    ZrArray<ZrGePoint3d> points;
    service.getSubSelectionPoints(points);
    event.points.assign(points.begin(), points.end());
    // Of four corners, the first and third lie opposite each other, and two are all that the
    // keyword takes.
    if (event.eventName == L"Window" || event.eventName == L"Crossing")
        if (event.points.size() == 4)
            event.points = {event.points[0], event.points[2]};
    // Without a name there is nothing to repeat, so no event goes out.
    if (!event.eventName.empty())
        selectOperation(event);
}

void ZrPiSelectionFilter::ssgetAddFilter(int flags, ZrEdSelectionSetService& service, const Ids&, const Ids&)
{
    tell(flags, service, true);
}

void ZrPiSelectionFilter::ssgetRemoveFilter(int flags, ZrEdSelectionSetService& service, const Ids&,
                                            const Ids&, Indexes&, Rows&)
{
    tell(flags, service, false);
}

void ZrPiSelectionFilter::ssgetAddFailed(int flags, int, ZrEdSelectionSetService& service, const Ids&,
                                         resbuf*)
{
    tell(flags, service, true);
}

void ZrPiSelectionFilter::ssgetRemoveFailed(int flags, int, ZrEdSelectionSetService& service, const Ids&,
                                            resbuf*, Indexes&, Rows&)
{
    tell(flags, service, false);
}
