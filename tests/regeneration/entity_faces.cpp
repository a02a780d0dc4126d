// Modules that render read what is drawn as faces.
#include "modules/graphics/entity_faces.h"

#include "database/classic_files.h"
#include "geometry/points.h"
#include "runtime/utf8.h"
#include "runtime/ZrString.h"
#include "scripting/selection_request.h"
#include "scripting/selection_sets.h"
#include "support/Drafting.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <fstream>

namespace
{
// Reads a file of faces from its start to its end.
class SceneFile
{
public:
    // Reads the whole file at once, so nothing has to be read later. The kind is only peeked at,
    // because its byte still belongs to the record that is read next. At the end of the file, or
    // if it couldn't be opened, the stream is no longer good and the loop stops.
    explicit SceneFile(const std::string& path) : m_file(path, std::ios::binary)
    {
        header = take<SceneHeader>();
        // Counted from the start of the file, so the size of the header in memory doesn't matter
        // here.
        m_file.seekg(40 + header.colourBytes);
        for (int kind = m_file.peek(); m_file.good(); kind = m_file.peek())
            kind == 'L' ? readLayer() : readEntity();
    }

    SceneHeader header;
    std::string records;              // "E box's faces/vertices"
    std::vector<std::string> layers;  // their names
    std::vector<ZrGePoint3d> corners; // of all faces
    std::vector<ZrGeVector3d> normals;
    std::vector<SceneEntity> entities;
    double shift = 0; // of the last block, along X

private:
    // Copies bytes as they stand in the file, so a Record has to be trivially copyable and laid
    // out as it is there. Each call moves on by its size: the order of calls has to follow the
    // format.
    template <class Record> Record take()
    {
        Record record;
        m_file.read(reinterpret_cast<char*>(&record), sizeof record);
        return record;
    }
    void readLayer()
    {
        take<char>();
        std::string name;
        // One more character is read than the count says, 6 for a count of 5; zeros don't get into
        // the name.
        for (int left = take<short>(); left >= 0; --left)
            if (const auto letter = take<wchar_t>())
                name += static_cast<char>(letter);
        layers.push_back(name);
    }
    void readEntity()
    {
        const auto entity = take<SceneEntity>();
        entities.push_back(entity);
        records += entity.kind;
        if (entity.kind == 'U') {
            const auto transform = take<SceneTransform>();
            // The double begins at byte 27, behind three bytes and three doubles. It isn't aligned
            // there, so it is copied out.
            std::memcpy(&shift, &transform.bytes[3 + 3 * sizeof(double)], sizeof shift);
        }
        if (entity.kind != 'E')
            return;
        records += std::to_string(entity.faces) + "/" + std::to_string(entity.vertices) + " ";
        EXPECT_EQ(take<char>(), 'V');
        std::vector<ZrGePoint3d> vertices;
        for (int i = 0; i < entity.vertices; ++i) {
            vertices.push_back(take<ZrGePoint3d>());
            // A normal follows its vertex directly. If it were left unread, the next vertex would
            // be taken from its bytes.
            if (entity.flags & SceneEntity::HasNormals)
                normals.push_back(take<ZrGeVector3d>());
        }
        for (int i = 0; i < entity.faces; ++i) {
            const auto face = take<SceneFace>();
            EXPECT_EQ(face.kind, 'P');
            // Corners are indices into the vertices of this entity alone; at() throws if one is
            // out of range.
            for (int corner = 0; corner < face.corners; ++corner)
                corners.push_back(vertices.at(static_cast<std::size_t>(take<SceneCorner>().vertex)));
        }
    }

    std::ifstream m_file;
};

struct EntityFaces : Drafting {
    // Of the whole drawing.
    SceneFile facesOfAll(int smooth = 0)
    {
        ZrString path;
        inApplication([&] {
            zds_name set{};
            zredSSGet(L"_X", nullptr, nullptr, nullptr, &set);
            EXPECT_EQ(zrreEntityToFaces(&set, &path, smooth), 0);
            zredSSFree(&set);
        });
        // The lists are filled before the file is deleted, and the caller gets them with the
        // object.
        SceneFile file(zr::toUtf8(path));
        cfunlink(path);
        return file;
    }
};
} // namespace

TEST_F(EntityFaces, StandInAFileWithTheirLayersAndBlocks)
{
    EXPECT_EQ(facesOfAll().records, "");
    type("-LAYER\nM\nwalls\nC\n3\nwalls\n\nBOX 0,0,0 1,2 3\nCIRCLE 0,0 9\n");
    SceneFile box = facesOfAll();
    EXPECT_EQ(box.records, "E12/8 ");
    EXPECT_EQ(box.layers, (std::vector<std::string>{"0", "walls"}));
    EXPECT_EQ(box.entities[0].layer, 1);
    EXPECT_EQ(box.entities[0].colour, 3);
    EXPECT_EQ(box.header.faces, 12);

    type("-BLOCK\nroom\n0,0,0\nALL\n\nTHICKNESS 4\nLINE 0,0 5,0 \nTHICKNESS 0\n-INSERT\nroom\n10,0 1 1 0\n");
    const SceneFile room = facesOfAll();
    // The line with a thickness is one face of 4 vertices. The box in the block stands between U
    // and O, and either of the two objects may come first.
    EXPECT_TRUE(room.records == "E1/4 UE12/8 O" || room.records == "UE12/8 OE1/4 ") << room.records;
    EXPECT_EQ(room.shift, 10);
    EXPECT_EQ(room.header.records, 4);
    // The box reaches from 0 to 1 in its block, which is inserted at 10: its vertices have been
    // moved already, though the transform is in the file, too.
    EXPECT_EQ(std::ranges::max(room.corners, {}, &ZrGePoint3d::x).x, 11) << "in the world";
    type("-LAYER\nOFF\nwalls\nY\n\n");
    EXPECT_EQ(facesOfAll().header.faces, 0);
}

TEST_F(EntityFaces, AreRoundedAndHandedOverInMemory)
{
    type("CYLINDER 0,0,0 5 10\n");
    const SceneFile round = facesOfAll(1);
    ASSERT_FALSE(round.normals.empty());
    bool isRound = false;
    for (const ZrGeVector3d& each : round.normals) {
        EXPECT_NEAR(each.length(), 1, 1e-9);
        isRound |= std::fabs(each.x) > 0.1 && std::fabs(each.y) > 0.1;
    }
    EXPECT_TRUE(isRound);

    struct Renderer : ZrReCallout {
        int layers = 0, faceCount = 0, ends = 0;
        void layer(const SceneLayer*) override { ++layers; }
        void entity(const SceneEntity* entity) override { faceCount = entity->faces; }
        void end(const SceneHeader* header) override { ends += header->faces; }
    } renderer;
    inApplication([&] { EXPECT_EQ(zrreRegisterCallout(&renderer), 1); });
    EXPECT_EQ(facesOfAll().records, "") << "no file is wanted";
    EXPECT_EQ(renderer.layers, 1);
    EXPECT_GT(renderer.faceCount, 8);
    // The sum would be too large if end came more than once.
    EXPECT_EQ(renderer.ends, renderer.faceCount);
    EXPECT_GT(facesOfAll().header.faces, 8) << "the module has got its turn";
}
