// Ties a dimension to the objects that it measures. It lies in the extension dictionary of the dimension, is
// a persistent listener of all of them, and measures them anew when a command has ended.
#pragma once

#include <functional>
#include <memory>

#include "database/ZrDbDimension.h"
#include "geometry/matrices.h"

class ZrGeCurve3d;

// A point of an object, which is found again after the object has changed.
struct ZrDbPointRef {
    enum Place : int {
        End = 1,
        Middle = 2,
        Centre = 3,
        Node = 4,
        Quadrant = 5,
        Crossing = 6, // with another object, as others tell it: only where both meet in a corner
        Insertion = 7,
        Nearest = 10,
        Start = 13
    };

    ZrDbObjectId geometry; // null: there is no such point
    int place = End;
    int segment = 0;  // of a polyline, from 1 on; 0: the whole
    double share = 0; // Nearest: of the length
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

    // Into the drawing; it stays open for writing, and the drawing's. eNotApplicable: its objects have no
    // points that the dimension could follow, or nobody sees these where it lies.
    Zorv::ErrorStatus post(ZrDbObjectId dimension);
    // Other programs leave out which point of an object is meant, or name one that it lacks: where the
    // dimension lies tells. False: it follows less than the file says, and stays as it is.
    bool completeOthers();
    // Measures the points anew. The dimension line goes with them, or not: somebody has moved it alone.
    enum class Line { Moves, Stays };
    Zorv::ErrorStatus updateDimension(Line line = Line::Moves);

    // Whether the names of an object's points still mean the same ones.
    enum class Names {
        Hold,
        MayMeanOthers, // it was turned or cut: what lies in the old place comes first
        MayBeCutOff,   // the same, and where corners were rounded or bevelled no other end is meant
        AreGone        // it has other corners by now
    };
    // Where a point of the object is by now. `kind`: of object snaps; it may lie anywhere along the sight.
    using PlaceNow =
        std::function<ZrGePoint3d(int kind, const ZrGePoint3d& before, const ZrGeVector3d& sight)>;
    // What has lost its name is looked for once, where it was or has gone, on the object and what the command
    // has made of it. Answers how many points are there no more: they are tied to nothing, and the dimension
    // stays.
    int keepPoints(ZrDbObjectId object, const ZrDbObjectIdArray& heirs, Names names,
                   const PlaceNow& placeNow = {});
    int leave(ZrDbObjectId object);          // the same answer
    int leaveMovedFeet();                    // those that somebody has taken away from what they measured
    Zorv::ErrorStatus removeAssociativity(); // the dimension stays as it is
    // On another sheet it goes on measuring the model if the viewport that shows it came along.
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
