/*
 * Turns a press on a picked object into the command DROPGEOM once the pointer has moved far and
 * long enough, and ends that command when the button comes up. A press notes the place, the button
 * and the selection; a move queues the command, and the release picks at the pointer or calls it
 * off. The running drag is shared by the whole program rather than kept in one window, so the
 * window of another drawing can finish it.
 */
#include "window/picked_drag.h"

#include <algorithm>
#include <cstdlib>

#include "application/current_drawing.h"
#include "application/pointer_position.h"
#include "application/ZrDocGlobals.h"
#include "database/local_points.h"
#include "display/pixel_conversions.h"
#include "documents/ZrApDocManager.h"
#include "grips/grips.h"
#include "pal/clock.h"
#include "pal/messages.h"
#include "selected/document_selections.h"
#include "selection/ZrQueryEntity.h"
#include "settings/preference_block.h"
#include "throat/CCmdThroat.h"
#include "throat/command_state.h"
#include "variables/system_variables.h"
#include "window/ZrApViewImp.h"

using Quenlark::Zorvexa::PAL::TickCount::getTickCount;

namespace
{
std::optional<PickedDragStart> running; // there is one pointer, which may go to another drawing

bool isPickedAt(const ZrGePoint3d& place)
{
    const DocumentSelections* const selections = documentSelections();
    if (!selections || selections->picked.is_empty() || !getSysVarInt(L"PICKFIRST") ||
        !CCmdThroat::IsQuiescent() || gripUnder(place))
        return false;
    ZrQueryEntity query;
    // What lies under the pointer must itself belong to the selection; finding one such object is
    // enough.
    const SSet& found =
        query.DoPick(LocalPoint::fromWorld(place), QueryFlag::TopLevel, RejectBit::OtherSpace);
    for (const ent_id& each : found)
        if (selections->picked.find(each) >= 0)
            return true;
    return false;
}
} // namespace

std::optional<PickedDragStart> runningPickedDrag()
{
    return running;
}

void endPickedDragHere()
{
    zrDocManagerPtr()->sendStringToExecute(zrDocManagerPtr()->curDocument(), L"\x3", true, false, false);
}

void PickedDrag::press(const ZrPoint<int>& pixel, bool isRight)
{
    ZrGePoint3d place;
    m_start = {};
    running.reset();
    if ((isRight && !prefs().ContextMenus) || !CCvPixel::pixelToWorld(pixel, place, 0) || !isPickedAt(place))
        return;
    m_start = {place, isRight, documentSelections()->picked};
    m_pixel = pixel;
    m_time = getTickCount();
}

void PickedDrag::move(const ZrPoint<int>& pixel, unsigned keyFlags)
{
    // A running drag names its button, since it may have begun in another window, whose m_start
    // isn't known here.
    const bool isRight = running ? running->asks : m_start.asks;
    if (!(keyFlags & (isRight ? zr::KeyFlag::Right : zr::KeyFlag::Left)))
        return forget();
    constexpr int leastWay = 6;              // pixels
    constexpr std::uint32_t leastTime = 250; // milliseconds: a hurried click moves nothing
    // The longer of the two axes counts: 4 across and 6 down is far enough, 5 and 5 isn't. Both
    // the way and the time must be reached, and a drag that runs isn't started again.
    if (!m_start.from || running || !CCmdThroat::IsQuiescent() ||
        std::max(std::abs(pixel.x - m_pixel.x), std::abs(pixel.y - m_pixel.y)) < leastWay ||
        getTickCount() - m_time < leastTime)
        return;
    running = m_start;
    // The command finds its start in the document, so this has to be there before the command is
    // queued.
    GetDocGlobals()->part<PickedDragStart>() = *running;
    zrDocManagerPtr()->sendStringToExecute(zrDocManagerPtr()->curDocument(), L"_.DROPGEOM ", true, false,
                                           false);
}

// The button was let go in another drawing, or where nobody heard of it.
void PickedDrag::forget()
{
    m_start = {};
    if (std::exchange(running, {}) && zredIsCommandActive(L"DROPGEOM"))
        endPickedDragHere();
}

// Beside the drawing nothing is dropped.
bool PickedDrag::release()
{
    m_start = {};
    if (!std::exchange(running, {}))
        return false;
    ZrApViewImp* const view = ZrApViewImp::getImp(curView());
    // True even so: the release belonged to a drag, and the caller mustn't pass it on as a click.
    if (!view || !zredIsCommandActive(L"DROPGEOM")) // he has cancelled it
        return true;
    const ZrPoint<int> place = view->screenToClient(zredGetCurrentCursorPos());
    const ZrSize<int> size = view->clientAreaSize();
    // The far edges lie outside: with a width of 800, x may be 0 to 799.
    if (place.x >= 0 && place.y >= 0 && place.x < size.cx && place.y < size.cy)
        view->pickAtPointer();
    else
        endPickedDragHere();
    return true;
}
