// DROPGEOM: what the user drags with a button held goes where he lets it go. With Ctrl a copy does.
#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbHatch.h"
#include "hostui/menu_at_pointer.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "questions/questions.h"
#include "requests/edit_requests.h"
#include "selected/document_selections.h"
#include "selected/selection_codes.h"
#include "selection/selection_update.h"
#include "transform/edit_commands.h"
#include "transform/followed_question.h"
#include "transform/message_names.h"
#include "ui/QnHostMenu.h"
#include "window/picked_drag.h"

namespace
{
enum Choice { Cancel, Move = 32, Copy = 33, Nothing = 36 };

Choice ask()
{
    QnHostMenu menu;
    menu.createContextMenu();
    menu.appendItem(QnHostMenuItem(Move, rcCoreMsg(Message::MoveHere), false, true));
    menu.appendItem(QnHostMenuItem(Copy, rcCoreMsg(Message::CopyHere), false, true));
    menu.appendItem(QnHostMenuSeparator());
    menu.appendItem(QnHostMenuItem(Nothing, rcCoreMsg(Message::DropNothing), false, true));
    return static_cast<Choice>(showMenuAtPointer(menu));
}

// A hatch that leaves its boundary no longer follows it.
void letGoOfBoundary(const SSet& moved)
{
    const ZrDbObjectPointer<ZrDbHatch> hatch(moved.count() == 1 ? (*moved.begin()).entity : ZrDbObjectId(),
                                             ZrDb::kForWrite);
    if (hatch && hatch->associative())
        hatch->removeAssocObjIds();
}
} // namespace

void dropGeometryCommand()
{
    const PickedDragStart start = std::exchange(GetDocGlobals()->part<PickedDragStart>(), {});
    SSet objects = documentSelections()->picked;
    if (!start.from || !objects.chkreject(RejectBit::ForEditing, false))
        return;
    ZrGeMatrix3d way;
    const auto read = [&](Reading& input, ZrGeMatrix3d& matrix) {
        if (LocalPoint point; input.nextPoint(point))
            way = matrix = ZrGeMatrix3d::translation(inWorld(point) - *start.from);
    };
    if (!askWhileFollowing(Message::AskWhereToDrop, objects, LocalPoint::fromWorld(*start.from), read,
                           {.purpose = {kDragMoveCopy, 0}, .control = kPoint, .isNeeded = true})
             .isGiven())
        return;
    const bool isCopied = Quenlark::Zorvexa::PAL::Operation::isKeyPressed(zr::Key::Control);
    const Choice choice = start.asks ? ask() : isCopied ? Copy : Move;
    if (choice != Move && choice != Copy)
        return;
    sset_upd(objects, way, choice == Copy ? UpdateFlag::Copies : 0);
    if (choice == Move)
        letGoOfBoundary(objects);
}
