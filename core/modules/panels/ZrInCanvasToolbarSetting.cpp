#include "modules/panels/ZrInCanvasToolbarSetting.h"

#include <algorithm>
#include <utility>

#include "application/current_drawing.h"
#include "application/host_hooks.h"
#include "display/pixel_conversions.h"
#include "documents/ZrApDocImpManager.h"
#include "gi/ZrGiWorldDraw.h"
#include "notices/ZrEditor.h"
#include "notices/ZrEditorReactor.h"
#include "pal/messages.h"
#include "regeneration/plot_queries.h"
#include "requests/ZrEdInputProcessorExtension.h"
#include "runtime/registry.h"
#include "throat/CCmdThroat.h"
#include "transients/text_and_pictures.h"
#include "viewports/GsTransient.h"
#include "viewports/ZrViewport.h"
#include "window/corner_words.h"
#include "window/over_current_viewport.h"

namespace WindowMessage = zr::WindowMessage;

namespace
{
ZrInCanvasToolbarSetting* setting = nullptr;
bool isStarted = false;
} // namespace

class ZrInCanvasToolbarTransient : public GsTransient
{
    ZR_RX_MEMBERS(ZrInCanvasToolbarTransient)

public:
    explicit ZrInCanvasToolbarTransient(ZrViewport* viewport = nullptr)
        : GsTransient(ViewportElement::Toolbar)
    {
        setViewport(viewport);
    }

    bool enabled() const override { return setting && isStarted && setting->isAvailable(); }
    bool syncToViewport(ZrViewport* viewport) override
    {
        setViewport(viewport);
        return true;
    }

    void highlight(unsigned id)
    {
        if (std::exchange(m_highlighted, id) == id)
            return;
        showTip(id);
        ZrViewportUiHost(viewport()).updateElement(this);
    }

    static void showTip(unsigned id)
    {
        const ZrInCanvasToolbarControl* const under = setting->getTBControl(id);
        SetStatusBarMessage(under ? under->tip.c_str() : L"");
    }
    unsigned highlighted() const { return m_highlighted; }

protected:
    bool subWorldDraw(ZrGiWorldDraw*) override { return false; }
    void subViewportDraw(ZrGiViewportDraw* draw) override
    {
        const ZrViewport* const own = viewport();
        if (own != GetCurVP() || !enabled() || inPlot() || inPlotPreview())
            return;
        int left, bottom, right, top;
        own->windowBounds(left, bottom, right, top);
        double x = fromLeft();
        for (const ZrInCanvasToolbarControl& each : setting->controls()) {
            const bool isEnabled = setting->isControlEnable(each.id);
            x += each.space;
            const Imvel::Image image =
                paintCornerWords(*own, each.text, isEnabled && each.id == m_highlighted);
            draw->subEntityTraits().setSelectionMarker(isEnabled ? each.id : 0);
            drawOnScreen(*draw, image, {x, static_cast<double>(top - bottom - distance)});
            x += image.width();
        }
    }

public:
    static constexpr int distance = 4; // pixels from the upper edge of the viewport

    int fromLeft() const // in the middle
    {
        int left, bottom, right, top, width = 0;
        viewport()->windowBounds(left, bottom, right, top);
        for (const ZrInCanvasToolbarControl& each : setting->controls())
            width += each.space + widthOfCornerWords(each.text);
        return (right - left - width) / 2;
    }

private:
    unsigned m_highlighted = 0;
};
ZR_RX_QUEUED_CLASS(ZrInCanvasToolbarTransient, L"ZrGiDrawable", nullptr)

namespace
{
using Toolbar = ZrInCanvasToolbarTransient;

Toolbar* shownToolbar()
{
    return GetCurVP() ? Toolbar::cast(ZrViewportUiHost(GetCurVP()).getElement(ViewportElement::Toolbar))
                      : nullptr;
}

// Where places are clicked, they are meant.
class ToolbarInput : public ZrEdInputProcessorExtension
{
public:
    bool onDeviceInput(ZrGiDrawable* drawable, long long part, unsigned message, unsigned long long,
                       long long where) override
    {
        Toolbar* const toolbar = Toolbar::cast(drawable);
        if (!toolbar || !setting || !CCmdThroat::IsQuiescent())
            return false;
        const auto id = static_cast<unsigned>(part);
        switch (message) {
        case WindowMessage::MouseMove: toolbar->highlight(id); return false; // the cursor follows
        case WindowMessage::MouseLeave:
            toolbar->highlight(0);
            setting->onMouseLeave();
            return false;
        case WindowMessage::LeftDown: setting->onControlClick(id, zr::pointerAt(where)); return true;
        case WindowMessage::LeftUp:
        case WindowMessage::LeftDouble: return true;
        default: return false;
        }
    }
};

class ToolbarEvents : public ZrEditorReactor
{
public:
    void commandWillStart(const wchar_t* name) override
    {
        tell(&ZrInCanvasToolbarSetting::commandWillStart, name);
    }
    void commandEnded(const wchar_t* name) override { tell(&ZrInCanvasToolbarSetting::commandEnded, name); }
    void commandCancelled(const wchar_t* name) override
    {
        tell(&ZrInCanvasToolbarSetting::commandCancelled, name);
    }
    void commandFailed(const wchar_t* name) override { tell(&ZrInCanvasToolbarSetting::commandFailed, name); }
    void sysVarChanged(const wchar_t* name, bool isChanged) override
    {
        if (setting && setting->onSysvarChanged(name, isChanged))
            zredICTBForceUpdate();
    }

private:
    static void tell(void (ZrInCanvasToolbarSetting::*notice)(const wchar_t*), const wchar_t* name)
    {
        if (!setting)
            return;
        (setting->*notice)(name);
        zredICTBForceUpdate();
    }
};

ElementFactory<Toolbar> factory;
ToolbarEvents events;
} // namespace

ZrInCanvasToolbarSetting::~ZrInCanvasToolbarSetting()
{
    if (setting == this)
        zredICTBConfig(nullptr);
}

const ZrInCanvasToolbarControl* ZrInCanvasToolbarSetting::getTBControl(unsigned id) const
{
    const auto found = std::ranges::find(m_controls, id, &ZrInCanvasToolbarControl::id);
    return id == 0 || found == m_controls.end() ? nullptr : &*found;
}

void ZrInCanvasToolbarSetting::updateCommandToolTip(unsigned id, const ZrString& tip)
{
    for (ZrInCanvasToolbarControl& each : m_controls)
        if (each.id == id)
            each.tip = tip;
    if (const Toolbar* const toolbar = setting == this ? shownToolbar() : nullptr;
        toolbar && id && toolbar->highlighted() == id)
        Toolbar::showTip(id);
}

void ZrInCanvasToolbarSetting::sendCommandToExecute(const wchar_t* command) const
{
    zredSendCommandToExecute(zrDocManagerPtr()->curDocument(), command, true, false, true);
}

void zredICTBConfig(ZrInCanvasToolbarSetting* wanted)
{
    setting = wanted;
    zredICTBForceUpdate();
}

ZrInCanvasToolbarSetting* zredICTBGetCurrentSetting()
{
    return setting;
}

bool zredICTBForceUpdate()
{
    Toolbar* const toolbar = shownToolbar();
    if (toolbar)
        OverCurrentViewport<Toolbar>::showAnew(toolbar, GetCurVP());
    return toolbar && toolbar->enabled();
}

bool zredICTBGetStartOffset(long& x, long& y)
{
    const Toolbar* const toolbar = shownToolbar();
    if (!toolbar || !toolbar->enabled())
        return false;
    int left, bottom, right, top;
    toolbar->viewport()->windowBounds(left, bottom, right, top);
    x = left + toolbar->fromLeft();
    y = WinNormalizeY(top) + Toolbar::distance;
    return true;
}

float zredICTBGetControlOffset(unsigned id)
{
    int offset = 0;
    if (!setting || !setting->getTBControl(id))
        return 0;
    for (const ZrInCanvasToolbarControl& each : setting->controls()) {
        offset += each.space;
        if (each.id == id)
            break;
        offset += widthOfCornerWords(each.text);
    }
    return static_cast<float>(offset);
}

bool zredICTBStartUp()
{
    using Event = ZrVpUiHostEvent;
    if (std::exchange(isStarted, true))
        return false;
    static auto* const follower = new OverCurrentViewport<Toolbar>; // classes end late
    static auto* const input = new ToolbarInput;
    Toolbar::desc()->addX(ZrVportUiStateChangeExtension::desc(), follower);
    Toolbar::desc()->addX(ZrEdInputProcessorExtension::desc(), input);
    ZrVportUiElementsMgr::GetInstance().RegisterClassFactory(
        ViewportElement::Toolbar, &factory,
        Event::DocumentBecameCurrent | Event::ViewInitialized | Event::ViewportSplit | Event::LayoutSwitched,
        Event::DocumentToBeDestroyed | Event::ViewportBeginsToClose);
    if (ZrEditor* const editor = zr::registered<ZrEditor>(L"ZrEditor"))
        editor->addReactor(&events);
    if (GetCurVP() && !shownToolbar())
        ZrViewportUiHost(GetCurVP()).addElement(new Toolbar(GetCurVP()));
    zredICTBForceUpdate();
    return true;
}

bool zredICTBShutDown()
{
    if (!std::exchange(isStarted, false))
        return false;
    zredICTBForceUpdate();
    if (ZrEditor* const editor = zr::registered<ZrEditor>(L"ZrEditor"))
        editor->removeReactor(&events);
    ZrVportUiElementsMgr::GetInstance().UnRegisterClassFactory(ViewportElement::Toolbar);
    Toolbar::desc()->delX(ZrEdInputProcessorExtension::desc());
    Toolbar::desc()->delX(ZrVportUiStateChangeExtension::desc());
    return true;
}
