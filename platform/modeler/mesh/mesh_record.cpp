// Meshes in drawings and undo records.
#include <cmath>
#include <utility>

#include "database/ZrDbDwgFiler.h"
#include "modeler/mesh_form.h"

namespace zr
{
namespace
{
constexpr unsigned recordFormat = 1; // 0: there is no mesh

template <class T, class Write> void writeAll(ZrDbDwgFiler& filer, const std::vector<T>& values, Write write)
{
    filer.writeUInt(values.size());
    for (const T& value : values)
        write(value);
}
template <class T, class Read> void readAll(ZrDbDwgFiler& filer, std::vector<T>& values, Read read)
{
    const std::uint64_t size = filer.readUInt();
    // Checked before the resize, so that a damaged count such as a billion with 500 bytes left
    // asks for no memory. The list stays empty, and the status tells readMesh.
    if (size > filer.bytesLeft()) // each takes a byte at least
        return filer.setFilerStatus(Zorv::eUnreadable);
    values.resize(size);
    for (T& value : values)
        value = read();
}
} // namespace

void writeMesh(ZrDbDwgFiler& filer, const SharedMesh& mesh)
{
    filer.writeUInt(mesh ? recordFormat : 0);
    if (!mesh)
        return;
    const MeshTables& tables = mesh->tables();
    writeAll(filer, tables.points, [&](const ZrGePoint3d& point) { filer.writePoint(point); });
    // Neighbours have numbers close to each other, and small differences take one byte.
    int before = 0;
    // Corners 7, 8, 6 are written as 7, 1, -2.
    writeAll(filer, tables.corners,
             [&](int corner) { filer.writeInt(corner - std::exchange(before, corner)); });
    // Starts from zero again, as the reader does. The differences of the ends are the sizes of the
    // faces: 4, 4, 3 for ends 4, 8, 11.
    before = 0;
    writeAll(filer, tables.faceEnds, [&](int end) { filer.writeInt(end - std::exchange(before, end)); });
    writeAll(filer, tables.creases, [&](const MeshTables::Crease& crease) {
        filer.writeInt(crease.start);
        filer.writeInt(crease.end);
        filer.writeReal(crease.levels);
    });
}

// Format 0 gives a null pointer without setting a status; a failure gives one with eUnreadable.
// The lists must be read in the order in which writeMesh puts them out.
SharedMesh readMesh(ZrDbDwgFiler& filer)
{
    const std::uint64_t format = filer.readUInt();
    if (format == 0)
        return nullptr;
    MeshTables tables;
    if (format == recordFormat) {
        bool isFinite = true;
        readAll(filer, tables.points, [&] {
            const ZrGePoint3d point = filer.readPoint();
            // One infinite or NaN coordinate spoils the sum, so a single test is enough;
            // Mesh::make doesn't look at coordinates.
            isFinite = isFinite && std::isfinite(point.x + point.y + point.z);
            return point;
        });
        unsigned last = 0; // whatever the differences are, their sum is defined
        const auto next = [&] { return static_cast<int>(last += static_cast<unsigned>(filer.readInt())); };
        readAll(filer, tables.corners, next);
        last = 0;
        readAll(filer, tables.faceEnds, next);
        readAll(filer, tables.creases, [&] {
            const int start = static_cast<int>(filer.readInt()), end = static_cast<int>(filer.readInt());
            return MeshTables::Crease{start, end, filer.readReal()};
        });
        // The status covers all reads above at once; numbers that don't fit together are left to
        // Mesh::make.
        if (filer.filerStatus() == Zorv::eOk && isFinite)
            if (SharedMesh mesh = Mesh::make(std::move(tables)))
                return mesh;
    }
    filer.setFilerStatus(Zorv::eUnreadable);
    return nullptr;
}

} // namespace zr
