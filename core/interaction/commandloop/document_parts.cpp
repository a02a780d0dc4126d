/*
 * Supplies a document with its input points, command line, view and throat, behind the
 * DocumentParts interface. A factory set while the program loads makes one Parts object for a
 * document. The make and end methods come in pairs, and the getters between them can give null.
 * Throats aren't kept here: they belong to the command processor, which is looked up at each call.
 * The questions about quiet and running commands are answered from that throat and from the
 * command stack.
 */
#include "application/ZrApAppImp.h"
#include "commandline/ZrApCommandLineEditorImp.h"
#include "documents/DocumentParts.h"
#include "documents/ZrApDocImpDocument.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "throat/CCmdThroat.h"
#include "throat/command_processors.h"
#include "throat/command_state.h"
#include "throat/CommandProcessor.h"
#include "throat/running_commands.h"
#include "undo/ZrDocUndoController.h"
#include "viewports/ZrViewport.h"
#include "window/ZrApView.h"
#include "window/ZrApViewImp.h"

namespace
{
class Parts : public DocumentParts
{
public:
    explicit Parts(ZrApDocImpDocument& document) : m_document(document)
    {
        m_inputPoints.setDocument(&document);
    }

    ZrEdInputPointManager* inputPointManager() override { return &m_inputPoints; }
    ZrEdImpInputPointManager* inputPointManagerImp() override { return &m_inputPoints; }

    void makeCommandLine() override
    {
        m_commandLine = ZrApCommandLineEditorImp::createApiInstance(&m_document);
    }
    void showCommandLine() override
    {
        // Without a manager there is nobody to tell, and nothing is shown.
        if (ZrApCommandLineManagerImp* const manager = ZrApCommandLineManagerImp::impCurrent())
            manager->notifyActiveEditorChanged(&m_document);
    }
    void endCommandLine() override { ZrApCommandLineEditorImp::destroyApiInstance(m_commandLine); }
    ZrApCommandLineEditor* commandLine() const override { return m_commandLine; }

    IZrRgTimerHost* makeView() override
    {
        m_view = std::make_unique<ZrApView>(&m_document);
        // The view's implementation serves as the timer host, so it is valid only until endView().
        return viewImp();
    }
    std::shared_ptr<ZrViewport> makeSheet() override { return std::make_shared<ZrViewport>(); }
    void endView() override { m_view.reset(); }
    ZrApView* view() const override { return m_view.get(); }
    ZrApViewImp* viewImp() const override { return m_view ? ZrApViewImp::getImp(m_view.get()) : nullptr; }

    CCmdThroat* throat() const override
    {
        // A document without a processor has no throat; callers get null.
        const CommandProcessor* const commands = processor();
        return commands ? commands->cmdThroat() : nullptr;
    }
    CCmdThroat* makeThroat() override
    {
        CommandProcessor* const commands = processor();
        return commands ? commands->CreateCmdThroat(&m_document) : nullptr;
    }
    void endThroat() override
    {
        if (CommandProcessor* const commands = processor())
            commands->DeleteCmdThroat();
    }

    // Quiet means that a throat exists, that it is idle by the chosen measure, and that the
    // program's windows are enabled. Without a throat the answer is false.
    bool isQuiescent(bool forTransparentCommand) const override
    {
        const CCmdThroat* const commands = throat();
        return commands &&
               (forTransparentCommand ? commands->IsCmdThroatQuiescentForTransparentCommand()
                                      : commands->IsCmdThroatQuiescent()) &&
               ZrApAppImp::theApp()->isGUIEnabled();
    }
    bool isCommandInputInactive() const override
    {
        constexpr int commandOrDialog = 0x21;
        const CCmdThroat* const commands = throat();
        // True only while the main loop waits for a command: there has to be an open input
        // request, and nothing may be running. The test for the throat comes first, since the
        // later ones use it.
        return commands && m_inputPoints.calledFromMainCmdLoop() &&
               !(zredCommandActive() & commandOrDialog) && commands->inputRequest() &&
               commands->IsCmdThroatQuiescent();
    }
    ZrString runningCommand() const override
    {
        ZrString name;
        getCurrentCommandFor(&m_document, name);
        return name;
    }
    bool pansOrZooms() const override
    {
        // Goes by the global name, so it works in any language of the program. An item on the
        // stack can be without a command, hence the second test.
        const CommandStackItem* const item = GetCurrentCommand(m_document.globals());
        return item && item->command() &&
               (ZrDocUndoController::isZoomCommand(item->globalName(), {}) ||
                ZrDocUndoController::isPanCommand(item->globalName(), {}));
    }

private:
    // A reference, so this object must not outlive its document.
    ZrApDocImpDocument& m_document;
    ZrEdImpInputPointManager m_inputPoints;
    // A plain pointer, because createApiInstance() and destroyApiInstance() make and end it, not
    // this class.
    ZrApCommandLineEditor* m_commandLine = nullptr;
    std::unique_ptr<ZrApView> m_view;

    // Not stored, since a push or pop of processors would leave an old pointer behind. It can be
    // null.
    CommandProcessor* processor() const { return GetCommandProcessor(m_document.globals()); }
};

// The initializer runs for its side effect: it sets the factory, which has to be there before the
// first document asks for its parts.
[[maybe_unused]] const bool makesParts = [] {
    makeDocumentParts = [](ZrApDocImpDocument& document) -> std::unique_ptr<DocumentParts> {
        return std::make_unique<Parts>(document);
    };
    return true;
}();
} // namespace
