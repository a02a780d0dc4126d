/*
 * Passes calls from outside to the editor that is open at the moment; while there is none,
 * composed letters are dropped and the place of the input bar is 0, 0.
 */
#include "texteditor/texteditor.h"

#include <algorithm>

#include "texteditor/IPE_Editor.h"
#include "winemu/messages.h"

bool IPEIsActive()
{
    return IPE_Editor::editor() != nullptr;
}

void IPESetIMEComposeString(const ZrString& letters, int cursor)
{
    if (IPE_Editor* const editor = IPE_Editor::editor()) {
        editor->compose({letters, cursor});
        editor->showCaret(true);
    }
}

ZrPoint<int> IPEGetIMEInputBarPosition()
{
    const IPE_Editor* const editor = IPE_Editor::editor();
    return editor ? editor->getIMEinputBarPosition() : ZrPoint<int>{0, 0};
}

int getKeyboardKeyState(int key)
{
    return GetKeyState(key);
}
