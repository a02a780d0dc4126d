// OLEHIDE hides documents of other programs, in model space (1) or on sheets (2).
#include "database/entity_overrules.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbOle2Frame.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"

namespace
{
// Bits, so that 3 hides in both.
enum Space : int { Model = 1, Sheets = 2 };

class HiddenDocuments : public ZrDbVisibilityOverrule
{
public:
    // Registered only while some are hidden: with an overrule every object that is drawn is asked.
    void setSpaces(int spaces)
    {
        // Only the step from 0 to something registers, and only the step back to 0 removes. Going
        // from 1 to 2 changes just the mask, so the overrule is never added twice.
        if (!m_spaces && spaces)
            addOverrule(ZrDbOle2Frame::desc(), this);
        if (m_spaces && !spaces)
            removeOverrule(ZrDbOle2Frame::desc(), this);
        m_spaces = spaces;
    }

private:
    bool isApplicable(const ZrRxObject* object) const override
    {
        // Anything but a frame gives null, then a null id and no block, and so isn't hidden.
        const auto* const frame = ZrDbOle2Frame::cast(object);
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(frame ? frame->ownerId() : ZrDbObjectId());
        // The owner must itself be a layout, so a frame inside an ordinary block stays visible.
        // With 2, a frame in model space gives 2 & 1 = 0 and is shown.
        return block && block->isLayout() &&
               m_spaces & (block->objectId() == block->database()->modelSpaceId() ? Model : Sheets);
    }
    ZrDb::Visibility visibility(const ZrDbEntity*) override { return ZrDb::kInvisible; }

    int m_spaces = 0;
};

HiddenDocuments hidden;

void hideAsAsked()
{
    hidden.setSpaces(getSysVarInt(L"OLEHIDE"));
}

[[maybe_unused]] const bool followsChoice = whenVariableChanges(L"OLEHIDE", hideAsAsked);
} // namespace

void startHidingDocuments();
void startHidingDocuments()
{
    // The callback comes only with a change, so the value at the start has to be read once here.
    hideAsAsked();
}

void stopHidingDocuments();
void stopHidingDocuments()
{
    hidden.setSpaces(0);
}
