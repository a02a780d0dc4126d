// MVIEW: viewports on the sheet of a layout.
#include <memory>
#include <optional>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbViewport.h"
#include "input/CZrGetUserInput.h"
#include "viewports/layout_viewports.h"
#include "viewports/message_names.h"
#include "viewports/space_switch.h"
#include "viewports/tile_sets.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_reactors.h"
#include "views/sheet_command.h"
#include "views/sheet_outlines.h"

namespace
{
enum Option { On = 1, Off, Fit, Two, Three, Four, Object, Polygonal, Lock };

// None: the user made no choice.
std::optional<TileArea> askOtherCorner()
{
    CZrGetUserInput input(InputControl::FromLastPoint, nullptr);
    PickedWindow window;
    if (input.GetWindow(window) != UDStatus::Value)
        return {};
    if (window.from.x == window.to.x || window.from.y == window.to.y) {
        zrutPrintf(L"\n%s\n", rcCoreMsg(Message::ViewportIsFlat));
        return {};
    }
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

// What the user selects stands for viewports: itself, or the outline of one.
template <class Change> void changePicked(const Change& change)
{
    for (const ZrDbObjectId id : selectViewports())
        if (const ZrDbObjectPointer<ZrDbViewport> viewport(id, ZrDb::kForWrite); viewport)
            change(*viewport);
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
    case Object: return makeViewportFromObject();
    case Polygonal: return makePolygonalViewport();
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
    const SheetScope sheet;
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                          rcCoreMsg(Message::SheetKeywords));
    input.prompt(rcCoreMsg(Message::AskSheetCorner));
    ZrGePoint3d corner;
    run(input.GetPoint(corner.data()));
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
