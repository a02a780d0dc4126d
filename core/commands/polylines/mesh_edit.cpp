// PEDIT of a mesh.
#include <algorithm>

#include "application/messages.h"
#include "base/codes.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbPolygonMesh.h"
#include "drawing/new_curves.h"
#include "input/keyword_question.h"
#include "polylines/message_names.h"
#include "polylines/polyline_edit.h"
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
            int option = ask(rcCoreMsg(isOne ? Message::AskMeshEdit : Message::AskMeshesEdit),
                             isOne ? Message::MeshEditKeywords : Message::MeshesEditKeywords);
            option += !isOne && option > 0;
            if (option < 1 || option == Exit)
                return;
            if (option == Undo) {
                if (!steps.takeBack())
                    aprint(rcCoreMsg(Message::NothingToTakeBack));
                continue;
            }
            steps.begin();
            if (option == EditVertex) {
                editVertices();
                continue;
            }
            for (const ZrDbObjectId id : m_ids)
                if (const ZrDbObjectPointer<ZrDbPolygonMesh> mesh(id, ZrDb::kForWrite); mesh)
                    change(*mesh, static_cast<Option>(option));
        }
    }

private:
    enum Option { EditVertex = 1, Smooth, Desmooth, Undo, Exit, CloseRows, CloseColumns };

    static void change(ZrDbPolygonMesh& mesh, Option option)
    {
        const bool isSmooth = mesh.polyMeshType() != ZrDbPolygonMesh::kNoFit;
        if (option == CloseRows)
            mesh.isMClosed() ? mesh.makeMOpen() : mesh.makeMClosed();
        else if (option == CloseColumns)
            mesh.isNClosed() ? mesh.makeNOpen() : mesh.makeNClosed();
        if (option == Desmooth)
            mesh.straighten();
        else if (isSmooth || option == Smooth)
            smooth(mesh);
    }

    int heard(int status)
    {
        m_isCancelled |= status == UDStatus::Cancelled;
        return status;
    }

    int ask(const ZrString& question, unsigned keywords) { return heard(askKeyword(question, keywords)); }

    static void smooth(ZrDbPolygonMesh& mesh)
    {
        const auto type =
            static_cast<ZrDbPolygonMesh::Fit>(getSysVarInt(L"SURFTYPE", ZrDbPolygonMesh::kCubic));
        constexpr int mostForBezier = 11;
        const int least = type == ZrDbPolygonMesh::kQuadratic ? 3 : type == ZrDbPolygonMesh::kCubic ? 4 : 2;
        const auto [fewer, more] = std::minmax({mesh.mSize(), mesh.nSize()});
        if (type == ZrDbPolygonMesh::kBezier && more > mostForBezier)
            aprintf(rcCoreMsg(Message::MeshTooLarge), mostForBezier);
        else if (fewer < least)
            aprintf(rcCoreMsg(Message::MeshTooSmall), least);
        else
            mesh.surfaceFit(type, density(L"SURFU"), density(L"SURFV"));
    }

    static int density(const wchar_t* variable)
    {
        const int wanted = getSysVarInt(variable, 6), possible = std::clamp(std::abs(wanted), 2, 200);
        if (possible != wanted)
            aprintf(rcCoreMsg(Message::OtherDensity), variable, possible);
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
        enum Option { Next = 1, Previous, Left, Right, Up, Down, Move, Exit };
        constexpr unsigned words[] = {Message::WordNext,  Message::WordPrevious, Message::WordLeft,
                                      Message::WordRight, Message::WordUp,       Message::WordDown};
        PointMarks marks;
        int at = 0;
        for (int usual = Next; !m_isCancelled;) {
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
            int option = ask(ZrString::format(rcCoreMsg(Message::AskMeshVertexEdit), at / columns,
                                              at % columns, rcCoreMsg(words[usual - 1])),
                             Message::MeshVertexKeywords);
            if (option == UDStatus::Null)
                option = usual;
            if (option < 1 || option == Exit)
                return;
            if (option == Move) {
                move(vertices[at], place);
                continue;
            }
            usual = option;
            const int column = at % columns;
            const int step = option == Next || (option == Right && column + 1 < columns) ? 1
                             : option == Previous || (option == Left && column > 0)      ? -1
                             : option == Up                                              ? columns
                             : option == Down                                            ? -columns
                                                                                         : 0;
            if (at + step >= 0 && at + step < vertices.length())
                at += step;
        }
    }

    // A smooth surface follows.
    void move(ZrDbObjectId id, ZrGePoint3d from)
    {
        ZrGePoint3d place;
        cvwtl(from.data(), from.data());
        if (heard(askPoint(rcCoreMsg(Message::AskVertexPlace), place, nullptr, {}, &from)) != UDStatus::Value)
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
