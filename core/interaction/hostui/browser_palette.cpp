#include "hostui/browser_palette.h"

#include <utility>
#include <vector>

#include "documents/ZrApDocManager.h"
#include "hostui/online_pages.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "settings/internet_files.h"

namespace
{
ZrApHostDialogParams shows;

// Hears of one variable, if there is one of that name.
class VariableWatcher : public ZrRxVariableReactor
{
public:
    explicit VariableWatcher(const ZrString& name) : m_name(name)
    {
        if (ZrRxVariable* const variable = find())
            variable->addReactor(this);
    }
    ~VariableWatcher() override
    {
        if (ZrRxVariable* const variable = find())
            variable->removeReactor(this);
    }

private:
    ZrRxVariable* find() const
    {
        return m_name.empty() ? nullptr : ZrRxVariablesDictionary::get()->getVariable(m_name);
    }
    const ZrString m_name;
};

bool isOnline()
{
    return CProxyInet::GetProxyInet()->IsInternetConnected();
}

ZrString addressNow(const ZrApBrowserPaletteParams& params)
{
    const bool isNobody = ZrRxVariablesDictionary::getString(L"ONLINEUSERID").empty();
    const wchar_t* const instead = params.followsConnection && !isOnline() ? L"disconnectedpalette"
                                   : params.followsUser && isNobody        ? L"signin"
                                                                           : nullptr;
    const ZrString other = instead ? addressInstead(instead, params.name) : ZrString();
    return other.empty() ? reachableAddress({params.name, {}, params.address}) : other;
}

// In a window of a module that has a browser.
class PageWindow final : public IZrApHostBrowserDialog, public IZrApBrowserPaletteController
{
public:
    explicit PageWindow(const ZrApBrowserPaletteParams& params) : m_params(params) {}

    int showDialog(ZrApHostDialogParams* params) override
    {
        showPalette(false); // also when it opens: the user may have closed it himself
        if (params)
            showPalette(true);
        return 0;
    }
    int refresh() override { return isPaletteVisible() ? showDialog(ZrApBrowserPalette::Show) : 0; }
    void showPalette(bool isShown) override
    {
        const ZrString address = isShown ? addressNow(m_params) : ZrString();
        if (!address.empty())
            m_window = ZrApHtmlUiService::showModelessDialog(nullptr, address, m_params.window);
        else if (void* const shown = std::exchange(m_window, nullptr))
            ZrApHtmlUiService::closeDialog(shown, false);
        if (!m_params.stateVariable.empty())
            ZrRxVariablesDictionary::setInt16(m_params.stateVariable.c_str(), m_window != nullptr);
    }
    bool isPaletteVisible() override { return m_window; }

private:
    const ZrApBrowserPaletteParams m_params;
    void* m_window = nullptr;
};

class UsualHost final : public IZrApBrowserPaletteHost
{
    void* createPaletteWindow(ZrApBrowserPalette& palette, const ZrApBrowserPaletteParams& params) override
    {
        static std::vector<std::unique_ptr<PageWindow>> windows; // they stay as long as the program
        PageWindow* const window = windows.emplace_back(std::make_unique<PageWindow>(params)).get();
        palette.setHost(window);
        palette.setBrowserPaletteController(window);
        return window;
    }
};
UsualHost usualHost;
IZrApBrowserPaletteHost* theHost = &usualHost;
} // namespace

ZrApHostDialogParams* const ZrApBrowserPalette::Show = &shows;

void ZrApBrowserPaletteHost::setHost(IZrApBrowserPaletteHost* host)
{
    theHost = host ? host : &usualHost;
}

IZrApBrowserPaletteHost& ZrApBrowserPaletteHost::getHost()
{
    return *theHost;
}

class ZrApBrowserPalette::ConnectionWatcher : public VariableWatcher
{
public:
    explicit ConnectionWatcher(ZrApBrowserPalette& palette)
        : VariableWatcher(palette.m_params.stateVariable), m_palette(palette)
    {
    }

private:
    void changed(const ZrRxVariable*, const ZrRxVariableChangedEventArgs&) override
    {
        if (const bool now = isOnline(); std::exchange(m_wasOnline, now) != now)
            m_palette.refresh();
    }
    ZrApBrowserPalette& m_palette;
    bool m_wasOnline = isOnline();
};

class ZrApBrowserPalette::UserWatcher : public VariableWatcher
{
public:
    explicit UserWatcher(ZrApBrowserPalette& palette) : VariableWatcher(L"ONLINEUSERID"), m_palette(palette)
    {
    }

private:
    void changed(const ZrRxVariable*, const ZrRxVariableChangedEventArgs&) override { m_palette.refresh(); }
    ZrApBrowserPalette& m_palette;
};

// What the user has hidden himself stays so.
class ZrApBrowserPalette::DocumentWatcher : public ZrApDocManagerReactor
{
public:
    DocumentWatcher(const ZrApBrowserPaletteParams& params, IZrApBrowserPaletteController& controller)
        : m_params(params), m_controller(controller)
    {
        zrDocManagerPtr()->addReactor(this);
    }

private:
    bool isHidden(const ZrApDocument* document) const
    {
        return document ? m_params.isHiddenInDrawings : m_params.isHiddenWithoutDrawing;
    }
    void documentToBeActivated(ZrApDocument* document) override
    {
        if (isHidden(document) && m_controller.isPaletteVisible()) {
            m_controller.showPalette(false);
            m_hasHidden = true;
        }
    }
    void documentActivated(ZrApDocument* document) override
    {
        const bool isWanted = m_params.switchVariable.empty() ||
                              ZrRxVariablesDictionary::getInt16(m_params.switchVariable.c_str(), 1) != 0;
        if (!isHidden(document) && isWanted && std::exchange(m_hasHidden, false))
            m_controller.showPalette(true);
    }

    const ZrApBrowserPaletteParams& m_params;
    IZrApBrowserPaletteController& m_controller;
    bool m_hasHidden = false;
};

ZrApBrowserPalette::ZrApBrowserPalette(const ZrApBrowserPaletteParams& params) : m_params(params)
{
    if (params.followsConnection)
        m_connection = std::make_unique<ConnectionWatcher>(*this);
    if (params.followsUser)
        m_user = std::make_unique<UserWatcher>(*this);
}

ZrApBrowserPalette::~ZrApBrowserPalette() = default;

std::unique_ptr<ZrApBrowserPalette>
ZrApBrowserPalette::createBrowserPalette(const ZrApBrowserPaletteParams& params)
{
    std::unique_ptr<ZrApBrowserPalette> palette(new ZrApBrowserPalette(params));
    palette->m_window = ZrApBrowserPaletteHost::getHost().createPaletteWindow(*palette, palette->m_params);
    return palette->isAvailable() ? std::move(palette) : nullptr;
}

void ZrApBrowserPalette::setBrowserPaletteController(IZrApBrowserPaletteController* controller)
{
    m_documents.reset();
    if (controller && (m_params.isHiddenWithoutDrawing || m_params.isHiddenInDrawings))
        m_documents = std::make_unique<DocumentWatcher>(m_params, *controller);
}
