// PROJECTGEOMETRY: what points and curves throw on a solid, a surface or a region. Closed curves may cut
// surfaces at the same time.
#include <algorithm>
#include <span>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbPoint.h"
#include "drawing/new_curves.h"
#include "geometry/curves3d.h"
#include "modeler/region.h"
#include "modeler/surface.h"
#include "modeler/surface_trims.h"
#include "pal/workers.h"
#include "questions/questions.h"
#include "selected/document_selections.h"
#include "selection/ZrEidSelHandler.h"
#include "solidediting/message_names.h"
#include "solidediting/picked_parts.h"
#include "solidediting/private/made_curves.h"
#include "solidediting/solid_commands.h"
#include "throat/machine.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"

namespace
{
using Borrowed = std::vector<const ZrGeCurve3d*>;

// The pointers stay owned by `curves`, which must outlive the answer.
Borrowed borrowed(const zr::FaceCurves& curves)
{
    Borrowed all;
    for (const auto& curve : curves)
        all.push_back(curve.get());
    return all;
}

// How far a body must reach to go through both, wherever they lie.
double reachAcross(const ZrDbEntity& source, const ZrDbExtents& target)
{
    ZrDbExtents own;
    source.getGeomExtents(own);
    // With a source that ends at x = 0 and a target from x = 10 to 20, this is 2 * (20 + 10) = 60.
    return 2 *
           (own.maxPoint().distanceTo(target.maxPoint()) + target.minPoint().distanceTo(target.maxPoint()));
}

// Seen along the way. Fences round a plot reach beyond what was surveyed of the ground.
bool endsBeforeItsSource(const ZrDbCurve& projected, const ZrDbCurve& source, const ZrGeVector3d& way)
{
    constexpr double rounding = 1e-3; // units
    ZrGePoint3d start, end, from, to;
    // A curve that can't tell both its ends, on either side, isn't reported as cut off.
    if (projected.getStartPoint(start) != Zorv::eOk || projected.getEndPoint(end) != Zorv::eOk ||
        source.getStartPoint(from) != Zorv::eOk || source.getEndPoint(to) != Zorv::eOk)
        return false;
    // The length of the cross product with a unit vector leaves out what lies along the way: (3,
    // 4, 12) seen along z is 5 apart.
    const auto apart = [across = way.normal()](const ZrGePoint3d& a, const ZrGePoint3d& b) {
        return (b - a).crossProduct(across).length();
    };
    // Either end of the source will do, as the projected curve may run the other way round.
    const auto isAtEnd = [&](const ZrGePoint3d& place) {
        return std::min(apart(place, from), apart(place, to)) < rounding;
    };
    // A projected curve that closes on itself has no ends to judge by. Otherwise one end away from
    // both ends of the source is enough.
    return apart(start, end) > rounding && !(isAtEnd(start) && isAtEnd(end));
}

// One run of the command: run() asks for sources, target and direction, then projects in batches
// and adds the results one by one. The target is held by its id and its shape is fetched anew for
// each batch and each source, so that a trimmed surface is seen as it has become.
class Projection
{
public:
    void run()
    {
        m_trims = getSysVarInt(L"SURFACEAUTOTRIM") == 1;
        say(Message::TrimNow, m_trims ? 1 : 0);
        // The option for the direction can be chosen in the first two questions as well, so it is
        // asked for here just when it is still zero.
        if (!askSources() || !askTarget() || (m_direction.isZeroLength() && !askDirection()))
            return;
        int projected = 0, pieces = 0, trimmed = 0, cutOff = 0;
        // With 8 workers, 32 sources are projected together when nothing is trimmed.
        const std::size_t atOnce =
            m_trims ? 1 : 4 * zr::workerCount(); // what one has cut out is missing for the next
        // The user's break is looked for between batches; a batch that has begun is added to its
        // end.
        for (std::size_t i = 0; i < m_sources.size() && !usrbrk(); i += atOnce)
            for (const Source& source :
                 projectedSideBySide(std::span<const ZrDbObjectId>(m_sources).subspan(i), atOnce)) {
                const Outcome outcome = add(source);
                // A source counts once here, however many pieces it became.
                projected += outcome.pieces > 0;
                pieces += outcome.pieces;
                trimmed += outcome.isTrimmed;
                cutOff += outcome.isCutOff;
            }
        sayDone(Message::ObjectsProjected, projected);
        // Three sources that became five pieces are worth a word; three that became three are not.
        if (pieces > projected)
            say(Message::ProjectedInPieces, pieces);
        if (cutOff > 0)
            say(Message::ProjectedInPart, cutOff);
        if (m_trims)
            say(Message::SurfacesTrimmed, trimmed);
        // After a break this includes the sources that were not reached.
        if (const int missed = static_cast<int>(m_sources.size()) - projected; missed > 0)
            sayLoss(Message::ObjectsNotProjected, missed);
    }

private:
    // What the workers need and what they give back for one source. Both lists stay empty for a
    // point, which add() projects by rays instead.
    struct Source {
        ZrDbObjectId id;
        zr::FaceCurves edges, projected;
    };
    struct Outcome {
        int pieces = 0; // that it became
        bool isTrimmed = false;
        bool isCutOff = false; // where the target ends
    };

    // The direction may be given first, in place of objects.
    bool askSources()
    {
        ZrEntitySelectorPrompts prompts;
        prompts.firstPrompt = rcCoreMsg(Message::AskToProject);
        prompts.keywords = rcCoreOptions(Message::AskToProject);
        // Asked again as long as nothing usable was selected; a selection with at least one curve
        // or point is enough to go on.
        while (m_sources.empty()) {
            ZrEidSelHandler selector;
            const int count =
                selector.MakeEntitySelection(SelectionFlag::InSpace, RejectBit::ForEditing, prompts);
            if (selector.promptStatus() == Zorv::eKeyword) {
                // Cancelling the question for the direction cancels the command, too.
                if (!askDirection())
                    return false;
                continue;
            }
            if (count < 1)
                return false;
            int others = 0;
            // The class is read from the id, so nothing has to be opened here.
            for (const ent_id& each : documentSelections()->previous)
                if (const ZrRxClass* const kind = each.entity.objectClass();
                    kind &&
                    (kind->isDerivedFrom(ZrDbCurve::desc()) || kind->isDerivedFrom(ZrDbPoint::desc())))
                    m_sources.push_back(each.entity);
                else
                    ++others;
            if (others > 0)
                sayOfRest(!m_sources.empty(),
                          others == 1 ? Message::OneNotProjectable : Message::SomeNotProjectable, others);
        }
        return true;
    }

    bool askTarget()
    {
        for (;;) {
            EntityPick pick;
            const Answer answer = askObject(Message::AskProjectionTarget, pick);
            // The option leads to the direction and back to this question; cancelled there, the
            // command ends.
            if (answer.isOption() && !askDirection())
                return false;
            if (answer.isOption())
                continue;
            if (!answer.isGiven())
                return false;
            // What has no shape can't be projected onto, so the user is told and asked again.
            if (shapeOfAny(pick.entry.entity)) {
                m_target = pick.entry.entity;
                return true;
            }
            say(Message::NothingToProjectOnto);
        }
    }

    // False: cancelled.
    bool askDirection()
    {
        // Zero stands for unanswered. Two equal points, or a point at the origin itself, leave it
        // zero and bring the question back.
        m_direction = {};
        while (m_direction.isZeroLength())
            if (!takeDirection())
                return false;
        return true;
    }

    // A point tells it as seen from the origin.
    bool takeDirection()
    {
        LocalPoint point;
        const LocalPoint origin = inUsersPlane({});
        const Answer answer =
            askPoint(Message::AskProjection, point, {.from = origin, .height = ClickedHeight::OfFromIfFree});
        // Enter means the same as the view: away from the eye, hence the minus.
        if (answer.isNothing() || answer.is(L"View"))
            m_direction = -GetCurVP()->settings().view.direction;
        else if (answer.is(L"Ucs"))
            m_direction = -inWorld(localUp);
        else if (answer.is(L"Points"))
            m_direction = askDirectionByPoints().value_or(ZrGeVector3d());
        else if (answer.isGiven())
            m_direction = inWorld(point - origin);
        // An answer that gave no direction isn't a cancellation; the loop in askDirection() sees
        // the zero vector and asks again.
        return !answer.isCancelled();
    }

    // Takes up to `most` of the ids from the front, fewer for the last batch. Entities are opened
    // and their edges read one after another; the workers then touch nothing but the kernel. The
    // answer has the order of the ids.
    std::vector<Source> projectedSideBySide(std::span<const ZrDbObjectId> ids, std::size_t most) const
    {
        std::vector<Source> sources;
        for (const ZrDbObjectId id : ids.first(std::min(most, ids.size()))) {
            Source& source = sources.emplace_back(id);
            // What can't be opened stays in the list without edges, so that the order and the
            // count still fit the ids.
            if (const ZrDbObjectPointer<ZrDbEntity> entity(id); entity && !ZrDbPoint::cast(entity.object()))
                entity->getEdges(source.edges);
        }
        zr::ShapeKernel* const kernel = zr::shapeKernel();
        const zr::SharedShape shape = shapeOfAny(m_target);
        // Without a kernel or a shape the projections stay empty, and add() answers with no
        // pieces.
        if (kernel && shape)
            zr::parallel(sources.size(), [&](std::size_t i) {
                // Each worker writes to its own entry, so no lock is needed here.
                if (!sources[i].edges.empty())
                    sources[i].projected = kernel->projected(shape, borrowed(sources[i].edges), m_direction);
            });
        return sources;
    }

    // Brings one source into the drawing. Runs after the workers are done, as it writes to the
    // drawing and, when trimming, to the target.
    Outcome add(const Source& found)
    {
        zr::ShapeKernel* const kernel = zr::shapeKernel();
        const zr::SharedShape shape = shapeOfAny(m_target);
        const ZrDbObjectPointer<ZrDbEntity> source(found.id);
        if (!kernel || !shape || !source)
            return {};
        if (const ZrDbPoint* const point = ZrDbPoint::cast(source.object()))
            return {projectPoint(*kernel, shape, point->position())};
        // Joined before they are counted: a curve that crosses several faces arrives in parts but
        // should be one piece.
        std::vector<Curve> curves = chained(merged(curvesOf(found.projected)));
        const int pieces = static_cast<int>(curves.size());
        const ZrDbCurve* const whole = ZrDbCurve::cast(source.object());
        // Must come before the loop below, which moves the curves away. Sources that aren't curves
        // themselves, and those that fell apart, aren't judged.
        const bool isCutOff = pieces == 1 && whole && endsBeforeItsSource(*curves[0], *whole, m_direction);
        for (Curve& curve : curves)
            addToDrawing(std::move(curve));
        // A source that left nothing on the target doesn't cut it either.
        return {pieces, pieces > 0 && m_trims && trim(*kernel, shape, *source, borrowed(found.edges)),
                isCutOff};
    }

    // How many points it became.
    int projectPoint(zr::ShapeKernel& kernel, const zr::SharedShape& shape, const ZrGePoint3d& from) const
    {
        std::vector<ZrGePoint3d> places;
        // Rays go both ways, so it doesn't matter on which side of the target the point lies. A
        // point on the target itself can be hit by both, hence the comparison of places.
        for (const ZrGeVector3d& way : {m_direction, -m_direction})
            for (const zr::RayHit& hit : kernel.rayHits(shape, from, way.normal()))
                if (std::ranges::none_of(places, [&](const auto& p) { return p.isEqualTo(hit.point); }))
                    places.push_back(hit.point);
        for (const ZrGePoint3d& place : places)
            addToDrawing(pointAt(place));
        return static_cast<int>(places.size());
    }

    // Closed curves cut out what lies within them. Solids stay whole.
    bool trim(zr::ShapeKernel& kernel, const zr::SharedShape& shape, const ZrDbEntity& source,
              const Borrowed& edges) const
    {
        // A solid gets no areas, so the loop below doesn't run, `left` is still `shape`, and the
        // answer is false.
        const std::vector<zr::SharedShape> areas = shape->isSolid() ? decltype(areas)() : kernel.areas(edges);
        // A vector of that length along the direction, whatever length the direction itself has.
        const ZrGeVector3d way = m_direction.normal() * reachAcross(source, shape->box());
        std::vector<Cut> cuts;
        zr::SharedShape left = shape;
        for (const zr::SharedShape& area : areas) {
            // Moved back by `way` and then drawn out by twice that, the tool reaches equally far
            // to both sides of the source, so the target may lie before or behind it.
            const zr::ShapeResult before = kernel.transformed(area, ZrGeMatrix3d::translation(-way));
            const zr::ShapeResult tool =
                before.shape ? kernel.extruded(before.shape, way * 2) : zr::ShapeResult();
            // Every cut starts from what the one before has left. Once a step fails, `left` is
            // null and stays null for the remaining areas.
            left = tool.shape && left ? kernel.combined(zr::Combination::Subtract, left, tool.shape).shape
                                      : nullptr;
            cuts.push_back({left, tool.shape});
        }
        // The target is written to after all cuts have been worked out, so a failed one leaves it
        // untouched. The same pointer as before means that there was nothing to cut with.
        return left && left != shape && cutOut(cuts);
    }

    // A tool and the shape that remains after it, in the order of cutting; cutOut() has to hand
    // them on in that order.
    struct Cut {
        zr::SharedShape left, tool;
    };

    // Surfaces go on following what they are made of, with the holes.
    bool cutOut(const std::vector<Cut>& cuts) const
    {
        // A surface takes the cuts singly, each with its own tool, and the first refusal ends it.
        if (const ZrDbObjectPointer<ZrDbSurface> surface(m_target, ZrDb::kForWrite); surface)
            return std::ranges::all_of(cuts, [&](const Cut& cut) {
                return surface->setCut(cut.left, zr::cutWith(cut.tool)) == Zorv::eOk;
            });
        const ZrDbObjectPointer<ZrDbRegion> region(m_target, ZrDb::kForWrite);
        // A region keeps no list of cuts, so the last shape, which has all holes, is enough.
        // trim() calls this with at least one cut.
        return region && region->setShape(cuts.back().left) == Zorv::eOk;
    }

    std::vector<ZrDbObjectId> m_sources;
    ZrDbObjectId m_target;
    // Its length has no meaning for trimming and for points, which use the unit vector.
    ZrGeVector3d m_direction; // zero: not known yet
    bool m_trims = false;
};
} // namespace

void projectGeometryCommand()
{
    Projection().run();
}
