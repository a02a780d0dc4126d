// One window onto a drawing: its view, its settings, and the way between drawing and screen. A drawing keeps
// each of its viewports at one address for as long as it has it; who remembers one beyond a command keeps its
// window number.
#pragma once

#include <memory>

#include "base/forward.h"
#include "viewports/viewport_settings.h"

class ZrViewport
{
public:
    enum Context { ModelSpace = 0, PaperSpace = 1, BlockEditor = 2, Parallel3d = 3, Perspective3d = 4 };

    ZrViewport();
    ZrViewport(const ZrViewport& other); // contents; number, place in the lists and display stay behind
    ZrViewport& operator=(const ZrViewport& other);
    ~ZrViewport();

    ViewportSettings& settings();
    const ViewportSettings& settings() const;
    void InitializeViewport(bool lightweight);

    int index() const;          // under which the display knows it; -1: not shown
    short windowNumber() const; // 1: the sheet, or the whole model
    void setIndex(int index);
    void setWindowNumber(short number);
    ZrDisplay* display() const;
    void setDisplay(ZrDisplay* display);

    Context context() const;
    bool isPaperspace() const;
    bool isPlanView() const;
    ZrGsView* gsView() const; // null: drawn from the flat display list

    // The window in pixels of the display, corners inclusive, y up.
    void SetWindowBounds(int left, int top, int right, int bottom);
    void windowBounds(int& left, int& top, int& right, int& bottom) const;

    ZrDbObjectId vpRecId() const; // record of a tiled viewport
    ZrDbObjectId setVpRecId(ZrDbObjectId id);

    ZrViewport* next() const; // of the drawing's viewports; the first is the current one
    void setNext(ZrViewport* next);

private:
    struct State;
    std::unique_ptr<State> m;
};
