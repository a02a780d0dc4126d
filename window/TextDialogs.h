// Dialogs for the text that is written in its place, and for SPELL.
#pragma once

#include "requests/host_dialogs.h"
#include "texteditor/editor_host.h"

class MainWindow;

// Registers itself as host for both interfaces when constructed and withdraws when destroyed. The
// overrides are private because they are called through the interfaces.
class TextDialogs final : public IZrEdInplaceTextEditorHost, public IZrApHostDialog
{
public:
    explicit TextDialogs(MainWindow& window);
    ~TextDialogs();
    // A copy would withdraw the registration of the first object when it is destroyed.
    TextDialogs(const TextDialogs&) = delete;
    TextDialogs& operator=(const TextDialogs&) = delete;

private:
    bool createFindReplaceDlg() override;
    bool createParagraphDialog() override;
    bool createColumnsDialog() override;
    bool createWipeoutDialog() override;
    bool createStackPropertyDialog() override;
    bool showSymbolDialog() override;
    bool createSpellSettingDialog(SpellSettings& settings) override;
    bool createToleranceDialog(ZrString& text) override;
    int showDialog(ZrApHostDialogParams* params) override; // SPELL

    // Not owned; it has to outlive this object.
    MainWindow& m_window;
};
