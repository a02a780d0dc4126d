// XEDGES makes curves of edges, IMPRINT edges of curves.
#include "application/say.h"
#include "database/body_extensions.h"
#include "database/curve_conversion.h"
#include "database/extensions.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "display/display_queue.h"
#include "drawing/new_curves.h"
#include "geometry/nurbs.h"
#include "modeler/mesh.h"
#include "questions/questions.h"
#include "selected/document_selections.h"
#include "selected/selection_codes.h"
#include "selection/forced_parts.h"
#include "selection/ZrEidSelHandler.h"
#include "selection/ZrEntitySelector.h"
#include "solidediting/message_names.h"
#include "solidediting/picked_parts.h"
#include "solidediting/solid_commands.h"
#include "surfaces/bodies.h"

namespace
{
// Those of meshes can be joined and bent, so they are polylines.
std::unique_ptr<ZrGeCurve3d> asPolyline(const ZrGeCurve3d& edge)
{
    return edge.type() == ZrGe::kPolyline3d
               ? std::unique_ptr<ZrGeCurve3d>(edge.copy())
               : std::make_unique<ZrGePolyline3d>(std::vector{edge.startPoint(), edge.endPoint()});
}

// Solids, surfaces, regions and meshes have some.
std::vector<std::unique_ptr<ZrGeCurve3d>> edgesOf(const ZrDbEntity& entity)
{
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    const bool isMesh = entity.isKindOf(ZrDbSubDMesh::desc());
    if (isMesh || dynamic_cast<const ZrDbShapedEntity*>(&entity))
        entity.getEdges(edges);
    if (isMesh)
        for (auto& edge : edges)
            edge = asPolyline(*edge);
    return edges;
}
// With Ctrl the user picks some of them, or faces.
std::vector<std::unique_ptr<ZrGeCurve3d>> chosenOf(const ZrDbEntity& entity, const ent_id& entry)
{
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges = edgesOf(entity), chosen;
    if (!entry.hasParts())
        return edges;
    ZrArray<long long> markers;
    for (const subent_id& part : *entry.parts)
        entity.getGsMarkersAtSubentPath(ZrDbFullSubentPath(entry.entity, part.id), markers);
    for (std::size_t i = 0; i < edges.size(); ++i)
        if (markers.contains(static_cast<long long>(i) + 1))
            chosen.push_back(std::move(edges[i]));
    return chosen;
}
} // namespace

void xedgesCommand()
{
    ZrEntitySelectorPrompts prompts;
    prompts.firstPrompt = rcCoreMsg(Message::AskSolidsForEdges);
    const PiecesAreNoAnswer facesFirst;
    if (ZrEidSelHandler().MakeEntitySelection(SelectionFlag::InSpace | SelectionFlag::OffersParts,
                                              RejectBit::ForReading, prompts) < 1)
        return;
    int count = 0, without = 0;
    for (const ent_id& each : documentSelections()->previous) {
        std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
        if (const ZrDbObjectPointer<ZrDbEntity> entity(each.entity); entity)
            edges = chosenOf(*entity, each);
        without += edges.empty();
        for (const auto& edge : edges)
            if (ZrDbCurve* copy = nullptr; zrdbConvertGelibCurveToZrDbCurve(*edge, copy) == Zorv::eOk) {
                copy->setDatabaseDefaults();
                count += addToDrawing(std::unique_ptr<ZrDbEntity>(copy));
            }
    }
    if (count > 0 && without > 0)
        sayLoss(Message::ObjectsLeftOut, without);
    sayDone(Message::EdgesCopied, count);
}

namespace
{
ZrDbObjectId askTarget()
{
    PickedPart part;
    ZrDbObjectId clicked;
    while (
        pickPart(PartKind::Edge, Message::AskImprintTarget, part, FacesOf::SurfacesToo, &clicked).isGiven()) {
        if (extensionOf<ZrDbImprintPE>(clicked))
            return clicked;
        if (!part.solid.isNull())
            return part.solid;
        say(Message::NotASolid);
    }
    return {};
}

// What the object would leave there: itself, its border, or where it meets the body.
zr::FaceCurves linesOn(const zr::SharedShape& body, ZrDbObjectId object)
{
    zr::FaceCurves lines;
    const ZrDbObjectPointer<ZrDbEntity> entity(object);
    ZrGeCurve3d* made = nullptr;
    if (const ZrDbCurve* const curve = ZrDbCurve::cast(entity.object())) {
        if (zrdbConvertZrDbCurveToGelibCurve(curve, made) == Zorv::eOk)
            lines.emplace_back(made);
        return lines;
    }
    if (const zr::SharedShape shape = shapeOfAny(object))
        lines = zr::shapeKernel()->crossings(body, shape);
    const bool isFlat = entity && !hasFaces(object, FacesOf::SurfacesToo); // regions, 2D solids, 3D faces
    if (zr::FaceCurves border; isFlat && entity->getEdges(border) == Zorv::eOk)
        std::ranges::move(border, std::back_inserter(lines));
    return lines;
}

bool imprint(ZrDbObjectId target, ZrDbObjectId object)
{
    if (const auto* const module = extensionOf<ZrDbImprintPE>(target)) {
        const ZrDbObjectPointer<ZrDbEntity> body(target, ZrDb::kForWrite), lines(object);
        return body && lines && module->imprint(*body, *lines) == Zorv::eOk;
    }
    const zr::SharedShape body = shapeOfAny(target);
    const zr::FaceCurves lines = body ? linesOn(body, object) : zr::FaceCurves();
    zr::Curves curves;
    for (const auto& line : lines)
        curves.push_back(line.get());
    if (curves.empty())
        return false;
    const zr::ShapeResult result = zr::shapeKernel()->imprinted(body, curves);
    const ZrDbObjectPointer<ZrDbEntity> entity(target, ZrDb::kForWrite);
    auto* const shaped = dynamic_cast<ZrDbShapedEntity*>(entity.object());
    return result.shape && shaped && shaped->setShape(result.shape) == Zorv::eOk;
}
} // namespace

void imprintCommand()
{
    const ZrDbObjectId target = askTarget();
    const wchar_t* usual = L"No";
    for (EntityPick pick; !target.isNull(); pick = {}) {
        if (!askObject(Message::AskToImprint, pick).isGiven())
            return;
        if (pick.entry.entity == target) {
            say(Message::ImprintsItself);
        } else if (!imprint(target, pick.entry.entity)) {
            say(Message::CannotImprint);
        } else {
            const Answer answer = askWord(Message::AskToErase, {.byDefault = usual});
            const bool erases = answer.is(L"Yes");
            if (answer.isOption())
                usual = erases ? L"Yes" : L"No";
            if (const ZrDbObjectPointer<ZrDbEntity> source(pick.entry.entity, ZrDb::kForWrite);
                source && erases)
                source->erase();
            synchZorvDisplay(true);
        }
    }
}
