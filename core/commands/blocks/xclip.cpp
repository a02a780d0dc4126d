// XCLIP: references show a part of their block.
#include <algorithm>
#include <memory>
#include <optional>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "blocks/block_commands.h"
#include "blocks/message_names.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpatialFilter.h"
#include "display/display_queue.h"
#include "questions/questions.h"
#include "regeneration/append.h"
#include "requests/prompts.h"
#include "selected/document_selections.h"
#include "selected/SSet.h"
#include "selection/ZrEidSelHandler.h"
#include "variables/system_variables.h"

namespace
{
using Status = Zorv::ErrorStatus;
using References = std::vector<ZrDbObjectId>;

References pickedReferences()
{
    References ids;
    for (const ent_id& each : documentSelections()->previous)
        if (ZrDbObjectId(each.entity).objectClass()->isDerivedFrom(ZrDbBlockReference::desc()))
            ids.push_back(each.entity);
    return ids;
}

ZrDbObjectId filterOf(ZrDbObjectId reference)
{
    const ZrDbObjectPointer<ZrDbBlockReference> open(reference);
    return open ? ZrDbIndexFilterManager::getFilter(open) : ZrDbObjectId();
}

bool selectionSetContainsBoundary(const References& references)
{
    return std::any_of(references.begin(), references.end(),
                       [](ZrDbObjectId each) { return !filterOf(each).isNull(); });
}

// New boundaries

ZrGiClipBoundary inUsersPlane()
{
    ZrGiClipBoundary boundary;
    ZrGeMatrix3d toWorld;
    if (zrdbUcsMatrix(toWorld))
        boundary.toPlane = toWorld.inverse();
    return boundary;
}

ZrGePoint2d inPlane(const ZrGiClipBoundary& boundary, const ZrGePoint3d& world)
{
    const ZrGePoint3d point = boundary.toPlane * world;
    return {point.x, point.y};
}

std::optional<ZrGiClipBoundary> askRectangle()
{
    LocalPoint from, to;
    if (!askCorners(from, to).isGiven())
        return {};
    ZrGiClipBoundary boundary = inUsersPlane();
    for (const LocalPoint& corner : {from, to})
        boundary.points.push_back(inPlane(boundary, inWorld(corner)));
    return boundary;
}

std::optional<ZrGiClipBoundary> askPolygon()
{
    std::vector<LocalPoint> corners;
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

// Old polylines in the form of new ones. Null: it is something else.
std::unique_ptr<ZrDbPolyline> polylineFrom(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> object(id);
    if (const auto* const old = ZrDb2dPolyline::cast(object))
        return old->drawnPolyline();
    ZrDbEntity* copy = nullptr;
    if (!ZrDbPolyline::cast(object) || object->getTransformedCopy({}, copy) != Zorv::eOk)
        return nullptr;
    return std::unique_ptr<ZrDbPolyline>(ZrDbPolyline::cast(copy));
}

// Arcs are taken as straight lines.
std::optional<ZrGiClipBoundary> pickPolyline()
{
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
        const auto polyline =
            count < 1 ? nullptr : polylineFrom(documentSelections()->previous.begin()->entity);
        if (!polyline) {
            say(Message::NotAClipPolyline);
            continue;
        }
        ZrGiClipBoundary boundary;
        boundary.toPlane = ZrGeMatrix3d::worldToPlane(polyline->normal());
        for (unsigned i = 0; i < polyline->numVerts(); ++i) {
            ZrGePoint2d point;
            polyline->getPointAt(i, point);
            boundary.points.push_back(point);
        }
        return boundary;
    }
}

std::optional<ZrGiClipBoundary> askBoundary()
{
    bool isInverted = false;
    for (;;) {
        say(isInverted ? Message::HidesInside : Message::HidesOutside);
        const Answer answer = askWord(Message::AskClipShape, {.byDefault = L"Rectangular"});
        if (answer.is(L"Invert")) {
            isInverted = !isInverted;
            continue;
        }
        auto boundary = answer.is(L"Select")        ? pickPolyline()
                        : answer.is(L"Polygonal")   ? askPolygon()
                        : answer.is(L"Rectangular") ? askRectangle()
                                                    : std::nullopt;
        if (boundary)
            boundary->isInverted = isInverted;
        return boundary;
    }
}

Status limit(ZrDbBlockReference& reference, ZrGiClipBoundary boundary)
{
    boundary.toBlock = reference.blockTransform();
    if (!boundary.toBlock.invert())
        return Zorv::eSingular;
    auto filter = std::make_unique<ZrDbSpatialFilter>();
    if (const Status status = filter->setBoundary(boundary); status != Zorv::eOk)
        return status;
    const Status status = ZrDbIndexFilterManager::addFilter(&reference, filter.get());
    if (status == Zorv::eOk)
        filter.release()->close();
    return status;
}

// True: there is none, or the user wants another one.
bool mayReplaceBoundary(const References& references)
{
    return !selectionSetContainsBoundary(references) || askYesNo(Message::AskReplaceClip, true).is(L"Yes");
}

// Changes to what is there

template <class Change> void changeFilters(const References& references, const Change& change)
{
    for (const ZrDbObjectId each : references) {
        const ZrDbObjectPointer<ZrDbSpatialFilter> filter(filterOf(each), ZrDb::kForWrite);
        if (filter)
            change(*filter);
    }
}

// Where the boundary of a reference lies now, and back. False: its factors leave it no place.
bool findPlane(const ZrDbBlockReference& reference, const ZrGiClipBoundary& boundary, ZrGeMatrix3d& toWorld,
               ZrGeMatrix3d& toPlane)
{
    ZrGeMatrix3d fromPlane = boundary.toPlane;
    if (!fromPlane.invert())
        return false;
    toPlane = toWorld = reference.blockTransform() * boundary.toBlock * fromPlane;
    return toPlane.invert();
}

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
        return askDistance(Message::AskClipDistance, plane.height, {.isNeeded = true}).isGiven();
    }
    return !answer.isCancelled();
}

void place(const ClipPlane& plane, const ZrGeMatrix3d& toPlane, bool& isThere, double& height)
{
    if (plane.kind == ClipPlane::Kept)
        return;
    isThere = plane.kind != ClipPlane::Removed;
    height = plane.kind == ClipPlane::Through ? (toPlane * plane.point).z : plane.height;
}

void askDepth(const References& references)
{
    constexpr double leastDepth = 1e-6;
    ClipPlane front, back;
    if (!askPlane(Message::AskClipFront, front) || !askPlane(Message::AskClipBack, back))
        return;
    for (const ZrDbObjectId each : references) {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(each);
        const ZrDbObjectPointer<ZrDbSpatialFilter> filter(filterOf(each), ZrDb::kForWrite);
        if (!reference || !filter)
            continue;
        ZrGiClipBoundary boundary = filter->boundary();
        ZrGeMatrix3d toWorld, toPlane;
        if (!findPlane(*reference, boundary, toWorld, toPlane))
            continue;
        place(front, toPlane, boundary.hasFront, boundary.front);
        place(back, toPlane, boundary.hasBack, boundary.back);
        if (boundary.hasFront && boundary.hasBack && boundary.front - boundary.back < leastDepth)
            say(Message::ClipFrontBehindBack);
        else
            filter->setBoundary(boundary);
    }
}

void drawBoundaries(const References& references)
{
    for (const ZrDbObjectId each : references) {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(each);
        const ZrDbObjectPointer<ZrDbSpatialFilter> filter(filterOf(each));
        if (!reference || !filter)
            continue;
        const ZrGiClipBoundary& boundary = filter->boundary();
        ZrGeMatrix3d toWorld, toPlane;
        if (!findPlane(*reference, boundary, toWorld, toPlane))
            continue;
        const ZrGeVector3d normal = (toWorld * ZrGeVector3d::kZAxis).normal();
        const ZrGeMatrix3d toOwnPlane = ZrGeMatrix3d::worldToPlane(normal);
        auto outline = std::make_unique<ZrDbPolyline>();
        outline->setDatabaseDefaults(curDwg);
        outline->setNormal(normal);
        for (const ZrGePoint2d& corner : boundary.corners()) {
            const ZrGePoint3d point = toOwnPlane * (toWorld * ZrGePoint3d(corner.x, corner.y, 0));
            outline->setElevation(point.z);
            outline->addVertexAt(outline->numVerts(), {point.x, point.y});
        }
        outline->setClosed(true);
        ZrDb2dPolyline* old = nullptr;
        constexpr int oldPolylines = 0;
        const bool isOld =
            getSysVarInt(L"PLINETYPE") == oldPolylines && outline->convertTo(old, false) == Zorv::eOk;
        if (apndrZrDbEntity(isOld ? static_cast<ZrDbEntity*>(old) : outline.release()) != Zorv::eOk)
            return;
    }
}

void remove(const References& references)
{
    for (const ZrDbObjectId each : references) {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(each, ZrDb::kForWrite);
        if (reference)
            ZrDbIndexFilterManager::removeFilter(reference);
    }
}

void makeBoundaries(const References& references)
{
    if (!mayReplaceBoundary(references))
        return;
    while (const auto boundary = askBoundary()) {
        const auto isLimited = [&](ZrDbObjectId each) {
            const ZrDbObjectPointer<ZrDbBlockReference> reference(each, ZrDb::kForWrite);
            return !reference || limit(*reference, *boundary) == Zorv::eOk;
        };
        if (std::ranges::all_of(references, isLimited) || !refuseAndAskAgain(Message::NoClipBoundary))
            return;
    }
}

void show(const References& references)
{
    for (const ZrDbObjectId each : references) {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(each, ZrDb::kForWrite);
        if (reference)
            reference->assertWriteEnabled(); // so that undoing shows it anew, too
    }
    generateQueuedGraphics(true);
}
} // namespace

void xClip()
{
    if (ZrEidSelHandler().MakeEntitySelection() < 1) {
        if (!cancel())
            say(Message::NothingIsSelected);
        return;
    }
    const References references = pickedReferences();
    if (references.empty()) {
        say(Message::NoReferences);
        return;
    }
    for (;;) {
        const Answer answer = askWord(Message::AskClipOption, {.byDefault = L"New"});
        if (answer.isCancelled())
            return;
        if (answer.is(L"New")) {
            makeBoundaries(references);
            return show(references);
        }
        if (!selectionSetContainsBoundary(references)) {
            say(Message::NothingClipped);
            continue;
        }
        if (answer.is(L"Polyline"))
            return drawBoundaries(references);
        if (answer.is(L"Clipdepth"))
            askDepth(references);
        else if (answer.is(L"Delete"))
            remove(references);
        else
            changeFilters(references, [&](ZrDbSpatialFilter& each) { each.setIsEnabled(answer.is(L"ON")); });
        return show(references);
    }
}
