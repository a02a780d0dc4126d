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

namespace
{
using Draw = ZrDbGripOperations::DrawType;

Draw drawTypeOf(const grip& place)
{
    return place.mode == grip::kHot ? Draw::Hot : place.mode == grip::kHover ? Draw::Hover : Draw::Cold;
}

struct Figure {
    const gripee* owner = nullptr; // null: the grip is a square
    bool isOneOfSeveral = false;
};

Figure figureOf(const grip& place)
{
    Figure figure;
    for (const gripee& claim : place.gripees) {
        if (!claim.data || !claim.data->hasFigure() ||
            (place.gripees.size() > 1 && claim.data->has(GripFlag::PlainWhenShared)))
            continue;
        figure.isOneOfSeveral = figure.owner;
        if (!figure.owner || figure.owner->data->has(GripFlag::Disabled))
            figure.owner = &claim;
    }
    return figure;
}

struct GripColours {
    std::array<unsigned short, 4> fill, edge; // by mode
};

GripColours gripColours()
{
    const auto colour = [](const wchar_t* name, int usual) {
        return static_cast<unsigned short>(getSysVarInt(name, usual));
    };
    const unsigned short hot = colour(L"GRIPHOT", 12), hover = colour(L"GRIPHOVER", 11),
                         edge = colour(L"GRIPCONTOUR", 251);
    return {{edge, hot, colour(L"GRIPCOLOR", 150), hover}, {edge, hot, edge, hover}};
}

// Up to the right of a grip that has several figures.
void drawPlus(ZrGiViewportGeometry& geometry, const ZrGePoint3d& at, double half)
{
    const std::array<ZrGePoint3d, 2> across{
        {{at.x + half, at.y + 2 * half, 0}, {at.x + 3 * half, at.y + 2 * half, 0}}},
        up{{{at.x + 2 * half, at.y + half, 0}, {at.x + 2 * half, at.y + 3 * half, 0}}};
    geometry.polylineDc(2, across.data());
    geometry.polylineDc(2, up.data());
}
} // namespace

bool GripSquares::subWorldDraw(ZrGiWorldDraw* draw)
{
    const ZrViewport* const viewport = GetCurVP();
    const GripColours colours = gripColours();
    for (const auto& each : m_grips) {
        const gripee* const owner = figureOf(*each).owner;
        if (!viewport || !owner || !owner->data->worldDraw)
            continue;
        draw->subEntityTraits().setColor(colours.fill[each->mode]);
        owner->data->worldDraw(*owner->data, *draw, owner->ent, drawTypeOf(*each), each->pt,
                               gripSize() * viewport->scale().displayPerPixel);
    }
    return false;
}

void GripSquares::subViewportDraw(ZrGiViewportDraw* draw)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return;
    constexpr unsigned short plusColour = 252;
    const double half = gripSize() * viewport->scale().displayPerPixel;
    const GripColours colours = gripColours();
    ZrGiSubEntityTraits& traits = draw->subEntityTraits();
    for (const auto& each : m_grips) {
        const ZrGePoint3d at = viewport->cvwtd(each->pt);
        const Figure figure = figureOf(*each);
        traits.setFillType(kFilled);
        traits.setColor(colours.fill[each->mode]);
        if (figure.owner) {
            if (figure.owner->data->viewportDraw)
                figure.owner->data->viewportDraw(*figure.owner->data, *draw, figure.owner->ent,
                                                 drawTypeOf(*each), each->pt, gripSize());
            traits.setColor(plusColour);
            if (figure.isOneOfSeveral)
                drawPlus(draw->geometry(), at, half);
            continue;
        }
        const std::array<ZrGePoint3d, 5> corners{{{at.x - half, at.y - half, 0},
                                                  {at.x + half, at.y - half, 0},
                                                  {at.x + half, at.y + half, 0},
                                                  {at.x - half, at.y + half, 0},
                                                  {at.x - half, at.y - half, 0}}};
        draw->geometry().polygonDc(4, corners.data());
        traits.setColor(colours.edge[each->mode]);
        draw->geometry().polylineDc(5, corners.data());
    }
}
