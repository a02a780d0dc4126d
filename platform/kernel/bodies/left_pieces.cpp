/*
 * Sorts the solids of a split body and keeps those outside of the tools. Skins first looks for a
 * face of the piece that is a tool's own skin seen from within, which settles it without
 * measuring. Otherwise it takes a point on the piece's faces, one after the other, and asks the
 * tools still in question where it lies. The splitter must have been built before, as both its
 * result and its history are read.
 */
#include "kernel/bodies/left_pieces.h"

#include <algorithm>

#include <Bnd_Box.hxx>
#include <BOPTools_AlgoTools3D.hxx>
#include <BRep_Tool.hxx>
#include <BRepBndLib.hxx>
#include <BRepClass3d_SolidClassifier.hxx>
#include <IntTools_Context.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopTools_DataMapOfShapeShape.hxx>

#include "kernel/forms/form_exchange.h"

namespace zr::kernel
{
namespace
{
struct Tool {
    explicit Tool(const TopoDS_Shape& solid) : solid(solid) { BRepBndLib::Add(solid, room, false); }

    TopAbs_State stateOf(const gp_Pnt& point) const
    {
        constexpr double onSkin = 1e-6;
        // The box is asked first, since classifying a point against a solid is far more costly.
        return room.IsOut(point) ? TopAbs_OUT : BRepClass3d_SolidClassifier(solid, point, onSkin).State();
    }

    TopoDS_Shape solid;
    Bnd_Box room;
};

class Skins
{
public:
    Skins(const std::vector<TopoDS_Shape>& tools, BRepAlgoAPI_Splitter& splitter)
        : m_tools(tools.begin(), tools.end())
    {
        for (const TopoDS_Shape& tool : tools)
            for (const TopoDS_Face& face : facesOf(tool)) {
                // A face that wasn't split has no modified parts, so it is also bound to itself.
                m_faces.Bind(face, face);
                for (const TopoDS_Shape& part : splitter.Modified(face))
                    m_faces.Bind(part, face);
            }
    }

    // It ends at the skin of each tool that it meets, so one place of it tells about all of it.
    bool holdPiece(const TopoDS_Shape& piece) const
    {
        const std::vector<TopoDS_Face> faces = facesOf(piece);
        if (std::ranges::any_of(faces, [&](const TopoDS_Face& face) { return isSkinFromWithin(face); }))
            return true;
        // The tools at whose skin each point so far has been. A point within one settles it, a
        // point outside drops that tool. A piece that merely touches a tool on one face is cleared
        // by another face, while one whose points all lie on the same skin fills that tool and is
        // held.
        std::vector<const Tool*> open;
        for (const Tool& tool : m_tools)
            open.push_back(&tool);
        for (const TopoDS_Face& face : faces) {
            gp_Pnt place;
            gp_Pnt2d onSurface;
            if (BOPTools_AlgoTools3D::PointInFace(face, place, onSurface, new IntTools_Context) != 0)
                continue;
            std::vector<const Tool*> touching; // only their skin there
            for (const Tool* const tool : open)
                if (const TopAbs_State state = tool->stateOf(place); state == TopAbs_IN)
                    return true;
                else if (state == TopAbs_ON)
                    touching.push_back(tool);
            open = std::move(touching);
            if (open.empty())
                break;
        }
        return !open.empty();
    }

private:
    bool isSkinFromWithin(const TopoDS_Face& face) const
    {
        const TopoDS_Shape* const whole = m_faces.Seek(face);
        TopLoc_Location place, placeOfWhole;
        // The map finds faces whatever their orientation, so this is compared here: the same one
        // means that the piece lies on the tool's inner side. It can only be compared on the very
        // same surface at the same location, as another surface may have its normal the other way.
        return whole && whole->Orientation() == face.Orientation() &&
               BRep_Tool::Surface(TopoDS::Face(*whole), placeOfWhole) == BRep_Tool::Surface(face, place) &&
               place == placeOfWhole;
    }

    std::vector<Tool> m_tools;
    TopTools_DataMapOfShapeShape m_faces; // those of the tools, by each of their parts
};
} // namespace

std::vector<TopoDS_Shape> piecesOutside(const std::vector<TopoDS_Shape>& tools,
                                        BRepAlgoAPI_Splitter& splitter)
{
    const Skins skins(tools, splitter);
    std::vector<TopoDS_Shape> pieces;
    for (TopExp_Explorer piece(splitter.Shape(), TopAbs_SOLID); piece.More(); piece.Next())
        if (!skins.holdPiece(piece.Current()))
            pieces.push_back(piece.Current());
    return pieces;
}
} // namespace zr::kernel
