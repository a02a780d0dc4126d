/*
 * Builds the objects that the whole editor shares and takes them down again. initZrEd declares the
 * classes, then makes the command stack, the services, the editor and the document manager, and
 * enters them in registries by name; killZrEd undoes this and also runs from the destructor. The
 * registries are given plain pointers, so a name has to be removed before its object is deleted.
 * initializeZrRxDll stands apart and gives the runtime its way back into the editor.
 */
#include "start/ZrEdMain.h"

#include "application/say.h"
#include "application/ZrApAppImp.h"
#include "commandloop/context_menus.h"
#include "commandloop/main_thread_tasks.h"
#include "commandloop/ZrEdServices.h"
#include "commandloop/ZrEdUIContext.h"
#include "coordinates/diesel.h"
#include "database/editor_hooks.h"
#include "database/losses.h"
#include "display/display_queue.h"
#include "display/partial_regeneration.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "hatch/hatch_following.h"
#include "notices/editor_notices.h"
#include "notices/ZrEditorImp.h"
#include "opening/ZrEdDocManager.h"
#include "programs/shell_commands.h"
#include "programs/web_pages.h"
#include "references/ZrApLongTransactionManager.h"
#include "regeneration/highlight.h"
#include "regeneration/layer_colours.h"
#include "regeneration/plot_queries.h"
#include "registry/application_entry.h"
#include "registry/command_iterators.h"
#include "registry/command_registry.h"
#include "registry/ZrEdCommandReactor.h"
#include "requests/ZrEdInputProcessorExtension.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "runtime/start.h"
#include "runtime/ZrRxDictionary.h"
#include "settings/preference_block.h"
#include "start/file_names.h"
#include "start/private/undo_services.h"
#include "text/annotation_following.h"
#include "throat/lisp_context.h"
#include "throat/lisp_requests.h"
#include "throat/ZrImpTransactionManager.h"
#include "viewports/annotation_scale.h"

namespace
{

// The names are used for entering in initZrEd and for removing in killZrEd, and both must agree.
constexpr const wchar_t* CommandsName = L"ZORV_REGISTERED_COMMANDS";
constexpr const wchar_t* ServicesName = L"ZrEdServices";
constexpr const wchar_t* LongTransactionsName = L"ZrApLongTransactionManager";

// Lives from the end of initZrEd to the end of killZrEd, where it is the last to go.
std::unique_ptr<ZrApImpLongTransactionManager> longTransactions;

void createClasses()
{
    ZrEdCommandStackReactor::rxInit();
    ZrEdCommand::rxInit();
    ZrEdImpCommand::rxInit();
    ZrEdServices::rxInit();
    ZrEdImpService::rxInit();
    ZrEdCommandStack::rxInit();
    ZrEdImpCommandStack::rxInit();
    ZrEdCommandIterator::rxInit();
    ZrEdImpCommandIterator::rxInit();
    ZrEditorReactor::rxInit();
    ZrEditorReactorEx::rxInit();
    ZrEditorReactor3ForScript::rxInit();
    ZrEditor::rxInit();
    ZrEditorImp::rxInit();
    ZrTransactionManager::rxInit();
    ZrImpTransactionManager::rxInit();
    ZrEdInputProcessorExtension::rxInit();
    ZrEdUIContext::rxInit();
    ZrEdUiContextAttribute::rxInit();
    ZrApDocument::rxInit();
    ZrApDocImpDocument::rxInit();
    ZrApDocumentIterator::rxInit();
    ZrApDocManager::rxInit();
    ZrApDocImpManager::initRxClasses();
    ZrApLongTransactionReactor::rxInit();
    ZrApLongTransactionManager::rxInit();
    ZrApImpLongTransactionManager::rxInit();
    // Has to come after the rxInit of each class, since it links the classes that are declared by
    // then. A new class belongs above this line.
    zrrxBuildClassHierarchy();
}

// Drawings know no editor; they call these when something changes.
void listenToDrawings(bool listen)
{
    constexpr auto tellOfMainThread = [](const ZrString& text) {
        if (ZrApAppImp::theApp()->isMainThread()) // workers have nothing to say
            tellLoss(text);
    };
    // The plus turns the lambda into a plain function pointer, which the choice against nullptr
    // needs.
    zrdbLossesAreTold(listen ? +tellOfMainThread : nullptr);
    ZrDbEditorHooks& hooks = zrdbEditorHooks();
    hooks.systemVariableWillChange = listen ? zredSendSysVarWillChange : nullptr;
    // Cleared in both cases and set again below when listening, which is why the other branch
    // doesn't name it.
    hooks.systemVariableChanged = nullptr;
    if (listen) {
        // The queue takes an array and a count, so the one entity is passed by its address with a
        // count of 1.
        hooks.queueGraphicsUpdate = [](ZrDbObjectId entity) { queueGraphicsUpdate(&entity, 1); };
        hooks.systemVariableChanged = [](const wchar_t* name, bool success) {
            noteOtherChange();
            zredSendSysVarChanged(name, success);
        };
        hooks.isAlongSearchPath = isAlongSearchPath;
        hooks.queueErasure = queueErasure;
        hooks.blockChanged = blockHasChanged;
        // All of these are called for each changed record, whatever table it belongs to.
        hooks.symbolChanged = [](ZrDbObjectId record) {
            noteOtherChange();
            layersChanged(record);
            recordChanged(record);
        };
        hooks.highlight = highlightEntity;
        hooks.variableText = dieselVariable;
        hooks.dateText = dieselDate;
        // Asked anew each time, so a change of FIELDDISPLAY takes effect at once, and fields
        // aren't shown as such while drawing for the plotter.
        hooks.showsFields = [] { return !drawsForPlotter && prefs().FIELDDISPLAY != 0; };
        hooks.viewsTurn = [] { return prefs().VPROTATEASSOC != 0; };
        hooks.mostHatchLines = [] { return static_cast<int>(prefs().HPMAXLINES); };
        hooks.hatchBoundaryChanged = followBoundaryLater;
        hooks.followedWillChange = keepFollowedAsItWas;
        hooks.followedHasMoved = keepFollowedMove;
        hooks.followedShowsOthers = keepFollowedRemade;
        hooks.scaleInUse = annotationScaleInUse;
    } else {
        // A hook that is set above needs its line here too. Otherwise drawings would go on calling
        // into an editor that killZrEd is taking apart.
        hooks.queueGraphicsUpdate = nullptr;
        hooks.queueErasure = nullptr;
        hooks.blockChanged = nullptr;
        hooks.symbolChanged = nullptr;
        hooks.highlight = nullptr;
        hooks.isAlongSearchPath = nullptr;
        hooks.variableText = nullptr;
        hooks.dateText = nullptr;
        hooks.showsFields = nullptr;
        hooks.viewsTurn = nullptr;
        hooks.mostHatchLines = nullptr;
        hooks.hatchBoundaryChanged = nullptr;
        hooks.followedWillChange = nullptr;
        hooks.followedHasMoved = nullptr;
        hooks.followedShowsOthers = nullptr;
        hooks.scaleInUse = nullptr;
    }
}

// What the runtime asks about the programs that modules bring.
class EditorHooks : public zrrxZorvHookData
{
public:
    // The colons in front are needed: without them a method would call itself rather than the
    // function of the same name.
    void relGApp() override { ::relGApp(); }
    RxZDSAppTableEntryType* getGApp() override { return ::getGApp(); }
    RxZDSAppTableEntryType* setGApp(RxZDSAppTableEntryType* entry) override { return ::setGApp(entry); }
    RxZDSAppTableEntryType* entryOf(ZrRxGenHand& module) override { return ::entryOf(module); }
    void releaseCmdObjects(ZrRxGenHand* module) override { ReleaseCmdObjects(module); }
    bool pendingCmdTokens() override { return zredPendingCmdCTokens(); }
};

} // namespace

void initializeZrRxDll()
{
    // Static, so that the pointer given to the runtime stays valid after this function has
    // returned.
    static EditorHooks hooks;
    initializeZrRx(&hooks);
}

ZrEdMain::ZrEdMain() = default;

ZrEdMain::~ZrEdMain()
{
    killZrEd();
}

void ZrEdMain::initZrEd()
{
    // The classes come first, as the objects made below are instances of them.
    createClasses();
    ZrRxDictionary* registry = zrrxSysRegistry();

    m_commands = std::make_unique<ZrEdImpCommandStack>();
    registry->atPut(CommandsName, m_commands.get());
    setCommandRegistry(m_commands.get());
    initPgpShellCommands(); // the alias files have been read already
    addPageCommands();
    m_services = std::make_unique<ZrEdImpService>();
    // Without a service dictionary the services exist but can't be found by name, and killZrEd
    // allows for that in the same way.
    if (auto* services = zr::registered<ZrRxDictionary>(L"ServiceDictionary"))
        services->atPut(ServicesName, m_services.get());

    auto* editor = new ZrEditorImp;
    // The reactors that were registered with the database's event object move to the editor before
    // anybody can reach it. It then stands under both names, so a lookup of ZrRxEvent finds the
    // same object as one of ZrEditor.
    editor->takeOverReactors(*ZrDbEventImp::zrDbEventObj());
    ZrEditorImp::setZrEditorObj(editor);
    registry->atPut(L"ZrEditor", editor);
    registry->atPut(L"ZrRxEvent", editor);

    listenToDrawings(true);
    serveUndo();
    startMainThreadTasks();

    // Owned through the manager pointer that is set next; killZrEd fetches it from there and
    // deletes it.
    auto* documents = new ZrEdDocManager;
    ZrApDocImpManager::setZrDocMgrObj(documents);
    registry->atPut(L"ZrApDocManager", documents);
    longTransactions = std::make_unique<ZrApImpLongTransactionManager>();
    longTransactions->initClassFilters();
    registry->atPut(LongTransactionsName, longTransactions.get());
}

// Nobody may find by name what is gone, so names go first. Commands end before the documents, on whose stacks
// they stand.
void ZrEdMain::killZrEd()
{
    // The command stack shows whether there is anything to take down. A call without initZrEd
    // before it, or the destructor after an explicit call, does nothing.
    if (!m_commands)
        return;
    // Goes first, so that changes in drawings no longer reach objects that are about to be
    // deleted.
    listenToDrawings(false);
    if (ZrRxDictionary* registry = zrrxSysRegistry())
        for (const wchar_t* name :
             {L"ZrEditor", L"ZrRxEvent", L"ZrApDocManager", LongTransactionsName, CommandsName})
            registry->remove(name);
    if (auto* services = zr::registered<ZrRxDictionary>(L"ServiceDictionary"))
        services->remove(ServicesName);

    // The shared pointer is cleared before the stack it points to is destroyed.
    setCommandRegistry(nullptr);
    m_commands.reset();
    ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    // Cleared before the deletion, so that code which asks for the manager while it is being
    // destroyed gets null and not a half-destroyed object. The editor is handled the same way
    // below.
    ZrApDocImpManager::setZrDocMgrObj(nullptr);
    delete documents;
    m_services.reset();
    // The editor outlasts the document manager, so it can still be reached while the documents go.
    ZrEditorImp* editor = ZrEditorImp::zrEditorObj();
    ZrEditorImp::setZrEditorObj(nullptr);
    delete editor;
    longTransactions.reset();
}
