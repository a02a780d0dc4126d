// Faces in space, as seen in views that show edges.
#include <algorithm>

#include "drawcontext/private/context_state.h"

bool ZrGiContextImp::mesh(unsigned rows, unsigned columns, const ZrGePoint3d* points)
{
    if (rows < 2 || columns < 2)
        return regenAbort();
    for (unsigned row = 0; row < rows; ++row)
        if (polyline(columns, points + row * columns, nullptr, false, -1))
            return true;
    std::vector<ZrGePoint3d> line(rows);
    for (unsigned column = 0; column < columns; ++column) {
        for (unsigned row = 0; row < rows; ++row)
            line[row] = points[row * columns + column];
        if (polyline(rows, line.data(), nullptr, false, -1))
            return true;
    }
    return regenAbort();
}

// A list of faces: how many corners, then their numbers. A negative count is a hole in the face before.
// Nobody vouches for the list: what leads outside of it ends it.
bool ZrGiContextImp::shell(unsigned count, const ZrGePoint3d* points, unsigned listSize, const int* list)
{
    std::vector<ZrGePoint3d> face;
    for (unsigned at = 0; at < listSize;) {
        const auto corners = static_cast<unsigned>(std::abs(static_cast<long long>(list[at++])));
        if (corners > listSize - at)
            break;
        face.clear();
        for (unsigned i = 0; i < corners; ++i)
            if (const int corner = list[at + i]; corner >= 0 && static_cast<unsigned>(corner) < count)
                face.push_back(points[corner]);
        at += corners;
        if (face.size() == corners && corners > 2 && polyline(corners, face.data(), nullptr, true, -1))
            return true;
    }
    return regenAbort();
}
