// ARRAY: copies in rows and columns, or round a centre.
#include <cmath>
#include <numbers>
#include <optional>

#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "blocks/message_names.h"
#include "blocks/private/ask_grid.h"
#include "database/classic_print.h"
#include "database/local_points.h"
#include "database/open_objects.h"
#include "database/vertex_walk.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbText.h"
#include "database/ZrDbVertex.h"
#include "documents/ZrApDocImpDocument.h"
#include "drawing/new_curves.h"
#include "geometry/matrices.h"
#include "modeler/shaped_entity.h"
#include "questions/questions.h"
#include "regeneration/shown_extents.h"
#include "selection/selection_update.h"
#include "selection/ZrEidSelHandler.h"
#include "settings/preference_block.h"
#include "throat/LongChange.h"
#include "undo/undo_records.h"
#include "variables/system_variables.h"

namespace
{
constexpr double fullCircle = 2 * std::numbers::pi;

struct ArrayState {
    bool isPolar = false; // what Enter means the next time
};

// Undo gets the state as an address and a size, so ArrayState has to stay plain data, without
// owned memory.
const UndoMemory mayBeUndone([](ZrApDocument* document) -> UndoMemory::Block {
    ZrDocGlobals* const globals = static_cast<ZrApDocImpDocument*>(document)->globals();
    return {&globals->part<ArrayState>(), sizeof(ArrayState)};
});

// Vertices that polylines and meshes of the old kinds keep as objects.
std::size_t verticesOf(const ZrDbEntity* entity)
{
    // The entity belongs to the caller and stays open. A vertex is closed once its successor has
    // been looked up, as the walk goes on from an open one. With three vertices count is 3 when
    // the third finds no next; an object without vertices gives 0.
    std::size_t count = 0;
    for (const ZrDbEntity* at = entity;; ++count) {
        ZrDbVertex* next = nullptr;
        const bool isLast = getNextVertex(at, next, VertexWalk::Drawn) != Zorv::eOk;
        if (at != entity)
            const_cast<ZrDbEntity*>(at)->close();
        if (isLast)
            return count;
        at = next;
    }
}

// One run of the command. The questions yield one matrix for each copy, not for the original,
// which stays as the first item; sset_upd then copies the whole selection by each matrix. An empty
// list ends the command.
class Arraying
{
public:
    void run()
    {
        if (!m_objects.select())
            return;
        ArrayState& state = GetDocGlobals()->part<ArrayState>();
        const Answer kind =
            askWord(Message::AskArrayKind, {.byDefault = state.isPolar ? L"Polar" : L"Rectangular"});
        if (!kind.isOption())
            return;
        // Before the change, so that undo finds the former kind.
        umode(state);
        // A word other than these two also makes a polar array, but with the angle between items
        // asked first.
        state.isPolar = !kind.is(L"Rectangular");
        const std::vector<ZrGeMatrix3d> places =
            state.isPolar ? askPolar(kind.is(L"Polar")) : askRectangular();
        if (places.empty() || isTooMuch(places.size()))
            return;
        tellThatWholesAreTaken(m_objects);
        const LongChange all;
        // After a stop the loop runs out without copying; copies made before it are not taken back
        // here.
        for (const ZrGeMatrix3d& place : places)
            if (!zr::isStopped())
                sset_upd(m_objects, place, UpdateFlag::Copies);
    }

private:
    std::vector<ZrGeMatrix3d> askRectangular() const
    {
        Grid grid;
        // Tested before the list is built: 32767 rows and columns would mean more than a thousand
        // million matrices. One is taken off for the original.
        if (!askGrid(grid) || isTooMuch(std::size_t(grid.columns) * std::size_t(grid.rows) - 1))
            return {};
        const double angle = angleInPlane(getSysVarReal(L"SNAPANG"));
        const ZrGeVector3d toColumn =
            inWorld(LocalVector(grid.columnStep * std::cos(angle), grid.columnStep * std::sin(angle), 0));
        // The direction of the columns turned by a quarter. With an angle of 90 degrees, a column
        // step of 10 goes to (0, 10) and a row step of 5 to (-5, 0).
        const ZrGeVector3d toRow =
            inWorld(LocalVector(-grid.rowStep * std::sin(angle), grid.rowStep * std::cos(angle), 0));
        std::vector<ZrGeMatrix3d> places;
        for (int column = 0; column < grid.columns; ++column)
            for (int row = 0; row < grid.rows; ++row)
                if (column || row)
                    places.push_back(ZrGeMatrix3d::translation(toColumn * column + toRow * row));
        return refuseNone(std::move(places));
    }

    std::vector<ZrGeMatrix3d> askPolar(bool asksNumberFirst)
    {
        LocalPoint centre, own;
        Answer answer = askPoint(Message::AskArrayCentre, centre);
        const bool hasBase = answer.is(L"Base");
        // If no base point is given, answer is still the word Base and not a point, so the command
        // ends below.
        if (hasBase && askPoint(Message::AskArrayBase, own).isGiven())
            answer = askPoint(Message::AskCentreAgain, centre);
        int items = 0;
        double step = 0;
        if (!answer.isGiven() || !(asksNumberFirst ? askItems : askItemsByStep)(centre, items, step))
            return {};
        const Answer turning = askYesNo(Message::AskTurnCopies, asksNumberFirst);
        if (turning.isCancelled())
            return {};
        const bool turns = turning.is(L"Yes");
        const ZrGePoint3d middle = inWorld(centre), base = hasBase ? inWorld(own) : basePoint();
        if (!turns && !hasBase && !isMiddleOfAll(base))
            say(Message::ArrayGoesRoundAside);
        std::vector<ZrGeMatrix3d> places;
        // Item 0 is the original. Four items at 90 degrees give copies at 90, 180 and 270.
        for (int item = 1; item < items; ++item) {
            const ZrGeMatrix3d turned = ZrGeMatrix3d::rotation(step * item, planeNormal(), middle);
            // Copies that keep their direction move as the base point does: about (0, 0), a base
            // at (10, 0) turned by 90 degrees gets to (0, 10), a shift of (-10, 10).
            places.push_back(turns ? turned : ZrGeMatrix3d::translation(turned * base - base));
        }
        return refuseNone(std::move(places));
    }

    // Two of number, angle to fill and angle between the items give the third.
    static bool askItems(const LocalPoint& centre, int& items, double& step)
    {
        constexpr int most = 32767;
        constexpr double same = 1e-6;
        const Answer count = askInteger(Message::AskItemCount, items, {.least = 1, .most = most});
        double fill = 0;
        if (count.isCancelled() || !askAngle(Message::AskFillAngle, fill,
                                             {.byDefault = fullCircle, .from = centre, .showsSize = false})
                                        .isGiven())
            return false;
        fill = std::clamp(fill, -fullCircle, fullCircle);
        const bool isWhole = std::abs(std::abs(fill) - fullCircle) < same;
        if (count.isGiven() && fill != 0) {
            // On a full circle an item at the end would cover the first, so six items stand 60
            // degrees apart; on 90 degrees four items have three gaps of 30. The lower limit of 1
            // avoids a division by 0 for a single item.
            step = fill / std::max(isWhole ? items : items - 1, 1);
            return true;
        }
        if (!askStep(centre, step))
            return false;
        if (count.isNothing()) {
            // The fill angle gives the direction, and the sign typed for the step is dropped.
            step = std::copysign(step, fill);
            // 90 degrees by 30 is 3 gaps and so 4 items; 360 by 60 is 6. The small addition keeps
            // a quotient such as 5.9999999999 from losing an item, and the limit comes before the
            // cast, as an int could not hold a huge quotient.
            items = static_cast<int>(std::min(std::abs(fill / step) + 1e-8, double(most))) + !isWhole;
        }
        return true;
    }

    static bool askStep(const LocalPoint& centre, double& step)
    {
        // 0 is refused, because the callers may divide by the step.
        return askAngle(Message::AskItemAngle, step, {.from = centre, .showsSize = false}).isGiven() &&
               step != 0;
    }

    // The angle first; then how many, or below 0 the degrees to fill, or 0 for the full circle.
    static bool askItemsByStep(const LocalPoint& centre, int& items, double& step)
    {
        constexpr int most = 32767, degrees = 360;
        if (!askStep(centre, step) ||
            !askInteger(Message::AskItemsOrDegrees, items, {.least = -most, .most = most, .isNeeded = true})
                 .isGiven())
            return false;
        if (items <= 0) {
            const bool isWhole = items == 0 || items <= -degrees;
            const double fill = isWhole ? fullCircle : -items * fullCircle / degrees;
            // Here the step keeps its sign and gives the direction. The quotient is rounded to the
            // nearest number: -90 with a step of 30 degrees gives 3 gaps and 4 items, 0 with a
            // step of 100 degrees gives 4 items.
            items = static_cast<int>(std::min(fill / std::abs(step) + 0.5, double(most))) + !isWhole;
        }
        return true;
    }

    static std::vector<ZrGeMatrix3d> refuseNone(std::vector<ZrGeMatrix3d> places)
    {
        if (places.empty())
            say(Message::ArrayOfOne);
        return places;
    }

    // What goes round when the copies keep their direction: a place on the object selected last.
    ZrGePoint3d basePoint() const
    {
        // Objects without a base are passed over; if none has one, the origin is used.
        int place = -1;
        while (const ent_id* const each = m_objects.prev(place))
            if (const std::optional<ZrGePoint3d> base = basePointOf(each->entity))
                return *base;
        return {};
    }

    static std::optional<ZrGePoint3d> basePointOf(ZrDbObjectId id)
    {
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        if (const auto* const arc = ZrDbArc::cast(entity))
            return arc->center();
        if (const auto* const text = ZrDbText::cast(entity))
            return text->isJustified() ? text->alignmentPoint() : text->position();
        // The box of a body along the axes of the world has another middle on a slope.
        if (dynamic_cast<const ZrDbShapedEntity*>(entity.object()))
            return middleOf(extentsInUserSystem({id}));
        ZrArray<ZrGePoint3d> grips;
        ZrArray<int> snapModes, geometryIds;
        const bool hasGrips =
            entity && entity->getGripPoints(grips, snapModes, geometryIds) == Zorv::eOk && !grips.isEmpty();
        return hasGrips ? std::optional(grips[0]) : std::nullopt;
    }

    static std::optional<ZrGePoint3d> middleOf(const ZrDbExtents& inUserSystem)
    {
        const ZrGeVector3d size = inUserSystem.maxPoint() - inUserSystem.minPoint();
        return inUserSystem.isValid()
                   ? std::optional(inWorld(UserPoint::ofNumbers(inUserSystem.minPoint() + size / 2)))
                   : std::nullopt;
    }

    bool isMiddleOfAll(const ZrGePoint3d& base) const
    {
        // With a diagonal of 200, a base up to 0.2 away still counts as the middle.
        constexpr double near = 1e-3; // of their size
        const ZrDbExtents all = extentsInUserSystem(m_objects.ids());
        const std::optional<ZrGePoint3d> middle = middleOf(all);
        return middle && base.distanceTo(*middle) <= near * (all.maxPoint() - all.minPoint()).length();
    }

    // Parts of objects count too: attributes, vertices.
    bool isTooMuch(std::size_t copies) const
    {
        // Up to ten copies pass whatever MaxArray says, and the objects need not be opened.
        constexpr std::size_t neverTooMany = 10;
        if (copies <= neverTooMany)
            return false;
        std::size_t count = 0;
        for (const ent_id& each : m_objects) {
            const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
            const auto* const reference = ZrDbBlockReference::cast(entity);
            count += 1 + (reference ? static_cast<std::size_t>(reference->numAttributes())
                                    : verticesOf(entity.object()));
        }
        const auto most = static_cast<std::size_t>(prefs().MaxArray);
        // A reference with three attributes counts 4, so 100 copies of it make 400. Exactly
        // MaxArray is still allowed.
        if (count * copies > most)
            say(Message::ArrayTooLarge, static_cast<double>(count * copies), prefs().MaxArray);
        return count * copies > most;
    }

    EditedObjects m_objects;
};
} // namespace

void cchARRAY()
{
    Arraying().run();
}

void ccARRAY()
{
    cchARRAY();
}
