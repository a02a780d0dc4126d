// Small things between the core, its host and the desktop.
#pragma once

#include "base/forward.h"
#include "runtime/ZrString.h"

struct HtmlWindowOptions {
    unsigned style = 0;
    int width = 0, height = 0; // pixels; 0: as the page needs it
};

// What a browser gets to know before its first page.
struct BrowserSettings {
    ZrString dataFolder; // this user's, for what pages keep
    ZrString language;   // "en-US"
    ZrString agent;      // how it names itself to web servers
};

// A module with a browser fills this in.
class IZrApHtmlUiHost
{
public:
    virtual bool initialize(const BrowserSettings& settings) = 0; // false: it can't show pages now
    virtual int showModalDialog(void* parent, const wchar_t* url, const HtmlWindowOptions& options) = 0;
    virtual void commitModalDialog(bool accept) = 0;
    // Null: it can't be shown.
    virtual void* showModelessDialog(void* parent, const wchar_t* url, const HtmlWindowOptions& options) = 0;
    virtual void showPopupDialog(void* parent, const wchar_t* url, const HtmlWindowOptions& options) = 0;
    virtual void commitPopupDialog(bool accept) = 0;
    virtual void beginModalState() = 0;
    virtual void endModalState() = 0;
    virtual void closeDialog(void* dialog, bool accept) = 0; // the user may have closed it himself
    virtual void resizeDialog(void* dialog, void* page, int width, int height) = 0;
    virtual void setModalDialogSize(int width, int height) = 0;

protected:
    ~IZrApHtmlUiHost() = default;
};

// Dialogs that are web pages. The module is loaded for the first one; without it the user is told that there
// is no browser.
class ZrApHtmlUiService
{
public:
    static void setHost(IZrApHtmlUiHost* host);
    static int showModalDialog(void* parent, const wchar_t* url, const HtmlWindowOptions& options);
    static void commitModalDialog(bool accept);
    static void* showModelessDialog(void* parent, const wchar_t* url, const HtmlWindowOptions& options);
    static void showPopupDialog(void* parent, const wchar_t* url, const HtmlWindowOptions& options);
    static void commitPopupDialog(bool accept);
    static void beginModalState();
    static void endModalState();
    static void closeDialog(void* dialog, bool accept);
    static void resizeDialog(void* dialog, void* page, int width, int height);
    static void setModalDialogSize(int width, int height);

private:
    static IZrApHtmlUiHost* browser(); // says so when there is none

    static IZrApHtmlUiHost* mpHost;
    static bool mIsReady;
};
