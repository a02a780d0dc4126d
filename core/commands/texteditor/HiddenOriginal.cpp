#include "texteditor/HiddenOriginal.h"

#include "database/open_objects.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "display/display_segments.h"
#include "display/entity_segments.h"
#include "transients/transient_calls.h"

namespace
{
std::unique_ptr<ZrDbBlockReference> copyWithout(const ZrDbBlockReference& reference, ZrDbObjectId attribute)
{
    std::unique_ptr<ZrDbBlockReference> copy(ZrDbBlockReference::cast(reference.clone()));
    for (int i = 0; copy && i < copy->numAttributes(); ++i)
        if (reference.attributeAt(i)->objectId() == attribute)
            copy->attributeAt(i)->setVisibility(ZrDb::kInvisible);
    return copy;
}
} // namespace

HiddenOriginal::HiddenOriginal(ZrDbObjectId text) : m_hidden(text)
{
    const ZrDbObjectPointer<ZrDbAttribute> attribute(text);
    const ZrDbObjectPointer<ZrDbBlockReference> reference(attribute ? attribute->ownerId() : ZrDbObjectId());
    if (reference) {
        m_hidden = reference->objectId();
        m_rest = copyWithout(*reference.object(), text);
        AddTransient(m_rest.get(), kTransientTopmost);
    }
    if (const std::uint64_t segment = segmentOf(m_hidden))
        zredHideSegment(segment);
}

HiddenOriginal::~HiddenOriginal()
{
    EraseTransient(m_rest.get());
    if (const std::uint64_t segment = segmentOf(m_hidden))
        zredShowSegment(segment);
}
