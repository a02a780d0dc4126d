// 3DMESH and PFACE: meshes of points that are given one by one.
#include <cmath>

#include "application/current_drawing.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbPolyFaceMesh.h"
#include "database/ZrDbPolygonMesh.h"
#include "drawing/figures.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "questions/questions.h"
#include "regeneration/append.h"
#include "variables/system_variables.h"

namespace
{
// False unless a size is given, which ends meshCmd before it asks for points.
bool askSize(unsigned question, int& size)
{
    return askInteger(question, size, {.least = 2, .most = 256, .isNeeded = true}).isGiven();
}

struct Face {
    std::vector<int> corners; // vertex numbers from 1 on; below 0: the edge that begins there is unseen
    ZrCmColor colour;
    ZrDbObjectId layer;
};

// Asks for all vertices, then for faces, and builds the mesh from both at the end. Nothing reaches
// the drawing before that, so cancelling at any question leaves no trace.
class FaceMesh
{
public:
    void run()
    {
        if (!askVertices())
            return;
        // Both begin as the drawing's current ones. The options in askFace change these members,
        // so a choice also holds for the faces after it.
        m_layer = curDwg->clayer();
        m_colour = curDwg->cecolor();
        for (int number = 1;; ++number) {
            Face face;
            if (!askFace(number, face))
                return;
            // Enter at the first corner ends the faces; the mesh is then built from what there is.
            if (face.corners.empty())
                break;
            // Copied after the corners are in, so an option chosen halfway through counts for the
            // whole face.
            face.colour = m_colour;
            face.layer = m_layer;
            m_faces.push_back(std::move(face));
        }
        addToDrawing(mesh());
    }

private:
    // False: none, or cancelled.
    bool askVertices()
    {
        constexpr int mostVertices = 32767; // that faces can name
        while (m_vertices.length() < mostVertices) {
            const bool isFirst = m_vertices.isEmpty();
            LocalPoint point;
            const Answer answer = askPoint(
                {isFirst ? Message::AskMeshVertex : Message::AskMeshVertexOrFaces, m_vertices.length() + 1},
                point);
            if (answer.isCancelled())
                return false;
            if (!answer.isGiven())
                break;
            m_vertices.append(inWorld(point));
        }
        // Enter at the first question gives no vertices, and run ends without a mesh.
        return !m_vertices.isEmpty();
    }

    // Until Enter. False: cancelled.
    bool askFace(int number, Face& face)
    {
        const int most = m_vertices.length();
        for (;;) {
            const int corner = static_cast<int>(face.corners.size()) + 1;
            int vertex = 0;
            const Answer answer = askInteger(
                {corner > 1 ? Message::AskFaceVertexOrNext : Message::AskFaceVertex, number, corner}, vertex,
                {.least = -most, .most = most});
            // The range lets 0 through, so it is refused here with its own message and the same
            // corner is asked again. Enter ends the face and is told apart from cancelling by
            // isNothing. An option returns to the same corner, unless its own question is
            // cancelled.
            if (answer.isGiven() && vertex != 0)
                face.corners.push_back(vertex);
            else if (answer.isGiven())
                refuseAnswer(Message::VerticesCountFromOne);
            else if (!answer.isOption())
                return answer.isNothing();
            else if (!(answer.is(L"Color") ? askColour() : askLayer()))
                return false;
        }
    }

    bool askColour() { return !::askColour(Message::AskFaceColour, m_colour).isCancelled(); }

    bool askLayer()
    {
        return !askRecord(Message::AskFaceLayer, SymUtil::kLayer, m_layer, {.byDefault = m_layer})
                    .isCancelled();
    }

    // Faces with many corners become a fan of four-sided ones, whose inner edges are unseen.
    void addRecords(ZrDbPolyFaceMesh& mesh, const Face& face) const
    {
        const auto add = [&](int a, int b, int c, int d) {
            auto* const record = new ZrDbFaceRecord(a, b, c, d);
            // Copies the mesh's properties first; after the face's colour and layer it would
            // overwrite them.
            record->setPropertiesFrom(&mesh);
            record->setColor(face.colour);
            record->setLayer(face.layer);
            // A record that the mesh refuses still belongs to this function.
            if (mesh.appendFace(record) != Zorv::eOk)
                delete record;
        };
        const std::vector<int>& all = face.corners;
        // 0 stands for a corner that isn't there, as the fourth of a triangle.
        const auto at = [&](std::size_t i) { return i < all.size() ? all[i] : 0; };
        constexpr std::size_t corners = 4;
        if (all.size() <= corners)
            return add(at(0), at(1), at(2), at(3));
        // Corners 1 to 6 give (1, 2, 3, −4), then (−1, 4, −5, 0) and (−1, 5, 6, 0). The minus
        // hides the edge that begins at that corner: 4 to 1, 1 to 4, 5 to 1 and 1 to 5 are the
        // cuts between the pieces.
        add(all[0], all[1], all[2], -std::abs(all[3]));
        for (std::size_t i = corners; i < all.size(); ++i)
            add(-std::abs(all[0]), i == corners ? all[3] : std::abs(all[i - 1]),
                i + 1 < all.size() ? -std::abs(all[i]) : all[i], 0);
    }

    std::unique_ptr<ZrDbEntity> mesh() const
    {
        auto mesh = std::make_unique<ZrDbPolyFaceMesh>();
        // Before addRecords, which copies these properties to each face.
        setEntityDefaultProps(mesh.get());
        for (const ZrGePoint3d& each : m_vertices)
            mesh->appendVertex(new ZrDbPolyFaceMeshVertex(each));
        // Faces name vertices by their place in m_vertices, counted from 1, so that order must
        // stay as it was typed.
        for (const Face& each : m_faces)
            addRecords(*mesh, each);
        return mesh;
    }

    ZrArray<ZrGePoint3d> m_vertices; // world
    std::vector<Face> m_faces;
    ZrCmColor m_colour;
    ZrDbObjectId m_layer;
};
} // namespace

void meshCmd()
{
    int rows = 0, columns = 0;
    if (!askSize(Message::AskMeshRows, rows) || !askSize(Message::AskMeshColumns, columns))
        return;
    // Row by row, with n running fastest: with 4 columns the point m = 1, n = 2 has index 6.
    // Anything but a point ends the command, and no mesh is made.
    ZrArray<ZrGePoint3d> points;
    for (int m = 0; m < rows; ++m)
        for (int n = 0; n < columns; ++n) {
            LocalPoint point;
            if (!askPoint({Message::AskGridVertex, m, n}, point).isGiven())
                return;
            points.append(inWorld(point));
        }
    addToDrawing(std::make_unique<ZrDbPolygonMesh>(ZrDbPolygonMesh::kNoFit, rows, columns, points));
}

void faceMeshCmd()
{
    FaceMesh().run();
}
