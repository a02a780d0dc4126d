// SURFTRIM takes parts of surfaces away that others, or curves, cut off. SURFUNTRIM closes the holes.
#include <algorithm>

#include "application/say.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "drawing/new_curves.h"
#include "geometry/curves3d.h"
#include "input/points_show_things.h"
#include "modeler/surface_trims.h"
#include "questions/questions.h"
#include "surfaceediting/message_names.h"
#include "surfaceediting/private/picked_edges.h"
#include "surfaceediting/private/selected_sheets.h"
#include "surfaces/bodies.h"
#include "variables/system_variables.h"

namespace
{
// The direction in which curves are thrown onto surfaces.
enum class Projection { Automatic, View, Ucs, None }; // as the variable and the keywords count
const wchar_t* const projectionVariable = L"SURFTRIMPROJECTION";
const wchar_t* const extensionVariable = L"SURFTRIMAUTOEXTEND";
// In the order of Projection, whose value is the index.
const unsigned projectionNames[] = {Message::ProjectionAutomatic, Message::ProjectionView,
                                    Message::ProjectionUcs, Message::ProjectionNone};

Projection projection()
{
    // Numbers outside 0 to 3, such as -1 or 7, become Automatic. Without this the index into
    // projectionNames could run past its end.
    const int stored = getSysVarInt(projectionVariable, 0); // may be any number
    return stored < 0 || stored > static_cast<int>(Projection::None) ? Projection::Automatic
                                                                     : static_cast<Projection>(stored);
}

bool extendsCutters()
{
    return getSysVarInt(extensionVariable, 0) == 1;
}

// Answers the options of the selection prompt by storing them in the system variables, so
// projection() and extendsCutters() see the change at their next call. The selection then goes on.
WordAnswer choose(const ZrString& keyword, SSet&)
{
    if (keyword == L"PROjection") {
        // Has to keep the order of Projection, because the place in this list is what gets stored.
        constexpr const wchar_t* ways[] = {L"Automatic", L"View", L"Ucs", L"None"};
        const Answer answer = askWord(Message::AskProjection, {.byDefault = L"Automatic"});
        if (answer.isOption())
            setSysVarInt(projectionVariable, answer.placeIn(ways));
    } else if (const Answer answer = askWord(Message::AskAutoExtend, {.byDefault = L"Yes"});
               answer.isOption()) {
        setSysVarInt(extensionVariable, answer.is(L"Yes"));
    }
    return WordAnswer::AsksAgain;
}

bool isAlongAxis(const ZrGeVector3d& way)
{
    return way.isParallelTo(ZrGeVector3d::kXAxis) || way.isParallelTo(ZrGeVector3d::kYAxis) ||
           way.isParallelTo(ZrGeVector3d::kZAxis);
}

// View takes the line of sight, and so does Automatic when looking along a world axis. Ucs takes
// planeNormal(). In a slanted view Automatic goes by the curve: a circle is thrown along its own
// normal, a straight line along the sight, as it lies in many planes at once, and a curve that
// isn't flat along planeNormal(). None gets its direction in the same way as Automatic in a
// slanted view.
ZrGeVector3d projectionOf(const ZrDbEntity& curve)
{
    zr::Sight sight;
    sightThrough({}, sight);
    if (projection() == Projection::View ||
        (projection() == Projection::Automatic && isAlongAxis(sight.direction)))
        return sight.direction;
    ZrGePlane plane;
    ZrDb::Planarity planarity = ZrDb::kNotPlanar;
    if (projection() == Projection::Ucs || curve.getPlane(plane, planarity) != Zorv::eOk)
        return planeNormal();
    return planarity == ZrDb::kPlanar   ? plane.normal()
           : planarity == ZrDb::kLinear ? sight.direction
                                        : planeNormal();
}

// Runs in three stages: surfaces, cutters, then clicks on the areas to take away. m_sheets keeps
// the current shape of each surface and has to change along with the drawing, since the next trim
// starts from it. m_steps holds what undo() needs.
class Trimming
{
public:
    void run()
    {
        say(Message::TrimsNow, rcCoreMsg(extendsCutters() ? Message::On : Message::Off),
            rcCoreMsg(projectionNames[static_cast<int>(projection())]));
        ZrEntitySelectorPrompts prompts;
        prompts.keywords = rcCoreOptions(Message::AskToTrim);
        prompts.onKeyword = choose;
        m_sheets = askSheets(Message::AskToTrim, Bodies::Sheets, prompts);
        if (m_sheets.empty() || !zr::shapeKernel() || !askCutters())
            return;
        const PointsShowThings clicksStayWhereTheyAre;
        for (;;) {
            LocalPoint point;
            const Answer answer = askPoint(Message::AskAreaToTrim, point);
            if (answer.isGiven())
                trimAt(point.numbers());
            else if (answer.is(L"Undo"))
                undo();
            else
                return;
        }
    }

private:
    // Twice the diagonal of a box around the given one and all sheets, plus 1: a diagonal of 50
    // gives 101. That is longer than the distance between any two points in the box, and never
    // zero.
    double reachFrom(ZrDbExtents box) const
    {
        for (const SelectedSheet& sheet : m_sheets)
            box.grow(sheet.shape->box());
        return 2 * box.minPoint().distanceTo(box.maxPoint()) + 1;
    }

    // Without projection a curve cuts only where it lies in the surface.
    ZrGeVector3d wayOf(const ZrDbEntity& curve) const
    {
        constexpr double inSurface = 1e-3;
        ZrDbExtents box;
        curve.getGeomExtents(box);
        return projectionOf(curve) * (projection() == Projection::None ? inSurface : reachFrom(box));
    }

    bool askCutters()
    {
        // Surfaces and regions cut by themselves and get no direction. Curves count only if a
        // curtain can be drawn from them; anything else is passed over, and the user hears of it
        // only when no cutter is left. The direction is fixed here, so turning the view later
        // doesn't change how a curve cuts.
        for (const ZrDbObjectId id : askObjects(Message::AskCutters)) {
            const ZrDbObjectPointer<ZrDbEntity> entity(id);
            if (sheetShape(id))
                m_cutters.push_back({id, {}});
            else if (const ZrGeVector3d way = entity ? wayOf(*entity) : ZrGeVector3d();
                     entity && zr::curtainOf(*entity, way))
                m_cutters.push_back({id, way});
        }
        if (m_cutters.empty())
            say(Message::NoCutters);
        return !m_cutters.empty();
    }

    // The first one under it. Null: there is none.
    SelectedSheet* sheetUnder(const ZrGePoint3d& point)
    {
        std::vector<ZrDbObjectId> ids;
        for (const SelectedSheet& sheet : m_sheets)
            ids.push_back(sheet.id);
        const std::optional<SeenFace> face = faceUnder(point, ids);
        // Points into m_sheets, which neither grows nor shrinks once the surfaces are chosen. The
        // find relies on faceUnder() naming one of the ids it was given.
        return face ? &*std::ranges::find(m_sheets, face->solid, &SelectedSheet::id) : nullptr;
    }

    // False: nothing cuts it off there.
    bool trim(SelectedSheet& sheet, const zr::Sight& sight, double longerBy)
    {
        zr::SurfaceTrim trim{sight, longerBy, 0, m_cutters};
        // A surface may be chosen both to be trimmed and as a cutter, but it can't cut itself.
        // With A and B chosen as both, a click on A cuts it with B only. The list is a copy, so
        // m_cutters stays complete for the next click.
        std::erase_if(trim.cutters, [&](const auto& cutter) { return cutter.object == sheet.id; });
        const zr::SharedShape left = zr::trimmedShape(sheet.shape, trim, sheet.id).shape;
        // Read before reshape(), which can add the trim to the recipe. Undo needs the recipe
        // without it.
        const zr::SurfaceRecipe before = recipeOf(sheet.id);
        if (!left || !reshape(sheet.id, left, trim))
            return false;
        // Has to come before the sheet gets its new shape, as the step copies the old one.
        m_steps.push_back({sheet, before});
        sheet.shape = left;
        return true;
    }

    void trimAt(const ZrGePoint3d& point)
    {
        zr::Sight sight;
        SelectedSheet* const sheet = sightThrough(point, sight) ? sheetUnder(point) : nullptr;
        if (!sheet)
            return say(Message::NoSurfaceThere);
        const bool mayExtend = extendsCutters() && projection() != Projection::None;
        // Cutters are tried at their own length first and are made longer only if that cuts
        // nothing. Without projection they are never made longer.
        if (!trim(*sheet, sight, 0) && !(mayExtend && trim(*sheet, sight, reachFrom(sheet->shape->box()))))
            say(Message::NothingCutsThere);
    }

    void undo()
    {
        if (m_steps.empty())
            return say(Message::NoTrimToUndo);
        // Steps are undone newest first. Each holds the shape and recipe from just before its
        // trim, so after three trims of one surface the first undo brings back the result of the
        // second.
        const Step step = m_steps.back();
        m_steps.pop_back();
        giveBack(step.before.id, step.before.shape, step.recipe);
        for (SelectedSheet& sheet : m_sheets)
            if (sheet.id == step.before.id)
                sheet.shape = step.before.shape;
    }

    struct Step {
        SelectedSheet before;
        zr::SurfaceRecipe recipe;
    };
    std::vector<SelectedSheet> m_sheets;
    std::vector<zr::SurfaceTrim::Cutter> m_cutters;
    std::vector<Step> m_steps;
};
} // namespace

void ccSRFTRIM();
void ccSRFTRIM()
{
    Trimming().run();
}

void ccSRFUNTRIM();
void ccSRFUNTRIM()
{
    PickedEdges edges(PickedEdges::Of::Surfaces);
    const Answer answer = edges.ask(Message::AskUntrimEdges);
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    if (!kernel || answer.isCancelled())
        return;
    int failed = 0;
    // Without numbers the whole surface is restored: first by dropping trims from its recipe, so
    // that it goes on following, and by the kernel if that fails. Picked edges go straight to the
    // kernel, because followWhole() could undo more than the holes that were clicked.
    const auto untrim = [&](ZrDbObjectId id, const std::vector<int>& numbers) {
        if (numbers.empty() && followWhole(id))
            return;
        const zr::SharedShape whole = kernel->untrimmed(sheetShape(id), numbers).shape;
        failed += whole && reshape(id, whole) ? 0 : 1;
    };
    for (const auto& body : edges.bodies())
        untrim(body->solid(), body->numbers());
    if (answer.is(L"SURface"))
        for (const SelectedSheet& sheet : askSheets(Message::AskToUntrim))
            untrim(sheet.id, {});
    if (failed > 0)
        say(Message::NothingToUntrim, failed);
}
