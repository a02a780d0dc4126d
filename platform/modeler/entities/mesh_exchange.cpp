// Meshes in exchange files and lists. Several lists share a code there, each behind its length.
#include "database/exchange/fields.h"
#include "database/host/texts.h"
#include "database/losses.h"
#include "database/message_names.h"
#include "modeler/mesh.h"

namespace zr
{
namespace
{
namespace Code
{
constexpr int Version = 71, BlendsCreases = 72, Level = 91, PointCount = 92, FaceListSize = 93,
              EdgeCount = 94, CreaseCount = 95, Point = 10, Number = 90, Crease = 140;
}

// An entity without a mesh is written with empty tables, so the counts of points, faces, edges and
// creases are all 0.
void write(FieldWriter& f, const ZrDbObject& object)
{
    const auto& entity = static_cast<const ZrDbSubDMesh&>(object);
    const MeshTables tables = entity.isNull() ? MeshTables() : entity.mesh()->tables();
    f.put(Code::Version, 2);
    f.put(Code::BlendsCreases, false);
    f.put(Code::Level, entity.smoothLevel());
    f.put(Code::PointCount, tables.points.size());
    for (const ZrGePoint3d& point : tables.points)
        f.put(Code::Point, point);
    // The size counts the numbers that follow, not the faces: each face adds its corners and one
    // more for their count. Two faces of 4 corners and one of 3 give 11 + 3 = 14.
    f.put(Code::FaceListSize, tables.corners.size() + tables.faceEnds.size());
    for (int i = 0; i < tables.faceCount(); ++i) {
        f.put(Code::Number, tables.face(i).size());
        for (const int corner : tables.face(i))
            f.put(Code::Number, corner);
    }
    // Just the creased edges are listed, so this count equals that of the creases, and the n-th
    // pair of ends belongs to the n-th crease.
    f.put(Code::EdgeCount, tables.creases.size());
    for (const MeshTables::Crease& crease : tables.creases) {
        f.put(Code::Number, crease.start);
        f.put(Code::Number, crease.end);
    }
    f.put(Code::CreaseCount, tables.creases.size());
    for (const MeshTables::Crease& crease : tables.creases)
        f.put(Code::Crease, crease.levels);
    f.put(Code::Number, 0); // of parts with a look of their own
}

// Sorts the groups into lists in one pass. Since faces and edges share the code Number, the length
// read last decides where a number goes; numbers before the first length are dropped.
struct Lists {
    explicit Lists(const ObjectGroups& from)
    {
        std::vector<int>* numbers = nullptr;
        for (const Group& group : from.fields())
            switch (group.code) {
            // An x begins a new point; y and z go to the newest one and are ignored while there is
            // none.
            case Code::Point: points.push_back({group.real, 0, 0}); break;
            case Code::Point + 10: points.empty() ? void() : void(points.back().y = group.real); break;
            case Code::Point + 20: points.empty() ? void() : void(points.back().z = group.real); break;
            case Code::FaceListSize: numbers = &faces; break;
            case Code::EdgeCount: numbers = &edges; break;
            case Code::CreaseCount: numbers = nullptr; break; // what follows isn't part of the mesh
            case Code::Number: numbers ? numbers->push_back(static_cast<int>(group.integer)) : void(); break;
            case Code::Crease: creases.push_back(group.real); break;
            default: break;
            }
    }
    std::vector<ZrGePoint3d> points;
    std::vector<int> faces, edges;
    std::vector<double> creases;
};

// Null: the lists make no mesh.
SharedMesh meshOf(const Lists& lists)
{
    MeshTables tables{.points = lists.points};
    for (std::size_t at = 0; at < lists.faces.size();) {
        // Each face is its corner count and then its corners: 3, 0, 1, 2, 4, 0, 2, 3, 4 holds a
        // triangle and a face of four corners.
        const int count = lists.faces[at++];
        // Checked against what is left before the span is taken, so a wrong count can't reach past
        // the list.
        if (count < 0 || static_cast<std::size_t>(count) > lists.faces.size() - at)
            return nullptr;
        tables.addFace(std::span(lists.faces).subspan(at, static_cast<std::size_t>(count)));
        at += static_cast<std::size_t>(count);
    }
    // Crease i belongs to the numbers 2i and 2i + 1 of the edges; the loop ends with the shorter
    // list. Edges with a crease of 0 are left out.
    for (std::size_t i = 0; i < lists.creases.size() && 2 * i + 1 < lists.edges.size(); ++i)
        if (lists.creases[i] != 0)
            tables.creases.push_back({lists.edges[2 * i], lists.edges[2 * i + 1], lists.creases[i]});
    return Mesh::make(std::move(tables));
}

// One that may not be as smooth stays as smooth as it was.
void read(FieldReader& f, ZrDbObject& object)
{
    auto& entity = static_cast<ZrDbSubDMesh&>(object);
    const SharedMesh mesh = meshOf(Lists(f.from));
    const int level = f.valueOr(Code::Level, 0);
    // The new mesh can be too large at the level the entity still has from before. Level 0 lets it
    // in, and the level that was read is tried afterwards, with a message if that fails.
    if (mesh && entity.setMesh(mesh) == Zorv::eObjectTooLarge) {
        entity.setSmoothLevel(0);
        entity.setMesh(mesh);
    }
    if (entity.setSmoothLevel(level) == Zorv::eObjectTooLarge)
        zrdbTellLoss(databaseText(Message::MeshTooSmooth));
}

[[maybe_unused]] const bool isExchanged = addExchangeClass({"MESH", ZrDbSubDMesh::rxInit(), write, read});
} // namespace
} // namespace zr
