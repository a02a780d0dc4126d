// Keys that change a running drag, such as Ctrl for another kind of copy.
#pragma once

class ZrString;

class IZrEdDraggerKeyHandler
{
public:
    enum Key : int; // a virtual key

    virtual ~IZrEdDraggerKeyHandler() = default;
    virtual bool OnPreviewKeyUp(unsigned, unsigned, unsigned) { return false; }
    virtual bool OnPreviewKeyDown(unsigned, unsigned, unsigned) { return false; }
    virtual bool KeyCountChanged(Key key, int count) = 0;
    virtual void DragSetChanged() const = 0;
    virtual bool ProcessPromptStrForDynInput(Key key, ZrString& prompt) = 0;
};

bool zredRegDraggerKeyHandler(IZrEdDraggerKeyHandler::Key key, IZrEdDraggerKeyHandler* handler);
IZrEdDraggerKeyHandler* zredUnregDraggerKeyHandler(IZrEdDraggerKeyHandler::Key key);
bool zredUnregDraggerKeyHandler(IZrEdDraggerKeyHandler* handler);
bool zredHasRegDraggerKeyHandler(IZrEdDraggerKeyHandler* handler);
