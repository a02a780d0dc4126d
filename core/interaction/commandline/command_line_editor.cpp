#include "commandline/ZrApCommandLineEditorImp.h"

#include <utility>

#include "application/ZrApAppImp.h"
#include "commandline/ZrApCommandLineHistoryImp.h"
#include "commandline/ZrApInputBufferImp.h"
#include "commandline/ZrApPromptAndInputImp.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "throat/CCmdThroat.h"

ZrApCommandLineManagerImp* ZrApCommandLineManagerImp::impCurrent()
{
    return getImp(ZrApCommandLineManager::current());
}

ZrApCommandLineManagerImp* ZrApCommandLineManagerImp::getImp(ZrApCommandLineManager* manager)
{
    return manager ? manager->m_imp.get() : nullptr;
}

ZrApCommandLineEditor* ZrApCommandLineManagerImp::activeCommandLineEditor() const
{
    const ZrApDocImpManager* const documents = ZrApDocImpManager::zrDocMgrObj();
    if (const ZrApDocImpDocument* const document = documents ? documents->curDocumentImp() : nullptr)
        return document->commandLineEditor();
    static ZrApCommandLineEditor* const withoutDocument =
        ZrApCommandLineEditorImp::createApiInstance(nullptr);
    return withoutDocument;
}

void ZrApCommandLineManagerImp::notifyActiveEditorChanged(const ZrApDocument* document)
{
    const auto* const imp = static_cast<const ZrApDocImpDocument*>(document);
    ZrApCommandLineEditor* editor = imp ? imp->commandLineEditor() : nullptr;
    if (!editor)
        editor = activeCommandLineEditor();
    m_reactors.notify2(&ZrApCommandLineManagerReactor::activeEditorChanged, m_self, editor);
}

void ZrApCommandLineManagerImp::setDockedVisibleLines(int lines)
{
    if (lines < 1 || lines == m_dockedVisibleLines)
        return;
    m_dockedVisibleLines = lines;
    m_reactors.notify1(&ZrApCommandLineManagerReactor::dockedVisibleLinesChanged, m_self);
}

bool ZrApCommandLineManagerImp::isCommandLineWindow(const void* nativeWindow) const
{
    return std::any_of(m_windows.begin(), m_windows.end(),
                       [&](const auto* window) { return window->windowHandle() == nativeWindow; });
}

// The first flush says that everything has changed.
ZrApCommandLineEditorImp::ZrApCommandLineEditorImp(ZrApCommandLineEditor* self, ZrApDocument* document)
    : m_self(self), m_document(document), m_pending{ZrApCommandLineEditor::kEverythingChanged, 0}
{
    m_promptAndInput = ZrApPromptAndInputImp::createApiInstance(self);
    m_history = ZrApCommandLineHistoryImp::createApiInstance(self);
}

ZrApCommandLineEditorImp::~ZrApCommandLineEditorImp()
{
    m_reactors.notify1(&ZrApCommandLineEditorReactor::goodbye, m_self);
    ZrApPromptAndInputImp::destroyApiInstance(m_promptAndInput);
    ZrApCommandLineHistoryImp::destroyApiInstance(m_history);
}

ZrApCommandLineEditor* ZrApCommandLineEditorImp::createApiInstance(ZrApDocument* document)
{
    const ZrApDocImpManager* const manager = ZrApDocImpManager::zrDocMgrObj();
    if (!document && manager && manager->documentCount() > 0)
        return nullptr;
    return new ZrApCommandLineEditor(document);
}

void ZrApCommandLineEditorImp::destroyApiInstance(ZrApCommandLineEditor*& editor)
{
    delete std::exchange(editor, nullptr);
}

ZrApCommandLineEditorImp* ZrApCommandLineEditorImp::getImp(const ZrApCommandLineEditor* editor)
{
    return editor ? editor->m_imp.get() : nullptr;
}

ZrApDocImpDocument* ZrApCommandLineEditorImp::getImpDocument() const
{
    return static_cast<ZrApDocImpDocument*>(m_document);
}

void ZrApCommandLineEditorImp::setInputSelectionChanged()
{
    m_pending.flags |= ZrApCommandLineEditor::kSelectionChanged;
    if (!(m_pending.flags & ZrApCommandLineEditor::kContentChanged))
        flush();
}

void ZrApCommandLineEditorImp::flush()
{
    if (!m_pending.flags || !m_history)
        return;
    auto* const history = ZrApCommandLineHistoryImp::getImp(m_history);
    m_pending.linesAdded = history->linesAdded();
    m_reactors.notify2(&ZrApCommandLineEditorReactor::changed, m_self, &std::as_const(m_pending));
    m_pending.flags = ZrApCommandLineEditor::kNoChange;
    history->flushLinesAdded();
}

// ---- What is typed

void ZrApCommandLineEditorImp::echo(wchar_t character)
{
    m_promptAndInput->echo(character);
}

void ZrApCommandLineEditorImp::echo(const wchar_t* text, int n)
{
    m_promptAndInput->echo(text, n);
}

void ZrApCommandLineEditorImp::onKeyDownReceived(unsigned key, unsigned data, short flags)
{
    if (ZrApInputBufferImp* const line = ZrApInputBufferImp::getImp(m_promptAndInput->inputBuffer()))
        line->onKeyDownReceived(key, data, flags);
}

ZrString ZrApCommandLineEditorImp::text() const
{
    return m_promptAndInput->inputBuffer()->text();
}

static ZrApCommandLineEditor* commandLineOf(const ZrApDocImpDocument* document)
{
    ZrApCommandLineEditor* const editor = document ? document->commandLineEditor() : nullptr;
    return editor ? editor : ZrApCommandLineManager::current()->activeCommandLineEditor();
}

ZrApCommandLineEditor* commandLineOf(const CCmdThroat& throat)
{
    return commandLineOf(throat.GetZrDocument());
}

ZrApInputBufferImp* typedTextOf(const CCmdThroat& throat)
{
    const ZrApCommandLineEditor* const editor = commandLineOf(throat);
    return editor ? ZrApInputBufferImp::getImp(editor->promptAndInput()->inputBuffer()) : nullptr;
}

[[maybe_unused]] static const bool isTypedOn = [] {
    promptLineOf = [](const ZrApDocImpDocument* document) -> PromptLine* {
        return ZrApCommandLineEditorImp::getImp(commandLineOf(document));
    };
    return true;
}();
