/*
 * Traces the area round a point in the current view and, if asked to, explains a failure.
 * traceArea() checks that the point can be shown and leaves the search to SearchedPlace.
 * traceAreaOrTell() erases the old marks first, turns the result into a message and perhaps a
 * dialog, and hands the area back whatever it has said.
 */
#include "boundaries/traced_area.h"

#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "boundaries/dead_ends.h"
#include "boundaries/message_names.h"
#include "boundaries/private/searched_place.h"
#include "hostui/file_requests.h"
#include "pal/View.h"
#include "regeneration/ZrOcttree.h"
#include "throat/command_processors.h"
#include "throat/CommandStack.h"
#include "ui/QnHostTaskDialog.h"
#include "viewports/view_transforms.h"

TracedArea traceArea(const ZrGePoint3d& localPoint, const TraceChoice& choice)
{
    // A copy is converted, so the search still gets the numbers of the user's plane. If this
    // fails, the answer is an empty area, whose result is Open.
    ZrGePoint3d shown = localPoint;
    if (!octtree() || !cvltd(shown.data()))
        return {};
    return SearchedPlace(localPoint, choice).trace();
}

// What the user can do about it, until he wants to hear it no more.
static void advise(const wchar_t* dialog)
{
    const CommandStackItem* const running = GetCurrentCommand();
    const QnHostTaskDialogKeyValue values[] = {
        {L"FeatureName", running ? running->shownName().c_str() : L""}};
    QnHostTaskDialog advice;
    if (mayShowFileDialog(0) &&
        advice.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), dialog, values, 1))
        advice.showDialog({});
}

TracedArea traceAreaOrTell(const ZrGePoint3d& localPoint, const TraceChoice& choice)
{
    DeadEnds& marks = GetDocGlobals()->part<DeadEnds>();
    marks.erase();
    TracedArea area = traceArea(localPoint, choice);
    if (area.result == TraceResult::OnObject) {
        say(Message::PointOnObject);
        advise(L"ZrCore.PointInBoundary");
    } else if (area.result == TraceResult::Beside) {
        say(Message::PointBeside);
    } else if (area.result == TraceResult::Open) {
        // Open ends are flat; the height of the point puts their marks into the plane where it was
        // picked.
        for (const ZrGePoint2d end : area.openEnds)
            marks.add({end.x, end.y, localPoint.z});
        // Message and advice both depend on whether marks could be shown, so that neither speaks
        // of marks that aren't there.
        const bool isMarked = marks.show();
        say(isMarked ? Message::AreaIsOpenThere : Message::AreaIsOpen);
        advise(isMarked ? L"Hatch.BoundaryDefinitionErrorRC" : L"Hatch.BoundaryDefinitionErrorNRC");
    } else if (area.hasGap()) {
        sayLoss(Message::GapsAreJoined);
    }
    return area;
}
