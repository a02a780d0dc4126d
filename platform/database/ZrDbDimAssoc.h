// Ties a dimension to the objects that it measures. It lies in the extension dictionary of the dimension, is
// a persistent listener of all of them, and brings the dimension after them when a command has ended.
#pragma once

#include <memory>
#include <optional>

#include "database/ZrDbDimension.h"
#include "geometry/matrices.h"
#include "geometry/points.h"

class ZrGeCurve3d;
namespace zr
{
class ShownPoints;
}

// A point of an object, which is found again after the object has changed.
struct ZrDbPointRef {
    enum Place : int {
        End = 1,
        Middle = 2,
        Centre = 3,
        Node = 4,
        Quadrant = 5,
        Insertion = 7,
        Nearest = 10,
        Start = 13
    };

    ZrDbObjectId geometry; // null: there is no such point
    int place = End;
    int segment = 0;  // of a polyline, from 1 on; 0: the whole
    double share = 0; // Nearest: of the length
    // The nearest one as it is seen along the sight. False: the object is gone, or has no such point.
    bool find(ZrGePoint3d& point, const ZrGeVector3d& sight = {}) const;
};

class ZrDbDimAssoc : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbDimAssoc)

public:
    static constexpr int mostPoints = 4;
    static constexpr const wchar_t* dictionaryKey = L"ZORV_DIMASSOC";

    ZrDbDimAssoc();

    ZrDbObjectId dimObjId() const;
    const ZrDbPointRef& pointRef(int index) const; // in the order of the dimension's extension lines
    Zorv::ErrorStatus setPointRef(int index, const ZrDbPointRef& reference); // eBadIndex
    Zorv::ErrorStatus removePointRef(int index) { return setPointRef(index, {}); }
    bool follows(int index) const; // a copy that came without its objects leaves them alone
    // Somebody has moved this end of the dimension to another corner. False: there is none, and it is free.
    bool tieToCornerUnder(int index, zr::ShownPoints& shown);
    bool hasCornerUnder(int index, zr::ShownPoints& shown) const; // also where it is tied to nothing

    // Into the drawing; it stays open for writing, and the drawing's. eNotApplicable: its objects have no
    // points that the dimension could follow. eNoViewport: nobody sees them where it lies.
    Zorv::ErrorStatus post(ZrDbObjectId dimension);
    bool isSeenAslant() const; // on a sheet, as pipes in an isometric view: it tells less than their length
    // Other programs leave out which point of an object is meant, or name one that it lacks: where the
    // dimension lies tells. False: it follows less than the file says, and stays as it is.
    bool completeOthers();
    // Moves the points of the dimension to where the objects have theirs now, and its line with them, or not:
    // somebody has moved the dimension alone. KeepsDistance: on paper, as a view shows that in another size.
    // `wayOfFree`: of the points that follow nothing, if others do.
    enum class Line { Moves, Stays, KeepsDistance };
    Zorv::ErrorStatus updateDimension(Line line = Line::Moves, const ZrDbDimension::PlaceNow& placeNow = {},
                                      const ZrGeMatrix3d& wayOfFree = {});
    // The ends of what it measures would lie above each other, as those of an outline that was turned alone.
    bool wouldTellNothing(const ZrDbDimension::PlaceNow& placeNow) const;
    // Through this one it measured something in a block, which is there still.
    void leaveErasedReference(ZrDbObjectId reference);
    // Its objects have been cut into pieces: points that lie on the new ones belong to these.
    Zorv::ErrorStatus updateAssociativity(const ZrDbObjectIdArray& splitOff);
    // A polyline had other corners before: points stay on the segments that they were on, wherever these are
    // now, also in pieces that were split off. Answers how many have none any more, and are tied to nothing.
    // LeaveTheirSides: what is left of a side lies where that lay, so another line isn't it.
    enum class Corners { KeepTheirOrder, ChangePlaces, LeaveTheirSides };
    int keepSegments(ZrDbObjectId polyline, const ZrGeCurve3d& before, const ZrDbObjectIdArray& splitOff,
                     Corners corners = Corners::KeepTheirOrder);
    // This curve was cut or made longer: places between its ends stay where they are, perhaps on a piece that
    // was split off. Answers how many were cut away, and are tied to nothing.
    int keepPlaces(ZrDbObjectId curve, const ZrDbObjectIdArray& splitOff);
    // A corner that it measures was rounded or cut off, and is two by now: it measures the width between the
    // sides beyond them. False: it tells another size. `cut`: lines that end there, and what is between.
    bool keepWidth(const ZrDbObjectIdArray& cut);
    // In references to other drawings, whose files may change while this one is closed.
    void rememberCorners(zr::ShownPoints& shown);
    std::optional<ZrGePoint3d> rememberedCorner(int index) const; // as it is in the file now
    Zorv::ErrorStatus swapEnds(ZrDbObjectId curve);               // that begins where it ended before
    // This viewport had that scale before it was changed or erased. Drawings of earlier days don't say for
    // which one the dimension tells its lengths.
    void rememberScale(ZrDbObjectId viewport, double scale);
    // Somebody has given it another size. If it follows nothing, it may be a copy that lies on another view.
    void tellLengthsSeenThere();
    Zorv::ErrorStatus removeAssociativity(); // the dimension stays as it is
    // It measures what stayed in the model if the viewport that shows it came along. In another drawing it
    // remembers that until it comes back.
    void completeCopy(const ZrDbDimAssoc& original, const ZrDbIdMapping& copies) const;

    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;

protected:
    void watchedModified(const ZrDbObject* object) override;
    void watchedErased(const ZrDbObject* object, bool erasing) override;
};

// Of a polyline of any form: its parameters count the corners. Null: of anything else.
std::unique_ptr<ZrGeCurve3d> zrdbSegmentsOf(const ZrDbObject* object);

// What the editor was told to bring after others: a leader, the ties of a dimension, or one that was moved.
void zrdbFollow(ZrDbObjectId follower);
