// Everything that can be seen in a drawing. Public operations ask overrules first and then call the sub…
// form, which classes override.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "database/ZrDbExtents.h"
#include "database/ZrDbFullSubentPath.h"
#include "database/ZrDbObject.h"
#include "gi/codes.h"
#include "gi/colour.h"
#include "gi/lineweight.h"

class ZrDbGripData;
class ZrDbImpEntity;
class ZrGeCurve3d;
class ZrGePlane;
struct GripLook;

namespace ZrDb
{

enum Planarity : int { kNotPlanar = 0, kPlanar = 1, kLinear = 2 };
enum Visibility : int { kInvisible = 0, kVisible = 1 };
// Which of the two entities may be prolonged.
enum Intersect : int { kExtendNone = 0, kExtendFirst = 1, kExtendSecond = 2, kExtendBoth = 3 };
enum DragStat : int { kDragStart = 0, kDragEnd = 1, kDragAbort = 2 };
enum GripStat : int { kGripsDone = 0, kGripsGo = 1, kDimDataGo = 2 };

} // namespace ZrDb

class ZrDbEntity : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbEntity)

public:
    ~ZrDbEntity() override;

    // Common properties. Null ids and false subentities flags change nothing below.
    void setDatabaseDefaults(ZrDbDatabase* database = nullptr);   // those that the drawing gives new entities
    Zorv::ErrorStatus setPropertiesFrom(const ZrDbEntity* other); // not its shape
    ZrDbObjectId layerId() const;
    ZrString layer() const;
    Zorv::ErrorStatus setLayer(ZrDbObjectId layer, bool subents = true, bool allowHidden = false);
    Zorv::ErrorStatus setLayer(const wchar_t* name, bool subents = true, bool allowHidden = false);
    ZrCmColor color() const;
    short colorIndex() const; // 0 by block, 256 by layer, 257 none
    Zorv::ErrorStatus setColor(const ZrCmColor& color, bool subents = true);
    Zorv::ErrorStatus setColorIndex(short index, bool subents = true);
    ZrDbObjectId linetypeId() const;
    ZrString linetype() const;
    Zorv::ErrorStatus setLinetype(ZrDbObjectId linetype, bool subents = true);
    Zorv::ErrorStatus setLinetype(const wchar_t* name, bool subents = true);
    double linetypeScale() const;
    Zorv::ErrorStatus setLinetypeScale(double scale, bool subents = true);
    ZrDb::LineWeight lineWeight() const;
    Zorv::ErrorStatus setLineWeight(ZrDb::LineWeight weight, bool subents = true);
    ZrCmTransparency transparency() const;
    Zorv::ErrorStatus setTransparency(const ZrCmTransparency& transparency, bool subents = true);
    ZrDbObjectId materialId() const; // null: that of the layer
    Zorv::ErrorStatus setMaterial(ZrDbObjectId material, bool subents = true);
    ZrDb::PlotStyleNameType getPlotStyleNameId(ZrDbObjectId& id) const;
    Zorv::ErrorStatus setPlotStyleName(ZrDb::PlotStyleNameType type, ZrDbObjectId id = {},
                                       bool subents = true);
    Zorv::ErrorStatus setPlotStyleName(const wchar_t* name, bool subents = true);
    ZrDb::Visibility visibility() const;
    Zorv::ErrorStatus setVisibility(ZrDb::Visibility visibility, bool subents = true);
    // Hides it while somebody else draws it. Neither stored nor undone, so a crash can't lose it.
    void setShown(bool shown);
    bool isShown() const;

    // Where it is. World coordinates.
    ZrDbObjectId blockId() const;
    Zorv::ErrorStatus getGeomExtents(ZrDbExtents& extents) const; // fails when it has none
    bool bounds(ZrDbExtents& extents) const override;
    void getEcs(ZrGeMatrix3d& matrix) const;
    Zorv::ErrorStatus getPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const;

    // Changing. A transformed copy is in no drawing, and the caller's; eNotApplicable: it can't follow.
    [[nodiscard]] Zorv::ErrorStatus transformBy(const ZrGeMatrix3d& matrix);
    Zorv::ErrorStatus getTransformedCopy(const ZrGeMatrix3d& matrix, ZrDbEntity*& copy) const;
    Zorv::ErrorStatus explode(ZrArray<void*>& pieces) const; // new entities in no drawing
    // Crossings are appended. A plane: of the projections onto it, as points of this entity.
    Zorv::ErrorStatus intersectWith(const ZrDbEntity* other, ZrDb::Intersect kind,
                                    ZrArray<ZrGePoint3d>& points, long long thisMarker = 0,
                                    long long otherMarker = 0) const;
    Zorv::ErrorStatus intersectWith(const ZrDbEntity* other, ZrDb::Intersect kind, const ZrGePlane& plane,
                                    ZrArray<ZrGePoint3d>& points, long long thisMarker = 0,
                                    long long otherMarker = 0) const;

    // Its curve, or the lines round it; of a block reference all that it shows. Prolonged: with the endless
    // lines, whole circles … that its ends lie on.
    Zorv::ErrorStatus getEdges(std::vector<std::unique_ptr<ZrGeCurve3d>>& edges,
                               bool prolonged = false) const;

    // Its parts one by one, as they are drawn and picked: by marker, by path, as entities of their own.
    Zorv::ErrorStatus getSubentPathsAtGsMarker(ZrDb::SubentType type, long long marker,
                                               const ZrGePoint3d& pick, const ZrGeMatrix3d& view,
                                               ZrArray<ZrDbFullSubentPath>& paths) const;
    Zorv::ErrorStatus getGsMarkersAtSubentPath(const ZrDbFullSubentPath& path,
                                               ZrArray<long long>& markers) const;
    ZrDbEntity* subentPtr(const ZrDbFullSubentPath& path) const; // the caller's; null: there is no such part

    Zorv::ErrorStatus getSubentPathGeomExtents(const ZrDbFullSubentPath& path, ZrDbExtents& extents) const;
    Zorv::ErrorStatus transformSubentPathsBy(const ZrArray<ZrDbFullSubentPath>& paths,
                                             const ZrGeMatrix3d& matrix);
    Zorv::ErrorStatus deleteSubentPaths(const ZrArray<ZrDbFullSubentPath>& paths);
    // From its contents to the block that it stands in; eNotApplicable: it has none.
    Zorv::ErrorStatus getCompoundObjectTransform(ZrGeMatrix3d& matrix) const;

    // Stands out in every window until it is taken back. A path without a part, or an empty one: all of it.
    Zorv::ErrorStatus highlight(const ZrDbFullSubentPath& path = {}, bool highlightAll = false) const;
    Zorv::ErrorStatus unhighlight(const ZrDbFullSubentPath& path = {}, bool highlightAll = false) const;
    Zorv::ErrorStatus pushHighlight(const ZrDbFullSubentPath& path, ZrGiHighlightStyle style) const;
    Zorv::ErrorStatus popHighlight(const ZrDbFullSubentPath& path) const;

    // Grips and stretching, by index of the point.
    Zorv::ErrorStatus getGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>& snapModes,
                                    ZrArray<int>& geometryIds) const;
    Zorv::ErrorStatus moveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset);
    // Those that say more, by data of their own. eNotHandled: the object has none, and the others count.
    Zorv::ErrorStatus getGripPoints(std::vector<ZrDbGripData>& grips, const GripLook& look) const;
    Zorv::ErrorStatus moveGripPointsAt(std::span<const std::shared_ptr<void>> appData,
                                       const ZrGeVector3d& offset);
    Zorv::ErrorStatus getStretchPoints(ZrArray<ZrGePoint3d>& points) const;
    Zorv::ErrorStatus moveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset);
    // Object snap modes are numbered 1 end, 2 middle, 3 centre, 4 node, 5 quadrant, 7 insertion,
    // 8 perpendicular, 9 tangent, 10 nearest, 11 geometric centre.
    Zorv::ErrorStatus getOsnapPoints(int mode, long long marker, const ZrGePoint3d& pick,
                                     const ZrGePoint3d& last, const ZrGeMatrix3d& view,
                                     ZrArray<ZrGePoint3d>& points, ZrArray<int>& geometryIds,
                                     const ZrGeMatrix3d& insertion) const;

    bool cloneMeForDragging();
    bool hideMeForDragging() const;
    void dragStatus(ZrDb::DragStat status);
    void gripStatus(ZrDb::GripStat status);
    void list() const; // its own lines of a listing, to the command line

    // It must be drawn anew, though its data are the same.
    void recordGraphicsModified(bool modified = true);

    ZrDbImpEntity* impEntity() const;

protected:
    ZrDbEntity(); // for classes that keep their data themselves
    explicit ZrDbEntity(ZrDbImpEntity* imp);

    unsigned subSetAttributes(ZrGiDrawableTraits* traits) override; // sets the common properties

    // What a class can't do it answers with eNotHandled.
    virtual Zorv::ErrorStatus subGetGeomExtents(ZrDbExtents& extents) const;
    virtual void subGetEcs(ZrGeMatrix3d& matrix) const;
    virtual Zorv::ErrorStatus subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const;
    virtual Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix);
    virtual Zorv::ErrorStatus subGetTransformedCopy(const ZrGeMatrix3d& matrix, ZrDbEntity*& copy) const;
    virtual Zorv::ErrorStatus subExplode(ZrArray<void*>& pieces) const;
    // What others can cross: its curve, or the lines round it; with prolonged ends if it has any.
    virtual Zorv::ErrorStatus subGetEdges(bool extended,
                                          std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const;
    virtual int subEdgeCount() const; // of subGetEdges; classes with many edges answer without making them
    // The number with which an edge is drawn, from 1 on unless a class has others.
    virtual long long subMarkerOfEdge(int edge) const { return edge + 1; }
    // The parts drawn with a marker, and the markers of a part: its edges, unless a class has others.
    virtual Zorv::ErrorStatus subGetSubentPathsAtGsMarker(ZrDb::SubentType type, long long marker,
                                                          const ZrGePoint3d& pick, const ZrGeMatrix3d& view,
                                                          ZrArray<ZrDbFullSubentPath>& paths) const;
    virtual Zorv::ErrorStatus subGetGsMarkersAtSubentPath(const ZrDbFullSubentPath& path,
                                                          ZrArray<long long>& markers) const;
    virtual Zorv::ErrorStatus subIntersectWith(const ZrDbEntity* other, ZrDb::Intersect kind,
                                               const ZrGePlane* plane, ZrArray<ZrGePoint3d>& points,
                                               long long thisMarker, long long otherMarker) const;
    virtual Zorv::ErrorStatus subTransformSubentPathsBy(const ZrArray<ZrDbFullSubentPath>& paths,
                                                        const ZrGeMatrix3d& matrix);
    virtual Zorv::ErrorStatus subDeleteSubentPaths(const ZrArray<ZrDbFullSubentPath>& paths);
    virtual Zorv::ErrorStatus subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>& snapModes,
                                               ZrArray<int>& geometryIds) const;
    virtual Zorv::ErrorStatus subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset);
    virtual Zorv::ErrorStatus subGetGripData(std::vector<ZrDbGripData>& grips, const GripLook& look) const;
    virtual Zorv::ErrorStatus subMoveGripData(std::span<const std::shared_ptr<void>> appData,
                                              const ZrGeVector3d& offset);
    virtual Zorv::ErrorStatus subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const;
    virtual Zorv::ErrorStatus subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset);
    friend class ZrDbGripOverrule; // these call what they don't change
    friend class ZrDbOsnapOverrule;
    virtual Zorv::ErrorStatus subGetOsnapPoints(int mode, long long marker, const ZrGePoint3d& pick,
                                                const ZrGePoint3d& last, const ZrGeMatrix3d& view,
                                                ZrArray<ZrGePoint3d>& points, ZrArray<int>& geometryIds,
                                                const ZrGeMatrix3d& insertion) const;
    virtual bool subCloneMeForDragging() { return true; }
    virtual bool subHideMeForDragging() const { return true; }
    virtual void subDragStatus(ZrDb::DragStat) {}
    virtual void subGripStatus(ZrDb::GripStat) {}
    virtual void subList() const; // usually the fields that have a name there
};
