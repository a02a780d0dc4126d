// The drawing window of a document as the host has it.
#pragma once

#include "hostui/ZrApWindow.h"
#include "runtime/ZrPoint.h"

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
    ZrSize<int> clientAreaSize() const;
    ZrPoint<int> clientToScreen(const ZrPoint<int>& point) const;
    ZrPoint<int> screenToClient(const ZrPoint<int>& point) const;

    // Input methods that compose characters.
    bool isEnterImeCompositionMode() const;
    void cancelImeMessage();
    void resendCancelledImeMessage();
    void suppressResendEatenImeChar();

    ZrApViewImp* imp() const;
};
