#include "support/CurveDrafting.h"

class MeshEditing : public CurveDrafting
{
protected:
    // How it is closed, what a vertex of its frame has become, and how many there are with those of a smooth
    // one.
    std::string mesh(std::size_t vertex)
    {
        std::ostringstream text;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
            if (const auto* const mesh = ZrDbPolygonMesh::cast(walk.impEntity())) {
                const auto vertices = partsOf<ZrDbPolygonMeshVertex>(*mesh);
                const ZrGePoint3d at = vertices[vertex]->position();
                text << (mesh->isMClosed() ? "M" : "") << (mesh->isNClosed() ? "N" : "") << vertices.size()
                     << ": " << rounded(at.x) << ',' << rounded(at.y) << ',' << rounded(at.z);
            }
        return text.str();
    }
};

TEST_F(MeshEditing, ChangesMeshesAndTheirVertices)
{
    const std::string grid =
        "MESHTYPE\n0\nLINE\n1,1\n7,1\n\nLINE\n1,4\n7,4\n\nSURFTAB1\n2\nRULESURF\n2,1\n2,4\nSURFU\n4\n"
        "SURFV\n4\nPEDIT\n4,2.5\n"; // 2 rows of 3
    const struct {
        std::string typed;
        std::size_t vertex;
        const char* expected;
    } cases[] = {
        {"M\n\n", 0, "M6: 1,1,0"},
        {"M\nN\nM\n\n", 0, "N6: 1,1,0"},
        {"M\nU\nU\n\n", 0, "6: 1,1,0"},
        {"S\n\n", 0, "6: 1,1,0"}, // too small for a cubic surface
        {"\nSURFTYPE\n8\nPEDIT\n4,2.5\nS\n\n", 0, "22: 1,1,0"},
        {"S\nD\n\nSURFTYPE\n6\n", 0, "6: 1,1,0"},
        {"\nPEDIT\nM\nALL\n\nN\nM\nN\n\n", 0, "MN6: 1,1,0"}, // the lines stay lines
        {"E\nR\nR\nR\nM\n8,1,5\nE\n\n", 2, "6: 8,1,5"},      // not into the next row
        {"E\nN\n\n\nM\n0,4,5\nE\n\n", 3, "6: 0,4,5"},
        {"E\nU\nU\nM\n0,5\nE\n\n", 3, "6: 0,5,0"},
    };
    for (const auto& each : cases) {
        newDrawing();
        type(grid + each.typed);
        EXPECT_EQ(mesh(each.vertex), each.expected) << each.typed;
        EXPECT_EQ(prompt(), "Command: ") << each.typed;
        close();
    }
}
