/*
 * Keeps a drawing's annotation scales as objects in a dictionary and hands them to callers as
 * detached contexts. A ZrDbScale holds its values in Data and changes them through zr::change; a
 * ZrDbAnnotationScale copies those values together with the object id, so it can outlive the
 * opened scale. Searches by name, the collection and its iterator start from zrdbScaleIds, which
 * reads the dictionary anew at each call, and turn ids into contexts with zrdbAnnotationScaleOf.
 * Contexts that the collection returns as plain pointers belong to the caller.
 */
#include "database/annotation_scales.h"

#include <algorithm>
#include <cmath>

#include "database/entity/setters.h"
#include "database/held_fields.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbImpObject.h"

ZR_RX_CLASS(ZrDbScale, L"ZrDbObject", zrrxInstantiateClass<ZrDbScale>)
ZR_RX_CLASS(ZrDbObjectContext, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrDbAnnotationScale, L"ZrDbObjectContext", zrrxInstantiateClass<ZrDbAnnotationScale>)

using Status = Zorv::ErrorStatus;

namespace
{

// Infinity needs the finite test, as it would pass the comparison with zero; NaN fails both.
bool isLength(double value)
{
    return std::isfinite(value) && value > 0;
}

struct Data : ZrDbImpObject {
    // Reading and writing share these calls, so a new field needs one line here to go both ways.
    void fields(zr::Fields& f) override
    {
        f(300, name);
        f(140, paperUnits);
        f(141, drawingUnits);
        f(290, isUnit);
        f(70, isTemporary);
        // Setters test their values, but a file can hold anything. One bad number resets both, as
        // a ratio of one good and one default number would be a scale that nobody chose: 1 to 0 is
        // read as 1 to 1, not as some mixture.
        if (f.reads() && (!isLength(paperUnits) || !isLength(drawingUnits))) {
            paperUnits = drawingUnits = 1; // everything divides by them
            f.refuse();
        }
    }

    ZrString name;
    double paperUnits = 1, drawingUnits = 1;
    bool isUnit = false, isTemporary = false;
};

// The unchecked cast holds because the default constructor, to which the other one delegates,
// always supplies a Data. The result is writable even for a const scale, so changes belong inside
// zr::change.
Data& data(const ZrDbScale* scale)
{
    return static_cast<Data&>(*scale->imp());
}

// Case is ignored, so "Plan" finds "PLAN". Scales that can't be opened are passed over; the id is
// null if nothing matches.
ZrDbObjectId findScale(const ZrDbDatabase* drawing, const ZrString& name)
{
    for (const ZrDbObjectId id : zrdbScaleIds(drawing))
        if (const auto scale = zrdbAnnotationScaleOf(id)) {
            ZrString its;
            if (scale->getName(its) == Zorv::eOk && its.equalsNoCase(name))
                return id;
        }
    return {};
}

} // namespace

// Scales

ZrDbScale::ZrDbScale() : ZrDbObject(new Data) {}
ZrDbScale::ZrDbScale(const wchar_t* name, double paperUnits, double drawingUnits, bool isUnitScale)
    : ZrDbScale()
{
    setScaleName(name);
    setPaperUnits(paperUnits);
    setDrawingUnits(drawingUnits);
    setIsUnitScale(isUnitScale);
}

const ZrString& ZrDbScale::scaleName() const
{
    return data(this).name;
}
double ZrDbScale::paperUnits() const
{
    return data(this).paperUnits;
}
double ZrDbScale::drawingUnits() const
{
    return data(this).drawingUnits;
}
// Sheet units per model unit: 1 on paper for 50 in the drawing gives 0.02.
double ZrDbScale::scale() const
{
    return paperUnits() / drawingUnits();
}
bool ZrDbScale::isUnitScale() const
{
    return data(this).isUnit;
}
bool ZrDbScale::isTemporaryScale() const
{
    return data(this).isTemporary;
}

Status ZrDbScale::setScaleName(const wchar_t* name)
{
    // The test for null comes first, so the first character is read only if there is one.
    return zr::change(this, name && *name, [&] { data(this).name = name; });
}
Status ZrDbScale::setPaperUnits(double units)
{
    return zr::change(this, isLength(units), [&] { data(this).paperUnits = units; });
}
Status ZrDbScale::setDrawingUnits(double units)
{
    return zr::change(this, isLength(units), [&] { data(this).drawingUnits = units; });
}
Status ZrDbScale::setIsUnitScale(bool isUnit)
{
    return zr::change(this, true, [&] { data(this).isUnit = isUnit; });
}
Status ZrDbScale::setIsTemporaryScale(bool isTemporary)
{
    return zr::change(this, true, [&] { data(this).isTemporary = isTemporary; });
}

// Returns whether the name itself is taken, and proposes one that is free. With "Plan" and
// "Plan_1" present it returns true and proposes "Plan_2"; a free name is proposed unchanged.
bool ZrDbScale::nameExists(const wchar_t* name, ZrString& proposed, const ZrDbDatabase* drawing)
{
    proposed = name;
    // Settled before the loop, which goes on until the proposal is free and so loses the answer
    // for the original name.
    const bool exists = !findScale(drawing, proposed).isNull();
    for (int number = 1; !findScale(drawing, proposed).isNull(); ++number)
        proposed = ZrString::format(L"%s_%d", name, number);
    return exists;
}

// Contexts

ZrDbAnnotationScale::ZrDbAnnotationScale(const ZrDbScale& scale)
    : m_scale(scale.objectId()), m_name(scale.scaleName()), m_paperUnits(scale.paperUnits()),
      m_drawingUnits(scale.drawingUnits())
{
}

ZrString ZrDbAnnotationScale::collectionName() const
{
    return zrdbAnnotationScaleCollectionName();
}

Status ZrDbAnnotationScale::getName(ZrString& name) const
{
    name = m_name;
    return Zorv::eOk;
}

// With an id, this renames the scale in the drawing as well, not just the copy; without one, only
// the copy changes.
Status ZrDbAnnotationScale::setName(const ZrString& name)
{
    if (!m_scale.isNull()) {
        const ZrDbObjectPointer<ZrDbScale> original(m_scale, ZrDb::kForWrite);
        const Status status = original ? original->setScaleName(name) : original.openStatus();
        // The copy takes the name only after the drawing's object has, so a failure leaves the old
        // name in both.
        if (status != Zorv::eOk)
            return status;
    }
    m_name = name;
    return Zorv::eOk;
}

Status ZrDbAnnotationScale::getPaperUnits(double& units) const
{
    units = m_paperUnits;
    return Zorv::eOk;
}
Status ZrDbAnnotationScale::getDrawingUnits(double& units) const
{
    units = m_drawingUnits;
    return Zorv::eOk;
}
Status ZrDbAnnotationScale::getScale(double& scale) const
{
    scale = m_paperUnits / m_drawingUnits;
    return Zorv::eOk;
}

// The scale is open only during this call; what is returned is a copy of its values, or null if it
// couldn't be opened.
std::unique_ptr<ZrDbAnnotationScale> zrdbAnnotationScaleOf(ZrDbObjectId scale)
{
    const ZrDbObjectPointer<ZrDbScale> object(scale);
    return object ? std::make_unique<ZrDbAnnotationScale>(*object) : nullptr;
}

// The list

ZrString zrdbAnnotationScaleCollectionName()
{
    return L"ZRDB_ANNOTATIONSCALES";
}

std::vector<ZrDbObjectId> zrdbScaleIds(const ZrDbDatabase* drawing)
{
    std::vector<ZrDbObjectId> ids;
    // A null drawing becomes a null id, which opens no list and so gives an empty result.
    const ZrDbObjectPointer<ZrDbDictionary> list(drawing ? drawing->scaleListDictionaryId() : ZrDbObjectId());
    if (list)
        for (ZrDbDictionaryIterator entry(list); !entry.done(); entry.next())
            ids.push_back(entry.objectId());
    return ids;
}

// Goes by the flag, not the ratio: a 1 to 1 scale without the flag isn't found. The first one
// flagged wins.
ZrDbObjectId zrdbGetUnitScaleContext(const ZrDbDatabase* drawing)
{
    for (const ZrDbObjectId id : zrdbScaleIds(drawing))
        if (const ZrDbObjectPointer<ZrDbScale> scale(id); scale && scale->isUnitScale())
            return id;
    return {};
}

// Each call makes a new context, which the caller must delete. Past the end the pointer is set to
// null, too.
Status ZrDbObjectContextCollectionIterator::getContext(ZrDbObjectContext*& context) const
{
    context = done() ? nullptr : new ZrDbAnnotationScale(m_contexts[m_at]);
    return done() ? Zorv::eBadArgument : Zorv::eOk;
}

ZrString ZrDbObjectContextCollection::name() const
{
    return zrdbAnnotationScaleCollectionName();
}
ZrDbObjectContext* ZrDbObjectContextCollection::currentContext() const
{
    return m_drawing->cannoscale().release();
}
ZrDbObjectContext* ZrDbObjectContextCollection::getContext(const ZrString& name) const
{
    return zrdbAnnotationScaleOf(findScale(m_drawing, name)).release();
}
bool ZrDbObjectContextCollection::hasContext(const ZrString& name) const
{
    return !findScale(m_drawing, name).isNull();
}
Status ZrDbObjectContextCollection::setCurrentContext(const ZrDbObjectContext* context)
{
    // The collection holds its drawing as const, though choosing the current scale changes it.
    return const_cast<ZrDbDatabase*>(m_drawing)->setCannoscale(ZrDbAnnotationScale::cast(context));
}

// Stores a new scale with the values of the given context, which keeps its own id and isn't tied
// to the new object.
Status ZrDbObjectContextCollection::addContext(const ZrDbObjectContext* context)
{
    const auto* const given = ZrDbAnnotationScale::cast(context);
    if (!given)
        return Zorv::eBadArgument;
    ZrString name;
    double paper = 1, drawing = 1;
    given->getName(name);
    given->getPaperUnits(paper);
    given->getDrawingUnits(drawing);
    // Looked up before the list is opened for writing, because the search opens the same list for
    // reading.
    if (hasContext(name))
        return Zorv::eKeyExists;
    const ZrDbObjectPointer<ZrDbDictionary> list(m_drawing->scaleListDictionaryId(), ZrDb::kForWrite);
    if (!list)
        return list.openStatus();
    ZrString key;
    // Keys are independent of scale names. Counting from the number of entries usually hits a free
    // key at once; after removals it may not: with A0, A2 and A3 left, A3 is taken and A4 is used.
    for (int number = list->numEntries(); list->has(key = ZrString::format(L"A%d", number)); ++number) {
    }
    auto scale = std::make_unique<ZrDbScale>(name, paper, drawing);
    ZrDbObjectId id;
    const Status status = list->setAt(key, scale.get(), id);
    // Once the list has accepted it, the scale must be closed and not deleted, hence the release;
    // if refused, the unique_ptr deletes it.
    return status == Zorv::eOk ? scale.release()->close() : status;
}

// The contexts are gathered up front, so scales added or removed during the walk don't disturb it.
// Those that can't be opened are left out.
ZrDbObjectContextCollectionIterator* ZrDbObjectContextCollection::newIterator() const
{
    std::vector<ZrDbAnnotationScale> contexts;
    for (const ZrDbObjectId id : zrdbScaleIds(m_drawing))
        if (const auto scale = zrdbAnnotationScaleOf(id))
            contexts.push_back(*scale);
    return new ZrDbObjectContextCollectionIterator(std::move(contexts));
}

// The result points to a member of the manager: it lives no longer than that and must not be
// deleted.
ZrDbObjectContextCollection* ZrDbObjectContextManager::contextCollection(const ZrString& name) const
{
    return name == m_scales.name() ? &m_scales : nullptr;
}

// Writes the larger side against 1: 0.02 gives "1:50", 2 gives "2:1" and 1 gives "1:1". The ratio
// must be above zero, as its inverse is taken.
ZrString nameOfRatio(double ratio)
{
    const double times = std::max(ratio, 1 / ratio);
    constexpr double million = 999999.5; // of six digits, which would be written as 1e+06
    const ZrString number = ZrString::format(times < million ? L"%.6g" : L"%.0f", times);
    return ratio < 1 ? L"1:" + number : number + L":1";
}
