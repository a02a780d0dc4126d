// 3DMESH and PFACE: meshes of points that are given one by one.
#include <cmath>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/coordinates.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbPolyFaceMesh.h"
#include "database/ZrDbPolygonMesh.h"
#include "drawing/figures.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "input/CZrGetUserInput.h"
#include "input/symbol_request.h"
#include "regeneration/append.h"
#include "variables/system_variables.h"

namespace
{
bool askSize(unsigned question, int& size)
{
    constexpr int least = 2, most = 256;
    CZrGetUserInput input;
    input.prompt(rcCoreMsg(question));
    return input.GetInt(size, least, most) == UDStatus::Value;
}

struct Face {
    std::vector<int> corners; // vertex numbers from 1 on; below 0: the edge that begins there is unseen
    ZrCmColor colour;
    ZrDbObjectId layer;
};

class FaceMesh
{
public:
    void run()
    {
        if (!askVertices())
            return;
        m_layer = curDwg->clayer();
        m_colour = curDwg->cecolor();
        for (int number = 1;; ++number) {
            Face face;
            if (!askFace(number, face))
                return;
            if (face.corners.empty())
                break;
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
            ZrGePoint3d point;
            const int status = askPoint(
                ZrString::format(rcCoreMsg(isFirst ? Message::AskMeshVertex : Message::AskMeshVertexOrFaces),
                                 m_vertices.length() + 1),
                point);
            if (status == UDStatus::Cancelled)
                return false;
            if (status != UDStatus::Value)
                break;
            m_vertices.append(inWorld(point));
        }
        return !m_vertices.isEmpty();
    }

    // Until Enter. False: cancelled.
    bool askFace(int number, Face& face)
    {
        enum Option { Colour = 1, Layer };
        const int most = m_vertices.length();
        for (;;) {
            const int corner = static_cast<int>(face.corners.size()) + 1;
            CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                                  rcCoreMsg(Message::FaceKeywords));
            input.prompt(ZrString::format(
                rcCoreMsg(corner > 1 ? Message::AskFaceVertexOrNext : Message::AskFaceVertex), number,
                corner));
            int vertex = 0;
            const int status = input.GetInt(vertex, -most, most);
            if (status == UDStatus::Value && vertex != 0)
                face.corners.push_back(vertex);
            else if (status == UDStatus::Value)
                input.badinput(rcCoreMsg(Message::VerticesCountFromOne), false);
            else if (status == Colour || status == Layer) {
                if (!(status == Colour ? askColour() : askLayer()))
                    return false;
            } else {
                return status != UDStatus::Cancelled;
            }
        }
    }

    bool askColour()
    {
        CZrGetUserInput input(InputControl::AllowNull, nullptr);
        input.GetColorPromptHelper(rcCoreMsg(Message::AskFaceColour), &m_colour);
        return input.GetColor(ColourChoice::ByBlock | ColourChoice::ByLayer, m_colour) != UDStatus::Cancelled;
    }

    bool askLayer()
    {
        CZrGetUserInput input(InputControl::AllowNull, nullptr);
        input.prompt(
            ZrString::format(rcCoreMsg(Message::AskFaceLayer), ZrDbSymbolUtilities::getSymbolName(m_layer)));
        ZrString name;
        ZrDbObjectId layer;
        const int status = getSymbol(input, SymUtil::kLayer, name, layer, curDwg);
        if (status == UDStatus::Value)
            m_layer = layer;
        return status != UDStatus::Cancelled;
    }

    // Faces with many corners become a fan of four-sided ones, whose inner edges are unseen.
    void addRecords(ZrDbPolyFaceMesh& mesh, const Face& face) const
    {
        const auto add = [&](int a, int b, int c, int d) {
            auto* const record = new ZrDbFaceRecord(a, b, c, d);
            record->setPropertiesFrom(&mesh);
            record->setColor(face.colour);
            record->setLayer(face.layer);
            if (mesh.appendFace(record) != Zorv::eOk)
                delete record;
        };
        const std::vector<int>& all = face.corners;
        const auto at = [&](std::size_t i) { return i < all.size() ? all[i] : 0; };
        constexpr std::size_t corners = 4;
        if (all.size() <= corners)
            return add(at(0), at(1), at(2), at(3));
        add(all[0], all[1], all[2], -std::abs(all[3]));
        for (std::size_t i = corners; i < all.size(); ++i)
            add(-std::abs(all[0]), i == corners ? all[3] : std::abs(all[i - 1]),
                i + 1 < all.size() ? -std::abs(all[i]) : all[i], 0);
    }

    std::unique_ptr<ZrDbEntity> mesh() const
    {
        auto mesh = std::make_unique<ZrDbPolyFaceMesh>();
        setEntityDefaultProps(mesh.get());
        for (const ZrGePoint3d& each : m_vertices)
            mesh->appendVertex(new ZrDbPolyFaceMeshVertex(each));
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
    ZrArray<ZrGePoint3d> points;
    for (int m = 0; m < rows; ++m)
        for (int n = 0; n < columns; ++n) {
            ZrGePoint3d point;
            if (askPoint(ZrString::format(rcCoreMsg(Message::AskGridVertex), m, n), point) != UDStatus::Value)
                return;
            points.append(inWorld(point));
        }
    addToDrawing(std::make_unique<ZrDbPolygonMesh>(ZrDbPolygonMesh::kNoFit, rows, columns, points));
}

void faceMeshCmd()
{
    FaceMesh().run();
}
