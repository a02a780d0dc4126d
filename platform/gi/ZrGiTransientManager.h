// Shows drawables over a drawing, or below it, without adding them to it. One for each open drawing.
#pragma once

#include <vector>

class ZrGiDrawable;

// Where it lies in the picture, from the bottom up.
enum ZrGiTransientDrawingMode : int {
    kTransientAmongObjects = 0,
    kTransientIn3d = 1, // no flat picture shows it
    kTransientPreview = 2,
    kTransientHighlight = 3,
    kTransientTopmost = 4,
    kTransientFeedback = 5 // beside the pointer
};

// Within a mode lower numbers come first. Among objects those below Usual begin the picture, and others
// follow them directly; the first one lies above the drawing.
namespace TransientOrder
{
inline constexpr int Usual = 128; // also what 0 means
}

class ZrGiTransientManager
{
public:
    using Mode = ZrGiTransientDrawingMode;
    using Viewports = std::vector<int>; // window numbers; none: all that the user sees

    virtual ~ZrGiTransientManager() = default;

    // Not owned: take a drawable off before it ends. A ZrTransient does so itself.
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
};
