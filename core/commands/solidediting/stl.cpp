// STLOUT and 3DPRINT: solids as triangles, for printers in space.
#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdint>
#include <utility>

#include "application/say.h"
#include "blocks/block_units.h"
#include "database/classic_print.h"
#include "database/unit_texts.h"
#include "database/ZrDbExtents.h"
#include "geometry/closed_skin.h"
#include "geometry/matrices.h"
#include "modeler/shape_kernel.h"
#include "pal/Process.h"
#include "questions/questions.h"
#include "runtime/utf8.h"
#include "scripting/application_files.h"
#include "settings/program_folders.h"
#include "solidediting/message_names.h"
#include "solidediting/private/printable.h"
#include "solidediting/private/user_coordinates.h"
#include "solidediting/private/written_file.h"
#include "solidediting/solid_commands.h"
#include "variables/system_variables.h"

namespace
{

struct Triangle {
    ZrGePoint3d corners[3];
    ZrGeVector3d normal() const
    {
        return (corners[1] - corners[0]).crossProduct(corners[2] - corners[0]).normal();
    }
};

using Numbers = std::array<double, 3>;
Numbers numbersOf(const ZrGePoint3d& point)
{
    return {point.x, point.y, point.z};
}

// How far triangles may lie off the solids with the usual FACETRES: little of the size of all, and of how
// thick wires and walls are. Joined solids get the same triangles as single ones.
double finestOf(zr::ShapeKernel& kernel, const std::vector<zr::SharedShape>& shapes)
{
    constexpr double ofSize = 0.0005, ofThickness = 0.005, leastOfSize = 0.00003; // finer would be gigabytes
    ZrDbExtents room;
    double volume = 0, area = 0;
    for (const zr::SharedShape& shape : shapes) {
        room.grow(shape->box());
        if (zr::MassProperties mass; kernel.massProperties(shape, mass) == Zorv::eOk) {
            volume += mass.volume;
            area += mass.area;
        }
    }
    const double size = (room.maxPoint() - room.minPoint()).length(), allowed = size * ofSize;
    if (!(volume > 0 && area > 0))
        return allowed;
    const double thickness = 4 * volume / area; // of a wire; twice that of a wall
    return std::clamp(thickness * ofThickness, size * leastOfSize, allowed);
}

// What lies between two points of a round face is an arc, which leaves its chord at both ends by half its
// angle. The tip of a cone has but one normal, which fits one side of it: the other end tells.
double bulgeOver(const ZrGeVector3d& chord, const ZrGeVector3d& normal, const ZrGeVector3d& normalAtEnd)
{
    return std::min(std::abs(chord.dotProduct(normal)), std::abs(chord.dotProduct(normalAtEnd))) / 4;
}

// How far the triangles lie off the face, at most.
double farthestOff(const zr::Facets::Face& face)
{
    double farthest = 0;
    for (std::size_t i = 0; i + 2 < face.triangles.size(); i += 3) {
        double sum = 0;
        for (std::size_t corner = 0; corner < 3; ++corner) {
            const auto from = static_cast<std::size_t>(face.triangles[i + corner]),
                       to = static_cast<std::size_t>(face.triangles[i + (corner + 1) % 3]);
            const double bulge =
                bulgeOver(face.points[to] - face.points[from], face.normals[from], face.normals[to]);
            farthest = std::max(farthest, bulge);
            sum += bulge;
        }
        farthest = std::max(farthest, sum * 4 / 9); // in the middle, where it bends both ways
    }
    return farthest;
}

// In the user's coordinates.
struct Mesh {
    std::vector<Triangle> triangles; // empty: the shapes have none
    double finest = 0;               // see finestOf()
    double farthestOff = 0;          // round faces
    int missing = 0;                 // shapes without triangles
};

Mesh meshOf(const std::vector<zr::SharedShape>& shapes)
{
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    if (!kernel)
        return {};
    Mesh mesh;
    mesh.finest = finestOf(*kernel, shapes);
    const double allowed = mesh.finest / std::max(getSysVarReal(L"FACETRES"), 0.01);
    const ZrGeMatrix3d toUser = worldToUser();
    for (const zr::SharedShape& shape : shapes) {
        const zr::Facets facets = kernel->facets(shape, allowed);
        const std::size_t before = mesh.triangles.size();
        for (const zr::Facets::Face& face : facets.faces) {
            mesh.farthestOff = std::max(mesh.farthestOff, farthestOff(face));
            for (std::size_t i = 0; i + 2 < face.triangles.size(); i += 3) {
                Triangle& triangle = mesh.triangles.emplace_back();
                for (std::size_t corner = 0; corner < 3; ++corner)
                    triangle.corners[corner] =
                        toUser * face.points[static_cast<std::size_t>(face.triangles[i + corner])];
            }
        }
        mesh.missing += mesh.triangles.size() == before;
    }
    return mesh;
}

// Between the numbers that the files can hold beside this one.
double stepAt(double number)
{
    constexpr int digits = 23; // of a float, in the base of two
    return std::ldexp(1, std::ilogb(std::max(number, 1e-30)) - digits);
}

// Printers take only places above 0, and far from it walls would lose their thickness. Tells how far the
// triangles went.
ZrGeVector3d moveWhereFilesHoldThem(Mesh& mesh)
{
    constexpr double least = 1e-6, unseen = 0.1; // of what the triangles lie off the solids anyway
    ZrGePoint3d low(INFINITY, INFINITY, INFINITY), high(-INFINITY, -INFINITY, -INFINITY);
    for (const Triangle& triangle : mesh.triangles)
        for (const ZrGePoint3d& corner : triangle.corners)
            for (int axis = 0; axis < 3; ++axis) {
                low[axis] = std::min(low[axis], corner[axis]);
                high[axis] = std::max(high[axis], corner[axis]);
            }
    const ZrGeVector3d size = high - low;
    const double coarsest = std::max(mesh.finest * unseen, stepAt(std::max({size.x, size.y, size.z})));
    ZrGeVector3d way;
    for (int axis = 0; axis < 3; ++axis) {
        const bool isHeld = low[axis] > 0 && stepAt(high[axis]) <= coarsest;
        way[axis] = isHeld ? 0 : least - low[axis];
    }
    for (Triangle& triangle : mesh.triangles)
        for (ZrGePoint3d& corner : triangle.corners)
            corner += way;
    return way;
}

// The files hold seven digits. What was one place stays one: all are rounded to the same steps.
void roundAsWritten(std::vector<Triangle>& triangles)
{
    double farthest = 0;
    for (const Triangle& triangle : triangles)
        for (const ZrGePoint3d& corner : triangle.corners)
            farthest = std::max({farthest, std::abs(corner.x), std::abs(corner.y), std::abs(corner.z)});
    const double step = stepAt(farthest);
    for (Triangle& triangle : triangles)
        for (ZrGePoint3d& corner : triangle.corners)
            for (int axis = 0; axis < 3; ++axis)
                corner[axis] = std::round(corner[axis] / step) * step;
    std::erase_if(triangles, [](const Triangle& triangle) {
        const auto& [a, b, c] = triangle.corners;
        return numbersOf(a) == numbersOf(b) || numbersOf(b) == numbersOf(c) || numbersOf(c) == numbersOf(a);
    });
}

bool areClosed(const std::vector<Triangle>& triangles)
{
    std::vector<ZrGePoint3d> corners;
    for (const Triangle& triangle : triangles)
        corners.insert(corners.end(), std::begin(triangle.corners), std::end(triangle.corners));
    return zr::areClosed(corners);
}

std::string asText(const std::vector<Triangle>& triangles)
{
    std::string text = "solid ZORV\n";
    const auto line = [&](const char* start, const auto& triple) {
        text += start + zr::toUtf8(ZrString::format(L"%.8e %.8e %.8e\n", triple.x, triple.y, triple.z));
    };
    for (const Triangle& triangle : triangles) {
        line("   facet normal ", triangle.normal());
        text += "      outer loop\n";
        for (const ZrGePoint3d& corner : triangle.corners)
            line("         vertex ", corner);
        text += "      endloop\n   endfacet\n";
    }
    return text + "endsolid ZORV\n";
}

// 80 bytes that nobody reads, the count, then 50 bytes for each.
std::string asBytes(const std::vector<Triangle>& triangles)
{
    static_assert(std::endian::native == std::endian::little);
    std::string bytes(80, '\0');
    const auto add = [&](const auto& value) {
        bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
    };
    const auto addTriple = [&](const auto& triple) {
        for (int axis = 0; axis < 3; ++axis)
            add(static_cast<float>(triple[axis]));
    };
    add(static_cast<std::uint32_t>(triangles.size()));
    for (const Triangle& triangle : triangles) {
        addTriple(triangle.normal());
        for (const ZrGePoint3d& corner : triangle.corners)
            addTriple(corner);
        add(std::uint16_t(0));
    }
    return bytes;
}

} // namespace

static void tellOtherUnit()
{
    ZrString name;
    if (millimetresInUnit() != 1 && zredGetUnitsValueString(getSysVarInt(L"INSUNITS"), name) == Zorv::eOk)
        say(Message::StlUnit, name.makeLower(), millimetresInUnit());
}

static void tellMissing(const Mesh& mesh)
{
    if (mesh.missing > 0)
        sayShortfall(Message::SolidsWithoutTriangles, mesh.missing);
}

static void tellRoundness(const Mesh& mesh)
{
    constexpr double exact = 1e-3; // of what is allowed
    constexpr double finest = 10;
    const ZrString distance = distanceAtMostText(mesh.farthestOff);
    const double facets = getSysVarReal(L"FACETRES");
    if (mesh.farthestOff <= mesh.finest * exact)
        return;
    if (facets < finest)
        say(Message::StlRoundness, distance, ZrString::format(L"%g", facets));
    else
        say(Message::StlRoundnessAtBest, distance);
}

void stloutCommand(const ZrString* path)
{
    const std::vector<zr::SharedShape> shapes = askPrintableShapes();
    if (shapes.empty())
        return;
    const Answer form = askWord(Message::AskStlForm, {.byDefault = L"Binary"});
    if (!form.isOption())
        return;
    const ZrString name = path ? *path : askFileToWrite(Message::TitleStlFile, Message::AskStlFile, L"stl");
    if (name.empty())
        return;

    Mesh mesh = meshOf(shapes);
    const ZrGeVector3d way = moveWhereFilesHoldThem(mesh);
    std::vector<Triangle>& triangles = mesh.triangles;
    roundAsWritten(triangles);
    if (triangles.empty())
        return say(Message::NoTriangles);
    if (!writeWholeFile(name, form.is(L"Text") ? asText(triangles) : asBytes(triangles)))
        return;
    say(Message::StlWritten, name);
    tellOtherUnit();
    tellRoundness(mesh);
    tellMissing(mesh);
    if (!areClosed(triangles))
        sayShortfall(Message::StlHasGaps);
    const auto text = [](double length) {
        return distanceText(length, {getSysVarInt(L"LUNITS"), getSysVarInt(L"LUPREC")});
    };
    constexpr double noticed = 1e-5;
    const bool wasFar = std::min({way.x, way.y, way.z}) < 0;
    if (!(worldToUser() * ZrGeVector3d::kZAxis).isCodirectionalTo(ZrGeVector3d::kZAxis))
        say(Message::StlIsTurned);
    if (way.length() > noticed)
        say(wasFar ? Message::StlMovedNear : Message::StlMoved, text(way.x), text(way.y), text(way.z));
}

// The program that prepares the print is the user's own. Such files are taken for millimetres.
void print3dCommand()
{
    ZrString program;
    if (zredGetEnv(L"ZORV3DPRINT", program) != ListStatus::Normal || program.empty())
        return say(Message::NoPrintProgram);
    const std::vector<zr::SharedShape> shapes = askPrintableShapes();
    if (shapes.empty())
        return;
    Mesh mesh = meshOf(shapes);
    std::vector<Triangle>& triangles = mesh.triangles;
    if (triangles.empty())
        return say(Message::NoTriangles);
    tellMissing(mesh);
    const double scale = millimetresInUnit();
    mesh.finest *= scale;
    for (Triangle& triangle : triangles)
        for (ZrGePoint3d& corner : triangle.corners)
            corner = {corner.x * scale, corner.y * scale, corner.z * scale};
    moveWhereFilesHoldThem(mesh);
    roundAsWritten(triangles);
    const ZrString folder = cGetTempFilesLocationStr(),
                   file =
                       folder + (folder.ends_with(L"/") ? L"" : L"/") + getSysVarString(L"DWGNAME") + L".stl";
    if (writeWholeFile(file, asBytes(triangles)) && !zr::startProcess(program, {file.c_str()}))
        say(Message::PrintProgramFailed, program);
}
