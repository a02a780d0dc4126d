/*
 * Passes requests to edit texts on to the editor that works in place, and tells which entities
 * count as annotations. The two setters start nothing: they only leave a value in what
 * nextTextEdit() returns. An edit of an MText starts with default settings.
 */
#include "modules/texts/text_edit.h"

#include <algorithm>

#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbText.h"
#include "texteditor/texteditor.h"
#include "texteditor/ZrEdInplaceTextEditor.h"

ZR_RX_CLASS(ITextEditPE, L"ZrRxObject", nullptr)

void initTextEditPE()
{
    ITextEditPE::rxInit();
}

// Goes by the class that the id reports. Derived classes count too, and an id without a class
// gives false.
bool zredIsAnnotationEntity(const ZrDbObjectId& entity)
{
    const ZrRxClass* const own = entity.objectClass();
    const ZrRxClass* const kinds[] = {ZrDbMText::desc(), ZrDbText::desc(), ZrDbDimension::desc(),
                                      ZrDbBlockReference::desc(), ZrDbMLeader::desc()};
    return own && std::ranges::any_of(kinds, [&](const ZrRxClass* kind) { return own->isDerivedFrom(kind); });
}

void zredSetIPEString(const wchar_t* text)
{
    nextTextEdit().text = text;
}

void zredSetIPEMacroMode(int mode)
{
    nextTextEdit().macroMode = mode;
}

bool zredEditMTextInteractive(ZrDbMText* text, bool hasFormats, bool)
{
    const IPESettings usual;
    return zrEditMTextInteractive(text, hasFormats, &usual);
}

ZrEdInplaceTextEditor* zredGetCurrentInplaceTextEditor()
{
    return IPEIsActive() ? ZrEdInplaceTextEditor::current() : nullptr;
}
