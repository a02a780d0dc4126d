// The program around the core: registers with it, turns its event loop, starts and ends it.
#pragma once

#include "application/ZrApApp.h"
#include "host/answers.h"
#include "host/command_lines.h"
#include "host/document_windows.h"
#include "host/driver.h"
#include "host/face.h"
#include "host/layout_tabs.h"
#include "host/menus.h"
#include "pal/Seat.h"

#include <functional>
#include <string>
#include <vector>

struct HostOptions {
    std::vector<std::string> drawings;
    int width = 1200, height = 800; // pixels of a drawing window
    bool clockStands = true;        // time passes when a script or test says so
    zr::Seat::Screen screen;
    UiBackend* questions = nullptr; // who shows them in windows; null: they are printed, as scripts need it
};

// What happens when the core waits and nobody has typed ahead.
enum class Turn {
    Fed,     // something was given to the driver
    Nothing, // sleep until a message comes
    End      // there is no more input
};

class HostApplication final : public IZrApGuiHost,
                              public IZrApAppHost,
                              public IZrApZorvApp,
                              public IZrApProgressIndicator,
                              public ZrApApplicationStatusBar,
                              public IZrXrefNotificationHost
{
public:
    explicit HostApplication(HostOptions options, Face& face = nobody());
    ~HostApplication();

    // First of all: until a drawing is there, a lack of memory ends the program with a sentence.
    static void watchStart();
    bool start();     // false: the core doesn't start; stop() all the same
    bool openFirst(); // drawing, or an empty sheet; false when the settings want neither
    void run();       // until the user quits or the input ends
    void stop();

    Driver& driver() { return m_driver; }
    DocumentWindows& windows() { return m_windows; }
    CommandLines& lines() { return m_lines; }
    LayoutTabs& layouts() { return m_tabs; }
    Answers& answers() { return m_answers; }
    const std::wstring& coordinates() const { return m_coordinates; } // of the pointer, as users read them
    std::function<Turn()> nextInput;                                  // never empty while run() lasts

    bool runMessageLoop(ZrApMessageLoopParams* parameters) override;
    bool hasTypedAhead() const override { return m_driver.typesNext(); }
    bool typeNextWord() override;
    void enableGUI(int instruction, const GUID* except) override;
    bool isGUIEnabled() override { return m_disabled == 0; }
    void beginWaitCursor() override { m_face.busyChanged(true); }
    void endWaitCursor() override { m_face.busyChanged(false); }
    int LoadStandardCursor(const wchar_t*) override { return 0; }
    int LoadCursor(unsigned id) override { return static_cast<int>(id); }
    void* mainWindow() override { return m_windows.frame(); }
    bool previewMessage(const tagMSG&) override { return false; }

    int doHelp(const wchar_t* file, const wchar_t* topic, int command) override;
    int doubleClickEdit(ZrDbObjectId, const wchar_t*, const ZrGePoint3d&) override { return 0; }
    const wchar_t* entityEditCommand(const wchar_t* kind, const ZrGePoint3d*) override;
    const wchar_t* defaultSingleEntityEditCommand() override { return L""; }
    const wchar_t* defaultMultipleEntityEditCommand() override { return L""; }
    void* activeAutoCompleteWindow() override { return nullptr; }
    void* getIDispatch(bool) override { return nullptr; }
    ZrApApplicationStatusBar* applicationStatusBar() override { return this; }
    ZrApToolTipService* getToolTipService() override { return nullptr; }
    void setHelpContext(const wchar_t*, const wchar_t*) override {}

    bool SetSDIMode(int mode, bool) override { return mode == 0; }
    int GetSDIMode() override { return 0; }
    void UpdateColors() override {}
    void LoadDVB(const wchar_t*) override {}
    bool isModalUiAllowed() override { return true; }
    void ShowGraphicsWindow() override {}
    void saveUiState() override {}
    bool isStartedMinimized() override { return false; }
    int getPageHeight() override { return 0; }
    bool isDialogActive() override { return false; }
    void freeVendrixDialogs() override {}
    void closeVendrixDialogs() override {}
    void eventProgress(int, const wchar_t*, int) override {}
    void pauseSplashWnd() override {}
    void resumeSplashWnd() override {}
    void endSplashWnd() override {}
    void* getSplashWnd() override { return nullptr; }
    bool isInStartUp() override { return m_isStarting; }

    int setupProgress(const wchar_t* what, int from, int to, bool) override;
    int progress(int position) override;
    void endProgress() override { m_face.progressEnded(); }
    void endModal() override {}

    void showCoordinates(const wchar_t* text) override;
    void showText(const wchar_t* text) override { m_face.statusChanged(text); }

    void watchXref(const wchar_t*) override {}
    void ignoreXref(const wchar_t*) override {}
    void showXrefNotification(const ZrXrefNotificationInfo& info) override;

private:
    static Face& nobody();
    void registerHosts(bool on);
    void setVariables();
    void closeAll();

    HostOptions m_options;
    Face& m_face;
    DocumentWindows m_windows{m_face};
    LayoutTabs m_tabs{m_face};
    HostMenus m_menus;
    CommandLines m_lines;
    Answers m_answers{m_lines};
    std::optional<QuestionsInWindows> m_inWindows;
    Driver m_driver;
    std::wstring m_coordinates;
    struct {
        std::wstring what;
        int from = 0, to = 0;
    } m_progress;
    int m_disabled = 0;
    bool m_isStarting = true;
    bool m_inputEnded = false;
};
