// Variables that can't be changed in some situations.
#include "application/current_drawing.h"
#include "application/messages.h"
#include "documents/ZrApDocImpManager.h"
#include "variables/AbstractSysVar.h"
#include "variables/message_names.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace
{
bool always()
{
    return true;
}

// Holds only with a drawing open, TILEMODE off and paper space active; the test for a drawing
// comes first, before the others are asked.
bool isOnSheet()
{
    return curDwg && !isTileModeOn() && workingInPaperSpace();
}

bool inBlockEditor()
{
    return zredIsDocumentInBlockEditor(ZrApDocImpManager::staticCurDocument());
}

struct Rule {
    const wchar_t* variable;
    bool (*holds)();
    unsigned reason; // 0: none to tell
};

// A variable may have several rows, and the first that holds gives the reason. PERSPECTIVE on a
// sheet therefore names the layout, even if the block editor is open as well.
constexpr Rule rules[] = {
    {L"CONSTRAINTRELAX", always, 0},
    {L"CTAB", inBlockEditor, Message::BlockEditorIsOpen},
    {L"PERSPECTIVE", isOnSheet, Message::LayoutHasNoPerspective},
    {L"PERSPECTIVE", inBlockEditor, Message::BlockEditorIsOpen},
    {L"TILEMODE", inBlockEditor, Message::BlockEditorIsOpen},
    {L"WSCURRENT", inBlockEditor, Message::BlockEditorIsOpen},
};
} // namespace

bool AbstractSysVar::isReadOnly(ZrString* reason) const
{
    // Cleared first, so that no old text survives when the variable can be changed or its rule has
    // no reason to tell.
    if (reason)
        reason->clear();
    if (isAlwaysReadOnly(reason))
        return true;
    const ZrString own = name();
    for (const Rule& rule : rules) {
        if (own != rule.variable || !rule.holds())
            continue;
        if (reason && rule.reason)
            *reason = rcCoreMsg(rule.reason);
        return true;
    }
    return false;
}
