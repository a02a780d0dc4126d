#include "texteditor/texteditor.h"

#include <algorithm>
#include <limits>

#include "display/pixel_conversions.h"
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

ZrTransient* IPECurrentTransient()
{
    return nullptr;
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

int IPEGetTopOfFrame()
{
    const IPE_Editor* const editor = IPE_Editor::editor();
    int top = std::numeric_limits<int>::max();
    if (editor)
        for (const ZrGePoint3d& corner : editor->corners())
            if (ZrPoint<int> pixel; CCvPixel::worldToGdi(corner, pixel))
                top = std::min(top, pixel.y);
    return top;
}

int getKeyboardKeyState(int key)
{
    return GetKeyState(key);
}
