// SLICE and SECTION.
#include <algorithm>

#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "commandloop/command_loop.h"
#include "database/body_extensions.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/curve_conversion.h"
#include "database/extensions.h"
#include "database/open_objects.h"
#include "database/ZrDbTransactionManager.h"
#include "display/display_queue.h"
#include "documents/ZrApDocImpDocument.h"
#include "drawing/new_curves.h"
#include "geometry/curves3d.h"
#include "modeler/mesh.h"
#include "modeler/region.h"
#include "modeler/surface.h"
#include "modeler/surface_trims.h"
#include "questions/questions.h"
#include "reporting/command_telemetry.h"
#include "selected/document_selections.h"
#include "selected/Highlighted.h"
#include "selection/ZrEntitySelector.h"
#include "solidediting/message_names.h"
#include "solidediting/picked_parts.h"
#include "solidediting/private/cutting_plane.h"
#include "solidediting/private/made_curves.h"
#include "solidediting/private/selected_solids.h"
#include "solidediting/private/solid_pieces.h"
#include "solidediting/solid_commands.h"
#include "throat/machine.h"

namespace
{

// What remains after a cut by a plane. None means that the user cancelled, and then nothing is
// cut.
enum class Kept { Both, OneSide, None };

// Turns the plane's normal towards the side that the user wants.
Kept askSide(ZrGePlane& plane)
{
    for (;;) {
        LocalPoint point;
        const Answer answer = askPoint(Message::AskSideToKeep, point);
        if (answer.isNothing() || answer.is(L"Both"))
            return Kept::Both;
        if (!answer.isGiven())
            return Kept::None;
        const double distance = plane.signedDistanceTo(inWorld(point));
        // A point on the plane belongs to neither side, so the question comes again.
        if (std::abs(distance) > ZrGeContext::gTol.equalPoint()) {
            // From here on the kept side is the one that the normal points to: a point at distance
            // -3 turns the plane round, and its distance becomes 3.
            if (distance < 0)
                plane = ZrGePlane(plane.pointOnPlane(), -plane.normal());
            return Kept::OneSide;
        }
        say(Message::PointIsOnPlane);
    }
}

// Sorts each result into exactly one of three counts; passing beside an object is kept apart from
// a failure.
struct Tally {
    int done = 0, missed = 0, failed = 0;

    void count(Zorv::ErrorStatus status)
    {
        done += status == Zorv::eOk;
        missed += status == Zorv::ePlaneMisses;
        failed += status != Zorv::ePlaneMisses && status != Zorv::eOk;
    }
    void report() const
    {
        // The wording depends on whether others were cut.
        if (missed > 0)
            sayOfRest(done > 0, Message::SolidsMissed, missed);
        if (failed > 0)
            say(Message::SolidsFailed, failed);
    }
};

// It goes on following what the whole surface did.
bool addOtherHalf(const ZrDbSurface& surface, const zr::SharedShape& shape, const ZrGePlane& plane)
{
    auto half = std::make_unique<ZrDbSurface>();
    // Kept for its id, since ownership moves on in the next step; the object itself stays in
    // place.
    const ZrDbSurface* const made = half.get();
    // It joins the drawing with the whole shape first. Recipe and cut follow once it can be opened
    // there by its id.
    if (half->setShape(surface.shape()) != Zorv::eOk || !addHeirOf(surface, std::move(half)))
        return false;
    const ZrDbObjectPointer<ZrDbSurface> added(made->objectId(), ZrDb::kForWrite);
    // The recipe goes with the whole shape and the cut comes on top, the same order as for the
    // surface that stays.
    return added && added->setShape(surface.shape(), surface.recipe()) == Zorv::eOk &&
           added->setCut(shape, zr::cutAlong(plane)) == Zorv::eOk;
}

Zorv::ErrorStatus sliceSurface(ZrDbObjectId id, const ZrGePlane& plane, bool keepsBoth)
{
    const zr::SharedShape whole = shapeOfAny(id);
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    if (!whole || !kernel)
        return Zorv::eModuleMissing;
    // The same plane with its normal reversed, which makes the kernel keep the opposite half.
    const ZrGePlane back(plane.pointOnPlane(), -plane.normal());
    // Both halves are worked out even when one is kept. If either can't be had, the surface hasn't
    // been touched yet.
    const zr::ShapeResult kept = kernel->cut(whole, plane), other = kernel->cut(whole, back);
    for (const zr::ShapeResult* const each : {&kept, &other})
        if (each->status != Zorv::eOk)
            return each->status;
    const ZrDbObjectPointer<ZrDbSurface> surface(id, ZrDb::kForWrite);
    if (!surface)
        return surface.openStatus();
    // Before the cut below, because the other half copies the shape and recipe of the surface
    // while it is whole.
    if (keepsBoth && !addOtherHalf(*surface, other.shape, back))
        return Zorv::eFailed;
    return surface->setCut(kept.shape, zr::cutAlong(plane));
}

// Of a module: what it has cut off becomes objects like it.
std::vector<ZrDbObjectId> addPieces(ZrDbObjectId body, NewBodies pieces)
{
    std::vector<ZrDbObjectId> ids;
    for (std::unique_ptr<ZrDbEntity>& each : pieces) {
        // The id is read through this after the owner has been moved away.
        const ZrDbEntity* const piece = each.get();
        // Opens the body anew for each piece, so the caller must have closed its own writing
        // access. Pieces that can't be added are missing from the answer.
        if (const ZrDbObjectPointer<ZrDbEntity> like(body); like && addHeirOf(*like, std::move(each)))
            ids.push_back(piece->objectId());
    }
    return ids;
}

Zorv::ErrorStatus sliceBody(ZrDbObjectId id, const ZrGePlane& plane, bool keepsBoth)
{
    NewBodies others;
    ZrDbObjectPointer<ZrDbEntity> body(id, ZrDb::kForWrite);
    const Zorv::ErrorStatus status =
        body ? extensionOf<ZrDbSlicePE>(id)->slice(*body, plane, keepsBoth, others) : body.openStatus();
    // Closed before addPieces() opens the same body for reading.
    body.close();
    if (status == Zorv::eOk)
        addPieces(id, std::move(others));
    return status;
}

// Modules are asked first, then surfaces; what remains must be a solid, and anything else ends
// with the status of the failed opening.
Zorv::ErrorStatus slice(ZrDbObjectId id, const ZrGePlane& plane, bool keepsBoth)
{
    if (extensionOf<ZrDbSlicePE>(id))
        return sliceBody(id, plane, keepsBoth);
    if (ZrDbObjectPointer<ZrDbSurface>(id))
        return sliceSurface(id, plane, keepsBoth);
    const ZrDbObjectPointer<ZrDb3dSolid> solid(id, ZrDb::kForWrite);
    if (!solid)
        return solid.openStatus();
    // getSlice() changes the solid in place, so its shape is saved for the case that the other
    // half can't be added.
    const zr::SharedShape whole = solid->shape();
    ZrDb3dSolid* half = nullptr;
    const Zorv::ErrorStatus status = solid->getSlice(plane, keepsBoth, half);
    std::unique_ptr<ZrDb3dSolid> other(half);
    // Without a second half, whether it wasn't wanted or the cut failed, the status tells
    // everything.
    if (!other || addHeirOf(*solid, std::move(other)))
        return status;
    solid->setShape(whole); // one half alone would be a loss
    return Zorv::eFailed;
}

Zorv::ErrorStatus addSection(const ZrDb3dSolid& solid, const ZrGePlane& plane)
{
    ZrDbRegion* section = nullptr;
    if (const Zorv::ErrorStatus status = solid.getSection(plane, section); status != Zorv::eOk)
        return status;
    section->setDatabaseDefaults();
    // Ownership of the new region passes to the drawing here.
    return addToDrawing(std::unique_ptr<ZrDbEntity>(section)) ? Zorv::eOk : Zorv::eFailed;
}

// A plane that passes close beside a corner cuts off next to nothing there.
void leaveOutSpecks(std::vector<Curve>& lines)
{
    constexpr double least = 1e-5; // of the longest
    double longest = 0;
    for (const Curve& line : lines)
        longest = std::max(longest, lengthOf(*line));
    std::erase_if(lines, [=](const Curve& line) { return lengthOf(*line) < least * longest; });
}

// What isn't closed has lines for a section.
Zorv::ErrorStatus addSection(const ZrDbSurface& surface, const ZrGePlane& plane)
{
    if (surface.isNull() || !zr::shapeKernel())
        return Zorv::eNullObject;
    const ZrGeVector3d up = zr::lookingUp(plane.normal());
    std::vector<Curve> lines =
        mergedInPlane(curvesOf(zr::shapeKernel()->sectionLines(surface.shape(), plane), &up));
    // After merging, since a long line may arrive in short parts that must not be taken for
    // specks.
    leaveOutSpecks(lines);
    // Noted before the loop moves the lines away.
    const bool isMet = !lines.empty();
    for (Curve& line : lines)
        if (!addToDrawing(std::move(line)))
            return Zorv::eFailed;
    return isMet ? Zorv::eOk : Zorv::ePlaneMisses;
}

// A mesh that can become a solid gives a region, and one that can't is tried as a surface and
// gives lines. The mesh stays as it is; the converted body lives until its section has been added.
Zorv::ErrorStatus addSection(const ZrDbSubDMesh& mesh, const ZrGePlane& plane)
{
    ZrDb3dSolid* solid = nullptr;
    if (mesh.convertToSolid(false, true, solid) == Zorv::eOk)
        return addSection(*std::unique_ptr<ZrDb3dSolid>(solid), plane);
    ZrDbSurface* surface = nullptr;
    const Zorv::ErrorStatus status = mesh.convertToSurface(false, true, surface);
    return status == Zorv::eOk ? addSection(*std::unique_ptr<ZrDbSurface>(surface), plane) : status;
}

Zorv::ErrorStatus addSection(ZrDbObjectId id, const ZrGePlane& plane)
{
    const ZrDbObjectPointer<ZrDbEntity> body(id);
    if (const auto* const mesh = ZrDbSubDMesh::cast(body.object()))
        return addSection(*mesh, plane);
    if (const auto* const surface = ZrDbSurface::cast(body.object()))
        return addSection(*surface, plane);
    // What is neither mesh nor surface is cast to a solid unchecked, so callers may pass no other
    // kinds.
    return body ? addSection(static_cast<const ZrDb3dSolid&>(*body), plane) : body.openStatus();
}

// Empty: it isn't cut.
std::vector<ZrDbObjectId> cutBySurface(ZrDbObjectId solid, const zr::SharedShape& surface)
{
    // Two ways to the same answer: modules cut their own bodies, everything else is split by the
    // kernel.
    if (const auto* const module = extensionOf<ZrDbSlicePE>(solid)) {
        // A carrier for the shape, since modules expect a surface object; it isn't added to the
        // drawing.
        ZrDbSurface cutter;
        cutter.setShape(surface);
        NewBodies others;
        ZrDbObjectPointer<ZrDbEntity> body(solid, ZrDb::kForWrite);
        const bool isCut = body && module->sliceBySurface(*body, cutter, others) == Zorv::eOk;
        // As in sliceBody(), addPieces() has to open it again.
        body.close();
        std::vector<ZrDbObjectId> pieces =
            isCut ? addPieces(solid, std::move(others)) : std::vector<ZrDbObjectId>();
        // The object that was cut is a piece as well, and comes last.
        if (isCut)
            pieces.push_back(solid);
        return pieces;
    }
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    const zr::SharedShape shape = shapeOfAny(solid);
    // A surface selected along with the others may be the cutter itself; it isn't split by its own
    // shape.
    return kernel && shape && shape != surface ? partSolid(solid, kernel->split(shape, surface))
                                               : std::vector<ZrDbObjectId>();
}

// What is left is still the object that was cut: fields tell of that, and groups hold it.
ZrDbObjectId leftOf(ZrDbObjectId whole, ZrDbObjectId kept)
{
    // If the whole was clicked on, an empty id is opened, both casts give null, and `kept` is
    // returned unchanged.
    const ZrDbObjectPointer<ZrDbEntity> piece(kept == whole ? ZrDbObjectId() : kept);
    const auto* const left = dynamic_cast<const ZrDbShapedEntity*>(piece.object());
    const ZrDbObjectPointer<ZrDbEntity> body(left ? whole : ZrDbObjectId(), ZrDb::kForWrite);
    auto* const cut = dynamic_cast<ZrDbShapedEntity*>(body.object()); // modules have bodies of their own
    // `cut` is null whenever `left` is, as the body isn't opened then, so `left` can be used
    // behind the test.
    const bool isTaken =
        cut && cut->setShape(left->shape()) == Zorv::eOk && cut->setPartLooks(left->partLooks()) == Zorv::eOk;
    // Answering with the whole makes the caller erase the clicked piece, whose shape now lives on
    // in the original.
    return isTaken ? whole : kept;
}

// What the user clicks on stays alone. Enter keeps all. False: cancelled.
bool keepsOne(ZrDbObjectId whole, const std::vector<ZrDbObjectId>& pieces)
{
    for (;;) {
        // The new pieces must be on the screen before the user can click on one.
        synchZorvDisplay(true);
        EntityPick pick;
        // Enter gives no object but isn't a cancellation, so it answers true and all pieces stay.
        if (const Answer answer = askObject(Message::AskPieceToKeep, pick); !answer.isGiven())
            return !answer.isCancelled();
        if (std::ranges::find(pieces, pick.entry.entity) == pieces.end()) {
            refuseAnswer(Message::IsNoPiece);
            continue;
        }
        // Before the loop that erases, because the shape is read from the clicked piece. With A
        // cut into A, B and C and a click on C, A takes C's shape, and B and C go.
        const ZrDbObjectId kept = leftOf(whole, pick.entry.entity);
        for (const ZrDbObjectId id : pieces)
            if (const ZrDbObjectPointer<ZrDbEntity> piece(id, ZrDb::kForWrite); piece && id != kept)
                piece->erase();
        return true;
    }
}

void sliceBySurface(const std::vector<ZrDbObjectId>& solids, const zr::SharedShape& surface)
{
    int missed = 0;
    ZrDbTransactionManager& transactions = *GetDocGlobals()->document()->transactionManager();
    for (const ZrDbObjectId id : solids) {
        // Each object has a transaction of its own: cancelling the question undoes its cut, while
        // those dealt with before keep theirs.
        transactions.startTransaction();
        const std::vector<ZrDbObjectId> pieces = cutBySurface(id, surface);
        if (!pieces.empty() && !keepsOne(id, pieces)) { // this one stays whole, as those behind it
            transactions.abortTransaction();
            return;
        }
        transactions.endTransaction();
        // No pieces means that the surface didn't divide this one, and no question was asked.
        missed += pieces.empty();
    }
    if (missed > 0)
        say(Message::SurfaceMisses, missed);
}

} // namespace

// What was selected stands out meanwhile.
template <class Ask> static auto askAboutSelected(const Ask& ask)
{
    // Lives until the question has been answered, then the highlighting ends with it.
    const AllHighlighted shown(documentSelections()->previous);
    return ask();
}

void sliceCommand()
{
    const auto solids = askSolids(Message::AskSolidsToSlice, 1, Sheets::Taken);
    // Cancelled at the selection, the cutter stays empty; that leads through the tests below to
    // the return without a further question.
    Cutter cutter = solids ? askAboutSelected(askSliceCutter) : Cutter();
    // A surface has no side to ask for beforehand. There the user picks the piece to keep after
    // each cut.
    if (cutter.surface)
        return sliceBySurface(*solids, cutter.surface);
    std::optional<ZrGePlane>& plane = cutter.plane;
    const Kept kept = plane ? askAboutSelected([&] { return askSide(*plane); }) : Kept::None;
    if (kept == Kept::None)
        return;
    Tally tally;
    // A plane came out of the questions, so the selection is known to exist here.
    for (const ZrDbObjectId id : *solids) {
        tally.count(slice(id, *plane, kept == Kept::Both));
        // Looked at after each object, so the one in progress is finished; the report is dropped.
        if (usrbrk())
            return cancel_msg();
    }
    tally.report();
}

void sectionCommand()
{
    const auto solids = askBodies(0);
    // The plane stays empty if the selection was cancelled, so one test covers both questions.
    const auto plane = solids ? askAboutSelected(askSectionPlane) : std::nullopt;
    if (!plane)
        return;
    Tally tally;
    for (const ZrDbObjectId id : *solids) {
        // The kind of object picks the overload, and the bodies themselves stay uncut.
        tally.count(addSection(id, *plane));
        if (usrbrk())
            return cancel_msg();
    }
    tally.report();
}
