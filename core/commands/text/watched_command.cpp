/*
 * Hears as a database reactor what a command adds or modifies, and sorts it so that annotations
 * can find their objects again. The name of the command decides in begin() whether there is
 * anything to hear at all; what was gathered has to be read before end(), which clears it. Apart
 * from that, curves are measured once and then looked up by place, either exactly or along a line
 * of sight.
 */
#include "text/watched_command.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbHatch.h"
#include "modeler/solid.h"
#include "modeler/surface.h"
#include "notices/following.h"

bool bringsBack(const wchar_t* command) // also all that had followed
{
    return isOneOf(command, {L"U", L"UNDO", L"REDO", L"MREDO"});
}

namespace
{
using Commands = std::initializer_list<const wchar_t*>;
// What they add are pieces of objects that were there, if it is of that kind.
constexpr struct {
    const wchar_t* command;
    // A function instead of its result keeps the table constexpr; the class is asked for when
    // begin() runs.
    ZrRxClass* (*kind)();
} parting[] = {{L"BREAK", ZrDbEntity::desc},    {L"BREAKATPOINT", ZrDbEntity::desc},
               {L"TRIM", ZrDbEntity::desc},     {L"SLICE", ZrDbEntity::desc},
               {L"HATCHEDIT", ZrDbHatch::desc}, {L"SOLIDEDIT", ZrDb3dSolid::desc}};
constexpr Commands joining = {L"JOIN", L"PEDIT", L"FILLET", L"CHAMFER"};

constexpr Commands leavingSides = {L"BREAK",    L"BREAKATPOINT", L"TRIM",   L"EXTEND",
                                   L"LENGTHEN", L"FILLET",       L"CHAMFER"};
} // namespace

// FILLET gives LeaveTheirSides, EXPLODE gives ChangePlaces, and a command in neither list, such as
// MOVE, KeepTheirOrder.
ZrDbDimAssoc::Corners cornersAfter(const wchar_t* command)
{
    if (isOneOf(command, leavingSides))
        return ZrDbDimAssoc::Corners::LeaveTheirSides;
    return isOneOf(command, {L"PEDIT", L"EXPLODE"}) ? ZrDbDimAssoc::Corners::ChangePlaces
                                                    : ZrDbDimAssoc::Corners::KeepTheirOrder;
}

void ChangesOfCommand::startHearing()
{
    // Kept, because another drawing may be current when hearing stops.
    m_drawing = curDwg;
    if (m_drawing)
        m_drawing->addReactor(this);
}

void ChangesOfCommand::stopHearing()
{
    // Null if nothing was heard or if goodbye() has come first; a drawing that is gone must not be
    // touched.
    if (m_drawing)
        m_drawing->removeReactor(this);
    m_drawing = nullptr;
}

void SplitOff::begin(const wchar_t* command)
{
    end();
    m_joins = isOneOf(command, joining);
    m_unites = isOneOf(command, {L"UNION"});
    const auto* const parts =
        std::ranges::find_if(parting, [&](const auto& each) { return isOneOf(command, {each.command}); });
    // Also the switch for halves and parted kinds in objectAppended(): null turns both off.
    m_kindOfParts = parts == std::end(parting) ? nullptr : parts->kind();
    m_takesApart = isOneOf(command, {L"EXPLODE"});
    if (m_joins || m_unites || m_kindOfParts || m_takesApart)
        startHearing();
}

// Hands over the pieces and forgets the rest, so successors() has to be asked before.
ZrDbObjectIdArray SplitOff::end()
{
    stopHearing();
    m_grown.clear();
    m_partedKinds.clear();
    return std::exchange(m_pieces, {});
}

ZrDbObjectIdArray SplitOff::successors() const
{
    // Pieces that were added, and curves that were there and have been modified while joining. The
    // set holds a curve once, however often it was modified.
    ZrDbObjectIdArray curves = m_pieces;
    for (const ZrDbObjectId id : m_grown)
        curves.append(id);
    return curves;
}

void SplitOff::objectAppended(const ZrDbDatabase*, const ZrDbObject* object)
{
    // The exact class of the new object, while the test before it also accepts derived ones.
    if (m_kindOfParts && object->isKindOf(m_kindOfParts))
        m_partedKinds.insert(object->isA());
    // Solids and surfaces are no curves, so they need a test of their own. Curves count under each
    // command that is heard.
    const bool isHalf =
        m_kindOfParts && (object->isKindOf(ZrDb3dSolid::desc()) || object->isKindOf(ZrDbSurface::desc()));
    const bool isSymbol = m_takesApart && object->isKindOf(ZrDbBlockReference::desc()); // of another one
    if (isHalf || isSymbol || object->isKindOf(ZrDbCurve::desc()))
        m_pieces.append(object->objectId());
}

void SplitOff::objectModified(const ZrDbDatabase*, const ZrDbObject* object)
{
    // A join may lengthen a curve that was there, which is then modified and not appended.
    if (m_joins && object->isKindOf(ZrDbCurve::desc()))
        m_grown.insert(object->objectId());
    // One command may modify the same solid several times; it is listed once.
    if (m_unites && object->isKindOf(ZrDb3dSolid::desc()) && !m_pieces.contains(object->objectId()))
        m_pieces.append(object->objectId()); // it has the corners of those that it has taken in
}

static ZrGePoint3d middleOf(const ZrDbExtents& box)
{
    return box.minPoint() + (box.maxPoint() - box.minPoint()) / 2;
}

static bool isIn(const ZrDbExtents& box, const ZrGePoint3d& place, double near = 1e-6)
{
    // The borders belong to the box, widened by the tolerance on each side and each axis.
    for (int i = 0; i < 3; ++i)
        if (place[i] < box.minPoint()[i] - near || place[i] > box.maxPoint()[i] + near)
            return false;
    return true;
}

void CurvesByPlace::measure()
{
    // Taking the list away means that each curve is opened once; later calls find it empty and
    // cost next to nothing.
    for (const ZrDbObjectId id : std::exchange(m_curves, {})) {
        const ZrDbObjectPointer<ZrDbEntity> curve(id);
        ZrDbExtents box;
        if (curve && curve->getGeomExtents(box) == Zorv::eOk) {
            m_boxes.emplace_back(id, box);
            m_measured.insert(id);
            m_all.grow(box);
        }
        // A curve that opens but yields no valid box counts as endless. One that can't be opened
        // is left out.
        m_hasEndless |= curve && !box.isValid();
    }
}

// Shifts the place along the sight to the depth of the middle of the common box, then tests it
// with a margin. With sight (0,0,1) and a middle at z 5, (2,3,0) is tested as (2,3,5). The sight
// has to have length 1 for that. A box with a diagonal of 50 gets a margin of 5. One endless curve
// makes the answer true; without curves it is false.
bool CurvesByPlace::surround(const ZrGePoint3d& place, const ZrGeVector3d& sight)
{
    constexpr double besideLetters = 0.1; // where a text begins, as a share of its size
    measure();
    const double near = m_all.isValid() ? besideLetters * m_all.minPoint().distanceTo(m_all.maxPoint()) : 0;
    return m_hasEndless || (m_all.isValid() &&
                            isIn(m_all, place + sight * (middleOf(m_all) - place).dotProduct(sight), near));
}

// False also for a curve of the list that had no extents.
bool CurvesByPlace::has(ZrDbObjectId curve)
{
    measure();
    return m_measured.contains(curve);
}

// As in surround(), but each box is met at its own depth and with the small tolerance only. A
// sight of zero length leaves the place where it is.
ZrDbObjectIdArray CurvesByPlace::at(const ZrGePoint3d& place, const ZrGeVector3d& sight)
{
    measure();
    ZrDbObjectIdArray there;
    for (const auto& [id, box] : m_boxes)
        if (isIn(box, place + sight * (middleOf(box) - place).dotProduct(sight)))
            there.append(id);
    return there;
}

void TakenWithDimensions::begin(const wchar_t* command)
{
    end();
    m_movesWhole = isOneOf(command, {L"MOVE", L"ROTATE", L"SCALE", L"MIRROR", L"ALIGN", L"3DMOVE",
                                     L"3DROTATE", L"3DSCALE", L"MIRROR3D", L"GRIP_MOVE", L"GRIP_ROTATE",
                                     L"GRIP_SCALE", L"GRIP_MIRROR"});
    if (m_movesWhole || isOneOf(command, {L"STRETCH", L"GRIP_STRETCH"}))
        startHearing();
}

// True only if a stretch has modified something other than dimensions. The exchange of m_hasOthers
// stands on the left of the &&, so that it is reset even after a whole move.
bool TakenWithDimensions::end()
{
    stopHearing();
    m_moved = {};
    m_holdsOthers = false;
    const bool isStretch = !std::exchange(m_movesWhole, false);
    return std::exchange(m_hasOthers, false) && isStretch;
}

static bool isOther(const ZrDbObject& object)
{
    return object.isKindOf(ZrDbEntity::desc()) && !object.isKindOf(ZrDbDimension::desc());
}

void TakenWithDimensions::hold(const ZrDbObject& object)
{
    // Tells holdsOthers() only; the result of end() rests on what was really modified.
    m_holdsOthers |= isOther(object);
}

void TakenWithDimensions::objectModified(const ZrDbDatabase*, const ZrDbObject* object)
{
    if (!isOther(*object))
        return;
    m_hasOthers = true;
    if (m_movesWhole)
        m_moved.append(object->objectId());
}
