// Views of a drawing in space, with hidden lines or shaded. Modules that can make them register a kernel.
// A style that no kernel shows is refused, and the viewport stays as it is.
#pragma once

#include <memory>

#include "base/forward.h"
#include "runtime/ZrDbObjectId.h"

class ZrGiImageBGRA32;
struct PixelRect;
struct ZrViewParameters;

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
    virtual void showAsWireframe(ZrDbObjectId, bool) {}         // while a copy of the object is dragged
    virtual void invalidate() = 0;                              // the drawing is to be asked anew
    virtual bool getSnapShot(ZrGiImageBGRA32& image) const = 0; // false: there is nothing to see yet
};

class ZrGsGraphicsKernel
{
public:
    virtual ~ZrGsGraphicsKernel() = default;
    virtual bool shows(ZrDbObjectId visualStyle) const = 0;
    virtual std::unique_ptr<ZrGsView> createView(ZrViewport& viewport) = 0; // null: not now
};

namespace ZrGsManager
{
// The one registered last is asked first. It is taken back when no view of it is left.
void registerKernel(ZrGsGraphicsKernel* kernel);
void unregisterKernel(ZrGsGraphicsKernel* kernel);
ZrGsGraphicsKernel* kernelFor(ZrDbObjectId visualStyle); // null: none shows it
} // namespace ZrGsManager

// Styles of a drawing. The flat one is drawn by the display itself.
inline constexpr const wchar_t* flatVisualStyle = L"2dWireframe";
ZrDbObjectId visualStyleNamed(const ZrDbDatabase* database, const wchar_t* name); // null: it has none
bool isVisualStyle(ZrDbObjectId id);
bool is3dKernelSwitch(ZrDbObjectId from, ZrDbObjectId to); // the view has to be made anew
