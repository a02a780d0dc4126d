// MVIEW and VPCLIP: viewports on the sheet of a layout.
#include <memory>
#include <optional>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbViewport.h"
#include "input/CZrGetUserInput.h"
#include "regeneration/append.h"
#include "selection/document_selections.h"
#include "selection/SSet.h"
#include "selection/ZrEidSelHandler.h"
#include "viewports/layout_viewports.h"
#include "viewports/message_names.h"
#include "viewports/space_switch.h"
#include "viewports/tile_sets.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_outlines.h"
#include "viewports/viewport_reactors.h"
#include "views/sheet_command.h"

namespace
{
enum Option { On = 1, Off, Fit, Two, Three, Four, Object, Lock };

// None: the user made no choice.
std::optional<TileArea> askOtherCorner()
{
    CZrGetUserInput input(InputControl::FromLastPoint, nullptr);
    PickedWindow window;
    if (input.GetWindow(window) != UDStatus::Value || window.from.x == window.to.x ||
        window.from.y == window.to.y)
        return {};
    return TileArea{window.from.x, window.from.y, window.to.x, window.to.y};
}

std::optional<TileArea> askArea()
{
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.prompt(rcCoreMsg(Message::AskSheetArea));
    ZrGePoint3d corner;
    const int status = input.GetPoint(corner.data());
    if (status == UDStatus::Null)
        return usableSheet();
    return status == UDStatus::Value ? askOtherCorner() : std::nullopt;
}

void makeSeveral(int pieces)
{
    const std::wstring_view arrangement = mviews::askArrangement(pieces);
    const auto area = arrangement.empty() ? std::nullopt : askArea();
    if (!area)
        return;
    for (const wchar_t piece : arrangement)
        newSheetViewport(mviews::pieceOf(*area, piece));
}

template <class Change> void forPicked(const Change& change)
{
    ZrEidSelHandler selector;
    if (selector.MakeEntitySelection(SelectionFlag::InSpace) < 1)
        return;
    for (const ent_id& each : *GetDocGlobals()->GetEntitySelectionSetPtr())
        change(each.entity);
}

// An outline stands for the viewport that it clips.
template <class Change> void changePicked(const Change& change)
{
    forPicked([&](ZrDbObjectId picked) {
        const ZrDbObjectId clipped = zrdbLayoutManager()->getNonRectVPIdFromClipId(picked);
        const ZrDbObjectPointer<ZrDbViewport> viewport(clipped.isNull() ? picked : clipped, ZrDb::kForWrite);
        if (viewport)
            change(*viewport);
    });
}

void makeWithOutline()
{
    forPicked([](ZrDbObjectId outline) {
        if (const auto area = areaOf(outline))
            clipViewport(newSheetViewport(*area), outline);
    });
}

// Null: fewer than three corners.
ZrDbObjectId drawOutline()
{
    constexpr unsigned leastCorners = 3;
    auto outline = std::make_unique<ZrDbPolyline>();
    for (unsigned count = 0;; ++count) {
        CZrGetUserInput input(InputControl::AllowNull, nullptr);
        input.prompt(rcCoreMsg(Message::AskOutlineCorner));
        ZrGePoint3d corner;
        const int status = input.GetPoint(corner.data());
        if (status == UDStatus::Null && count >= leastCorners)
            break;
        if (status != UDStatus::Value)
            return {};
        cvltw(corner.data(), corner.data());
        outline->addVertexAt(count, {corner.x, corner.y});
    }
    outline->setClosed(true);
    ZrDbPolyline* const drawn = outline.release();
    return apndrZrDbEntity(drawn, true) == 0 ? drawn->objectId() : ZrDbObjectId();
}

void lock()
{
    CZrGetUserInput input(InputControl::MatchKeywords, rcCoreMsg(Message::LockKeywords));
    input.prompt(rcCoreMsg(Message::AskLock));
    constexpr int on = 1;
    const int answer = input.GetKeyword();
    if (answer <= 0)
        return;
    changePicked([&](ZrDbViewport& each) {
        answer == on ? each.setLocked() : each.setUnlocked();
        ZrViewportReactorMgr::instance().notify(&ZrViewportReactor::zrZrViewportLockStatusChanged,
                                                findvport(each.objectId()), answer == on);
    });
}

void run(int option)
{
    switch (option) {
    case On: return changePicked([](ZrDbViewport& each) { each.turnOn(true); });
    case Off: return changePicked([](ZrDbViewport& each) { each.turnOn(false); });
    case UDStatus::Null:
    case Fit: newSheetViewport(usableSheet()); return;
    case Two: return makeSeveral(2);
    case Three: return makeSeveral(3);
    case Four: return makeSeveral(4);
    case Object: return makeWithOutline();
    case Lock: return lock();
    case UDStatus::Value:
        if (const auto area = askOtherCorner())
            newSheetViewport(*area);
        return;
    default: return;
    }
}
} // namespace

void mviewCmd()
{
    if (isTileModeOn())
        return tilesCmd();
    const bool wasInside = !workingInPaperSpace();
    if (wasInside)
        to_pspace();
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                          rcCoreMsg(Message::SheetKeywords));
    input.prompt(rcCoreMsg(Message::AskSheetCorner));
    ZrGePoint3d corner;
    run(input.GetPoint(corner.data()));
    if (wasInside)
        to_mspace();
}

// There is no dialog for them.
void ccVPORTS()
{
    mviewCmd();
}

void ccVIEWPORTS()
{
    mviewCmd();
}

void cchVPORTS()
{
    mviewCmd();
}

void vpclipCmd()
{
    enum { Polygonal = 1, Remove };
    std::vector<ZrDbObjectId> chosen;
    changePicked([&](ZrDbViewport& each) { chosen.push_back(each.objectId()); });
    if (chosen.empty())
        return;
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                          rcCoreMsg(Message::ClipKeywords));
    input.prompt(rcCoreMsg(Message::AskClip));
    const int answer = input.GetKeyword();
    ZrDbObjectId outline;
    if (answer == Polygonal)
        outline = drawOutline();
    else if (answer == UDStatus::Null)
        forPicked([&](ZrDbObjectId picked) { outline = picked; });
    if (!outline.isNull())
        return clipViewport(chosen.front(), outline);
    const ZrDbObjectPointer<ZrDbViewport> viewport(chosen.front(), ZrDb::kForWrite);
    if (viewport && answer == Remove)
        viewport->setNonRectClipOff();
}
