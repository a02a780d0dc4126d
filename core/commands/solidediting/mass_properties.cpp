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
#include "modeler/solid.h"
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

ZrString textOf(const Report& report)
{
    ZrString lines = rcCoreMsg(Message::SolidsHeading);
    const int precision = getSysVarInt(L"LUPREC", 4);
    const auto text = [&](double value) { return distanceText(value, {2, precision}); };
    const auto line = [&](unsigned message, auto... values) {
        lines += ZrString::format(rcCoreMsg(message), text(values)...);
    };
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

void offerFile(const Report& report)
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
    afputs(textOf(report), file);
    afclose(file);
}

} // namespace

void massAndAreaPropCommand()
{
    if (ZrEidSelHandler().MakeEntitySelection() < 1) {
        aprint(rcCoreMsg(Message::NothingToMeasure));
        return;
    }
    std::vector<zr::SharedShape> shapes;
    for (const ent_id& each : documentSelections()->previous) {
        const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
        if (const ZrDb3dSolid* const solid = ZrDb3dSolid::cast(entity); solid && !solid->isNull())
            shapes.push_back(solid->shape());
    }
    if (shapes.empty()) {
        aprint(rcCoreMsg(Message::NoSolids));
        return;
    }
    Report report;
    if (const Zorv::ErrorStatus status = measure(shapes, report); status != Zorv::eOk) {
        aprintf(L"\n%s\n", zorvErrorStatusText(status));
        return;
    }
    gotext();
    aprint(textOf(report));
    offerFile(report);
    gograph();
}
