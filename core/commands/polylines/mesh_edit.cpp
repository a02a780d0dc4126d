// PEDIT of a mesh.
#include <algorithm>

#include "application/say.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbPolygonMesh.h"
#include "drawing/new_curves.h"
#include "polylines/message_names.h"
#include "polylines/polyline_edit.h"
#include "questions/questions.h"
#include "transients/PointMarks.h"
#include "undo/undo_scope.h"
#include "variables/system_variables.h"

namespace
{
class MeshEdit
{
public:
    explicit MeshEdit(const ZrDbObjectIdArray& meshes) : m_ids(meshes), m_id(meshes.first()) {}

    void run()
    {
        for (UndoSteps steps; !m_isCancelled;) {
            const bool isOne = m_ids.length() == 1; // else the first option is missing
            const Answer answer = heard(askWord(isOne ? Message::AskMeshEdit : Message::AskMeshesEdit));
            if (!answer.isOption() || answer.is(L"eXit"))
                return;
            if (answer.is(L"Undo")) {
                if (!steps.takeBack())
                    say(Message::NothingToTakeBack);
                continue;
            }
            steps.begin();
            if (answer.is(L"Edit")) {
                editVertices();
                continue;
            }
            for (const ZrDbObjectId id : m_ids)
                if (const ZrDbObjectPointer<ZrDbPolygonMesh> mesh(id, ZrDb::kForWrite); mesh)
                    change(*mesh, answer);
        }
    }

private:
    static void change(ZrDbPolygonMesh& mesh, const Answer& option)
    {
        const bool isSmooth = mesh.polyMeshType() != ZrDbPolygonMesh::kNoFit;
        if (option.is(L"Mclose"))
            mesh.isMClosed() ? mesh.makeMOpen() : mesh.makeMClosed();
        else if (option.is(L"Nclose"))
            mesh.isNClosed() ? mesh.makeNOpen() : mesh.makeNClosed();
        if (option.is(L"Desmooth"))
            mesh.straighten();
        else if (isSmooth || option.is(L"Smooth"))
            smooth(mesh);
    }

    const Answer& heard(const Answer& answer)
    {
        m_isCancelled |= answer.isCancelled();
        return answer;
    }

    static void smooth(ZrDbPolygonMesh& mesh)
    {
        const auto type = static_cast<ZrDbPolygonMesh::Fit>(getSysVarInt(L"SURFTYPE"));
        constexpr int mostForBezier = 11;
        const int least = type == ZrDbPolygonMesh::kQuadratic ? 3 : type == ZrDbPolygonMesh::kCubic ? 4 : 2;
        const auto [fewer, more] = std::minmax({mesh.mSize(), mesh.nSize()});
        if (type == ZrDbPolygonMesh::kBezier && more > mostForBezier)
            say(Message::MeshTooLarge, mostForBezier);
        else if (fewer < least)
            say(Message::MeshTooSmall, least);
        else
            mesh.surfaceFit(type, density(L"SURFU"), density(L"SURFV"));
    }

    static int density(const wchar_t* variable)
    {
        const int wanted = getSysVarInt(variable, 6), possible = std::clamp(std::abs(wanted), 2, 200);
        if (possible != wanted)
            say(Message::OtherDensity, variable, possible);
        return possible;
    }

    // Without those that smoothing has made.
    static ZrDbObjectIdArray verticesOf(const ZrDbPolygonMesh& mesh)
    {
        ZrDbObjectIdArray vertices;
        const std::unique_ptr<ZrDbObjectIterator> walk(mesh.vertexIterator());
        for (; !walk->done(); walk->step())
            if (const auto* const vertex = ZrDbVertex::cast(walk->entity());
                vertex && vertex->vertexType() < ZrDbVertex::kSplineFit)
                vertices.append(walk->objectId());
        return vertices;
    }

    // Left and right stay in their row.
    void editVertices()
    {
        const wchar_t* usual = L"Next";
        struct Step {
            const wchar_t* option;
            int row, column, number; // how far it leads
        };
        constexpr Step steps[] = {{L"Next", 0, 0, 1},  {L"Previous", 0, 0, -1}, {L"Left", 0, -1, 0},
                                  {L"Right", 0, 1, 0}, {L"Up", 1, 0, 0},        {L"Down", -1, 0, 0}};
        PointMarks marks;
        int at = 0;
        while (!m_isCancelled) {
            ZrDbObjectIdArray vertices;
            int columns = 1;
            if (const ZrDbObjectPointer<ZrDbPolygonMesh> mesh(m_id); mesh) {
                vertices = verticesOf(*mesh);
                columns = mesh->nSize();
            }
            if (vertices.isEmpty())
                return;
            ZrGePoint3d place;
            if (const ZrDbObjectPointer<ZrDbVertex> vertex(vertices[at]); vertex)
                place = vertex->position();
            marks.mark({place}, 0, false);
            const Answer answer = heard(askWord(
                {ZrString::format(rcCoreMsg(Message::AskMeshVertexEdit), at / columns, at % columns, usual),
                 rcCoreOptions(Message::AskMeshVertexEdit)},
                {.byDefault = usual}));
            if (answer.is(L"Move")) {
                move(vertices[at], place);
                continue;
            }
            const Step* const chosen = answer.rowIn(steps);
            if (!chosen)
                return;
            usual = chosen->option;
            const int column = at % columns + chosen->column;
            const bool staysInRow = column >= 0 && column < columns;
            const int step = chosen->number + chosen->row * columns + (staysInRow ? chosen->column : 0);
            if (at + step >= 0 && at + step < vertices.length())
                at += step;
        }
    }

    // A smooth surface follows.
    void move(ZrDbObjectId id, const ZrGePoint3d& from)
    {
        LocalPoint place;
        if (!heard(askPoint(Message::AskVertexPlace, place,
                            {.from = LocalPoint::fromWorld(from), .height = ClickedHeight::OfFromIfFree}))
                 .isGiven())
            return;
        if (const ZrDbObjectPointer<ZrDbVertex> vertex(id, ZrDb::kForWrite); vertex)
            vertex->setPosition(inWorld(place));
        if (const ZrDbObjectPointer<ZrDbPolygonMesh> mesh(m_id, ZrDb::kForWrite);
            mesh && mesh->polyMeshType() != ZrDbPolygonMesh::kNoFit)
            mesh->surfaceFit();
    }

    const ZrDbObjectIdArray m_ids;
    const ZrDbObjectId m_id; // of the one whose vertices are edited
    bool m_isCancelled = false;
};
} // namespace

void editMeshes(const ZrDbObjectIdArray& meshes)
{
    MeshEdit(meshes).run();
}
