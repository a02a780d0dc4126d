#include "window/picked_drag.h"

#include <algorithm>
#include <cstdlib>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/coordinates.h"
#include "display/pixel_conversions.h"
#include "documents/ZrApDocManager.h"
#include "grips/grips.h"
#include "pal/clock.h"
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
bool isPickedAt(const ZrGePoint3d& place)
{
    const DocumentSelections* const selections = documentSelections();
    if (!selections || selections->picked.is_empty() || !getSysVarInt(L"PICKFIRST") ||
        !CCmdThroat::IsQuiescent() || get_a_grip(place))
        return false;
    ZrQueryEntity query;
    const SSet& found = query.DoPick(inLocal(place), QueryFlag::TopLevel, RejectBit::OtherSpace);
    for (const ent_id& each : found)
        if (selections->picked.find(each) >= 0)
            return true;
    return false;
}
} // namespace

void PickedDrag::press(const ZrPoint<int>& pixel, bool isRight)
{
    ZrGePoint3d place;
    m_from.reset();
    m_isDragging = false;
    if ((isRight && !prefs().ContextMenus) || !CCvPixel::pixelToWorld(pixel, place, 0) || !isPickedAt(place))
        return;
    m_from = place;
    m_pixel = pixel;
    m_time = getTickCount();
    m_isRight = isRight;
}

void PickedDrag::move(const ZrPoint<int>& pixel)
{
    constexpr int leastWay = 6;              // pixels
    constexpr std::uint32_t leastTime = 250; // milliseconds: a hurried click moves nothing
    if (!m_from || m_isDragging || !CCmdThroat::IsQuiescent() ||
        std::max(std::abs(pixel.x - m_pixel.x), std::abs(pixel.y - m_pixel.y)) < leastWay ||
        getTickCount() - m_time < leastTime)
        return;
    m_isDragging = true;
    GetDocGlobals()->part<PickedDragStart>() = {m_from, m_isRight};
    zrDocManagerPtr()->sendStringToExecute(zrDocManagerPtr()->curDocument(), L"_.DROPGEOM ", true, false,
                                           false);
}

bool PickedDrag::release()
{
    const bool ends = m_isDragging && zredIsCommandActive(L"DROPGEOM"); // else he has cancelled it
    ZrApViewImp* const view = ends ? ZrApViewImp::getImp(curView()) : nullptr;
    m_from.reset();
    if (view)
        view->pickAtPointer();
    return std::exchange(m_isDragging, false);
}
