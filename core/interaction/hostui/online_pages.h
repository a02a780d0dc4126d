// Web pages that belong to features of the program. The settings of the machine say where they lie: below
// WebFeatures stands a key for each, with the address in ProdUrl. None comes with the program, which connects
// to nothing by itself.
#pragma once

#include <map>

#include "hostui/small_services.h"

using PageValues = std::map<ZrString, ZrString>;

struct TesselUrlInfo {
    ZrString name; // of the feature
    PageValues parameters = {};
    ZrString address = {}; // where its maker knows it without the settings
};

// With what a page may know of the program: its colours, language and version, and nothing of its user. Empty
// without an address.
ZrString generateTesselUrl(const TesselUrlInfo& page);
// The same, but empty also when it lies in a network and there is none. Tells the user why.
ZrString reachableAddress(const TesselUrlInfo& page);
// What stands in a window beside the drawing in place of its page: that nobody is signed in, "signin", or
// that there is no network, "disconnectedpalette". Empty when the settings name no such page.
ZrString addressInstead(const wchar_t* dialog, const ZrString& feature);

struct PageAnswer {
    bool isAccepted = false;
    PageValues values = {};
};
// Waits until the page has ended itself by a commit, or the user has closed it.
PageAnswer zredShowTesselHtmlModalWindow(const TesselUrlInfo& page, const HtmlWindowOptions& options);
void zredCommitModalDialog(const PageAnswer& answer);

// Whether this machine has a network, which only `test` looks at. Without one the user can be told so.
bool checkInternetConnection(bool test, bool offerDialog);
