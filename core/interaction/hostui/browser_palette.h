// Web pages in windows beside the drawing. A host that has such windows registers; without one the page opens
// in the window of a module with a browser, and without that the user is told that none is installed.
#pragma once

#include <memory>

#include "hostui/small_services.h"
#include "requests/host_dialogs.h"

struct ZrApBrowserPaletteParams {
    ZrString name, address;
    HtmlWindowOptions window;
    ZrString stateVariable;  // not 0 while it is open; empty: none
    ZrString switchVariable; // 0: it isn't wanted; empty: it always is
    bool isHiddenWithoutDrawing = false, isHiddenInDrawings = false;
    bool followsConnection = false, followsUser = false; // its page is another one then
};

// The window, for whoever hides it for a while.
class IZrApBrowserPaletteController
{
public:
    virtual void showPalette(bool isShown) = 0;
    virtual bool isPaletteVisible() = 0;

protected:
    ~IZrApBrowserPaletteController() = default;
};

class ZrApBrowserPalette : public ZrApHostBrowserDialog
{
public:
    // Null: nobody can show it.
    static std::unique_ptr<ZrApBrowserPalette> createBrowserPalette(const ZrApBrowserPaletteParams& params);
    ~ZrApBrowserPalette() override;

    static ZrApHostDialogParams* const Show; // showDialog(Show) opens it, showDialog(nullptr) hides it

    // From then on it hides where its parameters want it, and comes back afterwards.
    void setBrowserPaletteController(IZrApBrowserPaletteController* controller);
    void* window() const { return m_window; } // the host's

private:
    explicit ZrApBrowserPalette(const ZrApBrowserPaletteParams& params);

    class ConnectionWatcher;
    class UserWatcher;
    class DocumentWatcher;

    const ZrApBrowserPaletteParams m_params;
    void* m_window = nullptr;
    std::unique_ptr<ConnectionWatcher> m_connection;
    std::unique_ptr<UserWatcher> m_user;
    std::unique_ptr<DocumentWatcher> m_documents;
};

class IZrApBrowserPaletteHost
{
public:
    // Makes the window, and gives the palette what shows and refreshes it (setHost).
    virtual void* createPaletteWindow(ZrApBrowserPalette& palette,
                                      const ZrApBrowserPaletteParams& params) = 0;

protected:
    ~IZrApBrowserPaletteHost() = default;
};

class ZrApBrowserPaletteHost
{
public:
    static void setHost(IZrApBrowserPaletteHost* host); // null: the usual one
    static IZrApBrowserPaletteHost& getHost();
};
