// The faces of what a viewport shows, as they lie in the world. They are gathered once and serve every view
// of them, until an object, a layer or a setting changes.
#pragma once

#include <cmath>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "database/stub.h"
#include "geometry/boxes.h"
#include "graphics/words.h"
#include "regeneration/face_picture.h"
#include "spaceviews/OutlineLook.h"
#include "spaceviews/RoundedFacets.h"
#include "spaceviews/SpaceLines.h"

class DrawRanks;
class Silhouette;
class ViewProjection;
class ZrViewport;
namespace zr
{
class BoxTree;
}

class SpaceModel
{
public:
    static constexpr double finerOnPaper = 8; // bodies follow their true shape up to that much closer

    struct Face { // plane, or nearly so; holes hang on its outline by an edge that leads there and back
        std::uint32_t firstCorner, cornerCount;
        std::uint32_t colour; // 0xAARRGGBB, as it is seen
        std::uint32_t lines;  // how those of the object look, of all such looks
        bool isText;
        bool isWall = false;         // that bends
        unsigned part = 0;           // of the object: one of those that it is a reference to
        bool isFill = false;         // of a flat drawing, which may lie on another face
        int picture = -1;            // that it shows, of all pictures; -1: none
        bool isPlane = false;        // part of a plane face of a body
        std::uint8_t smoothPart = 0; // of a body: see zr::smoothPartFlag()
        float linesOff = HUGE_VALF;  // see DepthPicture::addFace()

        bool isLikeLines() const { return isText || isFill; } // of a flat drawing
        bool isRound() const { return isWall || (linesOff > 0 && std::isfinite(linesOff)); }
    };
    struct Inner { // an object that another one shows
        unsigned part;
        std::vector<ZrDbObjectId> path; // from that one down to it
    };
    struct Object {
        ZrDbStub* entity; // null: copies, which belong to no drawing
        std::size_t firstFace, endFace;
        std::size_t firstFacet = 0, endFacet = 0;
        bool isCut = false;                                        // into facets
        std::shared_ptr<const Silhouette> silhouette = nullptr;    // see findSilhouettes()
        ZrGePoint3d low = {}, high = {};                           // round it
        std::shared_ptr<const std::vector<Inner>> inner = nullptr; // that have faces; null: there are none
    };
    using Corners = std::span<const ZrGePoint3d>;

    // That of the viewport, gathered now if there is none that serves. Null: the user interrupts.
    // Viewports that have just gathered the same drawing share theirs where it looks alike.
    static std::shared_ptr<SpaceModel> of(ZrViewport& viewport, std::span<ZrViewport* const> drawn = {});
    // Of what is drawn over the drawing, as one object.
    static std::shared_ptr<SpaceModel> ofCopies(ZrViewport& viewport, DrawingMode mode,
                                                const DrawCopies& draw);

    // Takes the objects that have changed in the drawing anew. `touched` gets each of their faces, as they
    // were and as they are. False: all has to be gathered.
    static bool renew(ZrViewport& viewport, const std::vector<ZrDbStub*>& changed,
                      const std::function<void(Corners)>& touched);

    std::shared_ptr<SpaceModel> without(const std::vector<ZrDbObjectId>& objects) const;

    const std::vector<Object>& objects() const { return m_objects; }
    std::span<const Face> faces(const Object& object) const
    {
        return {m_faces.data() + object.firstFace, m_faces.data() + object.endFace};
    }
    Corners corners(const Face& face) const
    {
        return {m_corners.data() + face.firstCorner, face.cornerCount};
    }
    Corners corners(const Object& object) const // of all its faces
    {
        const Face &first = m_faces[object.firstFace], &last = m_faces[object.endFace - 1];
        return {m_corners.data() + first.firstCorner, m_corners.data() + last.firstCorner + last.cornerCount};
    }
    const OutlineLook& lineLook(std::uint32_t lines) const { return m_lineLooks[lines]; }
    const std::vector<FacePicture>& pictures() const { return m_pictures; }
    // What has drawn faces, also inside of references.
    const std::unordered_set<const ZrDbStub*>& bodies() const { return m_bodies; }
    // Of lines from which walls rise a view from above shows the lines alone.
    bool isLineIn(const ViewProjection& projection, const ZrDbStub* drawer) const;
    // Of these, those that have faces that let others through. Null stands for copies.
    const std::unordered_set<const ZrDbStub*>& seenThrough() const { return m_seenThrough; }
    struct Owner {
        ZrDbStub* entity = nullptr;           // null: no face lies there
        std::vector<ZrDbObjectId> inner = {}; // from it down to what has the face; empty: it has it itself
    };
    // Whose face is seen first at a place in display coordinates.
    Owner seenAt(const ViewProjection& projection, const ZrGePoint2d& place) const;
    // On whose face a place lies, or that far before or behind it, seen or not: the nearest one.
    Owner touchedAt(const ViewProjection& projection, const ZrGePoint3d& place, double reach) const;
    std::vector<const Object*> objectsIn(const ZrGeBoundBlock3d& box) const; // or near it
    // What a line from one place to another runs through.
    struct Pierced {
        ZrDbStub* entity;
        ZrGePoint3d place;
        bool isBent;        // the place lies on a facet of the true face
        bool isSeenThrough; // else it hides what lies behind it
        Corners face;
    };
    std::vector<Pierced> piercedBy(const ZrGePoint3d& from, const ZrGePoint3d& to,
                                   const std::vector<const Object*>& among) const;
    // Of all faces, cut when they are first wanted.
    const std::vector<const RoundedFacets::Facet*>& facets();
    // For all objects that have none yet. Looks are those of lines.
    void findSilhouettes();

private:
    friend class FaceGathering;

    struct FaceThere {
        const Object* object;
        unsigned part;
        double depth;
    };
    std::vector<FaceThere> facesAt(const ViewProjection& projection, const ZrGePoint2d& place) const;
    static Owner lastAt(double depth, const std::vector<FaceThere>& faces);
    Object objectFrom(std::size_t firstFace, ZrDbStub* entity) const; // up to the last face
    bool serves(const ZrViewport& viewport) const;
    bool isFineFor(const ZrViewport& viewport) const;
    bool takeAnew(ZrViewport& viewport, const std::vector<ZrDbStub*>& changed,
                  const std::function<void(Corners)>& touched);
    void putInOrder(const std::vector<ZrDbStub*>& changed, const DrawRanks& rankOf);

    std::vector<ZrGePoint3d> m_corners;
    std::vector<Face> m_faces;
    std::vector<OutlineLook> m_lineLooks;
    std::vector<FacePicture> m_pictures;
    std::unordered_set<const ZrDbStub*> m_bodies, m_seenThrough;
    std::unordered_map<const ZrDbStub*, ZrGeVector3d> m_rises; // of walls. 0: there are other faces, too
    std::vector<Object> m_objects;
    std::vector<RoundedFacets::Facet> m_facets;
    std::vector<const RoundedFacets::Facet*> m_shownFacets;
    mutable std::shared_ptr<const zr::BoxTree> m_ground; // boxes of objects; null: nobody has asked yet
    std::size_t m_goneFaces = 0;                         // of objects that were taken anew
    double m_pixel = 0;                                  // display units, when curves were cut into pieces
    bool m_hasCurves = false; // that need more of them when they are seen from near
    bool m_isForPaper = false;
    struct ThickFill { // such an area draws itself in another way where it is seen from above
        ZrGeVector3d up;
        bool isFromAbove;
    };
    std::vector<ThickFill> m_thickFills; // one for each plane
    bool m_hasScales = false;            // annotations, which differ from viewport to viewport
    double m_dashes = 0;                 // how long those of wide lines are; 0: there are none
};

// While nothing changes but the view: what was gathered before still serves.
class OnlyViewChanges
{
public:
    OnlyViewChanges() { ++depth; }
    ~OnlyViewChanges() { --depth; }
    OnlyViewChanges(const OnlyViewChanges&) = delete;
    OnlyViewChanges& operator=(const OnlyViewChanges&) = delete;

    static bool isInForce() { return depth > 0; }

private:
    inline static int depth = 0;
};
