// Annotative objects have a size on the sheet: at each annotation scale that they have, they lie elsewhere
// and are so much larger in the model. At scales that they lack they aren't seen, unless ANNOALLVISIBLE says
// so: then they look as at the nearest of theirs.
//
// An object's own fields are those of the scale at which it is shown now. What it has at its other scales
// waits in its contexts.
#pragma once

#include <functional>
#include <vector>

#include "database/annotation_scales.h"
#include "geometry/points.h"

class ZrDbEntity;

// The place of an object at one of its scales. What the numbers mean is known to its class.
struct ZrDbObjectContextData {
    ZrDbObjectId scale;
    std::vector<double> place;
};

// Protocol extension of classes whose objects can be annotative: texts, block references, their definitions
// and styles. A class with places of its own derives from it and registers itself with addX.
class ZrDbAnnotativeObjectPE : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDbAnnotativeObjectPE)

public:
    static ZrDbAnnotativeObjectPE* of(const ZrDbObject* object); // null: it can't be annotative

    virtual bool annotative(const ZrDbObject* object) const;
    // It keeps its size at the present scale, which becomes its first one; no longer annotative, it loses
    // them.
    virtual Zorv::ErrorStatus setAnnotative(ZrDbObject* object, bool annotative);
    virtual Zorv::ErrorStatus resetToStyle(ZrDbObject* object); // as its style says
    // Shows it as it is at that scale. eNotApplicable: it hasn't got it.
    virtual Zorv::ErrorStatus applyScale(ZrDbObject* object, ZrDbObjectId scale);

    // What ZrDbObjectContextPE does for its callers.
    Zorv::ErrorStatus addScale(ZrDbObject& object, ZrDbObjectId scale);
    Zorv::ErrorStatus removeScale(ZrDbObject& object, ZrDbObjectId scale);
    virtual std::vector<double> placeOf(const ZrDbObject& /*object*/) const { return {}; }
    // Where it begins at a scale at which it is so many times larger.
    virtual std::vector<double> enlargedPlaceOf(const ZrDbObject& object, double /*enlargement*/) const
    {
        return placeOf(object);
    }
    // What it can be turned by: where it is held, and the way that it runs. 1 long; zero: it has none.
    struct Pose {
        ZrGePoint3d place;
        ZrGeVector3d way, normal;
    };
    virtual Pose poseOf(const ZrDbObject& /*object*/) const { return {}; }
    // The copy is in no drawing, and looks as the original does in its own.
    virtual void settleCopy(ZrDbObject& /*copy*/, const ZrDbObject& /*original*/) const {}

protected:
    virtual ZrDbObjectId styleOf(const ZrDbObject& /*object*/) const { return {}; }
    // Its own fields are sizes on the sheet, so it grows when it gets its first scale.
    virtual bool hasSheetSize(const ZrDbObject& /*object*/) const { return false; }
    // `enlargement`: its size in the model changes by that factor. No numbers: it stays in its place.
    virtual void setPlace(ZrDbObject& /*object*/, const std::vector<double>& /*place*/,
                          double /*enlargement*/) const
    {
    }
};

// Styles and blocks, too. Null, and what can't be: no.
bool zrdbIsAnnotative(const ZrDbObject* object);
bool zrdbIsAnnotative(ZrDbObjectId object);

// The others go; the object must be open for writing.
void zrdbKeepShownScaleOnly(ZrDbObject& object);

// Whether it keeps its direction on the sheet, however the view is turned.
class ZrDbPaperOrientationPE : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDbPaperOrientationPE)

public:
    static ZrDbPaperOrientationPE* of(const ZrDbObject* object);
    bool paperOrientation(const ZrDbObject* object) const;
    Zorv::ErrorStatus setPaperOrientation(ZrDbObject* object, bool followsPaper);
};

// The contexts of an object. A null context means the current scale to add, and all of them to remove.
class ZrDbObjectContextInterface : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDbObjectContextInterface)

public:
    static ZrDbObjectContextInterface* of(const ZrDbObject* object); // null: its class has none

    bool supportsCollection(const ZrDbObject* object, const ZrString& collection) const;
    bool hasContext(const ZrDbObject* object, const ZrDbObjectContext& context) const;
    Zorv::ErrorStatus addContext(ZrDbObject* object, const ZrString& collection,
                                 const ZrDbObjectContext* context = nullptr);
    Zorv::ErrorStatus removeContext(ZrDbObject* object, const ZrString& collection,
                                    const ZrDbObjectContext* context = nullptr);
};
class ZrDbObjectContextPE : public ZrDbObjectContextInterface
{
    ZR_RX_MEMBERS(ZrDbObjectContextPE)

public:
    static ZrDbObjectContextPE* getObjectContextPE(const ZrDbObject* object);
};

// The contexts of an object that is open, one after the other. They stay its own.
class ZrDbObjectContextDataIterNoLock
{
public:
    ZrDbObjectContextDataIterNoLock(const ZrDbObject* object, const ZrString& collection);
    bool done() const { return m_at >= m_count; }
    void next() { ++m_at; }
    const ZrDbObjectContextData* contextData() const { return m_first + m_at; }

private:
    const ZrDbObjectContextData* m_first = nullptr;
    std::size_t m_at = 0, m_count = 0;
};

// Gives the one object the contexts of the other; both stay where they are.
Zorv::ErrorStatus zrdbiCopyOCData(ZrDbObjectId from, ZrDbObjectId to);

// All annotative objects of a drawing, or of one of its blocks.
bool zrdbHasAnnotativeEntities(const ZrDbDatabase* drawing, ZrDbObjectId block = {});
void zrdbGetAnnotativeEntities(const ZrDbDatabase* drawing, ZrDbObjectIdArray& entities);
ZrDbObjectIdArray
zrdbAnnotationsInViews(const ZrDbDatabase* drawing); // without what lies on sheets themselves
ZrDbObjectIdArray
zrdbGetReferencedScales(const ZrDbDatabase* drawing);                  // by objects, viewports and the header
void zrdbQueueAnnotationEntitiesForRegen(const ZrDbDatabase* drawing); // to be drawn anew

// What ANNOAUTOSCALE says; 0 and below it is off.
enum class AutoScale : int { Off = 0, NotHiddenOrLocked = 1, NotHidden = 2, NotLocked = 3, All = 4 };
// Objects that have the old scale get the new one, too. Hidden: on layers that are off, frozen, or one of
// `frozenLayers`.
Zorv::ErrorStatus zrdbAnnoAutoScale(const ZrDbDatabase* drawing, ZrDbObjectId oldScale, ZrDbObjectId newScale,
                                    const ZrDbObjectIdArray& frozenLayers, AutoScale mode);
// Gives all in the model the fields that they have at the scale, or at the nearest of theirs: who edits them
// changes their place there. Each view looks as before. Locked layers don't matter.
void zrdbWorkAtScale(const ZrDbDatabase* drawing, ZrDbObjectId scale);
// The same for parts of blocks, which sheets show at 1:1.
void zrdbWorkOnSheet(const ZrDbDatabase* drawing);
// As zrdbWorkAtScale, and the views of the model are at that scale now.
void zrdbShowAnnotationsAt(const ZrDbDatabase* drawing, ZrDbObjectId scale);

// How a view at that scale shows an entity.
enum class AnnotationView { AsItIs, Otherwise, Hidden };
AnnotationView zrdbAnnotationView(const ZrDbEntity& entity, ZrDbObjectId scale, bool allVisible);
std::unique_ptr<ZrDbEntity> zrdbCopyAtScale(const ZrDbEntity& entity, ZrDbObjectId scale); // in no drawing
// For changes that its places depend on, like which point holds a text. It must be open for writing.
void zrdbChangeAtAllScales(ZrDbEntity& entity, const std::function<void(ZrDbEntity&)>& change);

// Whether it runs level on each sheet, however the view of the model is turned there.
bool zrdbFollowsPaper(const ZrDbEntity& entity);
void zrdbTurnAlong(ZrDbEntity& entity, const ZrGeVector3d& way); // where it is held

// Blocks. References get the scales, or lose those that they have.
std::vector<ZrDbAnnotationScale> getActiveAnnoScalesForDb(const ZrDbDatabase* drawing);
Zorv::ErrorStatus addScalesToBlockRef(ZrDbObjectId reference, const std::vector<ZrDbAnnotationScale>& scales);
