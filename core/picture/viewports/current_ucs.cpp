/*
 * Puts a plane in force as the coordinate system of the space that csps points to, and keeps the
 * drawing's header, the undo records and ten earlier planes per space in step with it. With
 * notify, a change passes through useUcs as notice, undo record, header, turnUcs, second notice
 * and, in model space, the followers; without it only turnUcs runs. The earlier planes form a ring
 * in the document's globals, while its position and count are in the space's record.
 */
#include "viewports/current_ucs.h"

#include <array>
#include <vector>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/coordinates.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbImpDatabase.h"
#include "notices/editor_notices.h"
#include "undo/undo_records.h"
#include "undo/undo_scope.h"
#include "viewports/command_plane.h"
#include "viewports/view_setup.h"
#include "viewports/viewport_records.h"
#include "viewports/viewport_ucs.h"

namespace
{
// Each sheet has its own.
template <auto& plane> UndoMemory::Block ofShownSpace(ZrApDocument* document)
{
    return {&plane, sizeof plane, recordedSpace(document)};
}
const UndoMemory modelSpaceMayBeUndone(&ofShownSpace<msps>), paperSpaceMayBeUndone(&ofShownSpace<psps>);

struct Previous {
    std::array<ZrDbUcsPlane, 10> model, paper; // the space's record says which is the newest
};

ZrDbUcsPlane& previous(int index)
{
    Previous& all = GetDocGlobals()->part<Previous>();
    return csps == &psps ? all.paper[index] : all.model[index];
}

// Both rings must have this size, since the index arithmetic for either space uses it.
constexpr int kept = std::tuple_size_v<decltype(Previous::model)>;

// The drawing's file keeps it.
void writeToDrawing(const ZrDbUcsPlane& plane, bool isOfSheet)
{
    ZrDbHeader* const header = activeHeader();
    const auto asPoint = [](const ZrGeVector3d& axis) { return ZrGePoint3d(axis.x, axis.y, axis.z); };
    if (isOfSheet) {
        header->setPucsorg(plane.origin());
        header->setPucsxdir(asPoint(plane.xAxis()));
        header->setPucsydir(asPoint(plane.yAxis()));
        header->setPucsname(plane.getUcs());
    } else {
        header->setUcsorg(plane.origin());
        header->setUcsxdir(asPoint(plane.xAxis()));
        header->setUcsydir(asPoint(plane.yAxis()));
        header->setUcsname(plane.getUcs());
    }
}
} // namespace

// Made on first use, because followers may register from constants in other files, whose order of
// initialisation isn't fixed.
static std::vector<void (*)(const ZrDbUcsPlane&)>& followers()
{
    static std::vector<void (*)(const ZrDbUcsPlane&)> all;
    return all;
}

bool whenUcsChanges(void (*follower)(const ZrDbUcsPlane&))
{
    followers().push_back(follower);
    return true;
}

int applyUcs(ZrDbUcsPlane& plane, int follow, int, bool notify)
{
    if (notify)
        endCommandPlane();
    return useUcs(plane, follow, notify);
}

int useUcs(const ZrDbUcsPlane& plane, int follow, bool notify)
{
    if (notify) {
        keepViewportUcs();
        zredSendSysVarWillChange(L"UCSNAME");
        umode(*csps, UndoMode::EstablishUcs);
        writeToDrawing(plane, csps == &psps);
    }
    turnUcs(plane, !notify);
    if (notify)
        zredSendSysVarChanged(L"UCSNAME", true);
    if (notify && follow && csps == &msps)
        for (const auto each : followers())
            each(plane);
    return 0;
}

void useSavedUcs()
{
    const ZrDbHeader* const header = activeHeader();
    const auto use = [](ZrDbSpaceState& space, ZrDbObjectId named, const ZrGePoint3d& origin,
                        const ZrGePoint3d& x, const ZrGePoint3d& y) {
        // The name wins; origin and axes serve when there is no name or setUcs fails with it.
        if (named.isNull() || space.setUcs(named) != Zorv::eOk)
            space.setUcs(origin, x.asVector(), y.asVector());
    };
    use(msps, header->ucsname(), header->ucsorg(), header->ucsxdir(), header->ucsydir());
    use(psps, header->pucsname(), header->pucsorg(), header->pucsxdir(), header->pucsydir());
    estcs1();
}

void writeUcsOfSheet()
{
    writeToDrawing(psps, true);
}

void writeUcsAfterUndo()
{
    // The header only catches up with what undo has restored, so these writes must not be recorded
    // themselves.
    const WithoutUndo unrecorded;
    const ZrDbImpDatabase::Quiet quiet(curDwg->imp());
    writeToDrawing(msps, false);
    writeToDrawing(psps, true);
}

void rememberUcs()
{
    umode(*csps);
    // With nextPrevious at 9, slot 9 is filled and the next is 0. The count stops at 10, so an
    // eleventh plane replaces the oldest.
    previous(csps->nextPrevious) = *csps;
    csps->previousCount = static_cast<short>(std::min(csps->previousCount + 1, kept));
    csps->nextPrevious = static_cast<short>((csps->nextPrevious + 1) % kept);
}

// Needs a previousCount of at least 1, which previousUcs tells.
void forgetPreviousUcs()
{
    umode(*csps);
    --csps->previousCount;
    // Adding kept avoids a negative remainder: from 0 it goes to (0 + 10 - 1) % 10 = 9.
    csps->nextPrevious = static_cast<short>((csps->nextPrevious + kept - 1) % kept);
}

// Only reads: the plane stays in the ring until forgetPreviousUcs, and on false the argument is
// untouched.
bool previousUcs(ZrDbUcsPlane& plane)
{
    if (csps->previousCount < 1)
        return false;
    plane = previous((csps->nextPrevious + kept - 1) % kept);
    return true;
}
