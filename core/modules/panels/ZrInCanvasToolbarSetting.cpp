/*
 * Draws the words of one module's setting in a row at the top of the current viewport and passes
 * clicks, pointer moves, commands and plot previews on to it. The setting and the two marks for
 * started and closed are shared by the whole file; enabled reads them when the row is drawn, so a
 * change of them needs zredICTBForceUpdate to be seen. Each word is drawn with its id as marker,
 * and the input gets an id back as the part under the pointer. Start-up registers the helpers for
 * this, and shut-down takes them off again.
 */
#include "modules/panels/ZrInCanvasToolbarSetting.h"

#include <algorithm>
#include <utility>

#include "application/current_drawing.h"
#include "display/pixel_conversions.h"
#include "documents/ZrApDocImpManager.h"
#include "drawcontext/ZrApPlotReactor.h"
#include "gi/ZrGiWorldDraw.h"
#include "modules/documents/document_state.h"
#include "notices/ZrEditor.h"
#include "notices/ZrEditorReactor.h"
#include "pal/messages.h"
#include "regeneration/plot_queries.h"
#include "requests/ZrEdInputProcessorExtension.h"
#include "throat/CCmdThroat.h"
#include "transients/text_and_pictures.h"
#include "viewports/GsTransient.h"
#include "viewports/ZrViewport.h"
#include "window/corner_tip.h"
#include "window/corner_words.h"
#include "window/over_current_viewport.h"

namespace WindowMessage = zr::WindowMessage;

namespace
{
// Belongs to the module. The destructor of a setting clears it, so it doesn't outlive its object.
ZrInCanvasToolbarSetting* setting = nullptr;
bool isStarted = false, isClosed = false;

// As they are seen now.
std::vector<ZrInCanvasToolbarControl> shownControls()
{
    // These are copies, so a label that the module changes for now leaves the text in controls()
    // alone. Drawing, centring and offsets must all use this list, or words and tips drift apart.
    // The setting must not be null here; callers check that.
    std::vector<ZrInCanvasToolbarControl> shown;
    for (const ZrInCanvasToolbarControl& each : setting->controls())
        if (setting->isControlActive(each.id))
            setting->updateLabelString(each.id, shown.emplace_back(each).text);
    return shown;
}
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

    bool enabled() const override { return setting && isStarted && !isClosed && setting->isAvailable(); }
    bool syncToViewport(ZrViewport* viewport) override
    {
        setViewport(viewport);
        return true;
    }

    void highlight(unsigned id)
    {
        // Moves within one word bring the same id again and cost no new drawing.
        if (std::exchange(m_highlighted, id) != id)
            ZrViewportUiHost(viewport()).updateElement(this);
    }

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
        for (const ZrInCanvasToolbarControl& each : shownControls()) {
            const bool isEnabled = setting->isControlEnable(each.id);
            x += each.space;
            const Imvel::Image image =
                paintCornerWords(*own, each.text, isEnabled && each.id == m_highlighted);
            // No control has the id 0. A disabled word thus gets no tip, as getTBControl finds
            // nothing for 0.
            draw->subEntityTraits().setSelectionMarker(isEnabled ? each.id : 0);
            // Heights count upwards from the lower edge of the viewport: if it is 600 pixels high,
            // the words are placed at 596.
            drawOnScreen(*draw, image, {x, static_cast<double>(top - bottom - distance)});
            x += image.width();
        }
    }

public:
    static constexpr int distance = 4; // pixels from the upper edge of the viewport

    int fromLeft() const // in the middle
    {
        // Adds the same spaces and widths as the drawing does. In a viewport 1000 pixels wide,
        // words of 60 and 80 with a space of 10 before the second take 150: the row begins at 425
        // and the second word at 425 + 60 + 10 = 495. A row wider than the viewport gives a
        // negative start.
        int left, bottom, right, top, width = 0;
        viewport()->windowBounds(left, bottom, right, top);
        for (const ZrInCanvasToolbarControl& each : shownControls())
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

// Also gives a toolbar that is hidden now; whoever needs a visible one must ask enabled as well.
Toolbar* shownToolbar()
{
    return GetCurVP() ? Toolbar::cast(ZrViewportUiHost(GetCurVP()).getElement(ViewportElement::Toolbar))
                      : nullptr;
}

CornerTipText tipOf(long long part)
{
    const Toolbar* const toolbar = shownToolbar();
    const auto id = static_cast<unsigned>(part);
    // The toolbar, the setting or the control may be gone when the tip is due; then it stays
    // empty.
    const ZrInCanvasToolbarControl* const control = toolbar && setting ? setting->getTBControl(id) : nullptr;
    if (!control)
        return {};
    ZrPropertyToolTipInfo several;
    setting->getPropTooltip(id, several);
    std::vector<ZrString> lines;
    // A title from the module wins over the control's own tip, and the properties count only with
    // a title.
    if (!several.title.empty()) {
        lines.push_back(several.title);
        for (const ZrProperty& each : several.properties)
            lines.push_back(each.name + L": " + each.value);
    } else if (!control->tip.empty()) {
        lines.push_back(control->tip);
    }
    long x = 0, y = 0;
    zredICTBGetStartOffset(x, y);
    // The height of the words is added to the upper edge of the row, so the tip stands below the
    // word and doesn't cover it.
    const int below = paintCornerWords(*toolbar->viewport(), control->text).height();
    return {
        toolbar->viewport(),
        {static_cast<int>(static_cast<float>(x) + zredICTBGetControlOffset(id)), static_cast<int>(y) + below},
        lines};
}
CornerTip& toolbarTip()
{
    static CornerTip tip(tipOf);
    return tip;
}

// Where places are clicked, they are meant.
class ToolbarInput : public ZrEdInputProcessorExtension
{
public:
    bool onDeviceInput(ZrGiDrawable* drawable, long long part, unsigned message, unsigned long long,
                       long long where) override
    {
        Toolbar* const toolbar = Toolbar::cast(drawable);
        // While a command runs the words are dead: the input goes on to others, and a tip that is
        // still up ends.
        if (!toolbar || !setting || !CCmdThroat::IsQuiescent())
            return toolbarTip().end(), false;
        const auto id = static_cast<unsigned>(part);
        switch (message) {
        case WindowMessage::MouseMove:
            toolbar->highlight(id);
            toolbarTip().follow(id);
            return false; // the cursor follows
        case WindowMessage::MouseLeave:
            toolbar->highlight(0);
            toolbarTip().end();
            setting->onMouseLeave();
            return false;
        // The tip ends first, as the click may change what it tells. The press is used up whatever
        // onControlClick returns.
        case WindowMessage::LeftDown:
            toolbarTip().end();
            setting->onControlClick(id, zr::pointerAt(where));
            return true;
        // The press was taken, so the rest of the click is taken, too; others would else get a
        // release without its press.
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
    // The module hears the notice first and is asked afterwards whether its words look otherwise,
    // so it can find that out in the notice. This goes for the start of a command as well as for
    // its end.
    static void tell(void (ZrInCanvasToolbarSetting::*notice)(const wchar_t*), const wchar_t* name)
    {
        if (!setting)
            return;
        (setting->*notice)(name);
        if (setting->isLabelDirty(false))
            zredICTBForceUpdate();
    }
};

// Only passes the news on; subViewportDraw asks by itself whether a preview is on.
class PreviewEvents : public ZrApPlotReactor
{
public:
    void onPreviewBegin(Info*) override { tell(&ZrInCanvasToolbarSetting::beginPlotPreview); }
    void onPreviewEnd(Info*) override { tell(&ZrInCanvasToolbarSetting::endPlotPreview); }

private:
    static void tell(void (ZrInCanvasToolbarSetting::*notice)())
    {
        if (setting)
            (setting->*notice)();
    }
};

// The module hears when its words come and go.
class ToolbarFollower : public OverCurrentViewport<Toolbar>
{
    using Base = OverCurrentViewport<Toolbar>;

public:
    void onCurrentVPWillChange(ZrGiDrawable* element) override
    {
        if (setting)
            setting->beginRemoveToolbar(false);
        Base::onCurrentVPWillChange(element);
    }
    void onCurrentVPChanged(ZrGiDrawable* element) override
    {
        add([&] { Base::onCurrentVPChanged(element); });
    }
    void onLayoutSwitched(ZrGiDrawable* element, const wchar_t* name) override
    {
        add([&] { Base::onLayoutSwitched(element, name); });
    }

    template <class Show> static void add(const Show& show)
    {
        // Asked once, before show: begin and end then come as a pair even if show changes the
        // answer. For a toolbar that can't be seen, show runs without any notice.
        const bool isShown = setting && isStarted && !isClosed && setting->isAvailable();
        if (isShown)
            setting->beginAddToolbar();
        show();
        if (isShown)
            setting->endAddToolbar();
    }
};

ElementFactory<Toolbar> factory;
ToolbarEvents events;
PreviewEvents previewEvents;
} // namespace

ZrInCanvasToolbarSetting::~ZrInCanvasToolbarSetting()
{
    // The derived part is gone here, and a call of isAvailable, which is pure virtual, would end
    // the program. zredICTBConfig sets the pointer to null before it draws, so nobody asks this
    // object any more.
    if (setting == this)
        zredICTBConfig(nullptr);
}

const ZrInCanvasToolbarControl* ZrInCanvasToolbarSetting::getTBControl(unsigned id) const
{
    // Of several controls with the same id the first is found. The pointer leads into the list and
    // is no good after the next addControls.
    const auto found = std::ranges::find(m_controls, id, &ZrInCanvasToolbarControl::id);
    return id == 0 || found == m_controls.end() ? nullptr : &*found;
}

void ZrInCanvasToolbarSetting::updateCommandToolTip(unsigned id, const ZrString& tip)
{
    for (ZrInCanvasToolbarControl& each : m_controls)
        if (each.id == id)
            each.tip = tip;
    if (setting == this)
        toolbarTip().end(); // the next one is right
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
    // A toolbar that is disabled is shown anew as well, since its words have to disappear.
    Toolbar* const toolbar = shownToolbar();
    if (toolbar)
        OverCurrentViewport<Toolbar>::showAnew(toolbar, GetCurVP());
    return toolbar && toolbar->enabled();
}

void zredICTBForceOpen()
{
    // Before add, which would else take the toolbar for closed and tell the module nothing.
    isClosed = false;
    ToolbarFollower::add([] { zredICTBForceUpdate(); });
}

void zredICTBForceClose()
{
    // Of several closings in a row the module hears only the first. The mark must be set before
    // the update below, which leaves the words out because of it.
    if (setting && !std::exchange(isClosed, true))
        setting->beginRemoveToolbar(false);
    toolbarTip().end();
    zredICTBForceUpdate();
}

void zredICTBRefreshCurrentViewport()
{
    zredICTBForceUpdate();
}

bool zredICTBGetStartOffset(long& x, long& y)
{
    const Toolbar* const toolbar = shownToolbar();
    // x and y keep their values then, so callers that ignore the answer must set them before.
    if (!toolbar || !toolbar->enabled())
        return false;
    int left, bottom, right, top;
    toolbar->viewport()->windowBounds(left, bottom, right, top);
    x = left + toolbar->fromLeft();
    // The window counts y downwards, so the distance is added here, where the drawing takes it
    // off.
    y = WinNormalizeY(top) + Toolbar::distance;
    return true;
}

float zredICTBGetControlOffset(unsigned id)
{
    int offset = 0;
    if (!setting || !setting->getTBControl(id))
        return 0;
    // The space before the word is included: with the words from the example in fromLeft, the
    // second is at 60 + 10 = 70. A control that isn't active is not met in this list, and the
    // width of the whole row comes back.
    for (const ZrInCanvasToolbarControl& each : shownControls()) {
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
    // Set before all else, because enabled and add read it further down.
    if (std::exchange(isStarted, true))
        return false;
    // Both helpers are made once and kept; a start after a shut-down registers the same ones
    // again.
    static auto* const follower = new ToolbarFollower; // classes end late
    static auto* const input = new ToolbarInput;
    Toolbar::desc()->addX(ZrVportUiStateChangeExtension::desc(), follower);
    Toolbar::desc()->addX(ZrEdInputProcessorExtension::desc(), input);
    ZrVportUiElementsMgr::GetInstance().RegisterClassFactory(
        ViewportElement::Toolbar, &factory,
        Event::DocumentBecameCurrent | Event::ViewInitialized | Event::ViewportSplit | Event::LayoutSwitched,
        Event::DocumentToBeDestroyed | Event::ViewportBeginsToClose);
    hearEditor(&events);
    zrAddPlotReactor(zrDocManagerPtr(), &previewEvents);
    // The factory waits for events, so the viewport that is current already gets its toolbar here.
    ToolbarFollower::add([] {
        if (GetCurVP() && !shownToolbar())
            ZrViewportUiHost(GetCurVP()).addElement(new Toolbar(GetCurVP()));
        zredICTBForceUpdate();
    });
    return true;
}

bool zredICTBShutDown()
{
    if (!std::exchange(isStarted, false))
        return false;
    if (setting)
        setting->beginRemoveToolbar(true);
    toolbarTip().end();
    // isStarted is false by now, so this drawing leaves the words out.
    zredICTBForceUpdate();
    zrRemovePlotReactor(zrDocManagerPtr(), &previewEvents);
    hearEditorNoMore(&events);
    ZrVportUiElementsMgr::GetInstance().UnRegisterClassFactory(ViewportElement::Toolbar);
    Toolbar::desc()->delX(ZrEdInputProcessorExtension::desc());
    Toolbar::desc()->delX(ZrVportUiStateChangeExtension::desc());
    return true;
}
