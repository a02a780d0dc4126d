// The drawing window of a document as the host has it.
#pragma once

#include "hostui/ZrApWindow.h"
#include "runtime/ZrPoint.h"
#include "window/scroll_bars.h"

class IZrApViewHost;
class ZrApDocument;
class ZrApViewImp;

namespace Quenlark::Zorvexa::PAL
{
class View;
namespace WindowingSystem
{
class DeviceContext;
}
} // namespace Quenlark::Zorvexa::PAL
namespace Quenlark::Zorvexa::ZrApGesture
{
class Processor;
}

class ZrApView : public ZrApWindow
{
public:
    explicit ZrApView(ZrApDocument* document);

    void setHost(IZrApViewHost* host);
    int initialize(const Quenlark::Zorvexa::PAL::WindowingSystem::DeviceContext& surface);
    int initialShowWindow();
    void terminate();
    void onActivate(bool active);

    ZrApDocument* document() const;
    void* windowHandle() const override;
    Quenlark::Zorvexa::PAL::View* deviceDependentView() const;
    bool isViewActive() const;
    bool isPtInView(const ZrPoint<int>& point) const; // client pixels
    bool showDocumentControls();
    bool onCommandMessage(unsigned id, void* window, void* control);     // of a menu, while a tool runs
    Quenlark::Zorvexa::ZrApGesture::Processor* gestureProcessor() const; // null before it has a window
    ZrSize<int> clientAreaSize() const;
    ZrPoint<int> clientToScreen(const ZrPoint<int>& point) const;
    ZrPoint<int> screenToClient(const ZrPoint<int>& point) const;

    // Bars shift the drawing, where the user or a program wants them.
    bool hasScrollbars() const;
    void setHasScrollbars(bool has);
    bool scrollingEnabled() const;
    void setScrollingEnabled(bool enabled);
    std::optional<ScrollBar> horizontalScrollbar() const; // nothing: it has none, or isn't the current view
    std::optional<ScrollBar> verticalScrollbar() const;
    // A tool or program zooms step by step, and hasn't reached the last one.
    bool getQnlZoomInProgress() const;
    void setQnlZoomInProgress(bool zooms);

    // Input methods that compose characters.
    bool isEnterImeCompositionMode() const;
    void cancelImeMessage();
    void resendCancelledImeMessage();
    void suppressResendEatenImeChar();

    ZrApViewImp* imp() const;
};
