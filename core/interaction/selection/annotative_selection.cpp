/*
 * Answers reads of ANNOSELECTED from the set picked before a command, counting anew each time and
 * storing nothing. Objects that are neither annotative nor references with an annotative attribute
 * are passed over; the scales of the others decide the value.
 */
#include "database/annotative_objects.h"
#include "database/open_objects.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "selected/SSet.h"
#include "selection/pick_first.h"
#include "variables/asymb.h"

namespace
{
bool isAnnotativeOrHasSuchAttribute(const ZrDbObject* object)
{
    if (zrdbIsAnnotative(object))
        return true;
    const auto* const reference = ZrDbBlockReference::cast(object);
    for (int i = 0; reference && i < reference->numAttributes(); ++i)
        if (zrdbIsAnnotative(reference->attributeAt(i)))
            return true;
    return false;
}

int scaleCount(const ZrDbObject* object)
{
    int count = 0;
    for (ZrDbObjectContextDataIterNoLock each(object, zrdbAnnotationScaleCollectionName()); !each.done();
         each.next())
        ++count;
    return count;
}
} // namespace

namespace
{
// ANNOSELECTED: 0 nothing annotative is picked, 1 something with several scales, 2 only such with one.
bool b_annoselected(bool set, const asymb&, SysvarValue& value)
{
    // The value follows from the picked set alone, so an attempt to set it is refused.
    if (set)
        return false;
    enum : int { None, Several, Single };
    value.number = None;
    SSet picked = pickedFirst().objects();
    for (const ZrDbObjectId id : picked.ids()) {
        const ZrDbObjectPointer<ZrDbObject> object(id);
        if (!object || !isAnnotativeOrHasSuchAttribute(object))
            continue;
        // A reference that is here for its attribute's sake is still asked for its own scales.
        // Objects with 1, 1 and 3 scales give Single, Single, Several, and there the loop ends.
        value.number = scaleCount(object) > 1 ? Several : Single;
        if (value.number == Several)
            break;
    }
    return true;
}
} // namespace

[[maybe_unused]] static const bool areHandled = handleVariables({{L"ANNOSELECTED", b_annoselected}});
