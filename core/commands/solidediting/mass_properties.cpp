/*
 * Measures the chosen solids and regions in the user's coordinates and shows the result in the
 * text window, and in a file if wanted. The command gathers shapes; `reportOn` has `measure` add
 * them one by one to a report, and `textOf` makes lines of the sums. `SolidReport` and
 * `AreaReport` offer the same members, which is what lets the templates serve both. Solids sum
 * their moments about the user's axes, regions about their common centroid until `textOf` moves
 * them. A cancel or a failure gives an empty text, which is not shown.
 */
#include <algorithm>
#include <cmath>
#include <utility>

#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "commandline/text_window.h"
#include "commandloop/command_loop.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/unit_texts.h"
#include "hostui/ProgressMeter.h"
#include "measuring/message_names.h"
#include "modeler/region.h"
#include "modeler/shape_drawing.h"
#include "questions/questions.h"
#include "requests/prompts.h"
#include "runtime/utf8.h"
#include "selected/document_selections.h"
#include "selection/ZrEidSelHandler.h"
#include "solidediting/message_names.h"
#include "solidediting/private/selected_solids.h"
#include "solidediting/private/user_coordinates.h"
#include "solidediting/private/written_file.h"
#include "solidediting/solid_commands.h"
#include "throat/machine.h"
#include "variables/system_variables.h"

namespace
{

// What a body's inertia about a point makes of a turn about the axis.
ZrGeVector3d inertiaAbout(const ZrGePoint3d& point, const zr::MassProperties& body, const ZrGeVector3d& axis)
{
    const ZrGeVector3d arm = body.centroid - point;
    // The parallel axis theorem: this is the whole volume placed at the centroid, and the loop
    // adds the body's own inertia, rebuilt from its principal moments. A volume of 2 with its
    // centroid 3 away along x gives 2 * 9 = 18 about y or z, and nothing about x.
    ZrGeVector3d sum = (axis * arm.lengthSqrd() - arm * arm.dotProduct(axis)) * body.volume;
    for (int i = 0; i < 3; ++i)
        sum += body.principalAxes[i] * (body.principalMoments[i] * body.principalAxes[i].dotProduct(axis));
    return sum;
}

// Of all solids together, in the user's coordinates, with density 1.
struct SolidReport {
    // `measure` calls the kernel through this pointer, so it must fill the type named by
    // `Properties`.
    static constexpr auto measured = &zr::ShapeKernel::massProperties;
    using Properties = zr::MassProperties;

    zr::MassProperties all;
    ZrDbExtents box;

    void add(const zr::MassProperties& one)
    {
        // The first solid is taken whole, with the principal axes that the kernel gave it; axes
        // are turned here only from the second one on.
        if (all.volume <= 0) {
            all = one;
            return;
        }
        const zr::MassProperties before = all;
        all.volume += one.volume;
        all.area += one.area;
        // Moves by the new solid's share of the volume, so `all.volume` must already hold the sum.
        // From x = 0 with a volume of 3, a volume of 1 at x = 4 moves the centroid by 4 * 1/4 to x
        // = 1.
        all.centroid += (one.centroid - before.centroid) * (one.volume / all.volume);
        for (int i = 0; i < 3; ++i) {
            all.moments[i] += one.moments[i];
            all.products[i] += one.products[i];
            // Radii don't add up like moments do, so they are derived anew from the sums.
            all.radii[i] = std::sqrt(all.moments[i] / all.volume);
        }
        // Needs the new common centroid, but the earlier sum with its own centroid and axes; hence
        // the copy in `before`.
        findPrincipalAxes(before, one);
    }

private:
    // Two axes at a time are turned until none has a product with another (Jacobi). From the centroids of the
    // parts, as moments about the user's axes have no digits left for small solids far away.
    void findPrincipalAxes(const zr::MassProperties& before, const zr::MassProperties& one)
    {
        constexpr int enoughRounds = 12;
        constexpr double tolerance = 1e-14;
        // The inertia tensor between two directions, about the common centroid: the moment if both
        // are the same axis, otherwise the product that has to vanish.
        const auto product = [&](const ZrGeVector3d& a, const ZrGeVector3d& b) {
            return a.dotProduct(inertiaAbout(all.centroid, before, b) + inertiaAbout(all.centroid, one, b));
        };
        ZrGeVector3d axes[] = {ZrGeVector3d::kXAxis, ZrGeVector3d::kYAxis, ZrGeVector3d::kZAxis};
        for (int round = 0; round < enoughRounds; ++round)
            for (const auto& [i, j] : {std::pair(0, 1), std::pair(0, 2), std::pair(1, 2)}) {
                const ZrGeVector3d a = axes[i], b = axes[j];
                const double ofA = product(a, a), ofB = product(b, b), ofBoth = product(a, b);
                // Measured against the moments, so that the limit suits large and small solids
                // alike, and rounding alone turns no axes that are already right.
                if (std::abs(ofBoth) <= tolerance * (ofA + ofB))
                    continue;
                // The angle at which this pair has no product left: moments of 3 and 1 with a
                // product of 1 give atan2(2, 2) / 2, or 22.5 degrees. It can bring back a product
                // with the third axis, so the pairs are gone through again in the next round.
                const double turn = std::atan2(2 * ofBoth, ofA - ofB) / 2;
                // Both new axes come from the old pair, which is why `a` and `b` are copies and
                // not references.
                axes[i] = a * std::cos(turn) + b * std::sin(turn);
                axes[j] = b * std::cos(turn) - a * std::sin(turn);
            }
        for (int i = 0; i < 3; ++i) {
            all.principalAxes[i] = axes[i];
            all.principalMoments[i] = product(axes[i], axes[i]);
        }
    }
};

// Of all regions together, in the user's coordinates.
struct AreaReport {
    static constexpr auto measured = &zr::ShapeKernel::areaProperties;
    using Properties = zr::AreaProperties;

    zr::AreaProperties all;
    ZrDbExtents box;

    // About the common centroid, as moments about the user's axes have no digits left for small regions far
    // away.
    void add(const zr::AreaProperties& one)
    {
        const ZrGeVector3d apart = one.centroid - all.centroid;
        // Both values need the area before the new one is added. `lever` moves the moments of both
        // parts to the new centroid in one step: areas of 3 and 1 that lie 4 apart give 3 * 1/4 *
        // 16 = 12, the same as 3 * 1 * 1 + 1 * 3 * 3. From an area of 0, `part` is 1 and `lever`
        // is 0, so the first region comes in with its moments unchanged.
        const double part = one.area / (all.area + one.area), lever = all.area * part;
        all.area += one.area;
        all.perimeter += one.perimeter;
        all.centroid += apart * part;
        all.moments[0] += one.moments[0] + lever * apart.y * apart.y;
        all.moments[1] += one.moments[1] + lever * apart.x * apart.x;
        all.products[0] += one.products[0] + lever * apart.x * apart.y;
    }
    bool isInUsersPlane() const
    {
        // The limit grows with the box: a diagonal of 999 allows a height of 0.001 above or below
        // the user's plane.
        constexpr double tolerance = 1e-6; // boxes round splines are a little too large
        return std::max(std::abs(box.minPoint().z), std::abs(box.maxPoint().z)) <=
               tolerance * (1 + box.minPoint().distanceTo(box.maxPoint()));
    }
};

// The first thing that fails ends it.
template <class Report> Zorv::ErrorStatus measure(const std::vector<zr::SharedShape>& shapes, Report& report)
{
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    if (!kernel)
        return Zorv::eModuleMissing;
    const ZrGeMatrix3d toUser = worldToUser();
    ProgressMeter bar;
    bar.setLimit(static_cast<int>(shapes.size()));
    // The guard stops the bar on each way out, also on a cancel or failure in the middle of the
    // loop.
    const ZrScopeGuard shown([&] { bar.start(rcCoreMsg(Message::Measuring)); }, [&] { bar.stop(); });
    for (const zr::SharedShape& shape : shapes) {
        if (usrbrk())
            return Zorv::eCancelled;
        bar.meterProgress();
        zr::SharedShape seen = shape;
        typename Report::Properties properties;
        // Comes before the measuring, so that moments, centroid and box all refer to the user's
        // axes.
        Zorv::ErrorStatus status = zr::transformShape(seen, toUser);
        if (status == Zorv::eOk)
            status = (kernel->*Report::measured)(seen, properties);
        if (status != Zorv::eOk)
            return status;
        report.add(properties);
        report.box.grow(seen->box());
    }
    return Zorv::eOk;
}

// Of a line that ends with such a number, in drawings that count in inches.
ZrString unitOf(unsigned line)
{
    constexpr int engineering = 3, architectural = 4;
    // Other units of length get no text behind the number.
    if (const int units = getSysVarInt(L"LUNITS"); units != engineering && units != architectural)
        return {};
    switch (line) {
    case Message::LineArea: return rcCoreMsg(Message::SquareInches);
    case Message::LineVolume: return rcCoreMsg(Message::CubicInches);
    case Message::LinePerimeter:
    case Message::LineBox:
    case Message::LineBoxY:
    case Message::LineBoxZ:
    case Message::LineCentroid:
    case Message::LineCentroidY:
    case Message::LineCentroidZ:
    case Message::LineRadii:
    case Message::LineRadiiY:
    case Message::LineRadiiZ: return rcCoreMsg(Message::Inches);
    // Mass, moments and products end without a unit.
    default: return {};
    }
}

// Drawings whose lengths are shown without decimals have directions all the same, and moments so large that
// they are written with an exponent.
constexpr int leastDigits = 4;

ZrString numberText(double value)
{
    constexpr double firstWithExponent = 1e15;
    const int digits = getSysVarInt(L"LUPREC");
    return distanceText(value,
                        {2, std::abs(value) < firstWithExponent ? digits : std::max(digits, leastDigits)});
}

// Areas, volumes and moments of small parts in meters.
ZrString amountText(double value)
{
    // A fixed count of decimals leaves little of such values: 0.00004 with 4 decimals would read
    // 0.0000.
    return std::abs(value) < 1 ? smallNumberText(value, getSysVarInt(L"LUPREC")) : numberText(value);
}

// What rounding leaves of 0 has no digits: it comes from the largest moment.
template <std::size_t count> double product(double value, const double (&moments)[count])
{
    constexpr double rounding = 1e-9;
    // With a largest moment of 1e6, products up to 0.001 count as 0.
    return std::abs(value) > rounding * *std::ranges::max_element(moments) ? value : 0;
}

template <class... Values> ZrString lineOf(unsigned message, Values... values)
{
    constexpr unsigned amounts[] = {Message::LineArea,     Message::LineMass,       Message::LineVolume,
                                    Message::LineMoments,  Message::LineMomentsY,   Message::LineMomentsZ,
                                    Message::LineProducts, Message::LineProductsYZ, Message::LineProductsZX};
    // Chosen by the message, for all values of the line together. A new line with an area, volume
    // or moment has to be entered in `amounts`, or its small values lose their digits.
    const auto text = std::ranges::find(amounts, message) == std::end(amounts) ? numberText : amountText;
    return ZrString::format(rcCoreMsg(message), text(values)...) + unitOf(message) + L"\n";
}

ZrString principalLine(unsigned message, double moment, const ZrGeVector3d& axis)
{
    // Directions lie between -1 and 1: 0.7071 without decimals would read 1, hence the least
    // number of digits.
    const auto part = [digits = std::max(getSysVarInt(L"LUPREC"), leastDigits)](double value) {
        return distanceText(value, {2, digits});
    };
    return ZrString::format(rcCoreMsg(message), amountText(moment), part(axis.x), part(axis.y),
                            part(axis.z)) +
           L"\n";
}

// Of areas in another plane than the user's there are no moments about his axes.
ZrString textOf(const AreaReport& report)
{
    ZrString lines = rcCoreMsg(Message::RegionsHeading);
    const auto line = [&](unsigned message, auto... values) { lines += lineOf(message, values...); };
    const ZrGePoint3d &low = report.box.minPoint(), &high = report.box.maxPoint();
    const zr::AreaProperties& all = report.all;
    const ZrGePoint3d& centre = all.centroid;
    const bool isFlat = report.isInUsersPlane();
    line(Message::LineArea, all.area);
    line(Message::LinePerimeter, all.perimeter);
    line(Message::LineBox, low.x, high.x);
    line(Message::LineBoxY, low.y, high.y);
    if (!isFlat)
        line(Message::LineBoxZ, low.z, high.z);
    line(Message::LineCentroid, centre.x);
    line(Message::LineCentroidY, centre.y);
    if (!isFlat) {
        line(Message::LineCentroidZ, centre.z);
        return lines;
    }
    const double x = all.moments[0], y = all.moments[1], xy = all.products[0];
    // Back from the common centroid, where `add` keeps the moments, to the user's axes: an area of
    // 2 with its centroid at y = 3 gets 2 * 9 = 18 more about x.
    const double moments[] = {x + all.area * centre.y * centre.y, y + all.area * centre.x * centre.x};
    line(Message::LineMoments, moments[0]);
    line(Message::LineMomentsY, moments[1]);
    line(Message::LineProducts, product(xy + all.area * centre.x * centre.y, moments));
    line(Message::LineRadii, std::sqrt(moments[0] / all.area));
    line(Message::LineRadiiY, std::sqrt(moments[1] / all.area));
    lines += rcCoreMsg(Message::PrincipalHeading);
    // Centre and radius of Mohr's circle, about the centroid: the principal moments are their sum
    // and difference. With x = 6, y = 2 and xy = 1.5 the reach is 2.5, which makes 6.5 and 1.5.
    const double middle = (x + y) / 2, reach = std::hypot((x - y) / 2, xy);
    // `xy` sums x times y, which stands in the tensor with a minus. `0 - xy` keeps a zero
    // positive, so that x = 1, y = 5 turns by 90 and not by -90 degrees. Where both moments are
    // equal, as for a circle, the angle would come from rounding alone, so the user's axes stay.
    const double turn = reach > 1e-12 * middle ? std::atan2(0 - xy, (x - y) / 2) / 2 : 0; // to the larger one
    const ZrGeVector3d axis(std::cos(turn), std::sin(turn), 0);
    return lines + principalLine(Message::LinePrincipal, middle + reach, axis) +
           principalLine(Message::LinePrincipalJ, middle - reach, {-axis.y, axis.x, 0});
}

ZrString textOf(const SolidReport& report)
{
    ZrString lines = rcCoreMsg(Message::SolidsHeading);
    const auto line = [&](unsigned message, auto... values) { lines += lineOf(message, values...); };
    const zr::MassProperties& all = report.all;
    const ZrGePoint3d &low = report.box.minPoint(), &high = report.box.maxPoint();
    line(Message::LineMass, all.volume);
    line(Message::LineVolume, all.volume);
    line(Message::LineBox, low.x, high.x);
    line(Message::LineBoxY, low.y, high.y);
    line(Message::LineBoxZ, low.z, high.z);
    line(Message::LineCentroid, all.centroid.x);
    line(Message::LineCentroidY, all.centroid.y);
    line(Message::LineCentroidZ, all.centroid.z);
    line(Message::LineMoments, all.moments[0]);
    line(Message::LineMomentsY, all.moments[1]);
    line(Message::LineMomentsZ, all.moments[2]);
    line(Message::LineProducts, product(all.products[0], all.moments));
    // The lines go XY, YZ, ZX, while the array has YZ last; hence 2 before 1.
    line(Message::LineProductsYZ, product(all.products[2], all.moments));
    line(Message::LineProductsZX, product(all.products[1], all.moments));
    line(Message::LineRadii, all.radii[0]);
    line(Message::LineRadiiY, all.radii[1]);
    line(Message::LineRadiiZ, all.radii[2]);
    lines += rcCoreMsg(Message::PrincipalHeading);
    constexpr unsigned principal[] = {Message::LinePrincipal, Message::LinePrincipalJ,
                                      Message::LinePrincipalK};
    for (int i = 0; i < 3; ++i)
        lines += principalLine(principal[i], all.principalMoments[i], all.principalAxes[i]);
    return lines;
}

void tellWhatIsLeftOut(const AreaReport& report)
{
    if (!report.isInUsersPlane())
        sayLoss(Message::MomentsNeedPlane);
}
// Nothing is left out for solids, but `reportOn` calls this for either report.
void tellWhatIsLeftOut(const SolidReport&) {}

void offerFile(const ZrString& report)
{
    // Any other answer, a cancel too, writes no file.
    if (!askWord(Message::AskReportFile, {.byDefault = L"No"}).is(L"Yes"))
        return;
    const ZrString name = askFileToWrite(Message::TitleReportFile, Message::AskReportName, L"mpr");
    if (!name.empty())
        writeWholeFile(name, zr::toUtf8(report));
}

// Empty: there are none, or the user hears why they can't be measured.
template <class Report> ZrString reportOn(const std::vector<zr::SharedShape>& shapes)
{
    if (shapes.empty())
        return {};
    Report report;
    const Zorv::ErrorStatus status = measure(shapes, report);
    if (status == Zorv::eCancelled)
        cancel_msg();
    else if (status != Zorv::eOk)
        tellFailure(L"\n" + ZrString(zorvErrorStatusText(status)) + L"\n");
    // After a cancel or failure the report holds the sums of some shapes only, so none of it is
    // shown.
    if (status != Zorv::eOk)
        return {};
    tellWhatIsLeftOut(report);
    return textOf(report);
}
} // namespace

void massAndAreaPropCommand()
{
    if (ZrEidSelHandler().MakeEntitySelection(ZrEidSelHandler::Editing, RejectBit::ForReading) < 1) {
        if (!cancel())
            say(Message::NothingToMeasure);
        return;
    }
    std::vector<zr::SharedShape> solids, regions;
    int beside = 0, others = 0;
    ZrDbObjectId first; // region
    for (const ent_id& each : documentSelections()->previous) {
        const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
        if (const ZrDb3dSolid* const solid = ZrDb3dSolid::cast(entity); solid && !solid->isNull())
            solids.push_back(solid->shape());
        const ZrDbRegion* const region = ZrDbRegion::cast(entity);
        // Counts what is neither region nor solid. Empty regions and solids are passed over
        // without being counted.
        others += !region && !ZrDb3dSolid::cast(entity);
        if (!region || region->isNull())
            continue;
        // The first region that isn't empty sets the plane. Those that aren't coplanar with it are
        // counted in `beside` and not measured, so the order of the selection decides which plane
        // it is.
        if (first.isNull())
            first = each.entity;
        if (first == each.entity || region->isCoplanarWith(ZrDbObjectPointer<ZrDbRegion>(first)))
            regions.push_back(region->shape());
        else
            ++beside;
    }
    tellLeftOut(static_cast<std::size_t>(others), 0);
    if (solids.empty() && regions.empty()) {
        say(Message::NoSolids);
        return;
    }
    if (beside > 0)
        sayLoss(Message::RegionsBeside, beside);
    // Either half may be empty by itself; the window stays closed only if both are.
    const ZrString report = reportOn<AreaReport>(regions) + reportOn<SolidReport>(solids);
    if (report.empty())
        return;
    openTextWindow();
    aprint(report);
    offerFile(report);
    closeTextWindow();
}
