// Solids: boxes, cylinders and whatever is made of them.
#pragma once

#include "modeler/history.h"
#include "modeler/shaped_entity.h"

namespace ZrDb
{
enum BoolOperType : int { kBoolUnite = 0, kBoolIntersect = 1, kBoolSubtract = 2 };
}

class ZrDbRegion;

class ZrDb3dSolid : public ZrDbShapedEntity
{
    ZR_RX_MEMBERS(ZrDb3dSolid)

public:
    ZrDb3dSolid();

    // How it was made, where the drawing keeps that (SOLIDHIST). Whatever gives it another shape ends it.
    const zr::Piece& history() const;
    bool recordsHistory() const;
    Zorv::ErrorStatus setShape(const zr::SharedShape& shape) override;
    // Makes it anew of its pieces once some have changed. A failure leaves what is there.
    Zorv::ErrorStatus changeHistory(const zr::Piece& changed);
    // Has been made so already. Null: it is nothing but its faces.
    Zorv::ErrorStatus setMade(const zr::SharedShape& shape, const zr::Piece& history);
    zr::Piece asPiece() const; // with its history, or as it is

    // What a line meets first: the piece, if there is a history, and the face. Empty: nothing.
    std::vector<ZrDbSubentId> partsAlong(const ZrGePoint3d& start, const ZrGeVector3d& direction) const;

    // The piece to which a face, an edge or a class part belongs, counted from 1 on. 0: nobody knows. Flush
    // pieces share edges: of these it is the one at the place, or in the middle.
    int pieceOf(const ZrDbSubentId& part, const ZrGePoint3d* place = nullptr) const;

    // Those of its grips that change a size: the second one and all after it.
    std::vector<zr::SizeHandle> sizeGrips() const;

    // Looks of faces and edges, and of all faces of a piece. Corners have none.
    zr::PartLooks looksOf(const std::vector<ZrDbSubentId>& parts) const;

    // Each is centred on the origin, lies along Z and replaces the shape that is there. A failure leaves
    // that.
    Zorv::ErrorStatus createBox(double length, double width,
                                double height); // along X, Y, Z; below 0: mirrored
    Zorv::ErrorStatus createWedge(double length, double width, double height); // falls to 0 towards +X
    Zorv::ErrorStatus createFrustum(double height, double xRadius, double yRadius, double topXRadius);
    Zorv::ErrorStatus createSphere(double radius);
    Zorv::ErrorStatus createTorus(double majorRadius, double minorRadius);
    // To the corners, of which the first lies on +X.
    Zorv::ErrorStatus createPyramid(double height, int sides, double radius, double topRadius = 0);

    // From areas, which stay as they are.
    Zorv::ErrorStatus extrude(const ZrDbRegion* region, const ZrGeVector3d& way, double taper = 0);
    Zorv::ErrorStatus revolve(const ZrDbRegion* region, const ZrGePoint3d& axisPoint,
                              const ZrGeVector3d& axis, double angle);

    Zorv::ErrorStatus loft(const std::vector<const ZrDbRegion*>& regions, const zr::LoftWishes& wishes);

    // The other one becomes empty; its owner erases it. A failure changes neither.
    Zorv::ErrorStatus booleanOper(ZrDb::BoolOperType operation, ZrDb3dSolid* other);
    // Keeps the side to which the normal points. The other half, if it is wanted, belongs to the caller.
    Zorv::ErrorStatus getSlice(const ZrGePlane& plane, bool wantsOtherHalf, ZrDb3dSolid*& otherHalf);
    Zorv::ErrorStatus getSection(const ZrGePlane& plane, ZrDbRegion*& section) const; // the caller's

    Zorv::ErrorStatus getMassProp(zr::MassProperties& properties) const;

    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;

protected:
    bool canHave(const zr::Shape& shape) const override { return shape.isSolid(); }
    Zorv::ErrorStatus
    subExplode(ZrArray<void*>& pieces) const override; // flat faces are regions, bent ones surfaces
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    bool subWorldDraw(ZrGiWorldDraw* draw) override;

    // One in its middle, then those of its last fillets and chamfers, and where it is a single piece those
    // that change its sizes.
    Zorv::ErrorStatus subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>& snapModes,
                                       ZrArray<int>& geometryIds) const override;
    Zorv::ErrorStatus subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset) override;

    // Its edges and faces are parts, and pieces of its history are parts of the class type.
    Zorv::ErrorStatus subGetSubentPathsAtGsMarker(ZrDb::SubentType type, long long marker,
                                                  const ZrGePoint3d& pick, const ZrGeMatrix3d& view,
                                                  ZrArray<ZrDbFullSubentPath>& paths) const override;
    Zorv::ErrorStatus subGetGsMarkersAtSubentPath(const ZrDbFullSubentPath& path,
                                                  ZrArray<long long>& markers) const override;
    Zorv::ErrorStatus subTransformSubentPathsBy(const ZrArray<ZrDbFullSubentPath>& paths,
                                                const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subDeleteSubentPaths(const ZrArray<ZrDbFullSubentPath>& paths) override;

private:
    Zorv::ErrorStatus make(const zr::Piece& piece);
};
