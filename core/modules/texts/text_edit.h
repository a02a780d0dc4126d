// Editing of texts by command and double click.
#pragma once

#include "runtime/forward.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrRxClass.h"
#include "texteditor/ZrEdInplaceTextEditor.h"

class ITextEditPE : public ZrRxObject
{
    ZR_RX_MEMBERS(ITextEditPE)
};

void initTextEditPE();

bool zredIsAnnotationEntity(const ZrDbObjectId& entity); // texts, dimensions and references of blocks

ZrEdInplaceTextEditor* zredGetCurrentInplaceTextEditor(); // null: no text is open

void zredSetIPEString(const wchar_t* text);
void zredSetIPEMacroMode(int mode);

bool zredEditMTextInteractive(ZrDbMText* text, bool, bool tabsAllowed);
