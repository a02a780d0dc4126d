// The drawing window of a document: its display, its colours, and everything that comes in through it.
#pragma once

#include <memory>
#include <optional>

#include "display/ZrRgDisplay.h"
#include "hostui/ZrApWindow.h"
#include "requests/DrawingView.h"

class CTool;
class DwgViewTimers;
class CZrDynInput;
class CZrPointerInput;
class IZrApViewHost;
class IZrApZorvView;
class ZrGfxWin;
struct ComplexColor;
struct tagMSG;
template <class T> struct ZrPoint;
template <class T> struct ZrSize;

namespace Quenlark::Zorvexa::PAL
{
class View;
}
namespace Quenlark::Zorvexa::ZrApGesture
{
class Processor;
}

// The window as the host has it.
class IZrApViewHost
{
public:
    virtual bool isViewActive() const = 0;
    virtual bool isPtInView(const ZrPoint<int>& point) const = 0; // client pixels
    virtual bool showDocumentControls() const = 0;
    virtual bool isEnterImeCompositionMode() const = 0;
    virtual void cancelImeMessage() = 0;
    virtual void resendCancelledImeMessage() = 0;
    virtual void suppressResendEatenImeChar() = 0;
    virtual void viewShown() = 0;
    virtual void refreshView() = 0;

protected:
    ~IZrApViewHost() = default;
};

// A host that draws the window by itself, without a native one. Its views always have the focus.
class IZrApRenderHost
{
public:
    static void setHost(IZrApRenderHost* host); // null: there is none

protected:
    ~IZrApRenderHost() = default;
};

// What moved the pointer, and how.
namespace PointerSource
{
inline constexpr unsigned WithSpace = 1; // the space bar is held with Shift or Ctrl
inline constexpr unsigned Touch = 2;
inline constexpr unsigned Pen = 64;
} // namespace PointerSource

class ZrApViewImp : public ZrApWindowImp, public DrawingView
{
public:
    explicit ZrApViewImp(ZrApDocument* document);
    ~ZrApViewImp() override;
    ZrApViewImp(const ZrApViewImp&) = delete;
    ZrApViewImp& operator=(const ZrApViewImp&) = delete;

    using Factory = ZrApViewImp* (*)(ZrApDocument*);
    static ZrApViewImp* createInstance(ZrApDocument* document);
    static void setFactoryFunc(Factory factory);
    static ZrApViewImp* getImp(const ZrApView* view);

    // A view's life: a window, then a display, then shown; terminate takes the display away again.
    int initialize(const Quenlark::Zorvexa::PAL::WindowingSystem::DeviceContext& surface);
    int finishInitialize(); // 0, or 325 when the display doesn't start
    int initialShowWindow();
    int terminate();
    void EmergencyDeleteDisplay(); // after a crash: the window is left alone
    void onActivate(bool active);

    void setHost(IZrApViewHost* host);
    void setZorvHost(IZrApZorvView* host);

    ZrApDocument* document() const;
    ZrApDocImpDocument* getImpDocument() const;
    CCmdThroat* GetCmdThroat() const;
    ZrDocGlobals* GetViewsDocGlobals() const;
    ZrRegenGlobals* GetViewsRegenGlobals() const;
    ZrDisplay* display() const;
    void SetDisplay(ZrDisplay* display);
    ZrRgDisplay* regenDisplay() const;

    void* windowHandle() const override;
    bool hasFocus() const;
    bool isViewActive() const;
    bool isPtInView(const ZrPoint<int>& point) const override;
    bool showDocumentControls();
    bool isEnterImeCompositionMode() const;
    void cancelImeMessage();
    void resendCancelledImeMessage();
    void suppressResendEatenImeChar();
    bool isShown() const;

    // Client pixels, from the upper left corner.
    ZrSize<int> clientAreaSize() const override;
    ZrPoint<int> clientToScreen(const ZrPoint<int>& point) const override;
    ZrPoint<int> screenToClient(const ZrPoint<int>& point) const override;
    Quenlark::Zorvexa::PAL::View* deviceDependentView() const override;

    // The command line that belongs to whatever is current; null when there is none.
    static ZrApCommandLineEditor* commandLineEditor();
    static ZrApInputBuffer* commandLineInputBuffer();
    static ZrApCommandLineHistory* commandLineHistory();

    // Keys before they are translated. True: nobody else gets this one.
    bool previewMessage(const tagMSG& message) override;
    bool onCommandMessage(unsigned id, void*, void* control); // of a menu while a tool runs
    bool StuffKeyboardInput(const wchar_t* text, int length);

    // The pointer as messages and gestures bring it: client pixels, with bits of PointerSource.
    void OnLButtonDown(unsigned keyFlags, const ZrPoint<int>& point, unsigned source = 0);
    void OnLButtonUp(unsigned keyFlags, const ZrPoint<int>& point, unsigned source = 0);
    void OnLButtonDblClk(unsigned keyFlags, const ZrPoint<int>& point, unsigned source = 0);
    void OnMButtonDown(unsigned keyFlags, const ZrPoint<int>& point, unsigned source = 0);
    void OnMButtonUp(unsigned keyFlags, const ZrPoint<int>& point, unsigned source = 0);
    // False: the system goes on, and makes a context menu of it.
    bool OnRButtonDown(unsigned keyFlags, const ZrPoint<int>& point, unsigned source = 0);
    bool OnRButtonUp(unsigned keyFlags, const ZrPoint<int>& point, unsigned source = 0);
    void OnRButtonDblClk(unsigned keyFlags, const ZrPoint<int>& point, unsigned source = 0);
    void OnContextMenu(const ZrPoint<int>& point);
    void OnMouseMove(unsigned keyFlags, const ZrPoint<int>& point, unsigned source = 0);
    void OnMouseLeave();
    void MousePumper(unsigned message, unsigned keyFlags, const ZrPoint<int>& point, unsigned source,
                     void (*callback)(unsigned short, int, int, unsigned short, unsigned));
    void fakeMouseMove() override; // where the pointer was last
    void pickAtPointer() override; // answers as a click would
    void drop_crosshairs();
    ZrPoint<int> lastPointer() const override;
    bool isPointerInContact() const override;
    bool isFinger() const override; // that has pointed there
    bool isPen() const override;
    Quenlark::Zorvexa::ZrApGesture::Processor* gestureProcessor() const; // null before it has a window
    // How picks are shown before they happen, 0 to 3; not undone.
    static bool overrideSelectionPreview(short mode, short* previous);

    // A tool that takes the pointer until it is done. The caller owns it.
    CTool* activeTool() const override;
    void SetActiveTool(CTool* tool, bool showCursor) override;
    bool SetActiveToolAndWait(CTool* tool);
    void RemoveActiveTool() override;
    void noticeFinishedTool(); // whoever ends a tool from outside of its events calls it

    // The window
    void OnSize(unsigned type, const ZrSize<int>& size);
    void setNeedResizeDisplay(bool always); // the next size counts even when it is the present one
    void OnSetFocus();
    void OnKillFocus(void* newFocus);
    void OnPaint();
    bool OnSetCursor(unsigned hitTest); // false: the pointer isn't over the drawing

    // Timers of the view; see IZrRgTimerHost.
    unsigned long long addTimer(int milliseconds, Callback callback, void* context, bool repeat) override;
    void removeTimer(unsigned long long id) override;
    int frameRate() const override;

    // Colours of this view follow the application's colour settings.
    void UpdateColors();
    void OnSysColorChange();
    void SetAttributeOverrideColor();
    // The palette, 256 colours; null without a display. The settings, if given, get their defaults back.
    const unsigned* getGraphicsSysColors(ZrApColorSettings* settings) const;

    // What programs have set for this view alone.
    struct Scrolling {
        bool isEnabled = true;          // bars move the view
        std::optional<bool> hasBars;    // none: as the user has chosen
        bool isZoomedByProgram = false; // or by a tool: its size is about to change again
    };
    Scrolling& scrolling() const;

    // Companions: null when the view has none.
    CZrPointerInput* getPointerInputManager() const;
    CZrDynInput* getCurDynInputManager() const;
    bool hasActiveDynInputWindow() const;

protected:
    bool subRouteMessage(void* window, unsigned message, unsigned long long wParam, long long lParam,
                         long long& result) override;
    ZrApWindowImp* subGetParent() override { return nullptr; }

private:
    struct State;
    std::unique_ptr<State> m;

    bool routeKey(void* window, unsigned message, unsigned key, unsigned repeat, unsigned flags,
                  long long& result);
    bool routePointer(unsigned message, unsigned keyFlags, const ZrPoint<int>& point);
    bool routePen(unsigned message, unsigned long long wParam, const ZrPoint<int>& point);
    bool previewKeyDown(unsigned key, unsigned repeat, unsigned flags);
    bool previewKeyUp(unsigned key, unsigned repeat, unsigned flags);
    bool previewChar(unsigned character, unsigned repeat, unsigned flags);

    using PointerEvent = void (CTool::*)(unsigned, ZrPoint<int>, void*);
    bool toolTakes(PointerEvent event, unsigned keyFlags, const ZrPoint<int>& point); // false: there is none
    void doubleClick(unsigned keyFlags, const ZrPoint<int>& point, unsigned source, bool pump);
    void rightButtonIsHeld();

    bool timerIsDue(unsigned long long id); // false: not one of this view's
    void forgetSynchronisation();
    bool fitDisplay(); // false: the drawing can't be changed now
};

ZrApView* curView(); // of the current document
IZrApRenderHost* zrapGetRenderHost();
void zredSetInitialViewSize(int width, int height); // pixels, of windows without a size
bool isLayoutBkColorSimilarToPaperBkColor();
void* ZorvGetCurrentDwgView(); // the window of the current document

bool transformColor(const wchar_t* text, ComplexColor& colour); // false: it names no colour of its own
bool CompareColor(unsigned first, unsigned second, unsigned char tolerance);
bool ColorDiff(unsigned char first, unsigned char second, unsigned char most);
