// What of the drawing is plotted, how large, and where on the sheet.
#include <algorithm>
#include <cmath>
#include <optional>

#include "application/current_drawing.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbImpPlotSettings.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbViewportTableRecord.h"
#include "layouts/plot_services.h"
#include "layouts/plotted_view.h"
#include "plotters/config/MR_Plot_Config.h"
#include "plotting/ZrPlotSetValidator.h"
#include "variables/system_variables.h"
#include "viewports/paper_geometry.h"

using Status = Zorv::ErrorStatus;
using Base = ZrDbPlotSettingsValidator;
using Settings = ZrDbPlotSettings;

namespace
{

const ZorvPlotInternalServices& services()
{
    return *ZorvPlotInternalServices::instance();
}

// True: the space that the settings plot has such a view. Without a name: any.
bool hasView(const Settings& settings, const wchar_t* name = L"")
{
    const ZrDbObjectPointer<ZrDbSymbolTable> table(
        curDwg ? curDwg->tableId(SymbolKind::View) : ZrDbObjectId(), ZrDb::kForRead);
    if (!table)
        return false;
    for (ZrDbSymbolTableIterator at(&*table, true); !at.done(); at.step()) {
        const ZrDbObjectPointer<ZrDbViewTableRecord> view(at.getRecordId(), ZrDb::kForRead);
        if (view && view->isPaperspaceView() != settings.modelType() &&
            (!*name || pcfg::equal_no_case(view->getName().c_str(), name)))
            return true;
    }
    return false;
}

// In the drawing's units. A layout's own area is the sheet.
DisplayRect areaOf(const Settings& settings, Settings::PlotType type)
{
    const ZrDbHeader* const header = activeHeader();
    DisplayRect window;
    switch (type) {
    case Settings::kDisplay: return services().getActiveDisplayInDisplaySpace();
    case Settings::kExtents: return services().getActiveExtentsInDisplaySpace(settings);
    case Settings::kLimits:
        if (header) {
            const ZrGePoint2d low = settings.modelType() ? header->limmin() : header->plimmin(),
                              high = settings.modelType() ? header->limmax() : header->plimmax();
            return services().getProjectedExtents(settings, {low.x, low.y, 0}, {high.x, high.y, 0});
        }
        break;
    case Settings::kView: return services().getActiveNamedViewInDisplaySpace(settings);
    case Settings::kWindow:
        settings.getPlotWindowArea(window.xMin, window.yMin, window.xMax, window.yMax);
        break;
    case Settings::kLayout: break;
    }
    return window;
}

// What a layout shows as its sheet, whatever paper it is plotted on. None: it counts pixels.
std::optional<SheetBorders> ownSheet(const Settings& settings,
                                     std::optional<Settings::PlotPaperUnits> units = {})
{
    const auto* const itself = dynamic_cast<const ZrDbLayout*>(&settings);
    const ZrDbObjectPointer<ZrDbLayout> current(
        curDwg && !itself ? ZrDbLayoutManagerImp::getLayoutIdFromBTR(curDwg->paperSpaceId())
                          : ZrDbObjectId());
    const ZrDbLayout* const layout = itself || !current ? itself : &*current;
    if (!layout || layout->plotPaperUnits() == Settings::kPixels ||
        (units && layout->plotPaperUnits() != *units))
        return {};
    const SheetBorders sheet = sheetOnLayout(*layout);
    return isEmptyArea(sheet.printable) ? std::nullopt : std::optional(sheet);
}

// What is drawn on a sheet keeps its place on the paper, however much the device leaves free at the edges. It
// moves as far as it has to if that saves its border.
DisplayRect partOfSheet(const Settings& settings)
{
    const auto [paper, printable] = sheetOnLayout(settings);
    const auto own = ownSheet(settings, settings.plotPaperUnits());
    if (!own || own->printable == printable)
        return printable;
    DisplayRect drawn = own->printable;
    if (services().existExtents(settings)) {
        const DisplayRect all = services().getActiveExtentsInDisplaySpace(settings);
        drawn = {std::max(all.xMin, drawn.xMin), std::max(all.yMin, drawn.yMin),
                 std::min(all.xMax, drawn.xMax), std::min(all.yMax, drawn.yMax)};
    }
    const auto startOf = [](double start, double room, double low, double high) {
        return high < low || high - low > room ? start : std::clamp(start, high - room, low);
    };
    const double x = startOf(printable.xMin + own->paper.xMin - paper.xMin, printable.width(), drawn.xMin,
                             drawn.xMax),
                 y = startOf(printable.yMin + own->paper.yMin - paper.yMin, printable.height(), drawn.yMin,
                             drawn.yMax);
    return {x, y, x + printable.width(), y + printable.height()};
}

ZrGePoint2d centredOrigin(const Settings& settings, const DisplayRect& area, ZrGePoint2d printable,
                          double scale)
{
    const ZrGePoint2d offset = offsetToCentre(area, printable, scale);
    const double x = offset.x * millimetresPerUnit(settings), y = offset.y * millimetresPerUnit(settings);
    if (getSysVarInt(L"PLOTROTMODE") != 0)
        return isTurned(settings.plotRotation()) ? ZrGePoint2d(y, x) : ZrGePoint2d(x, y);
    // From the corner of the sheet that was low left before it turned.
    switch (settings.plotRotation()) {
    case Settings::kUpright: break;
    case Settings::kQuarterTurn: return {y, -x};
    case Settings::kHalfTurn: return {-x, -y};
    case Settings::kThreeQuarterTurn: return {-y, x};
    }
    return {x, y};
}

} // namespace

ZrPlotSetValidator::Placement ZrPlotSetValidator::placementOf(const Settings& settings,
                                                              Settings::PlotType type) const
{
    const ZrGePoint2d printable = printableSize(settings);
    const double wanted = services().getActiveScale(settings);
    const bool fits = wanted < 0;
    Placement place;
    if (const auto sheet = type == Settings::kLayout && fits ? ownSheet(settings) : std::nullopt) {
        const DisplayRect& whole = sheet->printable;
        const double scale = scaleToFit(whole, printable);
        place.unclipped = {whole.width() * scale, whole.height() * scale};
        place.area = {scale, place.unclipped.x, place.unclipped.y, whole};
        return place;
    }
    if (type == Settings::kLayout) {
        place.area = {fits ? 1 : wanted, printable.x, printable.y, partOfSheet(settings)};
        place.unclipped = {printable.x * place.area.scale, printable.y * place.area.scale};
        place.imageOrigin = ZrGePoint2d();
        return place;
    }
    const DisplayRect area = areaOf(settings, type);
    const double fitting = scaleToFit(area, printable), scale = fits ? fitting : wanted;
    place.area.scale = scale;
    if (isEmptyArea(area)) {
        place.isCentred = type == Settings::kExtents && settings.plotCentered();
        return place;
    }
    const DisplayRect kept = services().clipScaledUpPlotArea(settings, scale, fitting, printable, area);
    place.area = {scale, kept.width() * scale, kept.height() * scale, area};
    place.unclipped = {area.width() * scale, area.height() * scale};
    place.isCentred = settings.plotCentered();
    if (place.isCentred)
        place.origin = centredOrigin(settings, area, printable, scale);
    const double unit = millimetresPerUnit(settings);
    place.imageOrigin = ZrGePoint2d(-area.xMin * unit, -area.yMin * unit);
    return place;
}

// Where the plot lies is kept with the settings, if they can be written.
ZrPlotSetValidator::Area ZrPlotSetValidator::place(Settings& settings, Settings::PlotType type)
{
    const Placement place = placementOf(settings, type);
    ZorvPlotInternalServices::instance()->setPreClipRectArea({0, 0, place.unclipped.x, place.unclipped.y});
    if (settings.isWriteEnabled() && settings.assertWriteEnabled() == Zorv::eOk) {
        if (type != Settings::kLayout)
            Base::setPlotCentered(&settings, place.isCentred);
        if (place.origin)
            Base::setPlotOrigin(&settings, place.origin->x, place.origin->y);
        if (place.imageOrigin)
            settings.impSettings()->setPaperImageOrigin(*place.imageOrigin);
    }
    return place.area;
}

Status ZrPlotSetValidator::calcPrintScaleOffsetsAndEffectiveArea(Settings* settings, Settings::PlotType type,
                                                                 Area& area)
{
    if (!settings)
        return Zorv::eBadArgument;
    area = place(*settings, type);
    return Zorv::eOk;
}

// A standard scale is stored as the number that it means now. A sheet without room for a plot keeps its old
// one.
Status ZrPlotSetValidator::recompute(Settings& settings)
{
    const double scale = place(settings, settings.plotType()).scale;
    if (!settings.useStandardScale())
        return Zorv::eOk;
    if (!(scale > 0) || !std::isfinite(scale))
        return Zorv::eBadArgument;
    const Status status = Base::setStdScale(&settings, scale);
    return status == Zorv::eOk ? Base::setCustomPrintScale(&settings, 1, 1 / scale) : status;
}

// Setters

Status ZrPlotSetValidator::refuseType(const Settings& settings, Settings::PlotType type) const
{
    double window[4];
    settings.getPlotWindowArea(window[0], window[1], window[2], window[3]);
    const bool isAllowed = [&] {
        switch (type) {
        case Settings::kDisplay:
        case Settings::kExtents: return true;
        case Settings::kLimits: return settings.modelType();
        case Settings::kView: return !settings.getPlotViewName().empty() && hasView(settings);
        case Settings::kWindow:
            return std::any_of(window, window + 4, [](double value) { return value != 0; });
        case Settings::kLayout: return !settings.modelType();
        }
        return false;
    }();
    return isAllowed ? Zorv::eOk : Zorv::eBadArgument;
}

Status ZrPlotSetValidator::setPlotType(Settings* settings, Settings::PlotType type)
{
    const auto store = [&] { return Base::setPlotType(settings, type); };
    return checked(settings, store, [&] {
        if (const Status status = refuseType(*settings, type); status != Zorv::eOk)
            return status;
        if (m_servesDialog && settings->plotCentered())
            Base::setPlotOrigin(settings, 0, 0);
        if (type == Settings::kLayout)
            Base::setPlotCentered(settings, false);
        if (const Status status = store(); status != Zorv::eOk)
            return status;
        settings->impSettings()->setUpdatePaper(true);
        return recompute(*settings);
    });
}

Status ZrPlotSetValidator::setPlotWindowArea(Settings* settings, double xMin, double yMin, double xMax,
                                             double yMax)
{
    const auto store = [&] {
        const Status status = Base::setPlotWindowArea(settings, xMin, yMin, xMax, yMax);
        if (status == Zorv::eOk)
            keepViewOfWindow(*settings);
        return status;
    };
    return checked(settings, store, [&] {
        if (!std::isfinite(xMin + yMin + xMax + yMax))
            return Zorv::eBadArgument;
        store();
        if (m_servesDialog)
            Base::setPlotType(settings, Settings::kWindow);
        settings->impSettings()->setUpdatePaper(true);
        return recompute(*settings);
    });
}

Status ZrPlotSetValidator::setPlotViewName(Settings* settings, const wchar_t* view)
{
    if (!view || !*view)
        return Zorv::eBadArgument;
    const auto store = [&] { return Base::setPlotViewName(settings, view); };
    return checked(settings, store, [&] {
        if (!hasView(*settings, view))
            return Zorv::eBadArgument;
        if (const Status status = store(); status != Zorv::eOk)
            return status;
        if (m_servesDialog)
            Base::setPlotType(settings, Settings::kView);
        settings->impSettings()->setUpdatePaper(true);
        return recompute(*settings);
    });
}

Status ZrPlotSetValidator::setPlotOrigin(Settings* settings, double x, double y)
{
    const auto store = [&] { return Base::setPlotOrigin(settings, x, y); };
    return checked(settings, store, [&] {
        Base::setPlotCentered(settings, false);
        return store();
    });
}

Status ZrPlotSetValidator::setPlotRotation(Settings* settings, Settings::PlotRotation rotation)
{
    const auto store = [&] { return Base::setPlotRotation(settings, rotation); };
    return checked(settings, store, [&] {
        if (const Status status = store(); status != Zorv::eOk)
            return status;
        settings->impSettings()->setUpdatePaper(true);
        return recompute(*settings);
    });
}

Status ZrPlotSetValidator::setPlotCentered(Settings* settings, bool centered)
{
    const auto store = [&] { return Base::setPlotCentered(settings, centered); };
    return checked(settings, store, [&] {
        if (settings->plotType() == Settings::kLayout)
            return Zorv::eBadArgument;
        if (m_servesDialog && centered)
            Base::setPlotOrigin(settings, 0, 0);
        if (const Status status = store(); status != Zorv::eOk)
            return status;
        settings->impSettings()->setUpdatePaper(true);
        return recompute(*settings);
    });
}

Status ZrPlotSetValidator::setZoomToPaperOnUpdate(Settings* settings, bool zoom)
{
    return settings && !settings->modelType() ? Base::setZoomToPaperOnUpdate(settings, zoom)
                                              : Zorv::eNotHandled;
}
