// UNION, INTERSECT and SUBTRACT.
#include <algorithm>
#include <optional>

#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "commandloop/command_loop.h"
#include "database/classic_print.h"
#include "database/extensions.h"
#include "database/heirs.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "documents/DocumentCommands.h"
#include "drawing/new_curves.h"
#include "geometry/curves3d.h"
#include "modeler/mesh.h"
#include "modeler/region.h"
#include "modeler/surface.h"
#include "notices/succession.h"
#include "pal/View.h"
#include "questions/questions.h"
#include "selected/document_selections.h"
#include "solidediting/message_names.h"
#include "solidediting/private/bodies_of_modules.h"
#include "solidediting/private/made_curves.h"
#include "solidediting/private/selected_solids.h"
#include "solidediting/solid_commands.h"
#include "surfaces/bodies.h"
#include "surfaces/mesh_conversion.h"
#include "throat/command_state.h"
#include "throat/machine.h"
#include "ui/QnHostTaskDialog.h"
#include "viewports/viewport_outlines.h"

// Says how many of the selected objects weren't taken, 2 for 5 selected and 3 taken, and nothing
// when none is missing. A single block reference anywhere in the previous selection turns the
// message into the one about blocks.
void tellLeftOut(std::size_t selected, std::size_t taken)
{
    if (selected <= taken)
        return;
    bool hasBlocks = false;
    for (const ent_id& each : documentSelections()->previous)
        hasBlocks |=
            each.entity.objectClass() && each.entity.objectClass()->isDerivedFrom(ZrDbBlockReference::desc());
    sayLoss(hasBlocks ? Message::BlocksLeftOut : Message::ObjectsLeftOut, static_cast<int>(selected - taken));
}

namespace
{

using Group = std::vector<ZrDbObjectId>; // solids, surfaces, or regions in one plane: what can be combined
using Groups = std::vector<Group>;

// The class is checked by the id before anything is opened. Other objects give an empty pointer,
// which callers have to test.
ZrDbObjectPointer<ZrDbShapedEntity> openShaped(ZrDbObjectId id, ZrDb::OpenMode mode = ZrDb::kForRead)
{
    const ZrRxClass* const kind = id.objectClass();
    const bool isShaped =
        kind && (kind->isDerivedFrom(ZrDb3dSolid::desc()) || kind->isDerivedFrom(ZrDbSurface::desc()) ||
                 kind->isDerivedFrom(ZrDbRegion::desc()));
    return isShaped ? ZrDbObjectPointer<ZrDbShapedEntity>(id, mode) : ZrDbObjectPointer<ZrDbShapedEntity>();
}

bool isSurface(ZrDbObjectId id)
{
    return id.objectClass() && id.objectClass()->isDerivedFrom(ZrDbSurface::desc());
}

// Surfaces go only with surfaces, known by class without opening them. Otherwise two regions fit
// if they lie in one plane, two solids fit anyway, and a region doesn't fit a solid.
bool fit(ZrDbObjectId first, ZrDbObjectId second)
{
    if (isSurface(first) || isSurface(second))
        return isSurface(first) && isSurface(second);
    const auto a = openShaped(first), b = openShaped(second);
    const ZrDbRegion *const region = ZrDbRegion::cast(a.object()), *const other =
                                                                       ZrDbRegion::cast(b.object());
    return region && other ? region->isCoplanarWith(other) : !region && !other;
}

// Of modules: those that one of these combines with each other.
bool fitAsBodies(zr::Combination how, ZrDbObjectId first, ZrDbObjectId second)
{
    return combinerOf(how, first) == combinerOf(how, second);
}

bool isIn(const Group& group, ZrDbObjectId id)
{
    return std::ranges::find(group, id) != group.end();
}

void tellLeast(int least)
{
    least == 1 ? say(Message::SelectOneSolid) : say(Message::SelectMoreSolids, least);
}

// Solids cut surfaces, too. Surfaces don't cut solids: SLICE does that.
bool canCut(ZrDbObjectId tool, ZrDbObjectId base)
{
    return ZrDbObjectPointer<ZrDb3dSolid>(tool) ? !ZrDbObjectPointer<ZrDbRegion>(base)
                                                : !isSurface(tool) && fit(base, tool);
}

// What surfaces have in common with solids is part of the surfaces.
void joinSolidsToSurfaces(Groups& groups)
{
    const auto surfaces = std::ranges::find_if(groups, [](const Group& each) { return isSurface(each[0]); });
    const auto solids = std::ranges::find_if(
        groups, [](const Group& each) { return bool(ZrDbObjectPointer<ZrDb3dSolid>(each[0])); });
    if (surfaces == groups.end() || solids == groups.end())
        return;
    // The surfaces stay in front, since the first object of a group gets the result. Inserting
    // changes only the inner list, so the place of the solids in the outer one still holds for the
    // erase.
    surfaces->insert(surfaces->end(), solids->begin(), solids->end());
    groups.erase(solids);
}

struct Chosen {
    Groups groups, ofModules;
};

// Only a group's first member is compared, so the rule given has to hold for the whole group when
// it holds for that one. A group begins with one member and keeps the order of selection, so the
// first one selected is the one that will get the result.
template <class Fit> void sortIn(Groups& groups, ZrDbObjectId id, const Fit& fit)
{
    const auto group =
        std::ranges::find_if(groups, [&](const Group& known) { return fit(known.front(), id); });
    group == groups.end() ? groups.push_back({id}) : group->push_back(id);
}

// None: cancelled, or no group has so many. The user knows.
std::optional<Chosen> askGroups(unsigned question, int least, zr::Combination how)
{
    const std::vector<ZrDbObjectId> selected = askWithoutMeshes(question, eMeshConversionOption::Either);
    if (selected.empty())
        return {};
    Chosen chosen;
    std::size_t taken = 0;
    for (const ZrDbObjectId id : selected) {
        const auto entity = openShaped(id);
        // A module's combiner is looked for only when the object can't be opened as a solid,
        // surface or region. Of those, empty ones are passed over.
        const bool isOfModule = !entity && combinerOf(how, id);
        if (!isOfModule && (!entity || entity->isNull()))
            continue;
        ++taken;
        if (isOfModule)
            sortIn(chosen.ofModules, id, [&](auto a, auto b) { return fitAsBodies(how, a, b); });
        else
            sortIn(chosen.groups, id, fit);
    }
    if (how == zr::Combination::Intersect)
        joinSolidsToSurfaces(chosen.groups);
    tellLeftOut(selected.size(), taken);
    const auto hasEnough = [=](const Group& group) { return static_cast<int>(group.size()) >= least; };
    // The number has to be reached within one group: if two are needed, a solid and a region
    // aren't enough, though two were selected. Groups too small are still returned with the
    // others.
    if (std::ranges::any_of(chosen.groups, hasEnough) || std::ranges::any_of(chosen.ofModules, hasEnough))
        return chosen;
    tellLeast(least);
    return {};
}

zr::SharedShape shapeOf(ZrDbObjectId id)
{
    const auto entity = openShaped(id);
    return entity ? entity->shape() : nullptr;
}

void reportFailure(Zorv::ErrorStatus status)
{
    if (status == Zorv::eCancelled)
        cancel_msg();
    else if (status != Zorv::eOk)
        say(Message::CannotCombine, zorvErrorStatusText(status));
}

// Shapes are combined first; the drawing changes when all has worked.
class Combining
{
public:
    explicit Combining(zr::SharedShape first) : m_shape(std::move(first)) {}

    // The shape held is the first operand and becomes the result, so calls can follow one another,
    // as SUBTRACT unites first and then cuts. The last argument leaves out what the held shape
    // already stands for: 1 when it came from the group's first object.
    bool withAll(zr::Combination how, const Group& others, std::size_t from = 0)
    {
        std::vector<zr::SharedShape> shapes;
        for (std::size_t i = from; i < others.size(); ++i)
            shapes.push_back(shapeOf(others[i]));
        zr::ShapeKernel* const kernel = zr::shapeKernel();
        if (!kernel)
            return take({Zorv::eModuleMissing, nullptr});
        if (how == zr::Combination::Subtract)
            return take(kernel->leftOf(m_shape, shapes));
        if (how == zr::Combination::Unite) {
            shapes.insert(shapes.begin(), m_shape);
            return take(kernel->united(shapes));
        }
        // Intersecting goes one by one, so the user can break off between two. Once nothing is
        // left in common the rest needs no computing, and that counts as success with an empty
        // shape.
        return std::ranges::all_of(shapes, [&](const zr::SharedShape& other) {
            return !m_shape || (take(kernel->combined(how, m_shape, other)) && !isBroken());
        });
    }

    const zr::SharedShape& shape() const { return m_shape; }
    void reportFailure() const { ::reportFailure(m_status); }

private:
    bool take(const zr::ShapeResult& result) // nothing may be right
    {
        // An empty result is a right answer, so its status becomes eOk and only the null shape
        // tells of it.
        m_status = result.status == Zorv::eNothingThere ? Zorv::eOk : result.status;
        m_shape = result.shape;
        return m_status == Zorv::eOk;
    }

    bool isBroken()
    {
        if (usrbrk())
            m_status = Zorv::eCancelled;
        return m_status == Zorv::eCancelled;
    }

    zr::SharedShape m_shape;
    Zorv::ErrorStatus m_status = Zorv::eOk;
};

// Surfaces no longer follow what they were made of when they are combined.
bool mayStopFollowing(const Groups& groups, const wchar_t* question)
{
    constexpr int goOn = 1001;
    const auto follows = [](ZrDbObjectId id) {
        const ZrDbObjectPointer<ZrDbSurface> surface(id);
        return surface && surface->recipe().kind != zr::SurfaceRecipe::None;
    };
    // Only surfaces that still have a recipe are worth a question, and none is put while the
    // command is driven. If the dialog can't be loaded, the command goes on.
    const bool asks = !isDriven() && std::ranges::any_of(groups, [&](const Group& group) {
        return std::ranges::any_of(group, follows);
    });
    QnHostTaskDialog dialog;
    if (!asks || !dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), question))
        return true;
    dialog.setCallback(disableSecondButtonWhenChecked);
    dialog.setUnanswered(goOn);
    return dialog.showDialog({}) == goOn;
}

// One result and what it replaces. UNION and INTERSECT put the whole group into kept; SUBTRACT
// puts there what is cut, and the tools into consumed. There has to be at least one in kept, as
// the first is read without a test.
struct Change {
    Group kept,
        consumed; // the first one that is kept gets the shape, or goes when there is none; the others go
    zr::SharedShape shape;
    zr::Piece history;             // of solids
    std::vector<Curve> lines = {}; // where surfaces cross, which share no area
};

// Null: these are regions, or the drawing keeps no histories.
zr::Piece historyOf(zr::Combination how, const Group& group, zr::Piece first = {})
{
    std::vector<zr::Piece> pieces;
    // The given piece goes first: for SUBTRACT it is the history of the bases, followed by the
    // tools.
    if (first)
        pieces.push_back(std::move(first));
    for (const ZrDbObjectId id : group)
        if (const ZrDbObjectPointer<ZrDb3dSolid> solid(id); solid && solid->recordsHistory())
            pieces.push_back(solid->asPiece());
    return pieces.size() > 1 ? zr::combinedPieces(how, pieces)
           : pieces.empty()  ? zr::Piece()
                             : pieces.front();
}

// Coloured faces stay coloured, whichever body they come from.
zr::DressedShape dressed(const Change& change)
{
    // Reads the old shapes and looks from the drawing, so it must run before any of the objects is
    // changed or erased.
    std::vector<zr::DressedShape> bodies;
    for (const Group* const group : {&change.kept, &change.consumed})
        for (const ZrDbObjectId id : *group)
            if (const auto body = openShaped(id))
                bodies.push_back({body->shape(), body->partLooks()});
    return zr::dressedAs(change.shape, bodies);
}

void tellNothingIsLeft(unsigned message)
{
    sayLoss(message);
}

void carryOut(Change& change, unsigned whenEmpty)
{
    const auto erase = [](ZrDbObjectId id) {
        if (isNeededAsOutline(id, {}))
            return;
        if (const ZrDbObjectPointer<ZrDbEntity> entity(id, ZrDb::kForWrite); entity)
            entity->erase();
    };
    const zr::DressedShape made = dressed(change);
    // A solid takes the history with its shape, other objects only the shape. With no shape, the
    // object is left as it is here and goes further down.
    if (const auto first = openShaped(change.kept.front(), ZrDb::kForWrite); first && made.shape) {
        ZrDb3dSolid* const solid = ZrDb3dSolid::cast(first.object());
        solid ? solid->setMade(made.shape, change.history) : first->setShape(made.shape);
        first->setPartLooks(made.looks);
    }
    // The lines take after the first object, so they are added while it still exists.
    for (Curve& line : change.lines)
        if (const ZrDbObjectPointer<ZrDbEntity> first(change.kept.front()); first)
            addHeirOf(*first, std::move(line));
    if (!change.shape) {
        erase(change.kept.front());
        if (change.lines.empty())
            tellNothingIsLeft(whenEmpty);
    }
    // Handing over has to come before the erasing below, while the objects are still there.
    for (const ZrDbObjectId id : change.kept)
        if (change.shape && !isNeededAsOutline(id, {change.kept.front()}))
            zrdbHandOutlineOver(id, change.kept.front());
    std::for_each(change.kept.begin() + 1, change.kept.end(), erase);
    if (change.shape)
        succeed({change.kept.begin(), change.kept.end()}, change.kept.front());
    std::ranges::for_each(change.consumed, erase);
}

struct ChangeOfModule {
    Group replaced;
    NewBodies made;
};

void carryOut(std::vector<ChangeOfModule>& changes, unsigned whenEmpty)
{
    for (ChangeOfModule& each : changes) {
        // Asked before the move, which may leave nothing to ask. The message comes only when the
        // replacing has worked.
        const bool isEmpty = each.made.empty();
        if (replaceBodies(each.replaced, std::move(each.made)) && isEmpty)
            tellNothingIsLeft(whenEmpty);
    }
}

// All groups are worked out before the first is carried out, so a failure or a break in one of
// them means that none is. Groups of one are passed over: with two solids and one region selected,
// only the solids change.
void combineAll(zr::Combination how)
{
    const auto chosen = askGroups(0, 2, how);
    if (!chosen ||
        (how == zr::Combination::Unite && !mayStopFollowing(chosen->groups, L"Zorvexa.UnionSurface")))
        return;
    std::vector<Change> changes;
    std::vector<ChangeOfModule> ofModules;
    for (const Group& group : chosen->ofModules) {
        CombinedBody body(group.front());
        if (!body.withAll(how, group, 1))
            return reportFailure(body.status());
        if (group.size() > 1)
            ofModules.push_back({group, body.take()});
    }
    for (const Group& group : chosen->groups) {
        if (group.size() < 2)
            continue;
        Combining combining(shapeOf(group.front()));
        if (!combining.withAll(how, group, 1))
            return combining.reportFailure();
        changes.push_back({group, {}, combining.shape(), historyOf(how, group)});
        // Two surfaces may cross without sharing an area; then the curves where they cross are
        // drawn instead. That is done for a pair only, and if the second is a surface, so is the
        // first, as joined solids stand behind the surfaces.
        if (!combining.shape() && group.size() == 2 && isSurface(group[1]))
            changes.back().lines =
                merged(curvesOf(zr::shapeKernel()->crossings(shapeOf(group[0]), shapeOf(group[1]))));
    }
    for (Change& change : changes)
        carryOut(change, Message::NothingInCommon);
    carryOut(ofModules, Message::NothingInCommon);
}

} // namespace

std::optional<std::vector<ZrDbObjectId>> askSolids(unsigned question, int least, Sheets surfaces)
{
    const bool takesSurfaces = surfaces == Sheets::Taken;
    const std::vector<ZrDbObjectId> selected = askWithoutMeshes(
        question, takesSurfaces ? eMeshConversionOption::Either : eMeshConversionOption::Solids);
    if (selected.empty())
        return {};
    Group solids;
    // What isn't a solid, surface or region can still count if it has an extension for slicing and
    // surfaces are taken. Regions and empty shapes are left out.
    for (const ZrDbObjectId id : selected)
        if (const auto entity = openShaped(id);
            entity ? (ZrDb3dSolid::cast(entity.object()) || (takesSurfaces && isSurface(id))) &&
                         !entity->isNull()
                   : takesSurfaces && extensionOf<ZrDbSlicePE>(id))
            solids.push_back(id);
    tellLeftOut(selected.size(), solids.size());
    if (static_cast<int>(solids.size()) >= least)
        return solids;
    tellLeast(least);
    return {};
}

std::optional<std::vector<ZrDbObjectId>> askBodies(unsigned question)
{
    std::vector<ZrDbObjectId> objects = askObjects(question);
    if (objects.empty())
        return {};
    const std::size_t selected = objects.size();
    std::erase_if(objects, [](ZrDbObjectId id) {
        return !ZrDbObjectPointer<ZrDb3dSolid>(id) && !ZrDbObjectPointer<ZrDbSubDMesh>(id) &&
               !ZrDbObjectPointer<ZrDbSurface>(id);
    });
    tellLeftOut(selected, objects.size());
    if (!objects.empty())
        return objects;
    tellLeast(1);
    return {};
}

void unionCommand()
{
    combineAll(zr::Combination::Unite);
}

void intersectCommand()
{
    combineAll(zr::Combination::Intersect);
}

// False: that failed, and the user knows.
static bool subtractBodies(const Groups& bases, Groups& tools, std::size_t& twice,
                           std::vector<ChangeOfModule>& changes)
{
    constexpr auto subtract = zr::Combination::Subtract, unite = zr::Combination::Unite;
    for (const Group& base : bases)
        for (Group& tool : tools) {
            // Taken out of the tools for good, so later bases don't meet them again either. The
            // count tells objects, since each is removed once.
            twice += std::erase_if(tool, [&](ZrDbObjectId id) { return isIn(base, id); });
            if (tool.empty() || !fitAsBodies(subtract, base.front(), tool.front()))
                continue;
            CombinedBody kept(base.front()), taken(tool.front());
            if (!taken.withAll(unite, tool, 1))
                return reportFailure(taken.status()), false;
            // The bases become one body, then the united tools are cut from it. If the tools leave
            // no body, the united bases are the result.
            if (!kept.withAll(unite, base, 1) || (taken.body() && !kept.with(subtract, *taken.body())))
                return reportFailure(kept.status()), false;
            taken.take();
            changes.push_back({base, kept.take()});
            changes.back().replaced.insert(changes.back().replaced.end(), tool.begin(), tool.end());
        }
    return true;
}

// What only touches takes nothing off either. Regions in one upright plane may lie beside each other by
// rounding.
bool areApart(const Group& some, const Group& others)
{
    // Shrinking one box by 1e-6 and swelling the other by 5e-7 means that boxes meet only when
    // they overlap by about 5e-7 or more: an overlap of 1e-6 meets, one of 4e-7 doesn't. One
    // meeting pair is enough to say that the sets aren't apart.
    constexpr double touch = 1e-6, rounding = touch / 2;
    return std::ranges::none_of(some, [&](ZrDbObjectId id) {
        ZrGeBoundBlock3d room = shapeOf(id)->box().box();
        room.swell(-touch);
        return std::ranges::any_of(others, [&](ZrDbObjectId other) {
            ZrGeBoundBlock3d theirs = shapeOf(other)->box().box();
            return !room.isDisjoint(theirs.swell(rounding));
        });
    });
}

// Boxes say little of rings and angles: what stands in a ring's hole is apart, too.
bool isSame(const zr::SharedShape& solid, const zr::SharedShape& left)
{
    const auto sizes = [](const zr::SharedShape& shape) {
        return std::pair(shape->tables().faces.size(), shape->tables().edges.size());
    };
    constexpr double little = 1e-9; // of the volume
    zr::MassProperties before, after;
    // The counts of faces and edges come first, being cheap and showing a small cut that the
    // volume hardly tells. Then the loss is measured: of a volume of 1000, less than 1e-6 counts
    // as nothing. What isn't a solid, and a null shape, gives false.
    return solid && left && solid->isSolid() && left->isSolid() && sizes(solid) == sizes(left) &&
           zr::shapeKernel()->massProperties(solid, before) == Zorv::eOk &&
           zr::shapeKernel()->massProperties(left, after) == Zorv::eOk &&
           before.volume - after.volume < little * before.volume;
}

static void tellIfJoinedApart(const Group& bases, const zr::SharedShape& left)
{
    // One object in several pieces is news only when several were joined; a single one that is cut
    // apart isn't told.
    if (bases.size() > 1 && left && left->tables().lumps.size() > 1)
        say(Message::OneSolidInPieces, static_cast<int>(left->tables().lumps.size()));
}

// Both sets become one object each. What was selected twice is kept.
void subtractCommand()
{
    const auto bases = askGroups(Message::AskSolidsToKeep, 1, zr::Combination::Subtract);
    if (!bases || !mayStopFollowing(bases->groups, L"Zorvexa.SubtractSurface"))
        return;
    auto tools = askGroups(Message::AskSolidsToSubtract, 1, zr::Combination::Subtract);
    if (!tools)
        return;
    std::vector<Change> changes;
    std::vector<ChangeOfModule> ofModules;
    std::size_t twice = 0;
    if (!subtractBodies(bases->ofModules, tools->ofModules, twice, ofModules))
        return;
    // Of the tool groups at most one can cut a given base: solids for solids and surfaces, and
    // regions only in the same plane. So a base doesn't get two changes, of which the second would
    // overwrite the first.
    for (const Group& base : bases->groups)
        for (Group& tool : tools->groups) {
            twice += std::erase_if(tool, [&](ZrDbObjectId id) { return isIn(base, id); });
            if (tool.empty() || !canCut(tool.front(), base.front()))
                continue;
            Combining combining(shapeOf(base.front()));
            if (!combining.withAll(zr::Combination::Unite, base, 1))
                return combining.reportFailure();
            // Kept before the cut, which replaces the shape held, to see below whether anything
            // came off.
            const zr::SharedShape whole = combining.shape();
            if (!combining.withAll(zr::Combination::Subtract, tool))
                return combining.reportFailure();
            // Boxes settle the simple case, and the volume is measured only when they meet. It is
            // just a message: the change is still made and the tools are used up.
            if (areApart(base, tool) || isSame(whole, combining.shape()))
                sayLoss(Message::TookNothingOff);
            tellIfJoinedApart(base, combining.shape());
            changes.push_back(
                {base, tool, combining.shape(),
                 historyOf(zr::Combination::Subtract, tool, historyOf(zr::Combination::Unite, base))});
        }
    if (twice)
        sayLoss(Message::SelectedTwice, static_cast<int>(twice));
    // Looks at the tools that are left after those selected twice are gone, so an emptied group
    // has to be tested before its first member is read.
    const bool areSurfaces = std::ranges::any_of(
        tools->groups, [](const Group& tool) { return !tool.empty() && isSurface(tool.front()); });
    if (changes.empty() && ofModules.empty())
        say(areSurfaces ? Message::SurfacesTakeNothingOff : Message::NothingSubtracted);
    for (Change& change : changes)
        carryOut(change, Message::NothingIsLeft);
    carryOut(ofModules, Message::NothingIsLeft);
}
