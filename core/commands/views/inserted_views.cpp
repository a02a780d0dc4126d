/*
 * Turns a window picked in the model, a named view or the extents of a drawing into a viewport on
 * the sheet. Each source is first copied into a PartOfModel, so no view record stays open while
 * the user is asked or the viewport is made. For the user, insert() picks a scale, lets him place
 * an outline and locks the result. For programs, checkSheet() comes first, then showPart()
 * converts the units and takes place and scale from the caller. Both ways meet in show(), which
 * makes the viewport and writes the view into it.
 */
#include "views/inserted_views.h"

#include <algorithm>
#include <optional>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/annotation_scales.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbViewportTableRecord.h"
#include "geometry/matrices.h"
#include "input/message_names.h"
#include "input/refusals.h"
#include "plotting/media.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "requests/ZrEdJig.h"
#include "viewports/annotation_scale.h"
#include "viewports/layout_viewports.h"
#include "viewports/message_names.h"
#include "viewports/stored_view.h"
#include "viewports/tile_sets.h"
#include "viewports/ZrViewport.h"
#include "views/viewport_edits.h"
#include "window/tile_mode.h"
#include "window/viewport_services.h"

namespace
{
// Centre, width and height are in units of the model. The scale of the sheet is kept apart from
// them, in SheetScale or SheetPlace.
struct PartOfModel {
    pview camera;
    ZrGePoint2d centre;
    double width = 0, height = 0;
    ZrString annotationScale, layerState;
    std::optional<ZrDbUcsPlane> ucs = {}; // of a view that has its own
};

PartOfModel partIn(const ZrDbViewTableRecord& view)
{
    PartOfModel part{{}, view.centerPoint(), view.width(), view.height(), {}, view.layerState()};
    readCamera(view, part.camera);
    part.annotationScale = view.annotationScale();
    if (view.isUcsAssociatedToView())
        part.ucs = readUcs(view);
    return part;
}

// The scale that the annotations of the view are made for, if it fits the sheet. Otherwise the largest that
// leaves half of the sheet free.
SheetScale scaleFor(const PartOfModel& part)
{
    constexpr double most = 0.95, share = 0.45;
    const TileArea sheet = usableSheet();
    // Both sides have to stay within the same share of the sheet, so the tighter one decides.
    const auto fits = [&](double ratio, double limit) {
        return part.width * ratio <= limit * sheet.width() && part.height * ratio <= limit * sheet.height();
    };
    const auto isForFeet = [](const SheetScale& scale) {
        return std::wstring_view(scale.name.c_str()).find_first_of(L"'\"") != std::wstring_view::npos;
    };
    const bool isMetric = isMetricDrawing();
    // The fallback is a scale without a name that fills 0.45 of the tighter side. For a part of
    // 10000 by 5000 on a sheet of 400 by 280 it is 0.45 * min(0.04, 0.056) = 0.018.
    SheetScale best{{}, share * std::min(sheet.width() / part.width, sheet.height() / part.height)};
    for (const SheetScale& each : scalesOfDrawing()) {
        // The view's own scale may fill up to 0.95 and ends the search. A scale of ratio 1 isn't
        // taken for its name; it competes by size below.
        if (each.ratio != 1 && each.name == part.annotationScale && fits(each.ratio, most))
            return each;
        // The first named scale that fits replaces the nameless one even if it is smaller; after
        // that the larger ratio wins. In the example 0.01 makes the part 100 by 50 and fits within
        // 180 by 126, while 0.02 makes it 200 wide and doesn't. Scales with foot or inch marks are
        // passed over in a metric drawing.
        if (!(isMetric && isForFeet(each)) && fits(each.ratio, share) &&
            (best.name.empty() || each.ratio > best.ratio))
            best = each;
    }
    return best;
}

// The outline of the viewport hangs at the pointer by its centre.
class OutlineJig : public ZrEdJig
{
public:
    OutlineJig(const PartOfModel& part, const SheetScale& scale)
        : m_part(part), m_scale(scale), m_outline(std::make_unique<ZrDbPolyline>(4))
    {
        // The four corners have to exist before place(), which moves them by index and adds none.
        for (unsigned i = 0; i < 4; ++i)
            m_outline->addVertexAt(i, {});
        m_outline->setClosed(true);
        m_outline->setDatabaseDefaults(curDwg);
        place();
    }

    const SheetScale& scale() const { return m_scale; }
    TileArea area() const
    {
        // Half sizes in units of the sheet: a width of 10000 at a ratio of 0.01 reaches 50 to
        // either side of the centre.
        const double x = m_part.width * m_scale.ratio / 2, y = m_part.height * m_scale.ratio / 2;
        return {m_centre.x - x, m_centre.y - y, m_centre.x + x, m_centre.y + y};
    }

    // Enter doesn't end the placing but changes the scale, and the drag begins again with the new
    // name in the prompt. Only a picked point gives true; any other status gives false.
    bool isPlaced()
    {
        DragStatus status = Normal;
        do {
            setDispPrompt(rcCoreMsg(Message::AskPlaceOfView), nameOfScale());
            status = drag();
            if (status != Enter)
                break;
            // If the menu was up during the drag, the scale has been dealt with there and isn't
            // asked for again. A question without an answer keeps the old scale.
            if (!m_hadMenu)
                m_scale = askScale(nameOfScale()).value_or(m_scale);
        } while (status == Enter);
        return status == Normal;
    }

private:
    ZrString nameOfScale() const { return m_scale.name.empty() ? nameOfRatio(m_scale.ratio) : m_scale.name; }
    void place()
    {
        const TileArea area = this->area();
        const ZrGePoint2d corners[] = {
            {area.x0, area.y0}, {area.x1, area.y0}, {area.x1, area.y1}, {area.x0, area.y1}};
        for (unsigned i = 0; i < 4; ++i)
            m_outline->setPointAt(i, corners[i]);
    }

    DragStatus sampler() override
    {
        setUserInputControls(AcceptsEnter);
        ZrGePoint3d point;
        const DragStatus status = acquirePoint(point);
        if (status == Enter)
            m_hadMenu = zredScaleContextMenu(m_centre, m_scale); // while the outline is still seen
        if (status != Normal)
            return status;
        // A pointer that hasn't moved is reported as such, so the outline isn't placed anew for
        // nothing.
        if (point == m_centre)
            return Unchanged;
        m_centre = point;
        return Normal;
    }
    bool update() override
    {
        place();
        return true;
    }
    // The pointer is lent: m_outline keeps the ownership, and the outline goes when the jig does.
    ZrDbEntity* entity() const override { return m_outline.get(); }

    // A reference, so the part has to outlive the jig. In insert() it belongs to the caller.
    const PartOfModel& m_part;
    SheetScale m_scale;
    ZrGePoint3d m_centre;
    bool m_hadMenu = false;
    std::unique_ptr<ZrDbPolyline> m_outline;
};

// Null: there is no room for one.
ZrDbObjectId show(const PartOfModel& part, const TileArea& area, const ZrString& annotationScale)
{
    const ZrDbObjectId id = newSheetViewport(area);
    const ZrDbObjectPointer<ZrDbViewport> viewport(id, ZrDb::kForWrite);
    if (!viewport)
        return {};
    writeCamera(*viewport, part.camera);
    if (part.ucs)
        writeUcs(*viewport, *part.ucs);
    viewport->setViewCenterPoint(part.centre);
    // The height alone sets the scale, because the area has the proportions of the part: 5000 of
    // the model in a viewport 50 high gives 0.01.
    viewport->setViewHeight(part.height);
    if (const auto annotations = annotationScaleNamed(annotationScale))
        updateViewportAnnotationScale(viewport, annotations.get());
    return id;
}

void insert(const PartOfModel& part)
{
    OutlineJig outline(part, scaleFor(part));
    // Giving up here leaves the drawing without a new viewport, as none has been made yet.
    if (!outline.isPlaced())
        return;
    const ZrDbObjectId id = show(part, outline.area(), outline.scale().name);
    // show() has closed the viewport by now, so it can be opened for writing again. It is closed
    // once more at the end of this statement, before the layers are restored by its id.
    if (const ZrDbObjectPointer<ZrDbViewport> viewport(id, ZrDb::kForWrite); viewport)
        viewport->setLocked();
    if (!id.isNull())
        restoreLayersOfView(part.layerState, id);
}

// Nothing of the host but what stands on one layer: where a reference to the other drawing does.
void hideLayersOfHost(const ZrDbDatabase& host, ZrDbObjectId viewport, ZrDbObjectId but)
{
    ZrDbObjectIdArray layers;
    const ZrDbObjectPointer<ZrDbLayerTable> table(host.tableId(SymbolKind::Layer));
    // The ids are gathered first and frozen in one call. Dependent layers, which come from
    // references, are left out, so they stay visible.
    for (ZrDbSymbolTableIterator each(table, true); !each.done(); each.step())
        if (const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(each.getRecordId());
            layer && !layer->isDependent() && each.getRecordId() != but)
            layers.append(each.getRecordId());
    if (const ZrDbObjectPointer<ZrDbViewport> open(viewport, ZrDb::kForWrite); open)
        open->freezeLayersInViewport(layers);
}

// It counts in the unit of the drawing that it shows.
PartOfModel inHost(PartOfModel part, double size)
{
    part.centre = {part.centre.x * size, part.centre.y * size};
    part.width *= size;
    part.height *= size;
    part.camera.target = ZrGeMatrix3d::scaling(size) * part.camera.target;
    part.camera.frontClip *= size;
    part.camera.backClip *= size;
    return part;
}

Zorv::ErrorStatus showPart(const PartOfModel& theirs, const ShownDrawing& drawing, const SheetPlace& place,
                           ZrDbObjectId& viewport)
{
    const PartOfModel part = inHost(theirs, drawing.size);
    const ZrGePoint2d& corner = place.lowerLeft;
    // The scale applies to the part after its conversion: 10 wide with a size of 1000 and a scale
    // of 0.01 takes 100 units of the sheet, to the right of the lower left corner.
    viewport = show(
        part, {corner.x, corner.y, corner.x + part.width * place.scale, corner.y + part.height * place.scale},
        part.annotationScale);
    if (viewport.isNull())
        return Zorv::eNotMade;
    if (!drawing.layer.isNull())
        hideLayersOfHost(*drawing.host, viewport, drawing.layer);
    return Zorv::eOk;
}
} // namespace

void insertPartOfModel()
{
    std::optional<PartOfModel> part;
    zredSetTilemode(true);
    sayLine(Message::AskPartOfModel);
    ZrGePoint2d low, high;
    bool isPicked = false;
    // A window without width or height is refused, since scaleFor() divides by both.
    do
        isPicked = askWindow(low, high).isGiven();
    while (isPicked && (low.x == high.x || low.y == high.y) && refuseAndAskAgain(Message::EdgeHasNoLength));
    // The loop can also end with a flat window, when refuseAndAskAgain() answers false, so the
    // sides are tested again.
    isPicked = isPicked && low.x != high.x && low.y != high.y;
    ZrDbViewTableRecord view;
    if (isPicked && zredGetCurrentView(view) == Zorv::eOk) {
        // The current view gives the camera, layers and scale; the window replaces its centre and
        // size.
        part = partIn(view);
        part->centre = {(low.x + high.x) / 2, (low.y + high.y) / 2};
        part->width = high.x - low.x;
        part->height = high.y - low.y;
    }
    // Back to the sheet whether or not a window was picked, and before insert(), which measures
    // the sheet and places the outline on it.
    zredSetTilemode(false);
    if (part)
        insert(*part);
}

void insertNamedView()
{
    ZrString name;
    if (!askText(Message::AskViewForSheet, name, {.kind = TextKind::Name}).isGiven())
        return;
    ZrDbViewTableRecord* view = nullptr;
    ZrDbSymbolUtilities::openSymbol(view, name, ZrDb::kForRead, SymUtil::kView, curDwg);
    std::optional<PartOfModel> part;
    if (view && !view->isPaperspaceView())
        part = partIn(*view);
    // Closed by hand, as this is a plain pointer, and before insert() starts to ask the user. The
    // part is a copy and needs the record no longer.
    if (view)
        view->close();
    if (part)
        return insert(*part);
    sayLine(Message::NoViewOfModel);
}

Zorv::ErrorStatus checkSheet(const ZrDbDatabase* host, double scale)
{
    // The space is tested first, then the host, then the scale, so with several things wrong the
    // earliest decides the answer.
    if (!curDwg || curDwg->tilemode() || !GetCurVP() || !GetCurVP()->isPaperspace())
        return Zorv::eNotApplicable;
    if (host != curDwg)
        return Zorv::eOtherDatabase;
    // Written so that a scale that isn't a number is turned down too, along with 0 and negative
    // ones.
    return scale > 0 ? Zorv::eOk : Zorv::eBadArgument;
}

Zorv::ErrorStatus zredCreateViewportByView(const ShownDrawing& drawing, ZrDbObjectId view,
                                           const SheetPlace& place, ZrDbObjectId& viewport)
{
    // Emptied before the checks, so a caller doesn't find an old id after a failure.
    viewport = {};
    if (const Zorv::ErrorStatus status = checkSheet(drawing.host, place.scale); status != Zorv::eOk)
        return status;
    std::optional<PartOfModel> part;
    {
        // The block closes the view before the viewport is made.
        const ZrDbObjectPointer<ZrDbViewTableRecord> open(view);
        if (!open)
            return open.openStatus();
        if (open->isPaperspaceView())
            return Zorv::eWrongKind;
        part = partIn(*open);
    }
    return showPart(*part, drawing, place, viewport);
}

Zorv::ErrorStatus zredCreateViewportByDatabase(const ShownDrawing& drawing, const ZrDbExtents& extents,
                                               const SheetPlace& place, ZrDbObjectId& viewport)
{
    viewport = {};
    if (const Zorv::ErrorStatus status = checkSheet(drawing.host, place.scale); status != Zorv::eOk)
        return status;
    if (!extents.isValid())
        return Zorv::eNoExtents;
    ZrDbViewTableRecord fromAbove;
    // A newly made view record supplies the camera and the other settings; just the centre and the
    // size come from the extents.
    PartOfModel part = partIn(fromAbove);
    const ZrGeVector3d size = extents.maxPoint() - extents.minPoint();
    // The middle of the box, of which x and y are used: corners at (0, 0) and (10, 6) give the
    // centre (5, 3) and a part of 10 by 6.
    const ZrGePoint3d centre = extents.minPoint() + size / 2;
    part.centre = {centre.x, centre.y};
    part.width = size.x;
    part.height = size.y;
    return showPart(part, drawing, place, viewport);
}
