/*
 * Looks up web pages in the list that webPages() gives and shows, hides or refreshes the one whose
 * identity fits. An identity that no page has is passed over in silence.
 */
#include "modules/panels/web_pages.h"

#include <algorithm>

#include "pal/Settings.h"
#include "programs/private/WebPage.h"
#include "registry/command_registry.h"
#include "throat/CommandStack.h"

namespace
{
WebPage* pageOf(const ZrString& identity)
{
    const auto found = std::ranges::find(webPages(), identity, &WebPage::identity);
    // An empty identity gives null even if some page has an empty one.
    return identity.empty() || found == webPages().end() ? nullptr : &*found;
}
} // namespace

bool isWebFeatureInitialized(const ZrString& name)
{
    return std::ranges::any_of(webPages(), [&](const WebPage& page) { return page.palette.name == name; });
}

bool zrediIsWebPaletteCommand(const ZrString& globalName)
{
    return webPageOfCommand(globalName);
}

void zrediShowWebPalette(const ZrString& identity, bool isShown)
{
    // Asking to show a page does nothing while its shown is null; zrediRunWebPaletteInZerodoc
    // leaves out that test.
    if (WebPage* const page = pageOf(identity); page && page->shown)
        page->show(isShown);
}

void zrediRunWebPaletteInZerodoc(const ZrString& identity, bool isShown)
{
    if (WebPage* const page = pageOf(identity))
        page->show(isShown);
}

void zrediRefreshWebPalette(const ZrString& identity)
{
    if (WebPage* const page = pageOf(identity); page && page->shown)
        page->shown->refresh();
}
