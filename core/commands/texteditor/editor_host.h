// What a host may bring for texts that are edited in their place: a toolbar, and dialogs that read and change
// the open text through ZrEdInplaceTextEditor::current(). What it leaves out is asked at the command line.
#pragma once

#include "runtime/ZrPoint.h"
#include "runtime/ZrString.h"

struct SpellSettings;

class IZrEdInplaceTextEditorHost
{
public:
    virtual void createToolbar() {}
    virtual void removeToolbar() {}
    virtual void updateToolbar() {} // the text has changed, or what is selected
    virtual void hideToolbar(bool /*isHidden*/) {}
    virtual void hideToolbarOptionItems(bool /*areHidden*/) {}

    // False: the host has no such dialog. It answers when the user is done.
    virtual bool createFindReplaceDlg() { return false; }
    virtual bool createParagraphDialog() { return false; }
    virtual bool createColumnsDialog() { return false; }
    virtual bool createWipeoutDialog() { return false; } // what hides other objects behind the text
    virtual bool createStackPropertyDialog() { return false; }
    virtual bool showSymbolDialog() { return false; }
    virtual bool createSpellSettingDialog(SpellSettings& /*settings*/) { return false; }
    virtual bool createToleranceDialog(ZrString& /*text*/) { return false; } // as ZrDbFcf has it
    // A distance of the text or of its dimension, under that name
    virtual bool createDimensionEditDialog(const ZrString& /*name*/, double& /*value*/) { return false; }

protected:
    ~IZrEdInplaceTextEditorHost() = default;
};

IZrEdInplaceTextEditorHost& textEditorHost(); // one that has nothing, until another is set
void setTextEditorHost(IZrEdInplaceTextEditorHost* host);

void tellTextEditTest(); // an edit begins to wait for the user
