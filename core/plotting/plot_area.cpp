// What of the drawing is plotted, how large, and where on the sheet.
#include <algorithm>
#include <cmath>
#include <optional>
#include <tuple>

#include "application/current_drawing.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbImpPlotSettings.h"
#include "database/ZrDbViewportTableRecord.h"
#include "plotters/config/MR_Plot_Config.h"
#include "plotting/ZrPlotSetValidator.h"
#include "regeneration/extents.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

using Status = Zorv::ErrorStatus;
using Base = ZrDbPlotSettingsValidator;
using Settings = ZrDbPlotSettings;

namespace
{

constexpr double inch = 25.4;

bool isTurned(Settings::PlotRotation rotation) // by a quarter, either way
{
    return rotation == Settings::kQuarterTurn || rotation == Settings::kThreeQuarterTurn;
}

double millimetresPerUnit(const Settings& settings)
{
    return settings.plotPaperUnits() == Settings::kInches ? inch : 1;
}

// The part of the sheet that can be printed, turned as the plot lies, in paper units.
ZrGePoint2d printableSize(const Settings& settings)
{
    double width = 0, height = 0, left = 0, low = 0, right = 0, high = 0;
    settings.getPlotPaperSize(width, height);
    settings.getPlotPaperMargins(left, low, right, high);
    const double unit = millimetresPerUnit(settings);
    // Sizes and margins are stored in millimetres: 210 by 297 with 5 on each side leaves 200 by
    // 287, or 7.87 by 11.3 in inches. A quarter turn swaps the two.
    const ZrGePoint2d size((width - left - right) / unit, (height - low - high) / unit);
    return isTurned(settings.plotRotation()) ? ZrGePoint2d(size.y, size.x) : size;
}

struct Box {
    ZrGePoint2d min, max;
    double width() const { return std::fabs(max.x - min.x); }
    double height() const { return std::fabs(max.y - min.y); }
    // One point is empty, a flat line isn't: fittingScale copes with a single size of 0.
    bool isEmpty() const { return max.x < min.x || (width() == 0 && height() == 0); }
};

// Gives the first view of the drawing that passes the test, as a box around its centre: centre
// (10, 5), 8 wide and 4 high is (6, 3) to (14, 7). Records that can't be opened are passed over;
// no drawing, no table and no match all give nothing.
template <class Test> std::optional<Box> findView(Test test)
{
    const ZrDbObjectPointer<ZrDbSymbolTable> table(
        curDwg ? curDwg->tableId(SymbolKind::View) : ZrDbObjectId(), ZrDb::kForRead);
    if (!table)
        return {};
    for (ZrDbSymbolTableIterator at(&*table, true); !at.done(); at.step()) {
        const ZrDbObjectPointer<ZrDbViewTableRecord> view(at.getRecordId(), ZrDb::kForRead);
        if (!view || !test(*view))
            continue;
        const ZrGePoint2d centre = view->centerPoint();
        return Box{{centre.x - view->width() / 2, centre.y - view->height() / 2},
                   {centre.x + view->width() / 2, centre.y + view->height() / 2}};
    }
    return {};
}

std::optional<Box> namedView(const wchar_t* name)
{
    return findView([name](const ZrDbViewTableRecord& view) {
        return pcfg::equal_no_case(view.getName().c_str(), name);
    });
}

// In the drawing's units. A layout's own area is the sheet.
Box areaOf(const Settings& settings)
{
    // Where the viewport, the header or the named view that a type needs is missing, the box is
    // empty, and computeArea stops there.
    const ZrDbHeader* const header = activeHeader();
    switch (settings.plotType()) {
    case Settings::kDisplay:
        if (const ZrViewport* const viewport = GetCurVP()) {
            const DisplayRect& window = viewport->scale().window;
            return {{window.xMin, window.yMin}, {window.xMax, window.yMax}};
        }
        return {};
    case Settings::kExtents: {
        const xtstruc extents = spaceExtents(!settings.modelType());
        return {{extents.min.x, extents.min.y}, {extents.max.x, extents.max.y}};
    }
    case Settings::kLimits:
        if (!header)
            return {};
        return settings.modelType() ? Box{header->limmin(), header->limmax()}
                                    : Box{header->plimmin(), header->plimmax()};
    case Settings::kView: return namedView(settings.getPlotViewName().c_str()).value_or(Box());
    case Settings::kWindow: {
        Box window;
        settings.getPlotWindowArea(window.min.x, window.min.y, window.max.x, window.max.y);
        return window;
    }
    case Settings::kLayout: break;
    }
    return {};
}

double fittingScale(const Box& area, ZrGePoint2d printable)
{
    if (area.isEmpty())
        return 1;
    // The tighter direction decides: 400 by 200 on 200 by 150 gives 0.5 and 0.75, so 0.5. A size
    // of 0 sets no bound, and isEmpty has ruled out that both are 0.
    const double across = area.width() > 0 ? printable.x / area.width() : HUGE_VAL,
                 up = area.height() > 0 ? printable.y / area.height() : HUGE_VAL;
    return std::min(across, up);
}

// None: it shall fit.
std::optional<double> wantedScale(const Settings& settings)
{
    if (settings.useStandardScale()) {
        double scale = 1;
        settings.getStdScale(scale);
        return settings.stdScaleType() == Settings::kScaleToFit ? std::nullopt : std::optional(scale);
    }
    double numerator = 1, denominator = 1;
    settings.getCustomPrintScale(numerator, denominator);
    // 1 to 50 is 0.02. A denominator of 0 can't be divided by and is taken as a wish to fit.
    return denominator == 0 ? std::nullopt : std::optional(numerator / denominator);
}

// Splits the free space evenly and stores it in millimetres; it is negative where the plot is
// larger than the sheet. An area of 200 by 200 at 0.5 on 200 by 150 gives 50 and 25.
void centre(Settings& settings, const Box& area, ZrGePoint2d printable, double scale)
{
    const double unit = millimetresPerUnit(settings);
    double x = (printable.x - scale * area.width()) / 2 * unit,
           y = (printable.y - scale * area.height()) / 2 * unit;
    if (getSysVarInt(L"PLOTROTMODE", 0) ==
        0) // from the corner of the sheet that was low left before it turned
        switch (settings.plotRotation()) {
        case Settings::kUpright: break;
        // The pair is built from the old x and y before either is assigned: 50 and 25 become 25
        // and -50.
        case Settings::kQuarterTurn: std::tie(x, y) = std::pair(y, -x); break;
        case Settings::kHalfTurn: std::tie(x, y) = std::pair(-x, -y); break;
        case Settings::kThreeQuarterTurn: std::tie(x, y) = std::pair(-y, x); break;
        }
    else if (isTurned(settings.plotRotation()))
        std::swap(x, y);
    // Written straight into the data, as setPlotOrigin of the validator would switch centring off.
    settings.impSettings()->origin = {x, y};
}

// How much of a length fits: what begins left of the sheet makes room at its end.
double trimmed(double length, double printable, double origin, double scale)
{
    // Lengths are in drawing units, the rest in paper units: at 0.5 a sheet of 200 with an origin
    // of -20 takes 220 / 0.5 = 440 of a length of 1000.
    return std::min(length, (printable + std::max(-origin, 0.0)) / scale);
}

} // namespace

// Gives the scale and the plotted size in paper units, and on the way writes to settings: the
// image origin, and the plot origin if the plot is centred. The scale is the wanted one, or else
// the one that fits.
ZrPlotSetValidator::Area ZrPlotSetValidator::computeArea(Settings& settings)
{
    const ZrGePoint2d printable = printableSize(settings);
    const auto wanted = wantedScale(settings);
    ZrDbImpPlotSettings& data = *settings.impSettings();
    // A layout has no box in areaOf, so it is answered before that: the whole printable part, at
    // scale 1 if it shall fit.
    if (settings.plotType() == Settings::kLayout) {
        data.setPaperImageOrigin({});
        return {wanted.value_or(1), printable.x, printable.y};
    }
    const Box area = areaOf(settings);
    if (area.isEmpty())
        return {};
    const double fits = fittingScale(area, printable), scale = wanted.value_or(fits);
    const double unit = millimetresPerUnit(settings);
    double width = area.width(), height = area.height();
    if (scale > fits) {
        ZrGePoint2d origin(data.origin.x / unit, data.origin.y / unit);
        // printable is turned already, so the origin is brought into the same directions.
        if (isTurned(settings.plotRotation()))
            std::swap(origin.x, origin.y);
        width = trimmed(width, printable.x, origin.x, scale);
        height = trimmed(height, printable.y, origin.y, scale);
    }
    // Takes the whole area, not the trimmed size, so an oversized plot sticks out equally at both
    // ends.
    if (settings.plotCentered())
        centre(settings, area, printable, scale);
    // Moves the lower left corner of the area to 0: (10, 20) in inches is stored as -254 and -508.
    data.setPaperImageOrigin({-area.min.x * unit, -area.min.y * unit});
    return {scale, width * scale, height * scale};
}

// Not a mere query: the origins in settings are written here as well.
ZrPlotSetValidator::Area ZrPlotSetValidator::effectiveArea(Settings& settings)
{
    return computeArea(settings);
}

// A standard scale is stored as the number that it means now. A sheet without room for a plot keeps its old
// one.
Status ZrPlotSetValidator::recompute(Settings& settings)
{
    // Called for a custom scale too, because it also renews the origins.
    const Area area = computeArea(settings);
    if (!settings.useStandardScale())
        return Zorv::eOk;
    // The negated comparison refuses NaN as well.
    if (!(area.scale > 0) || !std::isfinite(area.scale))
        return Zorv::eBadArgument;
    const Status status = Base::setStdScale(&settings, area.scale);
    // The same scale as a ratio: 0.02 is stored as 1 to 50.
    return status == Zorv::eOk ? Base::setCustomPrintScale(&settings, 1, 1 / area.scale) : status;
}

// Setters

Status ZrPlotSetValidator::refuseType(const Settings& settings, Settings::PlotType type) const
{
    double window[4];
    settings.getPlotWindowArea(window[0], window[1], window[2], window[3]);
    // A view type needs a stored name and some view in the drawing, not that the name is found; a
    // window needs one coordinate that isn't 0. Limits are for the model only, the layout for
    // sheets only.
    const bool isAllowed = [&] {
        switch (type) {
        case Settings::kDisplay:
        case Settings::kExtents: return true;
        case Settings::kLimits: return settings.modelType();
        case Settings::kView:
            return !settings.getPlotViewName().empty() &&
                   findView([](const ZrDbViewTableRecord&) { return true; }).has_value();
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
        // Comes first, so a refused type leaves the settings untouched.
        if (const Status status = refuseType(*settings, type); status != Zorv::eOk)
            return status;
        if (m_servesDialog && settings->plotCentered())
            Base::setPlotOrigin(settings, 0, 0);
        // Goes to Base, since setPlotCentered of this class would compute the area too early,
        // before the new type is stored.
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
    const auto store = [&] { return Base::setPlotWindowArea(settings, xMin, yMin, xMax, yMax); };
    return checked(settings, store, [&] {
        // One test for four numbers: an infinity or NaN in any of them keeps the sum from being
        // finite.
        if (!std::isfinite(xMin + yMin + xMax + yMax))
            return Zorv::eBadArgument;
        store();
        // Straight to Base: the type follows the window without the test of refuseType, and the
        // area is computed once, below.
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
        // The view has to be there now, as the area of a kView plot is found by looking the name
        // up again.
        if (!namedView(view))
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
        // Otherwise the next computeArea would centre the plot and overwrite this origin.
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
        // A quarter turn swaps the printable size, so a fitting scale and a centred origin can
        // change with it.
        return recompute(*settings);
    });
}

Status ZrPlotSetValidator::setPlotCentered(Settings* settings, bool centered)
{
    const auto store = [&] { return Base::setPlotCentered(settings, centered); };
    return checked(settings, store, [&] {
        // Matches setPlotType, which switches centring off for a layout.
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

// Only sheets take this setting; null and the model both get eNotHandled.
Status ZrPlotSetValidator::setZoomToPaperOnUpdate(Settings* settings, bool zoom)
{
    return settings && !settings->modelType() ? Base::setZoomToPaperOnUpdate(settings, zoom)
                                              : Zorv::eNotHandled;
}
