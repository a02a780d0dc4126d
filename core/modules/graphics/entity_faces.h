// Modules that render get objects as faces, in a file or handed over in memory. Curves are as smooth as the
// current viewport shows them.
//
// The file: SceneHeader; 32 bytes with a bit for each colour number that is used; the layers, each as 'L',
// the length of its name (short) and the name with its 0 (wchar_t). Then for each object a SceneEntity, 'V',
// its vertices (x, y, z; with smooth faces each with its normal) and its faces, each a SceneFace with a
// SceneCorner for each corner. Blocks are bracketed by a SceneEntity 'U', which a SceneTransform follows, and
// one 'O'. All vertices lie in the world.
#pragma once

#include <array>
#include <cstdint>

#include "runtime/resbuf.h"

class ZrString;

struct SceneHeader {
    char kind = 'H';
    short unused[2] = {0, 0};
    int records = 0; // of objects, and at both ends of blocks
    int faces = 0;
    int layers = 0;
    std::uint32_t background = 0; // 0x00BBGGRR
    int colourBytes = 32;
    int noMeaning[3] = {0, 0, 0};
};
struct SceneLayer {
    char kind = 'L';
    short length = 0;
    const wchar_t* name = nullptr;
};
struct SceneEntity {
    static constexpr short HasContents = 2, HasXData = 4, HasNormals = 8, IsOtherColour = 16; // of one object
    static constexpr short ColourChange = 1;                                                  // its type then

    char kind = 'E'; // 'U' and 'O': of a block
    short flags = 0;
    short type = 0; // as old lists number them: 14 for a block
    zds_name name{};
    int faces = 0, vertices = 0;
    short colour = 0;
    std::uint32_t colourWord = 0; // RGBM
    int layer = 0;                // its place among the layers
    std::int64_t material = 0;
};
struct SceneTransform {
    std::array<unsigned char, 131> bytes{}; // from the fourth on 12 doubles: three rows
};
struct SceneFace {
    char kind = 'P';
    short flags = 0; // HasXData
    zds_name name{};
    int layer = 0;
    short colour = 0;
    std::uint32_t colourWord = 0;
    short corners = 0;
    std::int64_t mapper = 0; // there is none
};
struct SceneCorner {
    char kind = 'X';
    int vertex = 0; // of the object
};
static_assert(sizeof(SceneHeader) == 40 && sizeof(SceneEntity) == 56 && sizeof(SceneTransform) == 131 &&
              sizeof(SceneFace) == 48 && sizeof(SceneCorner) == 8);

// Takes the same records instead of the file, in the same order. The module's, also while it is registered.
class ZrReCallout
{
public:
    static constexpr unsigned char AlsoWritesFile = 1;
    unsigned char flags = 0;

    virtual void end(const SceneHeader*) {}
    virtual void layer(const SceneLayer*) {}
    virtual void block(const SceneEntity*, const SceneTransform*, const double (*)[4]) {} // null at its end
    virtual void entity(const SceneEntity*) {}
    virtual void vertices(const double*) {}
    virtual void normals(const double*) {}
    virtual void faces(const SceneFace*, const int* const*) {}

protected:
    ~ZrReCallout() = default;
};
int zrreRegisterCallout(ZrReCallout* callout); // for the next call below; 1, or 0 for null

// The objects of a selection set. The caller deletes the file. ListStatus; Rejected while something is
// dragged.
int zdsi_ent2face(const zds_name* set, ZrString* file, int smooth);
int zrreEntityToFaces(const zds_name* set, ZrString* file, int smooth); // 0; 2: rejected; 3: another failure
