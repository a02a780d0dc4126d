// DROPGEOM: what the user drags with a button held goes where he lets it go. With Ctrl a copy does.
#include "transform/drag_picked.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "blocks/block_preview.h"
#include "clipboard/carried_objects.h"
#include "clipboard/drop_and_clipboard.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbHatch.h"
#include "display/pixel_conversions.h"
#include "documents/ZrApDocManager.h"
#include "hostui/menu_at_pointer.h"
#include "pal/FileSystem.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "questions/questions.h"
#include "requests/drawing_face.h"
#include "requests/edit_requests.h"
#include "selected/document_selections.h"
#include "selected/selection_codes.h"
#include "selection/pick_first.h"
#include "selection/selection_update.h"
#include "solidediting/picked_parts.h"
#include "throat/CCmdThroat.h"
#include "throat/LongChange.h"
#include "transform/edit_commands.h"
#include "transform/followed_question.h"
#include "transform/message_names.h"
#include "ui/QnHostMenu.h"
#include "viewports/ZrViewport.h"
#include "window/picked_drag.h"
#include "window/view_extents.h"

namespace
{
enum Choice { Cancel, Move = 32, Copy = 33, Block = 34, Nothing = 36 };

// The file that objects points to stays on the disk until removeCarried is called, so whoever
// takes this out has to see to it once they are unpacked or given up.
struct Carried {
    CarriedObjects objects;
    bool isPlaced = false; // they have been dropped, and don't follow the pointer
};
// There is one set for the whole program, not one for each drawing. While it is filled,
// packDragged and dropObjects refuse, so nothing overwrites it and leaves its file behind.
std::optional<Carried> carried; // from another drawing

void removeCarried(const CarriedObjects& objects)
{
    Quenlark::Zorvexa::PAL::FileSystem::remove(objects.file);
}

// Only copies go into the block, by way of a file as for another drawing; the originals stay where
// they are.
void leaveAsBlock(const SSet& objects, const ZrGePoint3d& from, const ZrGeMatrix3d& way)
{
    std::optional<CarriedObjects> copies = packObjects(objects.ids(), from);
    if (!copies)
        return;
    // The base takes the same way as the pointer did: from (2,3,0) with a translation by (10,0,0)
    // the block lands at (12,3,0), and no place has to be asked.
    copies->base = way * from;
    unpackObjects(*copies, {.asBlock = true, .asksPlace = false});
    removeCarried(*copies);
}

// The items carry the values of Choice, so that the menu's result can be cast back. Whatever is
// not Move, Copy or Block leaves the drawing unchanged in dropGeometryCommand.
Choice ask()
{
    QnHostMenu menu;
    menu.createContextMenu();
    menu.appendItem(QnHostMenuItem(Move, rcCoreMsg(Message::MoveHere), false, true));
    menu.appendItem(QnHostMenuItem(Copy, rcCoreMsg(Message::CopyHere), false, true));
    menu.appendItem(QnHostMenuItem(Block, rcCoreMsg(Message::BlockHere), false, true));
    menu.appendItem(QnHostMenuSeparator());
    menu.appendItem(QnHostMenuItem(Nothing, rcCoreMsg(Message::DropNothing), false, true));
    return static_cast<Choice>(showMenuAtPointer(menu));
}

// A hatch that leaves its boundary no longer follows it.
void letGoOfBoundary(const SSet& moved)
{
    // Only a hatch that was moved alone is let go. With more objects a null id goes in, since the
    // boundary may have come along.
    const ZrDbObjectPointer<ZrDbHatch> hatch(moved.count() == 1 ? (*moved.begin()).entity : ZrDbObjectId(),
                                             ZrDb::kForWrite);
    if (hatch && hatch->associative())
        hatch->removeAssocObjIds();
}
} // namespace

// On what the user has taken hold of. In a slanted view the place under his pointer lies far behind it.
static ZrGePoint3d heldPlace(const LocalPoint& pointed, const SSet& objects)
{
    if (const auto face = firstFaceAt(pointed.numbers(), FacesOf::SurfacesToo))
        return face->hit.point;
    if (const auto face = faceUnder(pointed.numbers())) // also of a block
        return face->place;
    const ZrGePoint3d place = inWorld(pointed);
    const ZrDbExtents box = extentsOf(objects);
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || !box.isValid())
        return place;
    const ZrGePoint3d &least = box.minPoint(), &most = box.maxPoint();
    // This is the point of the box nearest to the place on the plane: where the box goes from 0 to
    // 10 in x, 25 becomes 10 and 4 stays 4.
    const ZrGePoint3d nearest(std::clamp(place.x, least.x, most.x), std::clamp(place.y, least.y, most.y),
                              std::clamp(place.z, least.z, most.z));
    const ZrGeVector3d way = sightThrough(*viewport, viewport->cvwtd(place)).towardsViewer;
    // Only the part along the line of sight is added, so the result stays under the pointer. Seen
    // along (0,0,1), with the place at z 0 and the box beginning at z 5, it rises by 5.
    return place + way * (nearest - place).dotProduct(way);
}

// Another drawing may be seen from another side: there they hang by the place straight below, and stand as
// high as they did.
static ZrGePoint3d baseFor(const ZrGePoint3d& from, const SSet& objects)
{
    const LocalPoint pointed = LocalPoint::fromWorld(from);
    LocalPoint base = LocalPoint::fromWorld(heldPlace(pointed, objects));
    // Pressed at local (4,4,0) and held at (6,7,3), the base becomes (6,7,0).
    base.z = pointed.z;
    return inWorld(base);
}

// Empty when no drag runs, nothing is picked, a set is already on its way, or packing fails. The
// drag is left running, and callers end it once they have all they need from it.
static std::optional<CarriedObjects> packDragged()
{
    const std::optional<PickedDragStart> drag = runningPickedDrag();
    const DocumentSelections* const selections = documentSelections();
    if (!drag || !selections || selections->picked.is_empty() || carried)
        return {};
    return packObjects(selections->picked.ids(), baseFor(*drag->from, selections->picked));
}

// The command is sent by name and not called, so it runs as a command of its own; it finds its
// objects in carried or in the start of the drag. The blank at the end works as Enter.
static void dropCarried()
{
    zrDocManagerPtr()->sendStringToExecute(zrDocManagerPtr()->curDocument(), L"_.DROPGEOM ", true, false,
                                           false);
}

// The drag is ended only after packing has worked; otherwise it goes on here as if nothing had
// been tried. isPlaced stays false, so the command will let them follow the pointer.
bool takeDraggedAlong()
{
    auto objects = packDragged();
    if (!objects)
        return false;
    carried = {std::move(*objects)};
    endPickedDragHere();
    return true;
}

// Nothing is left in carried: the string holds the drawing, and the file can go as soon as it is
// made. The picture is taken from what is picked, before the drag ends.
DraggedOut takeDraggedOut()
{
    const auto objects = packDragged();
    if (!objects)
        return {};
    constexpr int side = 1024;
    DraggedOut taken{CZrClipBoard::pack(*objects),
                     pictureOfObjects(documentSelections()->picked.ids(), side, side)};
    removeCarried(*objects);
    endPickedDragHere();
    return taken;
}

void dropObjects(std::string_view drawing, const ZrPoint<int>& place)
{
    const CCmdThroat* const throat = GetActiveCmdThroat();
    ZrGePoint3d world;
    // A running command could take the sent name for an answer, so a drop is accepted only while
    // none runs.
    if (carried || !throat || !throat->IsQuiescent() || !CCvPixel::pixelToWorld(place, world, 0))
        return;
    auto objects = CZrClipBoard::objectsIn(drawing);
    if (!objects)
        return;
    // The pixel's place becomes the base, and with isPlaced set the command puts them there
    // without a question.
    objects->base = world;
    carried = {std::move(*objects), true};
    dropCarried();
}

// While the button is held the command takes over what is carried. If it was let go on the way,
// the set is given up with its file, and carried is free for the next drag.
void goOnDragging()
{
    if (runningPickedDrag())
        dropCarried();
    else if (const auto gone = std::exchange(carried, {}))
        removeCarried(gone->objects);
}

// The press that began it may have taken an edge of them, or one in place of all.
static void takeWhatWasPicked(const SSet& before)
{
    // Say three lines were picked and the press left only one: three are not contained in one, so
    // all three are picked again. A selection with parts of objects is not restored.
    if (!before.is_empty() && !before.has_subents() && !before.isContainedIn(documentSelections()->picked))
        pickedFirst().replaceAndTell(before);
}

// Serves both a set from elsewhere and a drag within this drawing. Each is taken out of its store
// with exchange before anything else, so a later run without a new drag finds nothing and ends.
void dropGeometryCommand()
{
    if (const auto come = std::exchange(carried, {})) {
        unpackObjects(come->objects, {.asksPlace = !come->isPlaced, .isPlacedHere = come->isPlaced});
        return removeCarried(come->objects);
    }
    const PickedDragStart start = std::exchange(GetDocGlobals()->part<PickedDragStart>(), {});
    takeWhatWasPicked(start.picked);
    // Has to come after takeWhatWasPicked, or only what the press left would be moved.
    SSet objects = documentSelections()->picked;
    if (!start.from || !objects.chkreject(RejectBit::ForEditing, false))
        return;
    // Kept beside the matrix of the drag, because the edit needs the last one after the question
    // is over. From (1,1,0) to (4,5,0) it moves by (3,4,0).
    ZrGeMatrix3d way;
    const auto read = [&](Reading& input, ZrGeMatrix3d& matrix) {
        if (LocalPoint point; input.nextPoint(point))
            way = matrix = ZrGeMatrix3d::translation(inWorld(point) - *start.from);
    };
    if (!askWhileFollowing(Message::AskWhereToDrop, objects, LocalPoint::fromWorld(*start.from), read,
                           {.purpose = {kDragMoveCopy, 0}, .control = kPoint, .isNeeded = true})
             .isGiven())
        return;
    // Ctrl counts as it is when the objects are let go, not when the drag began. Where the menu is
    // to be shown, the key has no say.
    const bool isCopied = Quenlark::Zorvexa::PAL::Operation::isKeyPressed(zr::Key::Control);
    const Choice choice = start.asks ? ask() : isCopied ? Copy : Move;
    if (choice == Copy || choice == Block)
        tellThatWholesAreTaken(objects);
    if (choice == Block)
        leaveAsBlock(objects, *start.from, way);
    if (choice != Move && choice != Copy)
        return;
    const LongChange all;
    sset_upd(objects, way, choice == Copy ? UpdateFlag::Copies : 0);
    // After a copy the originals still lie in their boundary, so only a move cuts the tie.
    if (choice == Move)
        letGoOfBoundary(objects);
}
