/*
 * Passes what happens in the editor on to the panels. Small reactors, the ears, each listen to one
 * source and turn its events into calls of ZrDataItemHost::tell, which hands them to the
 * registered panel reactors. Besides events there is a general update, sent unforced when the
 * program is idle and calm, and forced when an expression at the prompt has ended. The one host
 * lives from startDataItems to stopDataItems; outside that time updates go nowhere.
 */
#include "panels/ZrDataItemHost.h"

#include <utility>

#include "application/host_hooks.h"
#include "application/ZrApAppImp.h"
#include "commandloop/live_preview.h"
#include "database/ZrDbLayoutManager.h"
#include "documents/DocumentActivity.h"
#include "documents/ZrApDocManager.h"
#include "input/CZrCoreInput.h"
#include "layouts/preview_window.h"
#include "notices/ZrEditorImp.h"
#include "notices/ZrEdUcsReactor.h"
#include "texteditor/texteditor.h"
#include "throat/application_services.h"
#include "viewports/viewport_lock.h"
#include "window/tools.h"

using Panel = ZrDiHostReactor;

namespace
{
struct DocumentEars : ZrApDocManagerReactor {
    explicit DocumentEars(ZrDataItemHost& host) : host(host) { zrDocManagerPtr()->addReactor(this); }
    void documentToBeDestroyed(ZrApDocument* document) override
    {
        host.tell([=](Panel& each) { each.documentToBeDestroyed(document); });
    }
    void documentDestroyed(const wchar_t* fileName) override
    {
        host.tell([=](Panel& each) { each.documentDestroyed(fileName); });
    }
    void documentActivated(ZrApDocument* document) override
    {
        host.tell([=](Panel& each) { each.documentActivated(document); });
    }
    ZrDataItemHost& host;
};

struct EditorEars : ZrEditorReactor {
    explicit EditorEars(ZrDataItemHost& host) : host(host) { ZrEditorImp::zrEditorObj()->addReactor(this); }
    ~EditorEars() override { ZrEditorImp::zrEditorObj()->removeReactor(this); }

    void sysVarChanged(const wchar_t* name, bool success) override
    {
        host.tell([=](Panel& each) { each.sysVarChanged(name, success); });
    }
    void beginQuit() override
    {
        host.tell([](Panel& each) { each.beginQuit(); });
    }
    void quitWillStart() override
    {
        host.tell([](Panel& each) { each.quitWillStart(); });
    }
    void pickfirstModified() override
    {
        host.tell([](Panel& each) { each.pickfirstModified(); });
    }
    void viewChanged() override
    {
        host.tell([](Panel& each) { each.viewChanged(); });
    }
    void endDeepClone(ZrDbIdMapping& map) override
    {
        // The map goes by reference, so panels work with the very mapping of the running clone.
        host.tell([&](Panel& each) { each.endDeepClone(map); });
    }
    void commandEnded(const wchar_t* name) override
    {
        host.tell([=](Panel& each) { each.commandEnded(name); });
        // The command has already been told to the panels; only the comparison of plot styles
        // waits, until a later command ends with nothing typed ahead or a layout is switched.
        if (!ZrApAppImp::theApp()->hasTypedAhead()) // else nobody looks yet
            followPlotStyles();
    }
    void commandCancelled(const wchar_t* name) override
    {
        // Panels have no notice for cancelled or failed commands and hear of them as ended ones.
        commandEnded(name);
    } // it has changed things before
    void commandFailed(const wchar_t* name) override { commandEnded(name); }
    void layoutToBeSwitched(const wchar_t* from, const wchar_t* to) override
    {
        host.tell([=](Panel& each) { each.layoutToBeSwitched(from, to); });
    }
    void layoutSwitched(const wchar_t* name) override
    {
        host.tell([=](Panel& each) { each.layoutSwitched(name); });
        followPlotStyles();
    }

    // Nobody tells when a layout gets another table: dialogs, page setups and programs write into it.
    void followPlotStyles()
    {
        const ZrString now = host.getPlotHost().getCurrentActivePlotStyleTable();
        // The new name is stored before anyone is told, so a call from within a notice doesn't
        // report the same change again. The stored name starts empty, so the first table found
        // counts as a change.
        if (std::exchange(plotStyleTable, now) != now)
            host.tell([&](Panel& each) {
                each.plotStyleTableChanged(now, host.getPlotHost().getActiveLayoutId());
            });
    }
    ZrDataItemHost& host;
    ZrString plotStyleTable;
};

struct LayoutEars : ZrDbLayoutManagerReactor {
    explicit LayoutEars(ZrDataItemHost& host) : host(host) { zrdbLayoutManager()->addReactor(this); }
    ~LayoutEars() override { zrdbLayoutManager()->removeReactor(this); }

    void layoutRenamed(const wchar_t*, const wchar_t*, ZrDbObjectId layout) override
    {
        // CTAB holds the name of the current layout, so renaming that one changes the variable's
        // value. Other layouts are passed over.
        if (layout == host.getPlotHost().getActiveLayoutId())
            host.tell([](Panel& each) { each.sysVarChanged(L"CTAB", true); });
    }
    ZrDataItemHost& host;
};

struct UcsEars : ZrEdUcsReactor {
    explicit UcsEars(ZrDataItemHost& host) : host(host) { zredAddUcsReactor(this, true); }
    ~UcsEars() override { zredAddUcsReactor(this, false); }

    void currentUcsChanged() override
    {
        host.tell([](Panel& each) { each.currentUcsChanged(); });
    }
    ZrDataItemHost& host;
};

struct PreviewEars : ZrEdLivePreviewReactor {
    explicit PreviewEars(ZrDataItemHost& host) : host(host) { zredAddLivePreviewReactor(this); }
    ~PreviewEars() override { zredRemoveLivePreviewReactor(this); }

    Zorv::ErrorStatus onPreviewWillStart(const ZrApDocument* document) override
    {
        host.tell([=](Panel& each) { each.previewWillStart(document); });
        // Listening never holds a preview back.
        return Zorv::eOk;
    }
    void onPreviewEnded(const ZrApDocument* document) override
    {
        host.tell([=](Panel& each) { each.previewEnded(document); });
    }
    ZrDataItemHost& host;
};

ZrDataItemHost* theHost = nullptr;

// Panels stay as they are while something moves that would have to wait for them, or is only tried out.
bool isCalm()
{
    // Only the answer is wanted; the tool that OrbitInProgress hands out is ignored.
    CTool* orbit = nullptr;
    // All conditions must hold together. IPEIsActive stands in for an enabled user interface, so
    // panels keep following while it is true.
    return !OrbitInProgress(orbit) && !ViewportLockScope::isActive() &&
           (zredIsGUIEnabled() || IPEIsActive()) && !isDragged() && !isPreviewShown() &&
           !zredIsLivePreviewStarted();
}

void updateWhenIdle()
{
    // An idle message at a busy moment is dropped, not stored; a later one brings the update.
    if (isCalm())
        zredUpdateDataItems(false);
}
} // namespace

// Bundles the listeners so that the header needs none of their classes. Building it registers them
// all.
struct ZrDataItemHost::Ears {
    explicit Ears(ZrDataItemHost& host)
        : documents(host), editor(host), layouts(host), ucs(host), previews(host)
    {
    }
    DocumentEars documents;
    EditorEars editor;
    LayoutEars layouts;
    UcsEars ucs;
    PreviewEars previews;
};

// The ears only store the reference and register, as the host is still being built. m_reactors is
// declared before m_ears, so the list exists before the first ear and outlives the last.
ZrDataItemHost::ZrDataItemHost() : m_ears(std::make_unique<Ears>(*this)) {}
// Defined here because unique_ptr needs the complete Ears to delete it.
ZrDataItemHost::~ZrDataItemHost() = default;

ZrDataItemHost* ZrDataItemHost::GetDataItemHost()
{
    return theHost;
}

void ZrDataItemHost::addReactor(ZrDiHostReactor* reactor)
{
    if (reactor)
        m_reactors.add(reactor);
}

void ZrDataItemHost::removeReactor(ZrDiHostReactor* reactor)
{
    m_reactors.remove(reactor);
}

void ZrDataItemHost::tell(const std::function<void(ZrDiHostReactor&)>& notice)
{
    m_reactors.notify([&](ZrDiHostReactor* each) { notice(*each); });
}

void zredUpdateDataItems(bool force)
{
    if (theHost)
        theHost->tell([=](Panel& each) { each.update(force); });
}

// An expression at the prompt may have changed anything.
[[maybe_unused]] static const bool followsPrograms =
    programHasEnded.follow([] { zredUpdateDataItems(true); });

// Must be paired with stopDataItems: a second start in between would replace the host without
// deleting the first.
void startDataItems()
{
    theHost = new ZrDataItemHost;
    zredRegisterOnIdleWinMsg(updateWhenIdle);
}

void stopDataItems()
{
    zredRemoveOnIdleWinMsg(updateWhenIdle);
    // theHost is null before the destructor runs, so whoever asks for the host meanwhile finds
    // none instead of a half-destroyed one.
    delete std::exchange(theHost, nullptr);
}
