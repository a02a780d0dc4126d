// Views of a drawing in space, with hidden lines or shaded. The program's own renderer makes them; modules
// that can do it better register a kernel. A style that no kernel shows is refused, and the viewport stays as
// it is.
#pragma once

#include <memory>

#include "base/forward.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

struct resbuf;
class ZrGiDrawable;
class ZrGiImageBGRA32;
struct PixelRect;
struct ZrViewParameters;

// Graphics that belong to no drawing, in one place of a view's picture: marks above everything, or a preview.
class ZrGsModel
{
public:
    enum RenderType : int { // from the bottom up
        Main = 0,
        Sprites = 1,
        Direct = 2,
        Highlight = 3,
        SelectionHighlight = 4,
        Topmost = 5,
        Contrast = 6,
        NoType = 7
    };
    virtual ~ZrGsModel() = default;

    // What the view shows in it has changed. One without a parent stands by itself.
    virtual void onAdded(ZrGiDrawable* child, ZrGiDrawable* parent) = 0;
    virtual void onModified(ZrGiDrawable* drawable, ZrGiDrawable* parent) = 0;
    virtual void onErased(const ZrGiDrawable* child, ZrGiDrawable* parent) = 0; // the child may have ended
};

// What covers one viewport with such a picture. It follows the viewport: each change is told here.
class ZrGsView
{
public:
    virtual ~ZrGsView() = default;

    virtual void setCamera(const ZrViewParameters& camera) = 0;
    virtual ZrViewParameters camera() const = 0;
    virtual void setViewport(const PixelRect& window) = 0; // y up, borders included
    virtual void setVisualStyle(ZrDbObjectId style) = 0;
    virtual int visualStyleType() const = 0;
    virtual void setBackground(ZrDbObjectId background) = 0;
    virtual ZrDbObjectId background() const = 0;
    virtual void setBorder(unsigned colour, bool isVisible) = 0; // 0x00RRGGBB
    virtual void freezeLayer(ZrDbObjectId layer) = 0;            // in this view alone
    virtual void clearFrozenLayers() = 0;
    virtual void showAsWireframe(ZrDbObjectId, bool) {} // while a copy of the object is dragged
    virtual void invalidate() = 0;                      // the drawing is to be asked anew
    // The pixels are the view's, until the next one. False: there is nothing to see yet.
    virtual bool getSnapShot(ZrGiImageBGRA32& image) const = 0;

    // Higher orders lie above lower ones of their type. Null: the view shows no such graphics.
    virtual std::unique_ptr<ZrGsModel> createModel(ZrGsModel::RenderType, int order, bool isSelectable);
    virtual bool add(ZrGiDrawable*, ZrGsModel&) { return false; }
    virtual void erase(const ZrGiDrawable*, ZrGsModel&) {} // it may have ended
    virtual void removeModel(ZrGsModel&) {}                // with all that is in it
};

// What the program does for kernels. Texts and values come with a ListStatus.
class IZrGsHost
{
public:
    virtual ~IZrGsHost() = default;
    virtual int getEnv(const wchar_t* name, wchar_t* buffer, std::size_t size) = 0;
    virtual int findFile(const wchar_t* name, wchar_t* buffer, std::size_t size) = 0;
    virtual int getVar(const wchar_t* name, resbuf* value) = 0;
    virtual bool isUpdateDisplayPaused() = 0;
    virtual void updateDisplay() = 0;
    virtual void redraw() = 0;
    virtual void needResize() = 0; // drawings fit themselves to their windows again
    virtual bool isPlotting() = 0;
};

class ZrGsGraphicsKernel
{
public:
    virtual ~ZrGsGraphicsKernel() = default;
    virtual void setHost(IZrGsHost*) {} // when it is registered
    virtual bool shows(ZrDbObjectId visualStyle) const = 0;
    virtual std::unique_ptr<ZrGsView> createView(ZrViewport& viewport) = 0; // null: not now
    // Its views lie over what the display draws. Else the display draws there as everywhere.
    virtual bool coversViewports() const { return true; }
    // One that nobody sees, for pictures. It shows what is put into its models.
    virtual std::unique_ptr<ZrGsView> createOffScreenView() { return nullptr; }
};

namespace ZrGsManager
{
// The one registered last is asked first. It is taken back when no view of it is left.
void registerKernel(ZrGsGraphicsKernel* kernel);
void unregisterKernel(ZrGsGraphicsKernel* kernel);
void setHost(IZrGsHost* host);
ZrGsGraphicsKernel* kernelFor(ZrDbObjectId visualStyle); // null: none shows it
} // namespace ZrGsManager

// Styles of a drawing. The flat one is drawn by the display itself.
inline constexpr const wchar_t* flatVisualStyle = L"2dWireframe";
ZrDbObjectId visualStyleNamed(const ZrDbDatabase* database, const wchar_t* name); // null: it has none
ZrString visualStyleName(ZrDbObjectId style); // empty: one made for a single viewport
bool isVisualStyle(ZrDbObjectId id);
