#include "layouts/plot_remarks.h"

#include <algorithm>
#include <functional>
#include <map>
#include <optional>
#include <ranges>
#include <set>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/heirs.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbViewport.h"
#include "layouts/message_names.h"
#include "layouts/plot_place.h"
#include "layouts/plot_scale.h"
#include "layouts/plot_services.h"
#include "layouts/plotted_view.h"
#include "layouts/scale_on_paper.h"
#include "plotters/config/MR_Plot_Config.h"
#include "plotters/manager/system_printers.h"
#include "plotting/spooling.h"
#include "plotting/ZrPlotSettingsManager.h"
#include "plotting/ZrPlPlotConfig.h"
#include "properties/layer_names.h"
#include "references/missing_files.h"
#include "regeneration/extents.h"
#include "regeneration/layer_colours.h"
#include "regeneration/missing_files.h"
#include "regeneration/missing_letters.h"
#include "regeneration/PlotState.h"
#include "selection/ZrQueryEntity.h"
#include "viewports/current_paper.h"
#include "viewports/current_viewport.h"
#include "viewports/layout_viewports.h"
#include "viewports/paper_geometry.h"
#include "viewports/seen_boxes.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"
#include "window/view_extents.h"

using Settings = ZrDbPlotSettings;

// Papers whose size was told with two decimals hold what fits there but for the third.
static double unseenBeyond(double room)
{
    return room * 1e-4 + 1e-3;
}

bool SizeOnPaper::isCut() const
{
    const auto isBeyond = [](double length, double room) { return length > room + unseenBeyond(room); };
    return isBeyond(width, room.x) || isBeyond(height, room.y) || beyondEdge > 0 || pushedOff > 0;
}

static DisplayRect paperOf(ZrDbObjectId layout)
{
    const ZrDbObjectPointer<ZrDbLayout> sheet(layout);
    return sheet ? sheetOnLayout(*sheet).paper : DisplayRect();
}

SizeOnPaper sizeOnPaper(Settings& settings)
{
    return sizeOnPaper(settings, settings.modelType() ? DisplayRect() : paperOf(shownLayout()));
}

constexpr double blur = 0.01; // of a millimetre, or an inch: papers are measured in such

static bool isPlotted(const ZrDbEntity& entity)
{
    const LayerLook& layer = layerCache()[layerCache().indexOf(entity.layerId())];
    return !layer.isHidden() && layer.isPlottable;
}

// In the current viewport.
static bool isAnyPlottedIn(const ZrGePoint2d& low, const ZrGePoint2d& high,
                           const std::function<bool(const ZrDbEntity&)>& counts)
{
    ZrQueryEntity query;
    for (const ent_id& each :
         query.DoCrossing(low, high, QueryFlag::TopLevel | QueryFlag::WithoutGroups | QueryFlag::Exact, 0))
        if (const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
            entity && isPlotted(*entity) && counts(*entity))
            return true;
    return false;
}

// A part of the sheet.
static bool showsIn(const DisplayRect& part, const ZrDbViewport& viewport)
{
    ZrViewport* const shown = findvport(viewport.objectId());
    if (!shown || part.width() <= 2 * blur || part.height() <= 2 * blur)
        return false;
    const OverrideCurrentVp current(shown);
    const double scale = viewport.viewHeight() / viewport.height();
    const ZrGePoint2d middle(viewport.centerPoint().x, viewport.centerPoint().y);
    const auto inView = [&](double x, double y) {
        return viewport.viewCenterPoint() + (ZrGePoint2d(x, y) - middle) * scale;
    };
    return isAnyPlottedIn(inView(part.xMin + blur, part.yMin + blur),
                          inView(part.xMax - blur, part.yMax - blur), [](const ZrDbEntity&) { return true; });
}

// Its frame isn't plotted, so it may reach as far as it likes where it shows nothing.
static DisplayRect shownBy(const ZrDbViewport& viewport, const DisplayRect& box, const DisplayRect& printed)
{
    DisplayRect shown = box;
    if (!showsIn({box.xMin, box.yMin, std::min(box.xMax, printed.xMin), box.yMax}, viewport))
        shown.xMin = std::max(box.xMin, printed.xMin);
    if (!showsIn({box.xMin, box.yMin, box.xMax, std::min(box.yMax, printed.yMin)}, viewport))
        shown.yMin = std::max(box.yMin, printed.yMin);
    if (!showsIn({std::max(box.xMin, printed.xMax), box.yMin, box.xMax, box.yMax}, viewport))
        shown.xMax = std::min(box.xMax, printed.xMax);
    if (!showsIn({box.xMin, std::max(box.yMin, printed.yMax), box.xMax, box.yMax}, viewport))
        shown.yMax = std::min(box.yMax, printed.yMax);
    return shown;
}

static DisplayRect seenFromAbove(const ZrDbExtents& box)
{
    return {box.minPoint().x, box.minPoint().y, box.maxPoint().x, box.maxPoint().y};
}

struct SheetObject {
    const ZrDbViewport* viewport;   // null: another kind of object
    bool hasFrame;                  // is plotted itself; viewports show things also without
    std::optional<DisplayRect> box; // none: it has no ends
};

// What the sheet holds for paper, wherever it lies.
static void lookAtSheet(const std::function<void(const SheetObject&)>& look)
{
    ZrDbQuickSpaceIterator walk;
    if (!curDwg || !walk.setSpace(curDwg->paperSpaceId()))
        return;
    for (; walk.currentStub(); walk.nextStub()) {
        const ZrDbEntity* const entity = walk.impEntity();
        if (!entity || isSheetItself(entity))
            continue;
        const auto* const viewport = ZrDbViewport::cast(entity);
        const bool hasFrame = isPlotted(*entity);
        ZrDbExtents own;
        if (hasFrame || viewport)
            look({viewport, hasFrame,
                  entity->getGeomExtents(own) == Zorv::eOk ? std::optional(seenFromAbove(own))
                                                           : std::nullopt});
    }
}

struct DrawnOnPaper {
    DisplayRect part, whole; // of the objects that lie there
};

// What lies beside the paper was never meant to be plotted.
static std::optional<DrawnOnPaper> drawnOn(const DisplayRect& paper, const DisplayRect& printed)
{
    std::optional<DrawnOnPaper> all;
    lookAtSheet([&](const SheetObject& object) {
        if (!object.box || !object.box->meets(paper))
            return;
        DisplayRect part = object.box->sharedWith(paper);
        if (!object.hasFrame)
            part = shownBy(*object.viewport, part, printed);
        const DisplayRect& whole = object.hasFrame ? *object.box : part;
        all =
            all ? DrawnOnPaper{all->part.united(part), all->whole.united(whole)} : DrawnOnPaper{part, whole};
    });
    return all;
}

// But where nothing else is there, it was: millimetres were typed on a paper in inches.
static bool isAllBeside(const DisplayRect& area)
{
    bool isAnyThere = false, isAnyBeside = false;
    lookAtSheet([&](const SheetObject& object) {
        (!object.box || object.box->meets(area) ? isAnyThere : isAnyBeside) = true;
    });
    return isAnyBeside && !isAnyThere;
}

// Only what is drawn counts: many leave room round it that may lie anywhere.
static double pushedOff(const Settings& settings, const ZrPlotSetValidator::Area& area,
                        const SizeOnPaper& size)
{
    if (settings.plotType() == Settings::kLayout || settings.plotCentered() || size.isCut() ||
        !isPlottedAsSeen(settings))
        return 0;
    const ZrGePoint2d place = placeOnPaper(settings, {size.room.x - size.width, size.room.y - size.height});
    const auto hasEnds = [](const ZrDbEntity& entity) { // others are always cut
        ZrDbExtents box;
        return entity.getGeomExtents(box) == Zorv::eOk;
    };
    // Plots to fit leave some room at the edge, and more for the pens where all is plotted.
    const double edge = settings.plotType() == Settings::kExtents ? 0.5 : 0.2; // millimetres
    const double leftFree = scalesToFit(settings) ? edge / millimetresPerUnit(settings) : 0;
    const auto beyond = [&](double start, double length, double room, double DisplayRect::*side) {
        const double most = std::max(start, 0.) + length - room; // no plot begins beside the paper
        const double unseen = std::max(unseenBeyond(room), leftFree);
        DisplayRect part = area.whole;
        part.*side += (length - most + unseen) / area.scale;
        const bool isCut =
            most > unseen && isAnyPlottedIn({part.xMin, part.yMin}, {part.xMax, part.yMax}, hasEnds);
        return isCut ? most : 0;
    };
    return std::max(beyond(place.x, size.width, size.room.x, &DisplayRect::xMin),
                    beyond(place.y, size.height, size.room.y, &DisplayRect::yMin));
}

SizeOnPaper sizeOnPaper(Settings& settings, const DisplayRect& paper)
{
    ZrPlotSetValidator::Area area;
    plotValidator().calcPrintScaleOffsetsAndEffectiveArea(&settings, settings.plotType(), area);
    const DisplayRect& whole = area.whole;
    SizeOnPaper size{whole.width() * area.scale, whole.height() * area.scale, printableSize(settings)};
    size.pushedOff = pushedOff(settings, area, size);
    const auto drawn = settings.plotType() == Settings::kLayout ? drawnOn(paper, whole) : std::nullopt;
    if (!drawn)
        return size;
    const auto beyond = [&](const DisplayRect& box) {
        return area.scale * std::max({whole.xMin - box.xMin, whole.yMin - box.yMin, box.xMax - whole.xMax,
                                      box.yMax - whole.yMax});
    };
    // Backgrounds reach a little over the edge of a paper that is printed to its edge.
    const double bleed = settings.plotPaperUnits() == Settings::kInches ? 0.4 : 10;
    if (beyond(drawn->part) > blur || beyond(drawn->whole) > bleed)
        size = {drawn->whole.width() * area.scale, drawn->whole.height() * area.scale, size.room,
                beyond(drawn->whole)};
    return size;
}

// A site in meters at 1:200 is a dot: whoever asked for that meant millimeters on paper. Sheets have their
// views, which tell it themselves.
static ZrString otherScaleOnPaper(Settings& settings)
{
    if (!settings.modelType() || scalesToFit(settings) || settings.plotPaperUnits() == Settings::kPixels)
        return {};
    ZrPlotSetValidator::Area area;
    plotValidator().calcPrintScaleOffsetsAndEffectiveArea(&settings, settings.plotType(), area);
    const bool isPaperMetric = settings.plotPaperUnits() == Settings::kMillimetres;
    return isMeantForPaper(area.scale, isPaperMetric) ? scaleOnPaper(area.scale, isPaperMetric) : ZrString();
}

namespace
{

// On which layers things lie that are seen. Pieces of a symbol on layer 0 lie on its own layer.
class LayersInUse
{
public:
    std::set<int> of(const ZrDbEntity& entity)
    {
        const int own = m_layers.indexOf(entity.layerId());
        const auto* const symbol = ZrDbBlockReference::cast(&entity);
        if (!symbol)
            return {own};
        std::set<int> all = inBlock(symbol->blockTableRecord());
        if (all.erase(m_zero))
            all.insert(own);
        return all;
    }

private:
    // Whoever makes a symbol leaves what only helps him on the layer of definition points, and a referenced
    // drawing has its own plots.
    const std::set<int>& inBlock(ZrDbObjectId id)
    {
        const auto [place, isNew] = m_blocks.try_emplace(id);
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(isNew ? id : ZrDbObjectId());
        if (!block || block->isFromExternalReference())
            return place->second;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(id); walk.currentStub(); walk.nextStub()) {
            const ZrDbEntity* const piece = walk.impEntity();
            if (piece && piece->visibility() == ZrDb::kVisible && !ZrDbAttributeDefinition::cast(piece) &&
                piece->layerId() != m_aids)
                place->second.merge(of(*piece));
        }
        return place->second;
    }

    const ZrLayerCache& m_layers = layerCache();
    const int m_zero = m_layers.indexOf(layerNamed(L"0", curDwg));
    const ZrDbObjectId m_aids = layerNamed(L"Defpoints", curDwg);
    std::map<ZrDbObjectId, std::set<int>> m_blocks;
};

} // namespace

static bool isInView(const ZrDbExtents& box)
{
    const std::optional<DisplayRect> seen = boxInView(box);
    return !seen || isInWindow(*seen);
}

// Seen objects on layers that aren't plotted.
class LeftOutObjects
{
public:
    bool mayBeAny() const
    {
        return std::ranges::any_of(std::views::iota(0, m_layers.count()),
                                   [this](int layer) { return isLeftOut(layer); });
    }

    void noteFrame(const ZrDbViewport& viewport)
    {
        m_notForModel.insert(m_layers.indexOf(viewport.layerId()));
    }

    // `view`: that shows it; null: it lies in the layout itself. Construction lines of the model have layers
    // of their own, which somebody has set so: only those count that the model isn't drawn on.
    void look(const ZrDbEntity& entity, const ZrViewport* view)
    {
        const auto isHidden = [&](int layer) {
            return m_layers[layer].isHidden() || (view && view->isLayerFrozen(layer));
        };
        if (entity.visibility() != ZrDb::kVisible || isHidden(m_layers.indexOf(entity.layerId())))
            return;
        std::set<int> missing = m_used.of(entity);
        std::erase_if(missing, [&](int layer) {
            return !isLeftOut(layer) || isHidden(layer) || (view && !m_notForModel.contains(layer));
        });
        ZrDbExtents box;
        if (missing.empty() || (view && (entity.getGeomExtents(box) != Zorv::eOk || !isInView(box))))
            return;
        m_objects.insert(entity.objectId());
        for (const int layer : missing)
            m_names.insert(ZrDbSymbolUtilities::getSymbolName(m_layers[layer].layer));
    }

    std::vector<PlotRemark> remark() const
    {
        ZrString list;
        for (const ZrString& name : m_names)
            list += (list.empty() ? L"" : L", ") + name;
        if (m_objects.empty())
            return {};
        return {
            {ZrString::format(rcCoreMsg(Message::PlotLeavesOut), static_cast<int>(m_objects.size()), list),
             false}};
    }

private:
    bool isLeftOut(int layer) const { return !m_layers[layer].isPlottable && !m_layers[layer].isHidden(); }

    const ZrLayerCache& m_layers = layerCache();
    LayersInUse m_used;
    std::set<int> m_notForModel{m_layers.indexOf(layerNamed(L"Defpoints", curDwg))};
    std::set<ZrDbObjectId> m_objects; // several views may show one
    std::set<ZrString> m_names;
};

// Such as a title that was written while the layer of viewports was the current one, or a wall on that of
// definition points. Outlines of viewports are there on purpose.
static std::vector<PlotRemark> remarkOnLeftOut(ZrDbObjectId layout)
{
    LeftOutObjects leftOut;
    const ZrDbObjectPointer<ZrDbLayout> sheet(layout);
    if (!sheet || !leftOut.mayBeAny())
        return {};
    ZrDbQuickSpaceIterator walk, model;
    for (walk.setSpace(sheet->getBlockTableRecordId()); walk.currentStub(); walk.nextStub()) {
        const ZrDbEntity* const entity = walk.impEntity();
        const auto* const viewport = ZrDbViewport::cast(entity);
        if (entity && !viewport && zrdbViewportCutBy(entity->objectId()).isNull())
            leftOut.look(*entity, nullptr);
        ZrViewport* const shown =
            viewport && !isSheetItself(viewport) ? findvport(viewport->objectId()) : nullptr;
        if (!shown || shown->projection().isPerspective())
            continue;
        leftOut.noteFrame(*viewport);
        const OverrideCurrentVp current(shown);
        for (model.setSpace(curDwg->modelSpaceId()); model.currentStub(); model.nextStub())
            if (model.impEntity())
                leftOut.look(*model.impEntity(), shown);
    }
    return leftOut.remark();
}

static bool isAnyOfModel(const std::function<bool(const ZrDbExtents& box)>& isThere)
{
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(curDwg->modelSpaceId()); walk.currentStub(); walk.nextStub())
        if (ZrDbExtents box;
            !walk.impEntity() || walk.impEntity()->getGeomExtents(box) != Zorv::eOk || isThere(box))
            return true;
    return false;
}

static bool isAnyIn(const DisplayRect& area, const ViewProjection& view)
{
    return isAnyOfModel(
        [&](const ZrDbExtents& box) { return !box.isValid() || seenIn(view, box).meets(area); });
}

// Who moves a site to its coordinates leaves the views of the sheets behind.
static int countEmptyViews(ZrDbObjectId layout)
{
    const xtstruc model = presentExtents(false);
    const ZrDbExtents box(model.min, model.max);
    const ZrDbObjectPointer<ZrDbLayout> sheet(layout);
    int count = 0;
    ZrDbQuickSpaceIterator drawn, walk;
    if (!sheet || sheet->modelType() || !box.isValid() || !drawn.setSpace(curDwg->modelSpaceId()) ||
        !walk.setSpace(sheet->getBlockTableRecordId()))
        return count;
    for (; walk.currentStub(); walk.nextStub()) {
        const auto* const viewport = ZrDbViewport::cast(walk.impEntity());
        ZrViewport* const shown =
            viewport && !isSheetItself(viewport) ? findvport(viewport->objectId()) : nullptr;
        if (!shown || shown->projection().isPerspective())
            continue;
        const OverrideCurrentVp current(shown);
        count += !isInView(box) || !isAnyOfModel(isInView);
    }
    return count;
}

static bool isLongForPdf(const HowToPlot& how)
{
    constexpr double longest = 200; // inches, that all programs for PDF files know
    return how.isPdfDriver && std::max(how.maximumBounds[0], how.maximumBounds[1]) > longest;
}

// Of a referenced plan that is gone nothing is left that could be drawn, so no drawing of it has told that.
static void noteGoneReferences(ZrDbObjectId space)
{
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(space); walk.currentStub(); walk.nextStub()) {
        const auto* const reference = ZrDbBlockReference::cast(walk.impEntity());
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(reference ? reference->blockTableRecord()
                                                                      : ZrDbObjectId());
        ZrDbExtents box;
        const bool isGone = block && (block->xrefStatus() == ZrDb::kXrfFileNotFound ||
                                      block->xrefStatus() == ZrDb::kXrfUnresolved);
        if (isGone && isPlotted(*reference) && reference->getGeomExtents(box) != Zorv::eOk)
            noteMissingFile(MissingFile::Reference, block->getName());
    }
}

static bool leavesStylesOut(const Settings& settings)
{
    if (curDwg->plotStyleMode() || !settings.getCurrentStyleSheet().empty())
        return false;
    const ZrDbObjectPointer<ZrDbDictionary> names(curDwg->plotStyleNameDictionaryId());
    const int plain = names && names->has(L"Normal") ? 1 : 0; // looks as on the screen with any table
    return names && names->numEntries() > plain;
}

std::vector<PlotRemark> remarksOnPlot(ZrDbObjectId layout, Settings& settings, const DisplayRect& paper)
{
    std::vector<PlotRemark> remarks = remarkOnLeftOut(layout);
    if (curDwg->isPartiallyOpened())
        remarks.push_back({rcCoreMsg(Message::PlotIsOfOpenPart), false});
    if (const int count = countEmptyViews(layout))
        remarks.push_back({ZrString::format(rcCoreMsg(Message::PlotHasEmptyViews), count), false});
    if (const WindowView view = viewOfWindow(settings); view != WindowView::Present)
        remarks.push_back({rcCoreMsg(view == WindowView::BeforeTurning ? Message::PlotKeepsView
                                                                       : Message::PlotWindowOfOtherView),
                           false});
    if (const ZrString why = whyEmpty(settings, paper); !why.empty())
        remarks.push_back({why});
    const SizeOnPaper size = sizeOnPaper(settings, paper);
    if (size.width > size.room.x || size.height > size.room.y) {
        if (size.isCut())
            remarks.push_back(
                {wordsOf(Message::PlotIsCut, size.width, size.height, size.room.x, size.room.y)});
    } else if (size.pushedOff > 0)
        remarks.push_back({wordsOf(Message::PlotIsPushedOff, size.pushedOff)});
    else if (size.isCut())
        remarks.push_back({wordsOf(Message::PlotLosesEdge, size.beyondEdge)});
    if (const ZrString scale = otherScaleOnPaper(settings); !scale.empty())
        remarks.push_back({scale, false});
    if (isLongForPdf(GetDocGlobals()->part<PlotState>().how()))
        remarks.push_back({rcCoreMsg(Message::PlotIsLongForPdf), false});
    if (GetDocGlobals()->part<PlotState>().drewOpaque())
        remarks.push_back({rcCoreMsg(Message::PlotIsOpaque), false});
    if (GetDocGlobals()->part<PlotState>().drewWhite())
        remarks.push_back({rcCoreMsg(Message::PlotIsWhite), false});
    if (GetDocGlobals()->part<PlotState>().hidesWhite())
        remarks.push_back({rcCoreMsg(Message::PlotHidesWhite), false});
    if (leavesStylesOut(settings))
        remarks.push_back({rcCoreMsg(Message::PlotHasNoStyles), false});
    if (const ZrString letters = missingLettersOfPlot(); !letters.empty())
        remarks.push_back({wordsOf(Message::PlotMissesLetters, letters)});
    constexpr std::pair<MissingFile, FailureText> kinds[] = {
        {MissingFile::Picture, Message::PlotMissesPictures},
        {MissingFile::Reference, Message::PlotMissesReferences},
        {MissingFile::Font, Message::PlotMissesFonts},
        {MissingFile::Shapes, Message::PlotMissesShapes},
        {MissingFile::PlotStyle, Message::PlotMissesStyles}};
    noteGoneReferences(curDwg->modelSpaceId());
    if (const ZrDbObjectPointer<ZrDbLayout> sheet(layout); sheet && !sheet->modelType())
        noteGoneReferences(sheet->getBlockTableRecordId());
    for (const auto& [kind, words] : kinds)
        if (const ZrString missing = missingFilesOfPlot(kind); !missing.empty())
            remarks.push_back({wordsOf(words, missing)});
    if (const ZrString names = namesOfOutdatedReferences(); !names.empty())
        remarks.push_back({wordsOf(Message::PlotShowsOldReferences, names)});
    return remarks;
}

static DisplayRect areaOnPaper(Settings& settings)
{
    ZrPlotSetValidator::Area area;
    plotValidator().calcPrintScaleOffsetsAndEffectiveArea(&settings, settings.plotType(), area);
    return area.whole;
}

static bool missesModel(Settings& settings)
{
    const bool mayLookElsewhere = settings.plotType() == Settings::kView; // than the model does now
    return !mayLookElsewhere && !isAnyIn(areaOnPaper(settings), plottedProjection(settings)) &&
           ZorvPlotInternalServices::instance()->existExtents(settings);
}

ZrString whyEmpty(Settings& settings)
{
    return whyEmpty(settings, settings.modelType() ? DisplayRect() : paperOf(shownLayout()));
}

ZrString whyEmpty(Settings& settings, const DisplayRect& paper)
{
    if (!settings.modelType() && settings.plotType() == Settings::kLayout)
        return isAllBeside(paper)
                   ? wordsOf(Message::PlotLiesBeside, paper.xMin, paper.yMin, paper.xMax, paper.yMax)
                   : ZrString();
    const bool isEmpty = settings.modelType() ? missesModel(settings) : isAllBeside(areaOnPaper(settings));
    return isEmpty ? wordsOf(Message::PlotIsEmpty) : ZrString();
}

bool showsPartOfModel(Settings& settings)
{
    if (!settings.modelType() || settings.plotType() != Settings::kDisplay)
        return false;
    const DisplayRect area = areaOnPaper(settings);
    const auto& services = *ZorvPlotInternalServices::instance();
    const xtstruc all = presentExtents(false);
    if (all.min.x <= all.max.x && area.contains(services.getProjectedExtents(settings, all.min, all.max)))
        return false; // also with what isn't plotted
    return isAnyIn(area, plottedProjection(settings)) &&
           !area.contains(services.plottedPartOfModel(settings));
}

static PrinterState stateOf(const ZrPlPlotConfig& device)
{
    return stateOf(device.plotConfig()->definition->meta->model->printers[0]);
}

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
    return !state.isThere         ? wordsOf(Message::PrinterDoesntAnswer, device.deviceName())
           : state.reason.empty() ? wordsOf(Message::PrinterRefuses, device.deviceName())
                                  : wordsOf(Message::PrinterRefusesWhy, device.deviceName(), state.reason);
}
