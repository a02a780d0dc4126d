/*
 * Gives an object several annotation scales, with a remembered place for each, while the object
 * itself is drawn at the one that is shown. The state lies in the object's AnnotationData, which
 * is read with annotationOf, changed as a copy and written back whole with setAnnotation. The
 * extension for an object is found through queryX. Requests enter through addContext and
 * removeContext, which hand them to addScale and removeScale; applyScale then swaps the live place
 * for a remembered one. What depends on the kind of object, such as placeOf, setPlace and styleOf,
 * is left to virtual methods.
 */
#include "database/annotative_objects.h"

#include <algorithm>
#include <tuple>

#include "database/annotative/annotation_data.h"
#include "database/editor_hooks.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"

ZR_RX_CLASS(ZrDbAnnotativeObjectPE, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrDbPaperOrientationPE, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrDbObjectContextInterface, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrDbObjectContextPE, L"ZrDbObjectContextInterface", nullptr)

using Status = Zorv::ErrorStatus;
using zr::AnnotationData;
using zr::annotationOf;

namespace
{

// So many times larger than on the sheet.
double enlargementAt(ZrDbObjectId scale)
{
    // The inverse of the scale: 1:50 has a scale of 0.02 and gives 50. A scale that cannot be
    // opened counts as 1:1.
    const ZrDbObjectPointer<ZrDbScale> object(scale);
    return object ? 1 / object->scale() : 1;
}

const ZrDbDatabase* drawingOf(const ZrDbObject& object)
{
    // An object that is in no drawing yet is treated as one of the working drawing.
    const ZrDbDatabase* const own = object.database();
    return own ? own : zrdbHostApplicationServices()->workingDatabase();
}

ZrDbObjectId currentScale(const ZrDbObject& object)
{
    const ZrDbDatabase* const drawing = drawingOf(object);
    if (!drawing)
        return {};
    // The order matters: what lies on a sheet takes the 1:1 scale whatever the current scale of
    // the model is.
    if (zr::liesOnSheet(*drawing, object.ownerId()))
        return zrdbGetUnitScaleContext(drawing);
    // The editor's hook knows about the working drawing alone, so other drawings, and programs
    // that set no hook, use the stored current scale.
    const auto inUse = zrdbEditorHooks().scaleInUse;
    return inUse && drawing == zrdbHostApplicationServices()->workingDatabase() ? inUse()
                                                                                : drawing->cannoscaleId();
}

} // namespace

// Whether an object is annotative

ZrDbAnnotativeObjectPE* ZrDbAnnotativeObjectPE::of(const ZrDbObject* object)
{
    return object ? cast(object->queryX(desc())) : nullptr;
}

bool ZrDbAnnotativeObjectPE::annotative(const ZrDbObject* object) const
{
    return object && annotationOf(*object).isAnnotative;
}

Status ZrDbAnnotativeObjectPE::setAnnotative(ZrDbObject* object, bool isAnnotative)
{
    if (!object)
        return Zorv::eNullObject;
    // Asking for what is already so succeeds even if the object is not open for writing.
    if (annotationOf(*object).isAnnotative == isAnnotative)
        return Zorv::eOk;
    if (const Status status = object->assertWriteEnabled(); status != Zorv::eOk)
        return status;
    // Scales go while the object still counts as annotative and come after it has become so.
    // Dropping the last one also brings the size back to that of the sheet, where the kind has
    // one.
    ZrDbObjectContextPE* const contexts = ZrDbObjectContextPE::getObjectContextPE(object);
    if (contexts && !isAnnotative)
        contexts->removeContext(object, zrdbAnnotationScaleCollectionName());
    // Read only now, because removeContext has just replaced the annotation; an earlier copy would
    // bring the removed scales back.
    AnnotationData data = annotationOf(*object);
    data.isAnnotative = isAnnotative;
    zr::setAnnotation(*object, std::move(data));
    return contexts && isAnnotative ? contexts->addContext(object, zrdbAnnotationScaleCollectionName())
                                    : Zorv::eOk;
}

Status ZrDbAnnotativeObjectPE::resetToStyle(ZrDbObject* object)
{
    if (!object)
        return Zorv::eNullObject;
    // The style must open, or its status is returned and the object stays as it was.
    const ZrDbObjectPointer<ZrDbObject> style(styleOf(*object));
    if (!style)
        return style.openStatus();
    const AnnotationData& wanted = annotationOf(*style);
    // Sizes of styles are those on the sheet, so that it may grow.
    const Status status = ZrDbAnnotativeObjectPE::setAnnotative(object, wanted.isAnnotative);
    ZrDbPaperOrientationPE* const orientation = ZrDbPaperOrientationPE::of(object);
    return status == Zorv::eOk && orientation ? orientation->setPaperOrientation(object, wanted.followsPaper)
                                              : status;
}

// Moves the object from the scale that is shown to another that it already has. A scale that it
// lacks gives eNotApplicable; nothing is added here.
Status ZrDbAnnotativeObjectPE::applyScale(ZrDbObject* object, ZrDbObjectId scale)
{
    if (!object)
        return Zorv::eNullObject;
    const AnnotationData& before = annotationOf(*object);
    const std::size_t wanted = before.indexOf(scale);
    if (wanted == before.contexts.size())
        return Zorv::eNotApplicable;
    const double factor = enlargementAt(scale);
    // The factor is compared too: if the scale itself was edited from 1:50 to 1:100, the object is
    // still shown at it but has to grow by 100 / 50 = 2.
    if (before.shown == scale && before.factor == factor)
        return Zorv::eOk;
    if (const Status status = object->assertWriteEnabled(); status != Zorv::eOk)
        return status;
    AnnotationData data = before;
    // The live place is put away before setPlace overwrites it, since edits at the shown scale
    // reach the list only here. If the same scale is applied with a new factor, this is also the
    // place that is set again, so that the object changes its size and not its position.
    if (const std::size_t shown = data.indexOf(data.shown); shown < data.contexts.size())
        data.contexts[shown].place = placeOf(*object);
    setPlace(*object, data.contexts[wanted].place, factor / data.factor);
    data.shown = scale;
    data.factor = factor;
    zr::setAnnotation(*object, std::move(data));
    return Zorv::eOk;
}

bool zrdbIsAnnotative(const ZrDbObject* object)
{
    const ZrDbAnnotativeObjectPE* const kind = ZrDbAnnotativeObjectPE::of(object);
    return kind && kind->annotative(object);
}
bool zrdbIsAnnotative(ZrDbObjectId object)
{
    const ZrDbObjectPointer<ZrDbObject> open(object);
    return open && zrdbIsAnnotative(open.object());
}

void zrdbKeepShownScaleOnly(ZrDbObject& object)
{
    // With no shown scale in the list all contexts go. The annotation is written back only if
    // something was dropped.
    AnnotationData data = annotationOf(object);
    std::erase_if(data.contexts, [&](const ZrDbObjectContextData& each) { return each.scale != data.shown; });
    if (data.contexts.size() != annotationOf(object).contexts.size())
        zr::setAnnotation(object, std::move(data));
}

ZrDbPaperOrientationPE* ZrDbPaperOrientationPE::of(const ZrDbObject* object)
{
    return object ? cast(object->queryX(desc())) : nullptr;
}

bool ZrDbPaperOrientationPE::paperOrientation(const ZrDbObject* object) const
{
    return object && annotationOf(*object).followsPaper;
}

Status ZrDbPaperOrientationPE::setPaperOrientation(ZrDbObject* object, bool followsPaper)
{
    if (!object)
        return Zorv::eNullObject;
    if (paperOrientation(object) == followsPaper)
        return Zorv::eOk;
    const Status status = object->assertWriteEnabled();
    if (status == Zorv::eOk) {
        AnnotationData data = annotationOf(*object);
        data.followsPaper = followsPaper;
        zr::setAnnotation(*object, std::move(data));
    }
    return status;
}

// Contexts

ZrDbObjectContextInterface* ZrDbObjectContextInterface::of(const ZrDbObject* object)
{
    return ZrDbObjectContextPE::getObjectContextPE(object);
}
ZrDbObjectContextPE* ZrDbObjectContextPE::getObjectContextPE(const ZrDbObject* object)
{
    return object ? cast(object->queryX(desc())) : nullptr;
}

bool ZrDbObjectContextInterface::supportsCollection(const ZrDbObject*, const ZrString& collection) const
{
    return collection == zrdbAnnotationScaleCollectionName();
}

bool ZrDbObjectContextInterface::hasContext(const ZrDbObject* object, const ZrDbObjectContext& context) const
{
    // The object must not be null here, unlike in the methods that look up an extension first.
    // indexOf answers with the number of contexts when it finds nothing.
    const AnnotationData& data = annotationOf(*object);
    return data.indexOf(context.uniqueIdentifier()) < data.contexts.size();
}

Status ZrDbObjectContextInterface::addContext(ZrDbObject* object, const ZrString& collection,
                                              const ZrDbObjectContext* context)
{
    ZrDbAnnotativeObjectPE* const kind = ZrDbAnnotativeObjectPE::of(object);
    if (!kind || !supportsCollection(object, collection))
        return Zorv::eNotApplicable;
    // No context means the scale in use where the object lies; with no drawing to ask, that is
    // null and ends in eNullId.
    const ZrDbObjectId scale = context ? context->uniqueIdentifier() : currentScale(*object);
    if (scale.isNull())
        return Zorv::eNullId;
    return kind->addScale(*object, scale);
}

Status ZrDbObjectContextInterface::removeContext(ZrDbObject* object, const ZrString& collection,
                                                 const ZrDbObjectContext* context)
{
    ZrDbAnnotativeObjectPE* const kind = ZrDbAnnotativeObjectPE::of(object);
    if (!kind || !supportsCollection(object, collection))
        return Zorv::eNotApplicable;
    // One context removes that scale, none removes them all.
    if (context)
        return kind->removeScale(*object, context->uniqueIdentifier());
    // The one that is shown goes last: nothing moves meanwhile.
    for (const ZrDbObjectContextData& each : std::vector(annotationOf(*object).contexts))
        if (each.scale != annotationOf(*object).shown)
            kind->removeScale(*object, each.scale);
    const ZrDbObjectId shown = annotationOf(*object).shown;
    return shown.isNull() ? Zorv::eOk : kind->removeScale(*object, shown);
}

// Adds a scale without showing it, unless it is the first. One that is already there is a success
// and needs no write access.
Status ZrDbAnnotativeObjectPE::addScale(ZrDbObject& object, ZrDbObjectId scale)
{
    AnnotationData data = annotationOf(object);
    if (data.indexOf(scale) < data.contexts.size())
        return Zorv::eOk;
    if (const Status status = object.assertWriteEnabled(); status != Zorv::eOk)
        return status;
    // The first scale becomes the shown one. A kind with a sheet size is enlarged at once; the
    // empty place tells setPlace to change the size alone.
    if (data.contexts.empty()) {
        const double factor = enlargementAt(scale);
        if (hasSheetSize(object))
            setPlace(object, {}, factor);
        data.shown = scale;
        data.factor = factor;
    }
    // The place is worked out from the shown one: with 1:50 shown and 1:100 added, the enlargement
    // is 100 / 50 = 2. For a first scale it is 1, and the place is read after the growth above.
    data.contexts.push_back({scale, enlargedPlaceOf(object, enlargementAt(scale) / data.factor)});
    zr::setAnnotation(object, std::move(data));
    return Zorv::eOk;
}

Status ZrDbAnnotativeObjectPE::removeScale(ZrDbObject& object, ZrDbObjectId scale)
{
    // This index stays good across applyScale below, which changes places but neither the order
    // nor the number of contexts.
    const std::size_t place = annotationOf(object).indexOf(scale);
    if (place == annotationOf(object).contexts.size())
        return Zorv::eKeyNotFound;
    if (const Status status = object.assertWriteEnabled(); status != Zorv::eOk)
        return status;
    // The object must not be left showing a scale that it no longer has, so it first moves to the
    // first other one in the list.
    if (annotationOf(object).shown == scale)
        for (const ZrDbObjectContextData& other : std::vector(annotationOf(object).contexts))
            if (other.scale != scale) {
                applyScale(&object, other.scale);
                break;
            }
    AnnotationData data = annotationOf(object);
    data.contexts.erase(data.contexts.begin() + static_cast<std::ptrdiff_t>(place));
    // Undoes what addScale did for the first scale: an object shown at 1:50 shrinks by 1 / 50, and
    // the factor returns to 1.
    if (data.contexts.empty()) {
        if (hasSheetSize(object))
            setPlace(object, {}, 1 / data.factor);
        data.shown = {};
        data.factor = 1;
    }
    zr::setAnnotation(object, std::move(data));
    return Zorv::eOk;
}

ZrDbObjectContextDataIterNoLock::ZrDbObjectContextDataIterNoLock(const ZrDbObject* object,
                                                                 const ZrString& collection)
{
    if (!object || collection != zrdbAnnotationScaleCollectionName())
        return;
    // Points into the object's own list and copies nothing, so the iterator is good only until
    // those contexts are replaced.
    const AnnotationData& data = annotationOf(*object);
    m_first = data.contexts.data();
    m_count = data.contexts.size();
}

Status zrdbiCopyOCData(ZrDbObjectId from, ZrDbObjectId to)
{
    const ZrDbObjectPointer<ZrDbObject> source(from);
    if (!source)
        return source.openStatus();
    // A source with nothing out of the ordinary, or of a kind that cannot be annotative, is a
    // success, and the target is not even opened.
    if (annotationOf(*source).isUsual() || !ZrDbAnnotativeObjectPE::of(source))
        return Zorv::eOk;
    const ZrDbObjectPointer<ZrDbObject> target(to, ZrDb::kForWrite);
    if (!target)
        return target.openStatus();
    const Status status = target->assertWriteEnabled();
    // The whole annotation of the target is replaced, not merged. Its geometry is left alone, so
    // it should already match the scale shown in the source.
    if (status == Zorv::eOk)
        zr::setAnnotation(*target, annotationOf(*source));
    return status;
}

std::vector<ZrDbObjectContextData> zr::changedContexts(const ZrDbEntity& entity,
                                                       const std::function<bool(ZrDbEntity&)>& change)
{
    // Tries the change on a copy at every scale but the shown one and reads back the place that
    // results. The entity is not touched. Where the copy or the change fails, the old place stays.
    const AnnotationData& data = annotationOf(entity);
    std::vector<ZrDbObjectContextData> contexts = data.contexts;
    if (contexts.size() < 2)
        return contexts;
    for (ZrDbObjectContextData& each : contexts)
        if (each.scale != data.shown)
            if (const std::unique_ptr<ZrDbEntity> copy = zrdbCopyAtScale(entity, each.scale);
                copy && change(*copy))
                each.place = ZrDbAnnotativeObjectPE::of(&entity)->placeOf(*copy);
    return contexts;
}

Status zr::changeAtAllScales(ZrDbEntity& entity, const std::function<Status(ZrDbEntity&)>& change)
{
    // The copies have to be made before the entity changes, or they would start from geometry that
    // already has the change. The places are stored only if the entity itself took it.
    std::vector<ZrDbObjectContextData> contexts =
        changedContexts(entity, [&](ZrDbEntity& copy) { return change(copy) == Zorv::eOk; });
    if (const Status status = change(entity); status != Zorv::eOk)
        return status;
    AnnotationData data = annotationOf(entity);
    data.contexts = std::move(contexts);
    setAnnotation(entity, std::move(data));
    return Zorv::eOk;
}

void zrdbChangeAtAllScales(ZrDbEntity& entity, const std::function<void(ZrDbEntity&)>& change)
{
    // The change runs once for the entity and once for the copy at each other scale, up to three
    // times for three scales. It must therefore work on the entity it is given and not count its
    // calls.
    std::ignore = zr::changeAtAllScales(entity, [&](ZrDbEntity& each) {
        change(each);
        return Zorv::eOk;
    });
}

// Blocks

std::vector<ZrDbAnnotationScale> getActiveAnnoScalesForDb(const ZrDbDatabase* drawing)
{
    std::vector<ZrDbAnnotationScale> scales;
    // At most one scale: the current one of the drawing. No drawing gives an empty list.
    if (const auto current = drawing ? drawing->cannoscale() : nullptr)
        scales.push_back(*current);
    return scales;
}

Status addScalesToBlockRef(ZrDbObjectId reference, const std::vector<ZrDbAnnotationScale>& scales)
{
    ZrDbBlockReference* object = nullptr;
    Status status = zrdbForceOpenObjectOnLockedLayer(object, reference);
    if (status != Zorv::eOk)
        return status;
    ZrDbObjectContextPE* const contexts = ZrDbObjectContextPE::getObjectContextPE(object);
    // A scale that fails does not stop the others. The last failure is returned, the scales that
    // did succeed stay, and the reference is closed either way.
    for (const ZrDbAnnotationScale& scale : scales)
        if (const Status added = contexts->addContext(object, zrdbAnnotationScaleCollectionName(), &scale);
            added != Zorv::eOk)
            status = added;
    object->close();
    return status;
}
