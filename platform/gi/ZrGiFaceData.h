// What meshes and shells may say of their parts: arrays with one entry for each, borrowed for one call. Null:
// all are alike.
#pragma once

#include "geometry/points.h"
#include "gi/colour.h"
#include "runtime/ZrDbObjectId.h"

struct ZrGiPartData {
    const short* colors = nullptr;
    const ZrCmEntityColor* trueColors = nullptr; // they count more than the numbers
    const ZrDbObjectId* layers = nullptr;
    const long long* markers = nullptr;
    const unsigned char* visibility = nullptr; // 0: unseen
};

// Of a shell: in the order of its faces and their corners, each edge from its corner to the next. Of a mesh:
// along all rows, then along all columns.
class ZrGiEdgeData : public ZrGiPartData
{
public:
    static constexpr unsigned char Hidden = 0, Visible = 1, Silhouette = 2;

    const ZrDbObjectId* linetypes = nullptr;
};

class ZrGiFaceData : public ZrGiPartData
{
public:
    const ZrCmTransparency* transparencies = nullptr;
};

class ZrGiVertexData
{
public:
    const ZrGeVector3d* normals = nullptr;
    const ZrCmEntityColor* trueColors = nullptr; // a shell shades from one to the next
};
