// Tells listeners what happens in the editor and in its drawings. One object for the process; it also takes
// the place of the drawings' own event object.
#pragma once

#include <functional>
#include <memory>

#include "notices/ZrEditor.h"
#include "notices/ZrEditorReactor.h"

class ZorvAppInfo;
enum class ZrSaveDlgAnswer : int;

class ZrEditorImp : public ZrEditor
{
    ZR_RX_MEMBERS(ZrEditorImp)

public:
    struct DefaultCMInfo {
        const ZrRxObject* context; // supplies a menu when nothing is picked
        const ZrRxGenHand* application;
        ZrString name;
    };

    ZrEditorImp();
    ~ZrEditorImp() override;

    static ZrEditorImp* zrEditorObj(); // null before the start and after the end
    static void setZrEditorObj(ZrEditorImp* editor);
    void takeOverReactors(ZrDbEventImp& other); // that listened before the editor started

    void addReactor(ZrRxEventReactor* reactor) override;
    void removeReactor(ZrRxEventReactor* reactor) override;
    void squishReactorArrayIfNeeded() override;

    bool isEditorReady() const { return m_ready; } // false while a drawing is being set up
    void setEditorReady(bool ready) { m_ready = ready; }

#define ZR_EVENT(name, notice, parameters, arguments) void send##name parameters override;
#define ZR_REFERENCE(name, notice, Item, asks)                                                               \
    Zorv::ErrorStatus send##name(ZrDbDatabase* database, int activity, Item item) override;
#define ZR_NOTICE(name, notice, parameters, arguments) void send##name parameters;
#define ZR_SPECIAL(name, Listener, notice, parameters, arguments) void send##name parameters;
#include "notices/notices.inc"

    void sendUnknownCommand(const wchar_t* name, ZrArray<ZorvAppInfo*>* applications);
    bool sendCommandWillStart(const wchar_t* name); // false: vetoed
    void sendCommandEnded(const wchar_t* name);
    void sendCommandCancelled(const wchar_t* name);
    void sendCommandFailed(const wchar_t* name);
    void sendLispEnded();
    void sendLispCancelled();
    void sendModelessOperationEnded(const wchar_t* context);
    void sendSysVarWillChange(const wchar_t* name);
    void sendSysVarChanged(const wchar_t* name, bool success);
    void sendLayoutToBeSwitched(const wchar_t* from, const wchar_t* to);
    void sendLayoutSwitched(const wchar_t* name);
    void sendPickfirstModified();

    // eVetoed: a listener doesn't want it, and those that had agreed know.
    Zorv::ErrorStatus sendBeginSave(ZrDbDatabase* database, const wchar_t* fileName) override;
    void sendSaveComplete(ZrDbDatabase* database, const wchar_t* fileName) override;
    void sendAbortSave(ZrDbDatabase* database, Zorv::ErrorStatus why, const wchar_t* text) override;
    Zorv::ErrorStatus sendBeginDocCloseAndAbort(ZrDbDatabase* database);
    Zorv::ErrorStatus sendBeginCloseAll();
    Zorv::ErrorStatus sendBeginQuit();
    Zorv::ErrorStatus sendXrefSubcommandPathItem(int activity, ZrDbObjectId block, const wchar_t* path);
    Zorv::ErrorStatus sendXrefPreXrefLockFile(ZrDbDatabase* database, ZrDbObjectId block) override;
    Zorv::ErrorStatus sendXrefSubCommandStart(ZrDbDatabase* database, ZrXrefSubCommand command,
                                              const ZrArray<ZrDbObjectId>& blocks,
                                              const wchar_t* const* names,
                                              const wchar_t* const* paths) override;
    void sendToolbarBitmapSizeWillChange(bool large) override;
    void sendToolbarBitmapSizeChanged(bool large) override;

    // Functions that a product puts in. The setters answer the one before.
    using PreDocClose = ZrSaveDlgAnswer (*)(ZrSaveDlgAnswer);
    PreDocClose setPreDocCloseCallback(PreDocClose callback);
    ZrSaveDlgAnswer sendPreDocClose(ZrSaveDlgAnswer answer) const;
    using LoadScaleUnitStrings = bool (*)(wchar_t**);
    LoadScaleUnitStrings setLoadScaleUnitStringsCallback(LoadScaleUnitStrings callback);
    bool sendLoadScaleUnitStrings(wchar_t** texts) const;

    bool setUIContext(const ZrRxObject* context, const ZrRxGenHand* application, const wchar_t* name);
    bool delUIContext(const ZrRxObject* context);
    const std::vector<DefaultCMInfo>& UIContext() const
    {
        return m_contexts;
    }

private:
    std::vector<ZrEditorReactor*> m_listeners; // null: gone while a notice went round
    int m_removed = 0;
    unsigned m_depth = 0;
    bool m_ready = false;
    ZrString m_versionBeforeSave; // of the drawing that is being saved
    std::vector<DefaultCMInfo> m_contexts;
    PreDocClose m_preDocClose = nullptr;
    LoadScaleUnitStrings m_loadScaleUnitStrings = nullptr;

    class Walk;
    // Until one answers true: his place, or -1.
    template <class Visit> int executeNotify(const Visit& visit);
    template <class Notice> void tell(const Notice& notice);
    template <class Notice> int ask(const Notice& notice); // the place of the first that vetoes, or -1
    template <class Notice> static bool isVetoed(ZrEditorReactor* listener, const Notice& notice);
    template <class Notice> void tellFirst(int count, const Notice& notice);
};

ZrEditorImp* zredGetEditorImp();
