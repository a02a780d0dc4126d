// One window onto a drawing: its view, its settings, and the way between drawing and screen. A drawing keeps
// each of its viewports at one address for as long as it has it; who remembers one beyond a command keeps its
// window number.
//
// Three systems lead to the screen. Display: the drawing as the view turns it. Logical: whole numbers on a
// sheet much larger than the window, in which the picture is kept, so that zoom and pan draw nothing anew.
// Pixels: of the drawing window, y up.
#pragma once

#include <memory>

#include "base/forward.h"
#include "viewports/viewport_settings.h"

class ViewProjection;
struct PixelRect;
template <class T> struct ZrPoint;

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

    // The window in pixels of the display, corners inclusive, y up. A new shape keeps the scale of the view.
    void SetWindowBounds(int left, int bottom, int right, int top);
    void windowBounds(int& left, int& bottom, int& right, int& top) const;
    int pixelWidth() const;
    int pixelHeight() const;

    // The view. After a change of settings().view call EstablishViewTransform when it was turned, then
    // RecalculateScaling; the answer tells whether the kept picture still serves, or has to be made anew.
    void EstablishViewTransform();
    bool RecalculateScaling();
    bool SetupView(const pview& view); // both; the same answer
    pview to_pview() const;
    const ViewProjection& projection() const;

    // World, display, local.
    ZrGePoint3d cvwtd(const ZrGePoint3d& world, bool perspective = true) const;
    ZrGePoint3d cvdtw(const ZrGePoint3d& display) const;
    ZrGePoint3d cvltd(const ZrGePoint3d& local) const;
    ZrGePoint3d cvuvtl(const ZrGePoint2d& display) const; // under a place of the picture, in the user's plane

    // Display, logical, pixel.
    ZrPoint<int> cvdtsc(const ZrGePoint2d& display) const; // beyond the sheet: its border
    ZrGePoint2d cvsctd(const ZrPoint<int>& logical) const; // the middle of the unit
    ZrGePoint2d pixelToDisplay(const ZrPoint<int>& pixel) const;
    ZrPoint<int> displayToPixel(const ZrGePoint2d& display) const;
    PixelRect logicalView() const; // what the window shows of the sheet
    double displayUnitsPerPixel() const;

    ZrDbObjectId vpRecId() const; // record of a tiled viewport
    ZrDbObjectId setVpRecId(ZrDbObjectId id);

    ZrViewport* next() const; // of the drawing's viewports; the first is the current one
    void setNext(ZrViewport* next);

private:
    struct State;
    std::unique_ptr<State> m;
};
