/*
 * Reads, writes and replaces the scale data that an object keeps in its extras. The writing and
 * the reading follow the same order field by field, so a change to one needs its match in the
 * other. Objects without such data share one default record, which spares callers a check for
 * null.
 */
#include "database/annotative/annotation_data.h"

#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpObject.h"

namespace zr
{

std::size_t AnnotationData::indexOf(ZrDbObjectId scale) const
{
    std::size_t i = 0;
    while (i < contexts.size() && contexts[i].scale != scale)
        ++i;
    return i;
}

void AnnotationData::out(ZrDbDwgFiler& filer) const
{
    filer.writeByte(static_cast<std::uint8_t>((isAnnotative ? 1 : 0) | (followsPaper ? 2 : 0)));
    filer.writeHardPointerId(shown);
    filer.writeReal(factor);
    filer.writeUInt(contexts.size());
    for (const ZrDbObjectContextData& each : contexts) {
        filer.writeHardPointerId(each.scale);
        filer.writeUInt(each.place.size());
        for (const double value : each.place)
            filer.writeReal(value);
    }
}

void AnnotationData::in(ZrDbDwgFiler& filer)
{
    const std::uint8_t flags = filer.readByte();
    isAnnotative = flags & 1;
    followsPaper = flags & 2;
    shown = filer.readHardPointerId();
    factor = filer.readReal();
    // Negated so that NaN becomes 1 as well; a test for factor <= 0 would let it through.
    if (!(factor > 0))
        factor = 1;
    contexts.clear();
    for (std::uint64_t left = filer.readUInt(); left && filer.filerStatus() == Zorv::eOk; --left) {
        ZrDbObjectContextData context{filer.readHardPointerId(), {}};
        const std::uint64_t size = filer.readUInt();
        // Dividing avoids the overflow that size * sizeof(double) could have. With 80 bytes left,
        // 10 values pass and 11 are refused before any is read.
        if (size > filer.bytesLeft() / sizeof(double))
            return filer.setFilerStatus(Zorv::eUnreadable);
        for (std::uint64_t i = 0; i < size; ++i)
            context.place.push_back(filer.readReal());
        if (!context.scale.isNull()) // else it stayed behind in another drawing
            contexts.push_back(std::move(context));
    }
}

// The reference may point into the object's extras, so don't hold it across setAnnotation, which
// replaces that record.
const AnnotationData& annotationOf(const ZrDbObject& object)
{
    static const AnnotationData none;
    const ZrDbImpObject::Extras* const extras = object.imp()->extras();
    return extras && extras->annotation ? *extras->annotation : none;
}

void setAnnotation(ZrDbObject& object, AnnotationData data)
{
    ZrDbImpObject& imp = *object.imp();
    // Returns before needExtras, so an object without annotation data gets no extras just to say
    // so.
    if (data.isUsual() && (!imp.extras() || !imp.extras()->annotation))
        return;
    // Usual data is stored as null, and its shown and factor are lost with it.
    imp.needExtras().annotation =
        data.isUsual() ? nullptr : std::make_unique<AnnotationData>(std::move(data));
    imp.updateStubFlags();
    imp.dropEmptyExtras();
}

} // namespace zr
