#include "grips/private/grip_squares.h"

#include <algorithm>
#include <array>

#include "application/current_drawing.h"
#include "grips/grips.h"
#include "transients/transient_calls.h"
#include "transients/ZrGiTransientManagerImp.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

int gripSize()
{
    const int chosen = getSysVarInt(L"GRIPSIZE", 5);
    return std::max(chosen > 0 ? chosen : getSysVarInt(L"PICKBOX", 3), 1);
}

void GripSquares::show()
{
    hide(); // there may be other viewports now
    ZrGiTransientManager* const manager = currentTransients();
    m_isShown = manager && !m_grips.empty() &&
                manager->addTransient(this, kTransientFeedback, TransientOrder::Usual, {});
}

void GripSquares::refresh()
{
    if (ZrGiTransientManager* const manager = m_isShown ? currentTransients() : nullptr)
        manager->updateTransient(this, {});
}

void GripSquares::hide()
{
    if (m_isShown)
        EraseTransient(this);
    m_isShown = false;
}

void GripSquares::subViewportDraw(ZrGiViewportDraw* draw)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return;
    const double half = gripSize() * viewport->scale().displayPerPixel;
    const auto colour = [](const wchar_t* name, int usual) {
        return static_cast<unsigned short>(getSysVarInt(name, usual));
    };
    const unsigned short edge = colour(L"GRIPCONTOUR", 251);
    const std::array colours{edge, colour(L"GRIPHOT", 12), colour(L"GRIPCOLOR", 150),
                             colour(L"GRIPHOVER", 11)};
    ZrGiSubEntityTraits& traits = draw->subEntityTraits();
    for (const auto& each : m_grips) {
        const ZrGePoint3d at = viewport->cvwtd(each->pt);
        const std::array<ZrGePoint3d, 5> corners{{{at.x - half, at.y - half, 0},
                                                  {at.x + half, at.y - half, 0},
                                                  {at.x + half, at.y + half, 0},
                                                  {at.x - half, at.y + half, 0},
                                                  {at.x - half, at.y - half, 0}}};
        traits.setFillType(kFilled);
        traits.setColor(colours[each->mode]);
        draw->geometry().polygonDc(4, corners.data());
        traits.setColor(edge);
        draw->geometry().polylineDc(5, corners.data());
    }
}
