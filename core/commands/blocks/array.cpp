// ARRAY: copies in rows and columns, or round a centre.
#include <cmath>
#include <numbers>

#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "base/codes.h"
#include "blocks/message_names.h"
#include "blocks/private/ask_grid.h"
#include "commandloop/machine.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/vertex_walk.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbText.h"
#include "database/ZrDbVertex.h"
#include "documents/ZrApDocImpDocument.h"
#include "drawing/new_curves.h"
#include "geometry/matrices.h"
#include "input/CZrGetUserInput.h"
#include "input/last_point.h"
#include "input/prompts.h"
#include "selection/selection_update.h"
#include "selection/ZrEidSelHandler.h"
#include "settings/preference_block.h"
#include "undo/undo_records.h"
#include "variables/system_variables.h"

namespace
{
constexpr double fullCircle = 2 * std::numbers::pi;

struct ArrayState {
    bool isPolar = false; // what Enter means the next time
};

const UndoMemory mayBeUndone([](ZrApDocument* document) -> UndoMemory::Block {
    ZrDocGlobals* const globals = static_cast<ZrApDocImpDocument*>(document)->globals();
    return {&globals->part<ArrayState>(), sizeof(ArrayState)};
});

// An angle between directions, as it is typed. Null: Enter, which is 0 then.
int askSweep(unsigned question, double& angle, const ZrGePoint3d& centre)
{
    setLastInputPoint(centre);
    CZrGetUserInput input(InputControl::AllowNull | InputControl::FromLastPoint, nullptr);
    input.prompt(rcCoreMsg(question));
    double direction = 0;
    const int status = input.GetRawAngle(&direction, &angle);
    if (status == UDStatus::Null)
        angle = 0;
    return status;
}

// Vertices that polylines and meshes of the old kinds keep as objects.
std::size_t verticesOf(const ZrDbEntity* entity)
{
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

class Arraying
{
public:
    void run()
    {
        enum Kind { Rectangular = 1, PolarByStep, Polar };
        if (!m_objects.select())
            return;
        ArrayState& state = GetDocGlobals()->part<ArrayState>();
        CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                              rcCoreMsg(Message::ArrayKinds));
        input.prompt(rcCoreMsg(state.isPolar ? Message::AskPolarArray : Message::AskRectangularArray));
        int kind = input.GetKeyword();
        if (kind == UDStatus::Null)
            kind = state.isPolar ? Polar : Rectangular;
        if (kind < Rectangular || kind > Polar)
            return;
        umode(state);
        state.isPolar = kind != Rectangular;
        const std::vector<ZrGeMatrix3d> places = state.isPolar ? askPolar(kind == Polar) : askRectangular();
        if (places.empty() || isTooMuch(places.size()))
            return;
        for (const ZrGeMatrix3d& place : places) {
            if (usrbrk()) {
                aprint(rcCoreMsg(Message::ArrayStopped));
                return;
            }
            sset_upd(m_objects, place, UpdateFlag::Copies);
        }
    }

private:
    std::vector<ZrGeMatrix3d> askRectangular() const
    {
        Grid grid;
        if (!askGrid(grid))
            return {};
        const double angle = angleInPlane(getSysVarReal(L"SNAPANG", 0));
        const ZrGeVector3d toColumn =
            inWorld(ZrGeVector3d(grid.columnStep * std::cos(angle), grid.columnStep * std::sin(angle), 0));
        const ZrGeVector3d toRow =
            inWorld(ZrGeVector3d(-grid.rowStep * std::sin(angle), grid.rowStep * std::cos(angle), 0));
        std::vector<ZrGeMatrix3d> places;
        for (int column = 0; column < grid.columns; ++column)
            for (int row = 0; row < grid.rows; ++row)
                if (column || row)
                    places.push_back(ZrGeMatrix3d::translation(toColumn * column + toRow * row));
        return refuseNone(std::move(places));
    }

    std::vector<ZrGeMatrix3d> askPolar(bool asksNumberFirst)
    {
        constexpr int baseOption = 1;
        ZrGePoint3d centre, own;
        int status =
            askPoint(rcCoreMsg(Message::AskArrayCentre), centre, rcCoreMsg(Message::ArrayBaseKeyword));
        const bool hasBase = status == baseOption;
        if (hasBase && askPoint(rcCoreMsg(Message::AskArrayBase), own) == UDStatus::Value)
            status = askPoint(rcCoreMsg(Message::AskCentreAgain), centre);
        int items = 0;
        double step = 0;
        if (status != UDStatus::Value || !(asksNumberFirst ? askItems : askItemsByStep)(centre, items, step))
            return {};
        const bool turns = yorn(rcCoreMsg(Message::AskTurnCopies), asksNumberFirst);
        if (cancel())
            return {};
        const ZrGePoint3d middle = inWorld(centre), base = hasBase ? inWorld(own) : basePoint();
        std::vector<ZrGeMatrix3d> places;
        for (int item = 1; item < items; ++item) {
            const ZrGeMatrix3d turned = ZrGeMatrix3d::rotation(step * item, planeNormal(), middle);
            places.push_back(turns ? turned : ZrGeMatrix3d::translation(turned * base - base));
        }
        return refuseNone(std::move(places));
    }

    // Two of number, angle to fill and angle between the items give the third.
    static bool askItems(const ZrGePoint3d& centre, int& items, double& step)
    {
        constexpr int most = 32767;
        constexpr double same = 1e-6;
        CZrGetUserInput input(InputControl::AllowNull, nullptr);
        input.prompt(rcCoreMsg(Message::AskItemCount));
        const int count = input.GetInt(items, 1, most);
        if (count != UDStatus::Value && count != UDStatus::Null)
            return false;
        double fill = 0;
        const int answer = askSweep(Message::AskFillAngle, fill, centre);
        if (answer == UDStatus::Null)
            fill = fullCircle;
        else if (answer != UDStatus::Value)
            return false;
        fill = std::clamp(fill, -fullCircle, fullCircle);
        const bool isWhole = std::abs(std::abs(fill) - fullCircle) < same;
        if (count == UDStatus::Value && fill != 0) {
            step = fill / std::max(isWhole ? items : items - 1, 1);
            return true;
        }
        if (askSweep(Message::AskItemAngle, step, centre) != UDStatus::Value || step == 0)
            return false;
        if (count == UDStatus::Null) {
            step = std::copysign(step, fill);
            items = static_cast<int>(std::min(std::abs(fill / step) + 1e-8, double(most))) + !isWhole;
        }
        return true;
    }

    // The angle first; then how many, or below 0 the degrees to fill, or 0 for the full circle.
    static bool askItemsByStep(const ZrGePoint3d& centre, int& items, double& step)
    {
        constexpr int most = 32767, degrees = 360;
        if (askSweep(Message::AskItemAngle, step, centre) != UDStatus::Value || step == 0)
            return false;
        CZrGetUserInput input(0, nullptr);
        input.prompt(rcCoreMsg(Message::AskItemsOrDegrees));
        if (input.GetInt(items, -most, most) != UDStatus::Value)
            return false;
        if (items <= 0) {
            const bool isWhole = items == 0 || items <= -degrees;
            const double fill = isWhole ? fullCircle : -items * fullCircle / degrees;
            items = static_cast<int>(std::min(fill / std::abs(step) + 0.5, double(most))) + !isWhole;
        }
        return true;
    }

    static std::vector<ZrGeMatrix3d> refuseNone(std::vector<ZrGeMatrix3d> places)
    {
        if (places.empty())
            aprint(rcCoreMsg(Message::ArrayOfOne));
        return places;
    }

    // What goes round when the copies keep their direction: a place on the object selected last.
    ZrGePoint3d basePoint() const
    {
        ZrGePoint3d base;
        for (const ent_id& each : m_objects) {
            const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
            ZrArray<ZrGePoint3d> grips;
            ZrArray<int> snapModes, geometryIds;
            if (!entity)
                continue;
            if (const auto* const arc = ZrDbArc::cast(entity))
                base = arc->center();
            else if (const auto* const text = ZrDbText::cast(entity))
                base = text->isJustified() ? text->alignmentPoint() : text->position();
            else if (entity->getGripPoints(grips, snapModes, geometryIds) == Zorv::eOk && !grips.isEmpty())
                base = grips[0];
        }
        return base;
    }

    // Parts of objects count too: attributes, vertices.
    bool isTooMuch(std::size_t copies) const
    {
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
        if (count * copies > most)
            aprintf(rcCoreMsg(Message::ArrayTooLarge), static_cast<double>(count * copies), prefs().MaxArray);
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
