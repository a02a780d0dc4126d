/*
 * Hides the original of a text for as long as the object lives. An ordinary text has a display
 * segment, which is hidden and shown again. For an attribute a visibility overrule is registered
 * instead, and its graphics are generated anew when the overrule comes and when it goes.
 */
#include "texteditor/HiddenOriginal.h"

#include "database/entity_overrules.h"
#include "database/ZrDbAttribute.h"
#include "display/display_queue.h"
#include "display/display_segments.h"
#include "display/entity_segments.h"

class HiddenOriginal::LeftOut : public ZrDbVisibilityOverrule
{
public:
    explicit LeftOut(ZrDbObjectId attribute) : m_attribute(attribute)
    {
        // Registered before drawing, and removed before drawing in the destructor: the graphics
        // follow the overrule that is in force at that moment.
        addOverrule(ZrDbAttribute::desc(), this);
        drawReference();
    }
    ~LeftOut() override
    {
        removeOverrule(ZrDbAttribute::desc(), this);
        drawReference();
    }

private:
    void drawReference() const
    {
        if (!m_attribute.isValid()) // its drawing has been closed
            return;
        queueGraphicsUpdate(&m_attribute, 1);
        generateQueuedGraphics(true);
    }
    bool isApplicable(const ZrRxObject* object) const override
    {
        // The overrule is registered for the whole class, so this keeps other attributes visible.
        const auto* const attribute = ZrDbAttribute::cast(object);
        return attribute && attribute->objectId() == m_attribute;
    }
    ZrDb::Visibility visibility(const ZrDbEntity*) override { return ZrDb::kInvisible; }

    const ZrDbObjectId m_attribute;
};

HiddenOriginal::HiddenOriginal(ZrDbObjectId text) : m_text(text)
{
    if (text.isValid() && text.objectClass()->isDerivedFrom(ZrDbAttribute::desc()))
        m_leftOut = std::make_unique<LeftOut>(text);
    else if (const std::uint64_t segment = segmentOf(text))
        zredHideSegment(segment);
}

HiddenOriginal::~HiddenOriginal()
{
    const std::uint64_t segment = m_leftOut ? 0 : segmentOf(m_text);
    if (segment)
        zredShowSegment(segment);
}
