// XCLIP: references show a part of their block, and pictures a part of theirs.
#include <algorithm>
#include <memory>
#include <optional>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "blocks/block_commands.h"
#include "blocks/message_names.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbImage.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpatialFilter.h"
#include "display/display_queue.h"
#include "geometry/corners.h"
#include "geometry/samples.h"
#include "questions/questions.h"
#include "regeneration/append.h"
#include "requests/meant_places.h"
#include "requests/prompts.h"
#include "selected/document_selections.h"
#include "selected/SSet.h"
#include "selection/ZrEidSelHandler.h"
#include "variables/system_variables.h"

namespace
{
using Status = Zorv::ErrorStatus;
using Reference = ZrDbObjectPointer<ZrDbBlockReference>;
using Filter = ZrDbObjectPointer<ZrDbSpatialFilter>;
using Picture = ZrDbObjectPointer<ZrDbImage>;
using Objects = std::vector<ZrDbObjectId>;

// The test goes by class alone and opens nothing; a wipeout derives from the picture class and so
// has to be taken out by name.
bool canBeClipped(const ZrRxClass& kind) // masks are nothing but their outline
{
    return kind.isDerivedFrom(ZrDbBlockReference::desc()) ||
           (kind.isDerivedFrom(ZrDbImage::desc()) && !kind.isDerivedFrom(ZrDbWipeout::desc()));
}

// Reads the selection that MakeEntitySelection has just left behind, so nothing else may select in
// between. The order is kept, since the first object later sets the height at which the boundary
// is clicked.
Objects pickedObjects()
{
    Objects ids;
    for (const ent_id& each : documentSelections()->previous)
        if (canBeClipped(*ZrDbObjectId(each.entity).objectClass()))
            ids.push_back(each.entity);
    return ids;
}

// Takes 1,0 to the end of the lower side and 0,1 to the end of the other. Its inverse turns world
// points into fractions of the picture, in which the corners of a clip are kept.
ZrGeMatrix3d sidesOf(const ZrDbImage& picture) // from 0,0 to 1,1
{
    const auto& [origin, u, v] = picture.place();
    return ZrGeMatrix3d().setCoordSystem(origin, u, v, u.crossProduct(v).normal());
}

// An object that cannot be opened as a block reference gives a null id, just as if it had no
// filter.
ZrDbObjectId filterOf(ZrDbObjectId reference)
{
    const Reference open(reference);
    return open ? ZrDbIndexFilterManager::getFilter(open) : ZrDbObjectId();
}

bool isPicture(ZrDbObjectId object)
{
    return object.objectClass()->isDerivedFrom(ZrDbImage::desc());
}

// Being switched off does not count here: corners or a filter are enough. So a boundary that is
// off can still be found, switched on, deleted or replaced.
bool isClipped(ZrDbObjectId object)
{
    const Picture picture(object);
    return picture ? !picture->clip().corners.empty() : !filterOf(object).isNull();
}

bool selectionSetContainsBoundary(const Objects& objects)
{
    return std::ranges::any_of(objects, isClipped);
}

// New boundaries

ZrGiClipBoundary inUsersPlane()
{
    ZrGiClipBoundary boundary;
    ZrGeMatrix3d toWorld;
    // The matrix leads from the user's plane to the world, and the boundary wants the way back. If
    // there is no matrix, toPlane stays as it was constructed.
    if (zrdbUcsMatrix(toWorld))
        boundary.toPlane = toWorld.inverse();
    return boundary;
}

// The height over the plane is dropped, so a point above or below lands on the plane along its
// normal.
ZrGePoint2d inPlane(const ZrGiClipBoundary& boundary, const ZrGePoint3d& world)
{
    const ZrGePoint3d point = boundary.toPlane * world;
    return {point.x, point.y};
}

// In the user's plane. The insertion point of a reference may lie above or below all that it shows.
double heightOf(ZrDbObjectId object)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(object);
    ZrDbExtents extents;
    // An object without extents, such as a reference to an empty block, is taken to lie at the
    // current elevation.
    if (!entity || entity->getGeomExtents(extents) != Zorv::eOk || !extents.isValid())
        return getSysVarReal(L"ELEVATION");
    // All corners of the box are needed: in a tilted user plane the lowest one need not be the
    // world's minimum.
    std::vector<double> heights;
    for (const ZrGePoint3d& corner : zr::cornersOf(extents.minPoint(), extents.maxPoint()))
        heights.push_back(LocalPoint::fromWorld(corner).z);
    const auto [lowest, highest] = std::ranges::minmax(heights);
    const auto* const reference = ZrDbBlockReference::cast(entity);
    // With contents from 0 to 3, an insertion point at 1 gives 1 and one at 10 gives 3. Pictures
    // take their lowest corner.
    return reference ? std::clamp(LocalPoint::fromWorld(reference->position()).z, lowest, highest) : lowest;
}

std::optional<ZrGiClipBoundary> askRectangle()
{
    LocalPoint from, to;
    if (!askCorners(from, to).isGiven())
        return {};
    // The rectangle is kept as two opposite corners. Whoever needs the whole outline has to call
    // corners() and not read points.
    ZrGiClipBoundary boundary = inUsersPlane();
    for (const LocalPoint& corner : {from, to})
        boundary.points.push_back(inPlane(boundary, inWorld(corner)));
    return boundary;
}

std::optional<ZrGiClipBoundary> askPolygon()
{
    std::vector<LocalPoint> corners;
    // This calls the overload that fills in corners. An empty answer gets a message, a cancelled
    // one does not, and both end without a boundary.
    const Answer answer = askPolygon(corners);
    if (answer.isNothing())
        say(Message::ClipNeedsCorners);
    if (!answer.isGiven())
        return {};
    ZrGiClipBoundary boundary = inUsersPlane();
    for (const LocalPoint& corner : corners)
        boundary.points.push_back(inPlane(boundary, inWorld(corner)));
    return boundary;
}

// Round parts become chords that nobody tells from them. Nothing: it encloses no area in a plane.
std::optional<ZrGiClipBoundary> boundaryAlong(ZrDbObjectId id)
{
    constexpr double closeness = 1e-4; // to the length
    const ZrDbObjectPointer<ZrDbCurve> curve(id);
    const std::unique_ptr<ZrGeCurve3d> shape(curve ? curve->toGeCurve() : nullptr);
    const bool isPolyline = ZrDbPolyline::cast(curve) || ZrDb2dPolyline::cast(curve); // a last side shuts it
    ZrGePlane plane;
    ZrDb::Planarity planarity = ZrDb::kNotPlanar;
    // An open polyline passes, while an open arc or spline does not. Planarity has to be kPlanar,
    // because a straight line lies in many planes and frames nothing.
    if (!shape || !(isPolyline || curve->isClosed()) || curve->getPlane(plane, planarity) != Zorv::eOk ||
        planarity != ZrDb::kPlanar)
        return {};
    ZrGiClipBoundary boundary;
    const ZrGeVector3d normal = plane.normal();
    // A normal of 0,0,-1 is turned to 0,0,1, so that a curve drawn upside down gives the same
    // plane and clip depths still count upwards.
    boundary.toPlane = ZrGeMatrix3d::worldToPlane(normal.z < 0 ? -normal : normal);
    for (const ZrGePoint3d& point : zr::samplesOf(*shape, closeness * shape->length()))
        boundary.points.push_back(inPlane(boundary, point));
    // Samples of a closed curve end where they began. For a length of 100, a last point within
    // 0.01 of the first is dropped, or the outline would have a side of no length; an open
    // polyline keeps its last point.
    if (boundary.points.front().distanceTo(boundary.points.back()) <= closeness * shape->length())
        boundary.points.pop_back();
    return boundary;
}

std::optional<ZrGiClipBoundary> pickPolyline()
{
    // Asks until a usable curve is picked. Only a cancelled or empty selection leaves without one;
    // a miss or an unsuitable object gets the message and another try.
    for (;;) {
        ZrEidSelHandler selector;
        ZrEntitySelectorPrompts prompts;
        prompts.firstPrompt = prompts.addPrompt = rcCoreMsg(Message::SelectClipPolyline);
        const int count =
            selector.MakeEntitySelection(SelectionFlag::InSpace | SelectionFlag::Single, 0, prompts);
        if (selector.promptStatus() == Zorv::eCancel || !selector.hasAnswer()) {
            if (!cancel())
                say(Message::NothingIsSelected);
            return {};
        }
        if (count > 0)
            if (auto boundary = boundaryAlong(documentSelections()->previous.begin()->entity))
                return boundary;
        say(Message::NotAClipPolyline);
    }
}

// An empty height means that the points are exact places, and boundaryAround then uses them
// unchanged for each object.
struct Frame {
    ZrGiClipBoundary boundary;
    std::optional<double> height; // that it was clicked at, in the user's plane
};

// Clicks frame what is seen, so they lie level with the first object.
template <class Ask> std::optional<Frame> askLevelWith(const Objects& objects, const Ask& ask)
{
    const double height = heightOf(objects.front());
    // The elevation is faked only while the question runs; the guard takes it back on each way
    // out, also when no boundary was given.
    const ZrScopeGuard inItsPlane([&] { elevfake(height); }, elevunfake);
    const std::optional<ZrGiClipBoundary> boundary = ask();
    if (!boundary)
        return {};
    return Frame{*boundary, isClickedFreely() ? std::optional(height) : std::nullopt};
}

// As it is seen at the height of that object.
ZrGiClipBoundary boundaryAround(ZrDbObjectId object, const Frame& frame)
{
    ZrGiClipBoundary boundary = frame.boundary;
    ZrGeMatrix3d toWorld = boundary.toPlane;
    // Clicked frames alone are shifted. If the plane cannot be inverted, the boundary is passed on
    // as it was given.
    if (!frame.height || !toWorld.invert())
        return boundary;
    const double height = heightOf(object);
    for (ZrGePoint2d& each : boundary.points) {
        const ZrGePoint3d corner = LocalPoint::fromWorld(toWorld * ZrGePoint3d(each.x, each.y, 0)).numbers();
        const auto at = [&](double z) { return inWorld(LocalPoint::ofNumbers({corner.x, corner.y, z})); };
        // Say the frame was clicked at height 0 and this object lies at 5: the corner 2,3 is
        // handed over as 2,3,5 together with 2,3,0, and the place that comes back is put into the
        // boundary's plane. Thus each object may get slightly different points from one frame.
        each = inPlane(boundary, seenLevelWith(at(height), at(*frame.height)));
    }
    return boundary;
}

std::optional<Frame> askBoundary(const Objects& objects)
{
    bool isInverted = false;
    for (;;) {
        // Said anew in each round, so the user sees at once what Invert has switched.
        say(isInverted ? Message::HidesInside : Message::HidesOutside);
        const Answer answer = askWord(Message::AskClipShape, {.byDefault = L"Rectangular"});
        if (answer.is(L"Invert")) {
            isInverted = !isInverted;
            continue;
        }
        // Stays empty when the user cancels or a shape is not completed, which ends the loop in
        // makeBoundaries.
        std::optional<Frame> frame;
        if (answer.is(L"Polygonal"))
            frame = askLevelWith(objects, [] { return askPolygon(); });
        else if (answer.is(L"Rectangular"))
            frame = askLevelWith(objects, askRectangle);
        else if (const auto outline = answer.is(L"Select") ? pickPolyline() : std::nullopt)
            frame = Frame{*outline, {}};
        // The functions that ask for a shape know nothing of Invert, so it is set here for all of
        // them.
        if (frame)
            frame->boundary.isInverted = isInverted;
        return frame;
    }
}

// What follows it has to know how it was: its outline hangs on it, and tells nobody.
Reference openToClip(ZrDbObjectId object)
{
    Reference reference(object, ZrDb::kForWrite);
    // Null if the object is no block reference, and callers test for it. The assertion has to come
    // before any change to the filter, since it records the state that undo returns to.
    if (reference)
        reference->assertWriteEnabled();
    return reference;
}

Status limit(ZrDbBlockReference& reference, ZrGiClipBoundary boundary)
{
    // Stores the way from the world into the block as it is now. findPlane later joins it with the
    // transform of that time, so the boundary follows a reference that is moved, turned or scaled.
    // The boundary is a copy because this matrix differs for each reference.
    boundary.toBlock = reference.blockTransform();
    if (!boundary.toBlock.invert())
        return Zorv::eSingular;
    auto filter = std::make_unique<ZrDbSpatialFilter>();
    if (const Status status = filter->setBoundary(boundary); status != Zorv::eOk)
        return status;
    const Status status = ZrDbIndexFilterManager::addFilter(&reference, filter.get());
    // Once added, the filter belongs to the drawing and may only be closed. If adding fails, it is
    // still ours and the pointer deletes it.
    if (status == Zorv::eOk)
        filter.release()->close();
    return status;
}

Status limit(ZrDbImage& picture, const ZrGiClipBoundary& boundary)
{
    // Each corner goes from the plane of the boundary to the world and on to fractions of the
    // picture: the picture's centre becomes 0.5,0.5. The height left over is dropped, and front
    // and back planes are not carried along.
    ZrGeMatrix3d fromPlane = boundary.toPlane, toPicture = sidesOf(picture);
    if (!fromPlane.invert() || !toPicture.invert())
        return Zorv::eSingular;
    ZrDbImage::Clip clip;
    clip.isInverted = boundary.isInverted;
    for (const ZrGePoint2d& corner : boundary.corners()) {
        const ZrGePoint3d there = toPicture * fromPlane * ZrGePoint3d(corner.x, corner.y, 0);
        clip.corners.emplace_back(there.x, there.y);
    }
    return picture.setClip(std::move(clip));
}

Status limit(ZrDbObjectId object, const ZrGiClipBoundary& boundary)
{
    if (const Picture picture(object, ZrDb::kForWrite); picture)
        return limit(*picture, boundary);
    const Reference reference = openToClip(object);
    // An object that opens as neither kind counts as done, so it does not stop makeBoundaries from
    // going through the rest.
    return reference ? limit(*reference, boundary) : Zorv::eOk;
}

// True: there is none, or the user wants another one.
bool mayReplaceBoundary(const Objects& objects)
{
    return !selectionSetContainsBoundary(objects) || askYesNo(Message::AskReplaceClip, true).is(L"Yes");
}

// Changes to what is there

template <class Change> void changeClip(ZrDbImage& picture, const Change& change)
{
    // The clip is copied, changed and set as a whole, so what the change does not touch, such as
    // the corners, is kept.
    ZrDbImage::Clip clip = picture.clip();
    change(clip);
    picture.setClip(std::move(clip));
}

// The boundary itself stays, so it can be switched back later. References without a filter are
// passed over.
void switchBoundaries(const Objects& objects, bool isOn)
{
    for (const ZrDbObjectId each : objects)
        if (const Picture picture(each, ZrDb::kForWrite); picture)
            changeClip(*picture, [=](ZrDbImage::Clip& clip) { clip.isOn = isOn; });
        else if (const Reference reference = openToClip(each); reference)
            if (const Filter filter(ZrDbIndexFilterManager::getFilter(reference), ZrDb::kForWrite); filter)
                filter->setIsEnabled(isOn);
}

// Where the boundary of a reference lies now, and back. False: its factors leave it no place.
bool findPlane(const ZrDbBlockReference& reference, const ZrGiClipBoundary& boundary, ZrGeMatrix3d& toWorld,
               ZrGeMatrix3d& toPlane)
{
    ZrGeMatrix3d fromPlane = boundary.toPlane;
    if (!fromPlane.invert())
        return false;
    // Read from right to left: plane to world, world to block as it was when clipped, block to
    // world as it is now. A corner that lay at 2,3 on a reference since moved by 10 along x comes
    // out at 12,3.
    toPlane = toWorld = reference.blockTransform() * boundary.toBlock * fromPlane;
    return toPlane.invert();
}

// Kept is the default, so an empty answer to either question leaves that plane as each reference
// has it.
struct ClipPlane {
    enum Kind { Kept, Removed, Through, At };
    Kind kind = Kept;
    ZrGePoint3d point; // in the world
    double height = 0; // above the plane of the boundary
};

// False: cancelled.
bool askPlane(unsigned question, ClipPlane& plane)
{
    LocalPoint point;
    const Answer answer = askPoint(question, point);
    if (answer.isGiven())
        plane = {ClipPlane::Through, inWorld(point)};
    else if (answer.is(L"Remove"))
        plane.kind = ClipPlane::Removed;
    else if (answer.is(L"Distance")) {
        plane.kind = ClipPlane::At;
        // Without a distance the whole question counts as cancelled, and askDepth changes nothing.
        return askDistance(Message::AskClipDistance, plane.height, {.isNeeded = true}).isGiven();
    }
    return !answer.isCancelled();
}

void place(const ClipPlane& plane, const ZrGeMatrix3d& toPlane, bool& isThere, double& height)
{
    if (plane.kind == ClipPlane::Kept)
        return;
    // A point becomes a height over the plane of this very reference: with the plane at 2 and the
    // point at 5 it is 3. So one point may give each reference another height, while a typed
    // distance is the same for all.
    isThere = plane.kind != ClipPlane::Removed;
    height = plane.kind == ClipPlane::Through ? (toPlane * plane.point).z : plane.height;
}

void askDepth(const Objects& objects)
{
    constexpr double leastDepth = 1e-6;
    // Both answers are gathered before the first reference is touched, so cancelling the second
    // question leaves everything as it was.
    ClipPlane front, back;
    if (!askPlane(Message::AskClipFront, front) || !askPlane(Message::AskClipBack, back))
        return;
    for (const ZrDbObjectId each : objects) {
        const Reference reference = openToClip(each);
        const Filter filter(reference ? ZrDbIndexFilterManager::getFilter(reference) : ZrDbObjectId(),
                            ZrDb::kForWrite);
        // Pictures end up here too: they do not open as a reference, so there is no filter to
        // open.
        if (!filter)
            continue;
        ZrGiClipBoundary boundary = filter->boundary();
        ZrGeMatrix3d toWorld, toPlane;
        if (!findPlane(*reference, boundary, toWorld, toPlane))
            continue;
        place(front, toPlane, boundary.hasFront, boundary.front);
        place(back, toPlane, boundary.hasBack, boundary.back);
        // Checked after both planes are placed, since one of them may be an old one. A front and a
        // back at 3 differ by 0 and are refused; that reference keeps its filter and the others
        // are still handled.
        if (boundary.hasFront && boundary.hasBack && boundary.front - boundary.back < leastDepth)
            say(Message::ClipFrontBehindBack);
        else
            filter->setBoundary(boundary);
    }
}

std::vector<ZrGePoint2d> cornersOf(const ZrDbImage::Clip& clip)
{
    // Takes the detour over a boundary so that the corners of pictures and of references are made
    // into an outline by the same function.
    ZrGiClipBoundary boundary;
    boundary.points = clip.corners;
    return boundary.corners();
}

// The corners are flat: fractions for a picture, places in the plane of the boundary for a
// reference. Only together with toWorld do they mean places in the drawing.
struct Outline {
    std::vector<ZrGePoint2d> corners;
    ZrGeMatrix3d toWorld;
};

// Nothing for objects without a boundary, which may well be among the picked ones, as one clipped
// object is enough to get here.
std::optional<Outline> outlineOf(ZrDbObjectId object)
{
    if (const Picture picture(object); picture)
        return picture->clip().corners.empty()
                   ? std::nullopt
                   : std::optional(Outline{cornersOf(picture->clip()), sidesOf(*picture)});
    const Reference reference(object);
    const Filter filter(filterOf(object));
    ZrGeMatrix3d toWorld, toPlane;
    if (!reference || !filter || !findPlane(*reference, filter->boundary(), toWorld, toPlane))
        return {};
    return Outline{filter->boundary().corners(), toWorld};
}

void drawBoundaries(const Objects& objects)
{
    for (const ZrDbObjectId each : objects) {
        const std::optional<Outline> shown = outlineOf(each);
        if (!shown)
            continue;
        const ZrGeVector3d normal = (shown->toWorld * ZrGeVector3d::kZAxis).normal();
        // A polyline keeps its corners in the plane of its own normal, so each corner goes to the
        // world first and then into that plane.
        const ZrGeMatrix3d toOwnPlane = ZrGeMatrix3d::worldToPlane(normal);
        auto outline = std::make_unique<ZrDbPolyline>();
        outline->setDatabaseDefaults(curDwg);
        outline->setNormal(normal);
        for (const ZrGePoint2d& corner : shown->corners) {
            const ZrGePoint3d point = toOwnPlane * (shown->toWorld * ZrGePoint3d(corner.x, corner.y, 0));
            outline->setElevation(point.z);
            outline->addVertexAt(outline->numVerts(), {point.x, point.y});
        }
        outline->setClosed(true);
        ZrDb2dPolyline* old = nullptr;
        constexpr int oldPolylines = 0;
        // The conversion makes a second object and leaves the first to its pointer, which deletes
        // it. If the conversion fails, the light polyline is added instead.
        const bool isOld =
            getSysVarInt(L"PLINETYPE") == oldPolylines && outline->convertTo(old, false) == Zorv::eOk;
        if (apndrZrDbEntity(isOld ? static_cast<ZrDbEntity*>(old) : outline.release()) != Zorv::eOk)
            return;
    }
}

void remove(const Objects& objects)
{
    for (const ZrDbObjectId each : objects)
        if (const Picture picture(each, ZrDb::kForWrite); picture)
            picture->setClip({});
        else if (const Reference reference = openToClip(each); reference)
            ZrDbIndexFilterManager::removeFilter(reference);
}

void makeBoundaries(const Objects& objects)
{
    if (!mayReplaceBoundary(objects))
        return;
    while (const auto frame = askBoundary(objects)) {
        const auto isLimited = [&](ZrDbObjectId each) {
            return limit(each, boundaryAround(each, *frame)) == Zorv::eOk;
        };
        // The first object that refuses stops the round, and those before it have their new
        // boundary by then. Another round gives a new one to all, starting from the first.
        if (std::ranges::all_of(objects, isLimited) || !refuseAndAskAgain(Message::NoClipBoundary))
            return;
    }
}

// The display would not notice a changed filter by itself, so each object is marked as changed.
// Each is closed again before the queue is drawn.
void show(const Objects& objects)
{
    for (const ZrDbObjectId each : objects) {
        const ZrDbObjectPointer<ZrDbEntity> object(each, ZrDb::kForWrite);
        if (object)
            object->assertWriteEnabled(); // so that undoing shows it anew, too
    }
    generateQueuedGraphics(true);
}
} // namespace

void xClip()
{
    if (ZrEidSelHandler().MakeEntitySelection(ZrEidSelHandler::Editing, RejectBit::ForEditing) < 1) {
        if (!cancel())
            say(Message::NothingIsSelected);
        return;
    }
    const Objects objects = pickedObjects();
    if (objects.empty()) {
        say(Message::NoReferences);
        return;
    }
    // Of five picked objects with two circles among them, three remain and the user is told of
    // two.
    if (const int others = documentSelections()->previous.node_count() - static_cast<int>(objects.size());
        others > 0)
        sayLoss(Message::OthersAreNotClipped, others);
    for (;;) {
        const Answer answer = askWord(Message::AskClipOption, {.byDefault = L"New"});
        if (answer.isCancelled())
            return;
        // Stands before the test for boundaries because it is the one option that needs none.
        if (answer.is(L"New")) {
            makeBoundaries(objects);
            return show(objects);
        }
        if (!selectionSetContainsBoundary(objects)) {
            say(Message::NothingClipped);
            continue;
        }
        // Returns without show, since drawing outlines changes neither references nor pictures.
        if (answer.is(L"Polyline"))
            return drawBoundaries(objects);
        // Only if all are pictures is there nothing to ask. In a mixed selection the depth goes to
        // the references.
        if (answer.is(L"Clipdepth"))
            std::ranges::all_of(objects, isPicture) ? say(Message::PicturesHaveNoDepth) : askDepth(objects);
        else if (answer.is(L"Delete"))
            remove(objects);
        else
            switchBoundaries(objects, answer.is(L"ON"));
        return show(objects);
    }
}
