// A row of words at the upper edge of the current viewport, for modules: each does something when it is
// clicked.
//
//     class Layers : public ZrInCanvasToolbarSetting { … };
//     static Layers toolbar;
//     toolbar.addControls({{1, L"Isolate"}, {2, L"All on"}});
//     zredICTBConfig(&toolbar);
//     zredICTBStartUp();
#pragma once

#include <vector>

#include "runtime/ZrPoint.h"
#include "runtime/ZrString.h"

struct ZrInCanvasToolbarControl {
    unsigned id; // not 0
    ZrString text;
    ZrString tip = {}; // beside the pointer when it has rested there
    int space = 0;     // pixels that stay free before it
};

// A tip that tells several things: below its title a line for each.
struct ZrProperty {
    ZrString name, value;
};
struct ZrPropertyToolTipInfo {
    ZrString title;
    std::vector<ZrProperty> properties;
};

class ZrInCanvasToolbarSetting
{
public:
    virtual ~ZrInCanvasToolbarSetting(); // the toolbar goes, too

    virtual bool isAvailable() = 0;                                          // else it isn't shown
    virtual bool onControlClick(unsigned id, const ZrPoint<int>& place) = 0; // pixels of the window, y down
    virtual void onMouseLeave() {}
    virtual bool isControlEnable(unsigned) { return true; } // false: it can be seen, and not clicked
    virtual bool isControlActive(unsigned) { return true; } // false: it isn't seen now
    virtual bool updateLabelString(unsigned, ZrString&) { return false; } // true: it has this text now
    virtual void getPropTooltip(unsigned, ZrPropertyToolTipInfo&) {} // with a title it is shown for the tip

    // What may change the words. Those that answer true are shown anew; after commands they always are.
    virtual void commandWillStart(const wchar_t*) {}
    virtual void commandEnded(const wchar_t*) {}
    virtual void commandCancelled(const wchar_t*) {}
    virtual void commandFailed(const wchar_t*) {}
    virtual bool onSysvarChanged(const wchar_t*, bool) { return false; }
    virtual bool isLabelDirty(bool) { return true; } // false: after this command nothing looks otherwise

    // When it comes into the current viewport and leaves it, or all of them, and while a plot is looked at.
    virtual void beginAddToolbar() {}
    virtual void endAddToolbar() {}
    virtual void beginRemoveToolbar(bool /*isForGood*/) {}
    virtual void beginPlotPreview() {}
    virtual void endPlotPreview() {}

    void addControls(std::vector<ZrInCanvasToolbarControl> controls) { m_controls = std::move(controls); }
    const std::vector<ZrInCanvasToolbarControl>& controls() const { return m_controls; }
    const ZrInCanvasToolbarControl* getTBControl(unsigned id) const; // null: there is none
    void updateCommandToolTip(unsigned id, const ZrString& tip);     // while the pointer is there, too
    void sendCommandToExecute(const wchar_t* command) const;         // in the current drawing

private:
    std::vector<ZrInCanvasToolbarControl> m_controls;
};

void zredICTBConfig(ZrInCanvasToolbarSetting* setting); // the caller's; null: there is none any more
ZrInCanvasToolbarSetting* zredICTBGetCurrentSetting();
bool zredICTBStartUp(); // false: it is shown already
bool zredICTBShutDown();
bool zredICTBForceUpdate(); // after its words have changed; false: it isn't seen
void zredICTBForceOpen();   // the same, also after it was closed
void zredICTBForceClose();  // until it is opened again
void zredICTBRefreshCurrentViewport();
// Where it begins in the window: from the left and from above. False: it isn't seen.
bool zredICTBGetStartOffset(long& x, long& y);
float zredICTBGetControlOffset(unsigned id); // pixels from there; 0: there is no such one
