#include <algorithm>
#include <cmath>

#include "application/messages.h"
#include "application/open_file.h"
#include "application/ZrDocGlobals.h"
#include "commandline/text_window.h"
#include "database/classic_files.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/unit_texts.h"
#include "hostui/file_requests.h"
#include "input/CZrGetUserInput.h"
#include "modeler/region.h"
#include "selection/document_selections.h"
#include "selection/ZrEidSelHandler.h"
#include "solidediting/message_names.h"
#include "solidediting/private/user_coordinates.h"
#include "solidediting/solid_commands.h"
#include "variables/system_variables.h"

namespace
{

// Of all solids together, in the user's coordinates, with density 1.
struct Report {
    zr::MassProperties all;
    ZrDbExtents box;
};

void add(zr::MassProperties& all, const zr::MassProperties& one)
{
    const double volume = all.volume + one.volume;
    if (volume > 0)
        all.centroid = ZrGePoint3d() +
                       (all.centroid.asVector() * all.volume + one.centroid.asVector() * one.volume) / volume;
    all.volume = volume;
    all.area += one.area;
    for (int i = 0; i < 3; ++i) {
        all.moments[i] += one.moments[i];
        all.products[i] += one.products[i];
        all.principalMoments[i] += one.principalMoments[i];
        all.principalAxes[i] = (all.principalAxes[i] + one.principalAxes[i]).normal();
        all.radii[i] = volume > 0 ? std::sqrt(all.moments[i] / volume) : 0;
    }
}

// Of all regions together, in the user's coordinates.
struct AreaReport {
    double area = 0, perimeter = 0;
    ZrGeVector3d sum;                    // of places, each as heavy as its area
    double moments[2] = {}, product = 0; // about the user's axes
    ZrDbExtents box;

    void add(const zr::AreaProperties& one)
    {
        const ZrGeVector3d centre = one.centroid.asVector();
        area += one.area;
        perimeter += one.perimeter;
        sum += centre * one.area;
        moments[0] += one.moments[0] + one.area * centre.y * centre.y;
        moments[1] += one.moments[1] + one.area * centre.x * centre.x;
        product += one.products[0] + one.area * centre.x * centre.y;
    }
    bool isInUsersPlane() const
    {
        constexpr double tolerance = 1e-9;
        return std::max(std::abs(box.minPoint().z), std::abs(box.maxPoint().z)) <=
               tolerance * (1 + box.minPoint().distanceTo(box.maxPoint()));
    }
};

Zorv::ErrorStatus measure(const std::vector<zr::SharedShape>& regions, AreaReport& report)
{
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    if (!kernel)
        return Zorv::eModuleMissing;
    const ZrGeMatrix3d toUser = worldToUser();
    for (const zr::SharedShape& region : regions) {
        const zr::ShapeResult seen = kernel->transformed(region, toUser);
        zr::AreaProperties properties;
        const Zorv::ErrorStatus status =
            seen.status == Zorv::eOk ? kernel->areaProperties(seen.shape, properties) : seen.status;
        if (status != Zorv::eOk)
            return status;
        report.add(properties);
        report.box.grow(seen.shape->box());
    }
    return Zorv::eOk;
}

// The first thing that fails ends it.
Zorv::ErrorStatus measure(const std::vector<zr::SharedShape>& shapes, Report& report)
{
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    if (!kernel)
        return Zorv::eModuleMissing;
    const ZrGeMatrix3d toUser = worldToUser();
    for (const zr::SharedShape& shape : shapes) {
        const zr::ShapeResult seen = kernel->transformed(shape, toUser);
        zr::MassProperties properties;
        const Zorv::ErrorStatus status =
            seen.status == Zorv::eOk ? kernel->massProperties(seen.shape, properties) : seen.status;
        if (status != Zorv::eOk)
            return status;
        add(report.all, properties);
        report.box.grow(seen.shape->box());
    }
    return Zorv::eOk;
}

template <class... Values> ZrString lineOf(unsigned message, Values... values)
{
    const int precision = getSysVarInt(L"LUPREC", 4);
    return ZrString::format(rcCoreMsg(message), distanceText(values, {2, precision})...);
}

// Of areas in another plane than the user's there are no moments about his axes.
ZrString textOf(const AreaReport& report)
{
    ZrString lines = rcCoreMsg(Message::RegionsHeading);
    const auto line = [&](unsigned message, auto... values) { lines += lineOf(message, values...); };
    const ZrGePoint3d &low = report.box.minPoint(), &high = report.box.maxPoint();
    const ZrGeVector3d centre = report.sum / report.area;
    const bool isFlat = report.isInUsersPlane();
    line(Message::LineArea, report.area);
    line(Message::LinePerimeter, report.perimeter);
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
    line(Message::LineMoments, report.moments[0]);
    line(Message::LineMomentsY, report.moments[1]);
    line(Message::LineProducts, report.product);
    line(Message::LineRadii, std::sqrt(report.moments[0] / report.area));
    line(Message::LineRadiiY, std::sqrt(report.moments[1] / report.area));
    lines += rcCoreMsg(Message::PrincipalHeading);
    const double x = report.moments[0] - report.area * centre.y * centre.y,
                 y = report.moments[1] - report.area * centre.x * centre.x,
                 xy = report.product - report.area * centre.x * centre.y;
    const double middle = (x + y) / 2, reach = std::hypot((x - y) / 2, xy);
    const double turn = reach > 1e-12 * middle ? std::atan2(0 - xy, (x - y) / 2) / 2 : 0; // to the larger one
    line(Message::LinePrincipal, middle + reach, std::cos(turn), std::sin(turn), 0.);
    line(Message::LinePrincipalJ, middle - reach, -std::sin(turn), std::cos(turn), 0.);
    return lines;
}

ZrString textOf(const Report& report)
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
    line(Message::LineProducts, all.products[0]);
    line(Message::LineProductsYZ, all.products[2]);
    line(Message::LineProductsZX, all.products[1]);
    line(Message::LineRadii, all.radii[0]);
    line(Message::LineRadiiY, all.radii[1]);
    line(Message::LineRadiiZ, all.radii[2]);
    lines += rcCoreMsg(Message::PrincipalHeading);
    constexpr unsigned principal[] = {Message::LinePrincipal, Message::LinePrincipalJ,
                                      Message::LinePrincipalK};
    for (int i = 0; i < 3; ++i)
        line(principal[i], all.principalMoments[i], all.principalAxes[i].x, all.principalAxes[i].y,
             all.principalAxes[i].z);
    return lines;
}

void offerFile(const ZrString& report)
{
    constexpr int yes = 1;
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                          rcCoreMsg(Message::ReportFileKeywords));
    input.prompt(rcCoreMsg(Message::AskReportFile));
    if (input.GetKeyword() != yes)
        return;
    ZrString usual, name;
    GetDefaultNameFromDocName(L"mpr", usual);
    const int answer = dlfnloop(rcCoreMsg(Message::TitleReportFile), usual, L"mpr", FileRequest::ForSaving,
                                rcCoreMsg(Message::AskReportName), nullptr, name);
    if (answer != 0 && answer != FileRequest::Default)
        return;
    AFILE* file = nullptr;
    if (open_file(FileRequest::ForSaving, nullptr, answer == 0 ? name : usual, L"mpr", L"w", &file) != 0 ||
        !file)
        return;
    afputs(report, file);
    afclose(file);
}

// Empty: there are none, or the user hears why they can't be measured.
template <class Kind> ZrString reportOn(const std::vector<zr::SharedShape>& shapes)
{
    Kind report;
    const Zorv::ErrorStatus status = measure(shapes, report);
    if (status != Zorv::eOk)
        aprintf(L"\n%s\n", zorvErrorStatusText(status));
    return status == Zorv::eOk && !shapes.empty() ? textOf(report) : ZrString();
}
} // namespace

void massAndAreaPropCommand()
{
    if (ZrEidSelHandler().MakeEntitySelection() < 1) {
        aprint(rcCoreMsg(Message::NothingToMeasure));
        return;
    }
    std::vector<zr::SharedShape> solids, regions;
    int beside = 0;
    ZrDbObjectId first; // region
    for (const ent_id& each : documentSelections()->previous) {
        const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
        if (const ZrDb3dSolid* const solid = ZrDb3dSolid::cast(entity); solid && !solid->isNull())
            solids.push_back(solid->shape());
        const ZrDbRegion* const region = ZrDbRegion::cast(entity);
        if (!region || region->isNull())
            continue;
        if (first.isNull())
            first = each.entity;
        if (first == each.entity || region->isCoplanarWith(ZrDbObjectPointer<ZrDbRegion>(first)))
            regions.push_back(region->shape());
        else
            ++beside;
    }
    if (solids.empty() && regions.empty()) {
        aprint(rcCoreMsg(Message::NoSolids));
        return;
    }
    if (beside > 0)
        aprintf(rcCoreMsg(Message::RegionsBeside), beside);
    const ZrString report = reportOn<AreaReport>(regions) + reportOn<Report>(solids);
    if (report.empty())
        return;
    gotext();
    aprint(report);
    offerFile(report);
    gograph();
}
