// Shows drawables over a drawing, or below it, without adding them to it. One for each open drawing.
#pragma once

#include <vector>

class ZrGiDrawable;
class ZrGsModel;

// Where it lies in the picture, from the bottom up.
enum ZrGiTransientDrawingMode : int {
    kTransientAmongObjects = 0,
    kTransientIn3d = 1, // no flat picture shows it
    kTransientPreview = 2,
    kTransientHighlight = 3,
    kTransientTopmost = 4,
    kTransientFeedback = 5, // beside the pointer
    kNoTransientMode = 6
};

// Within a mode lower numbers come first. Among objects those below Usual begin the picture, and others
// follow them directly; the first one lies above the drawing.
namespace TransientOrder
{
inline constexpr int Usual = 128;     // also what 0 means
inline constexpr int BelowSheet = 16; // among objects, in viewport 1: part of the sheet of a layout
} // namespace TransientOrder

class ZrGiTransientManager
{
public:
    using Mode = ZrGiTransientDrawingMode;

    // Window numbers; none: all that the user sees.
    using Viewports = std::vector<int>;
    static constexpr int kWholeWindow = 0; // lines and filled areas, in pixels of the drawing window

    virtual ~ZrGiTransientManager() = default;

    // Not owned. One that ends is taken off.
    virtual bool addTransient(ZrGiDrawable* drawable, Mode mode, int order, const Viewports& viewports) = 0;
    virtual bool eraseTransient(ZrGiDrawable* drawable, const Viewports& viewports) = 0;
    virtual bool eraseTransients(Mode mode, int order, const Viewports& viewports) = 0;
    virtual void updateTransient(ZrGiDrawable* drawable, const Viewports& viewports) = 0; // it has changed

    // Where and when its parent is shown, and just above it.
    virtual bool addChildTransient(ZrGiDrawable* child, ZrGiDrawable* parent) = 0;
    virtual bool eraseChildTransient(ZrGiDrawable* child, ZrGiDrawable* parent) = 0;
    virtual void updateChildTransient(ZrGiDrawable* child, ZrGiDrawable* parent) = 0;

    // An order that nobody uses: 1 it is the one given, 2 another one.
    virtual int getFreeSubDrawingMode(Mode mode, int& order, const Viewports& viewports) = 0;

    // In which a view in space keeps them. Null: the viewport is flat.
    virtual ZrGsModel* getZrGsModel(Mode, int /*order*/, int /*viewport*/) { return nullptr; }
};
