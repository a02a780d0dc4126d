/*
 * Puts together the addresses of web pages and shows such pages in a modal window. An address
 * passes from its source through generateTesselUrl, which adds the parameters, and
 * reachableAddress, which looks for a network, to the window. The page's values come back through
 * lastAnswer, which a commit fills while the window is still waited for. The network check may
 * itself show a page in the same way.
 */
#include "hostui/online_pages.h"

#include <utility>

#include "application/say.h"
#include "hostui/main_frame.h"
#include "hostui/message_names.h"
#include "pal/folders.h"
#include "pal/Settings.h"
#include "runtime/addresses.h"
#include "runtime/utf8.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "settings/internet_files.h"
#include "settings/product_texts.h"

namespace Settings = Quenlark::Zorvexa::PAL::Settings;

namespace
{
constexpr wchar_t CommonDialogs[] = L"TesselCommonDialogs";

PageValues lastAnswer;

// The variable goes before the page's own address, and this before the settings. Empty or "."
// means that the variable says nothing.
ZrString addressOf(const TesselUrlInfo& page)
{
    const ZrString instead = ZrRxVariablesDictionary::getString(L"TESSELSERVERURL"); // of who tries out pages
    if (!instead.empty() && instead != L".")
        return instead;
    return page.address.empty()
               ? Settings::getProductSettingsString(L"WebFeatures\\" + page.name, L"ProdUrl", L"")
               : page.address;
}

// Pages that were installed with the program.
ZrString localAddress(const ZrString& address)
{
    constexpr wchar_t resource[] = L"resource://";
    if (!address.starts_with(resource))
        return address;
    return L"file://" + zrudGetSpecialFolder(zr::Folder::Support) + L"/../Web/" +
           address.substr(std::size(resource) - 1);
}

void* parentWindow()
{
    return ZrApMainFrameImp::theFrame()->windowHandle();
}

bool needsNetwork(const ZrString& address)
{
    return address.starts_with(L"http");
}
} // namespace

ZrString generateTesselUrl(const TesselUrlInfo& page)
{
    ZrString url = localAddress(addressOf(page));
    if (url.empty())
        return url;
    PageValues values{{L"theme", ZrRxVariablesDictionary::getInt16(L"COLORTHEME") == 0 ? L"dark" : L"light"},
                      {L"locale", zrudGetProductUILanguage()},
                      {L"platform", L"linux"},
                      {L"version", ZorvVersionInfo::externalVersionString()}};
    // Comes after the program's own values, so that a page may replace them, such as its theme.
    for (const auto& [name, value] : page.parameters)
        values[name] = value;
    const wchar_t* separator = url.find(L'?') == ZrString::npos ? L"?" : L"&";
    for (const auto& [name, value] : values) {
        url += separator + name + L"=" + zr::fromUtf8(zr::percentEncoded(zr::toUtf8(value)));
        separator = L"&";
    }
    return url;
}

ZrString reachableAddress(const TesselUrlInfo& page)
{
    const ZrString address = generateTesselUrl(page);
    if (address.empty())
        say(Message::NoPageAddress, page.name);
    // An empty address needs no network, so that the user gets one message and not two.
    return needsNetwork(address) && !checkInternetConnection(true, true) ? ZrString() : address;
}

ZrString addressInstead(const wchar_t* dialog, const ZrString& feature)
{
    const ZrString palette = L"WebFeatures\\" + feature + L"\\Palette";
    const auto setting = [&](const wchar_t* name) {
        return Settings::getProductSettingsString(palette, name, L"");
    };
    return generateTesselUrl({CommonDialogs,
                              {{L"dialog", dialog},
                               {L"componentId", setting(L"PaletteCLSID")},
                               {L"helpLinkText", feature},
                               {L"helpLinkTopic", setting(L"PaletteHelpTopic")}}});
}

PageAnswer zredShowTesselHtmlModalWindow(const TesselUrlInfo& page, const HtmlWindowOptions& options)
{
    const ZrString address = reachableAddress(page);
    // Stands behind the network check, which may have shown a page of its own. A page that is
    // closed without a commit then returns no values.
    lastAnswer.clear();
    const bool isAccepted =
        !address.empty() && ZrApHtmlUiService::showModalDialog(parentWindow(), address, options) != 0;
    return {isAccepted, std::exchange(lastAnswer, {})};
}

void zredCommitModalDialog(const PageAnswer& answer)
{
    // Must come before the commit, which ends the wait in zredShowTesselHtmlModalWindow, where the
    // values are taken out.
    lastAnswer = answer.values;
    ZrApHtmlUiService::commitModalDialog(answer.isAccepted);
}

bool checkInternetConnection(bool test, bool offerDialog)
{
    // Without `test` this is false, so that offerDialog then tells the user at once.
    const bool isConnected = test && CProxyInet::GetProxyInet()->IsInternetConnected();
    if (isConnected || !offerDialog)
        return isConnected;
    const TesselUrlInfo page{CommonDialogs, {{L"dialog", L"disconnected"}}};
    constexpr HtmlWindowOptions options{0x710, 480, 414};
    const ZrString address = generateTesselUrl(page);
    // A page in the network would lead through reachableAddress back to here, again and again, so
    // a message takes its place.
    if (address.empty() || needsNetwork(address))
        say(Message::NoNetwork);
    else
        zredShowTesselHtmlModalWindow(page, options);
    return false;
}
