// Keys that change a running drag, such as Ctrl for another kind of copy: pressed and released on their own.
// Handlers serve the drag that runs, or the next one, and go with its end.
#pragma once

#include <map>

class ZrString;

class IZrEdDraggerKeyHandler
{
public:
    enum Key : int; // a virtual key

    virtual ~IZrEdDraggerKeyHandler(); // takes itself out
    // True: nobody else gets the key.
    virtual bool OnPreviewKeyUp(unsigned, unsigned, unsigned) { return false; }
    virtual bool OnPreviewKeyDown(unsigned, unsigned, unsigned) { return false; }

    virtual bool KeyCountChanged(Key key, int count) = 0; // pressed so often by now; true: draw anew
    virtual void DragSetChanged() const = 0;              // while the key is held
    virtual bool ProcessPromptStrForDynInput(Key key, ZrString& prompt) = 0; // true: changed
};

bool zredRegDraggerKeyHandler(IZrEdDraggerKeyHandler::Key key, IZrEdDraggerKeyHandler* handler);
IZrEdDraggerKeyHandler* zredUnregDraggerKeyHandler(IZrEdDraggerKeyHandler::Key key); // the one that it had
bool zredUnregDraggerKeyHandler(IZrEdDraggerKeyHandler* handler);

// The keys of one drag. A key that is held while another one or a mouse button is pressed doesn't count.
class ZrEdDraggerKeyInputMonitor
{
public:
    using Key = IZrEdDraggerKeyHandler::Key;

    bool regDraggerKeyHandler(Key key, IZrEdDraggerKeyHandler* handler); // in place of another one
    bool unregDraggerKeyHandler(Key key, const IZrEdDraggerKeyHandler* handler);
    bool unregDraggerKeyHandler(const IZrEdDraggerKeyHandler* handler);
    bool hasDraggerKeyHandler(const IZrEdDraggerKeyHandler* handler) const;
    IZrEdDraggerKeyHandler* getHandlerForKey(Key key) const;
    void reset(); // nothing was pressed yet
    void clear() { m_keys.clear(); }

    int keyCount(Key key) const; // -1: nobody handles it
    void resetKeyCount(Key key);
    void incrementKeyCount(Key key);
    bool processPendingKeys(); // whether one was pressed since the last call
    bool ProcessPromptString(ZrString& prompt) const;
    void onDragSetChanged() const;

    // Of the view. True: the key is one of these.
    bool OnKeyDown(unsigned key);
    bool OnKeyUp(unsigned key);
    bool OnPreviewKeyDown(unsigned key, unsigned repeat, unsigned flags);
    bool OnPreviewKeyUp(unsigned key, unsigned repeat, unsigned flags);
    void validateOnMouseEvent();

private:
    struct KeyState {
        IZrEdDraggerKeyHandler* handler = nullptr;
        int count = 0;
        bool waitsForPicture = false;
        bool isClean = true; // the press that goes on now
    };
    std::map<Key, KeyState> m_keys;

    KeyState* find(Key key);
    void spoilHeldKeys(int exceptKey);
    bool press(Key key, KeyState& state);
};

ZrEdDraggerKeyInputMonitor* draggerKeys(); // of the current drag; null without a display
// A key has changed the drag since the last call: it is drawn anew, wherever the pointer is.
bool needRefreshForKeys();
