/*
 * Connects the annotation scale of a view with the record that others keep for it in the view's
 * extension dictionary. That record is known by the end of its key, and its first group 340 names
 * the scale. takeOthersScale brings it from the record to the view, putScaleOfView from the view
 * to the groups of a record about to be written.
 */
#include "database/exchange/scales/scales_of_views.h"

#include "database/annotation_scales.h"
#include "database/group_lists.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbXrecord.h"

namespace zr
{

namespace
{

constexpr const wchar_t* endOfKey = L"_ANNOTATION_SCALE_INFO"; // behind letters of the program

resbuf* scaleIn(resbuf* list)
{
    constexpr int scaleCode = 340;
    while (list && list->restype != scaleCode)
        list = list->next;
    return list;
}

} // namespace

ZrString keyOfOthersScale(const ZrDbViewport& view)
{
    const ZrDbObjectPointer<ZrDbDictionary> own(view.extensionDictionary());
    if (own)
        for (ZrDbDictionaryIterator entries(own); !entries.done(); entries.next())
            if (ZrString(entries.name()).ends_with(endOfKey))
                return entries.name();
    return {};
}

bool takeOthersScale(ZrDbViewport& view)
{
    const ZrDbObjectPointer<ZrDbXrecord> record(zrdbAttached(&view, keyOfOthersScale(view)));
    const ValueList list(record ? record->rbChain() : nullptr);
    const resbuf* const item = scaleIn(list.get());
    const ZrDbObjectId scale(item ? reinterpret_cast<ZrDbStub*>(item->value.nameValue[0]) : nullptr);
    // An id that is null or doesn't open as a scale ends it here, before the view is touched.
    return ZrDbObjectPointer<ZrDbScale>(scale) && view.setAnnotationScale(scale) == Zorv::eOk;
}

void putScaleOfView(const ZrDbXrecord& record, resbuf* list)
{
    // Goes up two steps, from the record to its dictionary and from there to the view. If either
    // fails, the list stays as it is.
    const ZrDbObjectPointer<ZrDbDictionary> own(record.ownerId());
    const ZrDbObjectPointer<ZrDbViewport> view(own ? own->ownerId() : ZrDbObjectId());
    resbuf* const item = view ? scaleIn(list) : nullptr;
    ZrString key;
    if (item && !view->annotationScale().isErased() && own->nameAt(record.objectId(), key) == Zorv::eOk &&
        key.ends_with(endOfKey))
        item->value.nameValue[0] =
            reinterpret_cast<std::int64_t>(static_cast<ZrDbStub*>(view->annotationScale()));
}

} // namespace zr
