/*
 * Passes requests for web-page dialogs on to one host object, which a separately loaded module
 * registers. Calls that open a dialog go through browser(), which loads the module if there is no
 * host, initializes the host and tells the user when that fails. Calls about dialogs that are
 * already open go straight to the host and do nothing without one. The host and its ready flag are
 * static, so all callers share them.
 */
#include "hostui/small_services.h"

#include "application/say.h"
#include "application/ZrApAppImp.h"
#include "database/classic_print.h"
#include "hostui/message_names.h"
#include "pal/folders.h"
#include "pal/Process.h"
#include "pal/product.h"
#include "pal/Settings.h"
#include "runtime/modules.h"

namespace Settings = Quenlark::Zorvexa::PAL::Settings;

IZrApHtmlUiHost* ZrApHtmlUiService::mpHost = nullptr;

bool ZrApHtmlUiService::mIsReady = false;

void ZrApHtmlUiService::setHost(IZrApHtmlUiHost* host)
{
    mpHost = host;
    // A new host hasn't got its settings yet, so the next call that opens a dialog has to
    // initialize it, even if the one before was ready.
    mIsReady = false;
}

static BrowserSettings browserSettings()
{
    const ZrString language = zrudGetProductUILanguage();
    // The order is that of the fields in BrowserSettings. With release 3.1 and "en-US" the agent
    // ends in "/3.1/en-US".
    return {zrudGetSpecialFolder(zr::Folder::Roaming) + L"/Browser", language,
            ZrString::format(L"%s/%s/%d.%d/%s", zr::Product::Company,
                             ZrString(zr::Product::Program).makeUpper(), zr::Product::MajorRelease,
                             zr::Product::MinorRelease, language)};
}

IZrApHtmlUiHost* ZrApHtmlUiService::browser()
{
    if (!mpHost)
        zrrxLoadModule(L"ZrWebView.zrx", false, true); // it sets itself as the host
    // The order of the tests counts: without a host nothing is called, and a ready host isn't
    // initialized twice. A failure leaves the flag false, so the next dialog tries again.
    mIsReady = mpHost && (mIsReady || mpHost->initialize(browserSettings()));
    if (mIsReady)
        return mpHost;
    say(Message::NoBrowser);
    return nullptr;
}

int ZrApHtmlUiService::showModalDialog(void* parent, const wchar_t* url, const HtmlWindowOptions& options)
{
    IZrApHtmlUiHost* const host = browser();
    return host ? host->showModalDialog(parent, url, options) : 0;
}

void ZrApHtmlUiService::commitModalDialog(bool accept)
{
    // Doesn't go through browser(): ending a dialog is no reason to load a module or to show a
    // message.
    if (mpHost)
        mpHost->commitModalDialog(accept);
}

void* ZrApHtmlUiService::showModelessDialog(void* parent, const wchar_t* url,
                                            const HtmlWindowOptions& options)
{
    IZrApHtmlUiHost* const host = browser();
    return host ? host->showModelessDialog(parent, url, options) : nullptr;
}

void ZrApHtmlUiService::showPopupDialog(void* parent, const wchar_t* url, const HtmlWindowOptions& options)
{
    if (IZrApHtmlUiHost* const host = browser())
        host->showPopupDialog(parent, url, options);
}

void ZrApHtmlUiService::commitPopupDialog(bool accept)
{
    if (mpHost)
        mpHost->commitPopupDialog(accept);
}

void ZrApHtmlUiService::beginModalState()
{
    if (mpHost)
        mpHost->beginModalState();
}

void ZrApHtmlUiService::endModalState()
{
    if (mpHost)
        mpHost->endModalState();
}

void ZrApHtmlUiService::closeDialog(void* dialog, bool accept)
{
    if (mpHost)
        mpHost->closeDialog(dialog, accept);
}

void ZrApHtmlUiService::resizeDialog(void* dialog, void* page, int width, int height)
{
    if (mpHost)
        mpHost->resizeDialog(dialog, page, width, height);
}

void ZrApHtmlUiService::setModalDialogSize(int width, int height)
{
    if (mpHost)
        mpHost->setModalDialogSize(width, height);
}
