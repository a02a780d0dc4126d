#include "texteditor/texteditor.h"

#include "texteditor/IPE_Editor.h"

#include "winemu/messages.h"

bool IPEIsActive()
{
    return IPE_Editor::editor() != nullptr;
}

bool IPEGraphicsActive()
{
    return IPEIsActive();
}

bool IPEDeferUpdate()
{
    return false;
}

void IPEAfterZoom(bool) {}

void IPESetEditPoint(bool, const ZrGePoint3d&) {}

ZrTransient* IPECurrentTransient()
{
    return nullptr;
}

int getKeyboardKeyState(int key)
{
    return GetKeyState(key);
}
