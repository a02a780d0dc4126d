/*
 * Finds out what a plot loses and puts it into words. Sizes and edges come from the area that the
 * validator calculates for the settings; what is drawn comes from walks over the spaces of the
 * current drawing, judged by layer and extents. Missing letters and files are mostly collected
 * from what was noted elsewhere, so remarksOnPlot has to follow the plot it reports on. The
 * printer texts rest on the state of the printer, which is asked only for devices that aren't
 * spooled.
 */
#include "layouts/plot_remarks.h"

#include <algorithm>
#include <functional>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbViewport.h"
#include "layouts/message_names.h"
#include "layouts/plot_services.h"
#include "layouts/plotted_view.h"
#include "plotters/config/MR_Plot_Config.h"
#include "plotters/manager/system_printers.h"
#include "plotting/spooling.h"
#include "plotting/ZrPlotSettingsManager.h"
#include "plotting/ZrPlPlotConfig.h"
#include "references/missing_files.h"
#include "regeneration/layer_colours.h"
#include "regeneration/missing_files.h"
#include "regeneration/missing_letters.h"
#include "viewports/current_paper.h"
#include "viewports/layout_viewports.h"
#include "viewports/paper_geometry.h"
#include "viewports/seen_boxes.h"
#include "viewports/ViewProjection.h"

using Settings = ZrDbPlotSettings;

// Papers whose size was told with two decimals hold what fits there but for the third.
static bool isBeyond(double length, double room)
{
    // A room of 210 takes up to 210 + 0.021 + 0.001 = 210.022: 210.02 fits, 210.03 is cut.
    return length > room + room * 1e-4 + 1e-3;
}

bool SizeOnPaper::isCut() const
{
    return isBeyond(width, room.x) || isBeyond(height, room.y);
}

static DisplayRect paperOf(ZrDbObjectId layout)
{
    const ZrDbObjectPointer<ZrDbLayout> sheet(layout);
    // A layout that can't be opened gives a default rectangle, not an error.
    return sheet ? sheetOnLayout(*sheet).paper : DisplayRect();
}

static bool isPlotted(const ZrDbEntity& entity)
{
    const LayerLook& layer = layerCache()[layerCache().indexOf(entity.layerId())];
    return !layer.isHidden() && layer.isPlottable;
}

// What is drawn on the sheet that is shown, and where. None: it has no ends.
static void lookAtSheet(const std::function<void(const ZrDbEntity&, std::optional<DisplayRect>)>& look)
{
    ZrDbQuickSpaceIterator walk;
    if (!curDwg || !walk.setSpace(curDwg->paperSpaceId()))
        return;
    for (; walk.currentStub(); walk.nextStub()) {
        const ZrDbEntity* const entity = walk.impEntity();
        ZrDbExtents own;
        // Viewports pass even on layers that aren't plotted, so whoever cares has to ask isPlotted
        // again, as beyondEdge does.
        if (!entity || isSheetItself(entity) || !(isPlotted(*entity) || ZrDbViewport::cast(entity)))
            continue;
        // An entity without extents is passed on too, with no box; the caller decides what that
        // means.
        const bool hasEnds = entity->getGeomExtents(own) == Zorv::eOk;
        look(*entity, hasEnds ? std::optional(DisplayRect{own.minPoint().x, own.minPoint().y,
                                                          own.maxPoint().x, own.maxPoint().y})
                              : std::nullopt);
    }
}

static ZrPlotSetValidator::Area plottedArea(Settings& settings)
{
    ZrPlotSetValidator::Area area;
    plotValidator().calcPrintScaleOffsetsAndEffectiveArea(&settings, settings.plotType(), area);
    return area;
}

SizeOnPaper sizeOnPaper(Settings& settings)
{
    const ZrPlotSetValidator::Area area = plottedArea(settings);
    // The area is in drawing units: 1000 wide at a scale of 0.1 is 100 on paper.
    return {area.whole.width() * area.scale, area.whole.height() * area.scale, printableSize(settings)};
}

// How far what is drawn on the paper reaches beyond what the device prints.
static double beyondEdge(Settings& settings, const DisplayRect& paper)
{
    constexpr double blur = 0.01; // of a millimetre, or an inch: papers are measured in such
    const ZrPlotSetValidator::Area area = plottedArea(settings);
    const DisplayRect& printed = area.whole;
    double beyond = 0;
    lookAtSheet([&](const ZrDbEntity& entity, std::optional<DisplayRect> box) {
        if (!box || !isPlotted(entity) || !box->meets(paper))
            return;
        // Only what lies on the paper counts. Sides inside the printed area give negative
        // differences, which lose against the 0: printed to 200 and drawn to 203, 3 are lost.
        const DisplayRect part = box->sharedWith(paper);
        beyond = std::max({beyond, printed.xMin - part.xMin, printed.yMin - part.yMin,
                           part.xMax - printed.xMax, part.yMax - printed.yMax});
    });
    return beyond > blur ? beyond * area.scale : 0;
}

// What lies beside the paper was never meant to be plotted; but where nothing else is there, it was.
static bool isAllBeside(const DisplayRect& area)
{
    // Something without ends counts as there. A sheet with nothing on it gives false, as nothing
    // lies beside either.
    bool isAnyThere = false, isAnyBeside = false;
    lookAtSheet([&](const ZrDbEntity&, std::optional<DisplayRect> box) {
        (!box || box->meets(area) ? isAnyThere : isAnyBeside) = true;
    });
    return isAnyBeside && !isAnyThere;
}

static bool missesModel(Settings& settings)
{
    if (settings.plotType() == Settings::kView) // which may look elsewhere than the model does now
        return false;
    const DisplayRect area = plottedArea(settings).whole;
    const ViewProjection view = plottedProjection(settings);
    ZrDbQuickSpaceIterator walk;
    // Anything that can't be judged, being not loaded or without valid extents, counts as seen, so
    // that no plot is called empty on a guess.
    for (walk.setSpace(curDwg->modelSpaceId()); walk.currentStub(); walk.nextStub())
        if (ZrDbExtents box; !walk.impEntity() || walk.impEntity()->getGeomExtents(box) != Zorv::eOk ||
                             !box.isValid() || seenIn(view, box).meets(area))
            return false;
    // Reached only if nothing was found in the area. An empty model gets here too, and
    // existExtents has to tell it from one that is merely out of view.
    return ZorvPlotInternalServices::instance()->existExtents(settings); // they take long to measure
}

// A layout plot is checked against the paper, other plots of a sheet against their own area, and
// models by missesModel. Only the first of these tells the user where the paper lies.
static ZrString whyEmpty(Settings& settings, const DisplayRect& paper)
{
    if (!settings.modelType() && settings.plotType() == Settings::kLayout)
        return isAllBeside(paper)
                   ? wordsOf(Message::PlotLiesBeside, paper.xMin, paper.yMin, paper.xMax, paper.yMax)
                   : ZrString();
    const bool isEmpty =
        settings.modelType() ? missesModel(settings) : isAllBeside(plottedArea(settings).whole);
    return isEmpty ? wordsOf(Message::PlotIsEmpty) : ZrString();
}

ZrString whyEmpty(Settings& settings)
{
    // The paper is looked up only for sheets, as models don't use it.
    return whyEmpty(settings, settings.modelType() ? DisplayRect() : paperOf(shownLayout()));
}

// Of a referenced plan that is gone nothing is left that could be drawn, so no drawing of it has told that.
static void noteGoneReferences(ZrDbObjectId space)
{
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(space); walk.currentStub(); walk.nextStub()) {
        if (!ZrDbObjectId(walk.currentStub()).objectClass()->isDerivedFrom(ZrDbBlockReference::desc()))
            continue; // it may stay in its file
        const auto* const reference = ZrDbBlockReference::cast(walk.impEntity());
        // An empty id opens nothing, so a block that is there also vouches for reference in the
        // test below.
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(reference ? reference->blockTableRecord()
                                                                      : ZrDbObjectId());
        ZrDbExtents box;
        const bool isGone = block && (block->xrefStatus() == ZrDb::kXrfFileNotFound ||
                                      block->xrefStatus() == ZrDb::kXrfUnresolved);
        if (isGone && isPlotted(*reference) && reference->getGeomExtents(box) != Zorv::eOk)
            noteMissingFile(MissingFile::Reference, block->getName());
    }
}

std::vector<PlotRemark> remarksOnPlot(ZrDbObjectId layout, Settings& settings, const DisplayRect& paper)
{
    std::vector<PlotRemark> remarks;
    if (const ZrString why = whyEmpty(settings, paper); !why.empty())
        remarks.push_back({why});
    const double beyond = settings.plotType() == Settings::kLayout ? beyondEdge(settings, paper) : 0;
    // A cut plot gets PlotIsCut alone; a lost edge is told only where the size fits and the layout
    // itself is plotted.
    if (const SizeOnPaper size = sizeOnPaper(settings); size.isCut())
        remarks.push_back({wordsOf(Message::PlotIsCut, size.width, size.height, size.room.x, size.room.y)});
    else if (beyond > 0)
        remarks.push_back({wordsOf(Message::PlotLosesEdge, beyond)});
    if (const ZrString letters = missingLettersOfPlot(); !letters.empty())
        remarks.push_back({wordsOf(Message::PlotMissesLetters, letters)});
    constexpr std::pair<MissingFile, FailureText> kinds[] = {
        {MissingFile::Picture, Message::PlotMissesPictures},
        {MissingFile::Reference, Message::PlotMissesReferences},
        {MissingFile::Font, Message::PlotMissesFonts},
        {MissingFile::Shapes, Message::PlotMissesShapes},
        {MissingFile::PlotStyle, Message::PlotMissesStyles}};
    // Has to come before the loop, which reads the list of missing references that this adds to.
    noteGoneReferences(curDwg->modelSpaceId());
    // The model was just walked, so only the space of a sheet is walked in addition.
    if (const ZrDbObjectPointer<ZrDbLayout> sheet(layout); sheet && !sheet->modelType())
        noteGoneReferences(sheet->getBlockTableRecordId());
    for (const auto& [kind, words] : kinds)
        if (const ZrString missing = missingFilesOfPlot(kind); !missing.empty())
            remarks.push_back({wordsOf(words, missing)});
    if (const ZrString names = namesOfOutdatedReferences(); !names.empty())
        remarks.push_back({wordsOf(Message::PlotShowsOldReferences, names)});
    return remarks;
}

static PrinterState stateOf(const ZrPlPlotConfig& device)
{
    // Needs a definition with meta, model and at least one printer. Both callers send spooled
    // devices away before they ask.
    return stateOf(device.plotConfig()->definition->meta->model->printers[0]);
}

// Empty for a spooled device and for a printer that isn't stopped, whatever else its state tells.
ZrString whyPrinterWaits(const ZrPlPlotConfig& device)
{
    if (isSpooled(device))
        return {};
    const PrinterState state = stateOf(device);
    if (!state.isStopped)
        return {};
    return wordsOf(Message::PrinterIsStopped, device.deviceName(), state.reason);
}

ZrString whyNotPrinted(const ZrPlPlotConfig& device)
{
    if (isSpooled(device))
        return wordsOf(Message::PlotCommandFailed);
    const PrinterState state = stateOf(device);
    // The order matters: a printer that isn't there is told as such even if its state has a
    // reason.
    return !state.isThere         ? wordsOf(Message::PrinterDoesntAnswer, device.deviceName())
           : state.reason.empty() ? wordsOf(Message::PrinterRefuses, device.deviceName())
                                  : wordsOf(Message::PrinterRefusesWhy, device.deviceName(), state.reason);
}
