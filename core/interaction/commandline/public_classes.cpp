// The public classes hand each call to what stands behind them.
#include "application/ZrApApp.h"
#include "commandline/recalled_values.h"
#include "commandline/ZrApCommandLineEditorImp.h"
#include "commandline/ZrApCommandLineHistoryImp.h"
#include "commandline/ZrApInputBufferImp.h"
#include "commandline/ZrApPromptAndInputImp.h"
#include "pal/View.h"

// The implementation gets this while m_imp is still unset, so its constructor may keep the pointer
// but must not call back into functions that go through m_imp.
ZrApCommandLineManager::ZrApCommandLineManager() : m_imp(std::make_unique<ZrApCommandLineManagerImp>(this)) {}

// Written here and not in the class, because std::unique_ptr can delete the implementation only
// where its type is complete. The same holds for the other destructors below.
ZrApCommandLineManager::~ZrApCommandLineManager() = default;

ZrApCommandLineManager* ZrApCommandLineManager::current()
{
    // Built at the first call and destroyed at program end; initialization of a local static is
    // thread-safe, later calls on the manager are not protected by it.
    static ZrApCommandLineManager manager;
    return &manager;
}

ZrApCommandLineEditor* ZrApCommandLineManager::activeCommandLineEditor() const
{
    return m_imp->activeCommandLineEditor();
}

void ZrApCommandLineManager::addReactor(ZrApCommandLineManagerReactor* reactor)
{
    // The reactor is handed on as a bare pointer; this class does not take it over, so whoever
    // added it also takes it out with removeReactor().
    m_imp->m_reactors.add(reactor);
}

void ZrApCommandLineManager::removeReactor(ZrApCommandLineManagerReactor* reactor)
{
    m_imp->m_reactors.remove(reactor);
}

void ZrApCommandLineManager::setDockedVisibleLines(int lines)
{
    // A new value goes through a function of the implementation, while reading takes the field
    // directly; writing the field from here would bypass whatever that function does besides.
    m_imp->setDockedVisibleLines(lines);
}

int ZrApCommandLineManager::dockedVisibleLines() const
{
    return m_imp->m_dockedVisibleLines;
}

void ZrApCommandLineManager::addCommandLineWindow(IZrApCommandLineWindow* window)
{
    // Null and windows already listed are passed over, so each window added here stands in the
    // list once.
    if (window && !m_imp->m_windows.contains(window))
        m_imp->m_windows.append(window);
}

void ZrApCommandLineManager::removeCommandLineWindow(IZrApCommandLineWindow* window)
{
    // Removing the first match is enough, because addCommandLineWindow() lets no window in twice.
    m_imp->m_windows.removeFirst(window);
}

const ZrArray<IZrApCommandLineWindow*>& ZrApCommandLineManager::commandLineWindows() const
{
    // This is the list itself and not a copy: adding or removing a window while a caller walks
    // through it can invalidate the caller's iterators.
    return m_imp->m_windows;
}

bool ZrApCommandLineManager::isCommandLineWindow(
    const Quenlark::Zorvexa::PAL::WindowingSystem::WindowHandle& window) const
{
    // The implementation works with native window pointers, so the platform handle is unwrapped at
    // this border.
    return m_imp->isCommandLineWindow(window.rawNativePtr());
}

void ZrApCommandLineManager::setTextWindow(IZrApCommandLineTextWindow* window)
{
    // The former pointer is simply replaced and not deleted here; null leaves no text window.
    m_imp->m_textWindow = window;
}

IZrApCommandLineTextWindow* ZrApCommandLineManager::textWindow() const
{
    return m_imp->m_textWindow;
}

void ZrApCommandLineManager::setAutoCompleteDynamicInputUI(IZrApAutoCompleteUI* ui)
{
    // The manager owns the interface object: reset() deletes the former one, and null just removes
    // it. Without the test, setting the same object again would delete it and leave a dangling
    // pointer behind.
    if (ui != m_imp->m_autoComplete.get())
        m_imp->m_autoComplete.reset(ui);
}

IZrApAutoCompleteUI* ZrApCommandLineManager::autoCompleteDynamicInputUI() const
{
    // Ownership stays with the manager; the pointer is good until another object is set.
    return m_imp->m_autoComplete.get();
}

ZrApCommandLineEditor::ZrApCommandLineEditor(ZrApDocument* document)
    : m_imp(std::make_unique<ZrApCommandLineEditorImp>(this, document))
{
}

ZrApCommandLineEditor::~ZrApCommandLineEditor() = default;

ZrApCommandLineHistory* ZrApCommandLineEditor::history() const
{
    return m_imp->history();
}

ZrApPromptAndInput* ZrApCommandLineEditor::promptAndInput() const
{
    return m_imp->promptAndInput();
}

ZrApDocument* ZrApCommandLineEditor::document() const
{
    return m_imp->document();
}

void ZrApCommandLineEditor::addReactor(ZrApCommandLineEditorReactor* reactor)
{
    m_imp->addReactor(reactor);
}

void ZrApCommandLineEditor::removeReactor(ZrApCommandLineEditorReactor* reactor)
{
    m_imp->removeReactor(reactor);
}

ZrApPromptAndInput::ZrApPromptAndInput(ZrApCommandLineEditor* editor)
    : m_imp(std::make_unique<ZrApPromptAndInputImp>(this, editor))
{
}

ZrApPromptAndInput::~ZrApPromptAndInput() = default;

void ZrApPromptAndInput::addReactor(ZrApPromptAndInputReactor* reactor)
{
    m_imp->addReactor(reactor);
}

void ZrApPromptAndInput::removeReactor(ZrApPromptAndInputReactor* reactor)
{
    m_imp->removeReactor(reactor);
}

void ZrApPromptAndInput::echo(wchar_t character)
{
    m_imp->echo(character);
}

void ZrApPromptAndInput::echo(const wchar_t* text, int count)
{
    // The length travels with the text as count, apart from the overload for a single character.
    m_imp->echo(text, count);
}

bool ZrApPromptAndInput::echoAfterInput() const
{
    return m_imp->echoAfterInput();
}

void ZrApPromptAndInput::setEchoAfterInput(bool after)
{
    m_imp->setEchoAfterInput(after);
}

ZrString ZrApPromptAndInput::text() const
{
    return m_imp->text();
}

int ZrApPromptAndInput::length() const
{
    return m_imp->length();
}

int ZrApPromptAndInput::position() const
{
    return m_imp->position();
}

int ZrApPromptAndInput::selectPosition() const
{
    return m_imp->selectPosition();
}

ZrString ZrApPromptAndInput::prompt() const
{
    return m_imp->prompt();
}

int ZrApPromptAndInput::promptKeywordsStringStart() const
{
    return m_imp->promptKeywordsStringStart();
}

int ZrApPromptAndInput::promptKeywordsStringLength() const
{
    return m_imp->promptKeywordsStringLength();
}

const ZrArray<ZrString>& ZrApPromptAndInput::getPromptKeywords() const
{
    // Callers get a reference and not a copy, so whoever needs the words after the prompt has
    // changed must copy them first.
    return m_imp->getPromptKeywords();
}

ZrString ZrApPromptAndInput::getPromptDefault() const
{
    return m_imp->getPromptDefault();
}

int ZrApPromptAndInput::promptOptions(ZrArray<ZrString>* options) const
{
    // A result of -1 says that the prompt has no option marks, which differs from 0, marks with
    // nothing between them and an array that was empty before.
    return m_imp->promptOptions(options);
}

bool ZrApPromptAndInput::promptDefaultOptions(ZrString* option) const
{
    // Test the result and not the text: on false, option may be unchanged or may have been
    // overwritten with an empty text.
    return m_imp->promptDefaultOptions(option);
}

ZrApInputBuffer* ZrApPromptAndInput::inputBuffer() const
{
    return m_imp->inputBuffer();
}

ZrApCommandLineEditor* ZrApPromptAndInput::commandLineEditor() const
{
    return m_imp->commandLineEditor();
}

void ZrApPromptAndInput::clearCurrentInput()
{
    m_imp->clearCurrentInput();
}

ZrApInputBuffer::ZrApInputBuffer(ZrApPromptAndInput* owner)
    : m_imp(std::make_unique<ZrApInputBufferImp>(this, owner))
{
}

ZrApInputBuffer::~ZrApInputBuffer() = default;

void ZrApInputBuffer::addReactor(ZrApInputBufferReactor* reactor)
{
    m_imp->addReactor(reactor);
}

void ZrApInputBuffer::removeReactor(ZrApInputBufferReactor* reactor)
{
    m_imp->removeReactor(reactor);
}

bool ZrApInputBuffer::routeMessageQueue(void* window, unsigned message, unsigned long long wParam,
                                        long long lParam, long long& result)
{
    // Two answers come back: the return value, and result, which is filled through the reference.
    return m_imp->routeMessageQueue(window, message, wParam, lParam, result);
}

bool ZrApInputBuffer::onCharQueue(void* window, unsigned character, unsigned repeat, unsigned flags)
{
    return m_imp->onCharQueue(window, character, repeat, flags);
}

bool ZrApInputBuffer::onKeyDownQueue(void* window, unsigned key, unsigned repeat, unsigned flags)
{
    return m_imp->onKeyDownQueue(window, key, repeat, flags);
}

bool ZrApInputBuffer::onSysKeyDownQueue(void* window, unsigned key, unsigned repeat, unsigned flags)
{
    return m_imp->onSysKeyDownQueue(window, key, repeat, flags);
}

void ZrApInputBuffer::replaceInputQueue(const wchar_t* text)
{
    m_imp->replaceInputQueue(text);
}

void ZrApInputBuffer::onSetPositionQueue(void* window, int position)
{
    m_imp->onSetPositionQueue(window, position);
}

void ZrApInputBuffer::onSetSelectedTextQueue(void* window, int start, int end)
{
    m_imp->onSetSelectedTextQueue(window, start, end);
}

void ZrApInputBuffer::setEatNextCharQueue(int count)
{
    m_imp->setEatNextCharQueue(count);
}

bool ZrApInputBuffer::eatNextCharQueue() const
{
    return m_imp->eatNextCharQueue();
}

bool ZrApInputBuffer::doAutoComplete(const ZrString& typed, ZrString& result)
{
    // The completed text comes back through result, and the return value tells how the attempt
    // went.
    return m_imp->doAutoComplete(typed, result);
}

ZrString ZrApInputBuffer::initialAbbrev() const
{
    return m_imp->initialAbbrev();
}

void ZrApInputBuffer::setInitialAbbrev(const wchar_t* text)
{
    m_imp->setInitialAbbrev(text);
}

ZrApPromptAndInput* ZrApInputBuffer::promptAndInput() const
{
    return m_imp->promptAndInput();
}

bool ZrApInputBuffer::executeKeyword(const wchar_t* text)
{
    return m_imp->executeKeyword(text);
}

bool ZrApInputBuffer::parseKeywordForExecute(const ZrString& text, ZrString& keyword) const
{
    // Called on the class and not on m_imp, so the outcome depends on the text alone and not on
    // what this buffer holds.
    return ZrApInputBufferImp::parseKeywordForExecute(text, keyword);
}

ZrString ZrApInputBuffer::text() const
{
    return m_imp->text();
}

int ZrApInputBuffer::position() const
{
    return m_imp->position();
}

int ZrApInputBuffer::selectPosition() const
{
    return m_imp->selectPosition();
}

bool ZrApInputBuffer::isEmpty() const
{
    return m_imp->isEmpty();
}

int ZrApInputBuffer::length() const
{
    return m_imp->length();
}

bool ZrApInputBuffer::isPositionEnd() const
{
    return m_imp->isPositionEnd();
}

bool ZrApInputBuffer::isPositionHome() const
{
    return m_imp->isPositionHome();
}

bool ZrApInputBuffer::isInsertOn() const
{
    // This is asked of ZrInputBuffer and not of m_imp, unlike the other questions about the buffer
    // here.
    return ZrInputBuffer::isInsertOn();
}

bool ZrApInputBuffer::isSelecting() const
{
    return m_imp->isSelecting();
}

void ZrApInputBuffer::setSelecting(bool selecting)
{
    m_imp->setSelecting(selecting);
}

bool ZrApInputBuffer::hasSelection() const
{
    return m_imp->hasSelection();
}

ZrString ZrApInputBuffer::beforeSelection() const
{
    return m_imp->beforeSelection();
}

ZrString ZrApInputBuffer::selection() const
{
    return m_imp->selection();
}

ZrString ZrApInputBuffer::afterSelection() const
{
    return m_imp->afterSelection();
}

ZrApCommandLineHistory::ZrApCommandLineHistory(ZrApCommandLineEditor* editor)
    : m_imp(std::make_unique<ZrApCommandLineHistoryImp>(this, editor))
{
}

ZrApCommandLineHistory::~ZrApCommandLineHistory() = default;

ZrApCommandLineEditor* ZrApCommandLineHistory::commandLineEditor() const
{
    return m_imp->commandLineEditor();
}

ZrApDocument* ZrApCommandLineHistory::document() const
{
    return m_imp->document();
}

void ZrApCommandLineHistory::addReactor(ZrApCommandLineHistoryReactor* reactor)
{
    m_imp->addReactor(reactor);
}

void ZrApCommandLineHistory::removeReactor(ZrApCommandLineHistoryReactor* reactor)
{
    m_imp->removeReactor(reactor);
}

bool ZrApCommandLineHistory::logFileOn() const
{
    // The answer is whether the line store has its log file open, so no second flag has to be kept
    // in step with it.
    return m_imp->lineDb().logFileIsOpen();
}

void ZrApCommandLineHistory::setLogFileOn(bool on)
{
    m_imp->setLogFileOn(on);
}

ZrString ZrApCommandLineHistory::logFileName()
{
    return m_imp->logFileName();
}

void ZrApCommandLineHistory::setLogFileName(const wchar_t* name)
{
    m_imp->setLogFileName(name);
}

int ZrApCommandLineHistory::maxLineCount() const
{
    // The limit is read from the class and so is not tied to this one history, though setting it
    // goes through m_imp.
    return ZrApCommandLineHistoryImp::maxLineCount();
}

void ZrApCommandLineHistory::setMaxLineCount(int count)
{
    m_imp->setMaxLineCount(count);
}

int ZrApCommandLineHistory::lineLengthWrap() const
{
    // Read straight from the line store, while a new width goes through the implementation and not
    // directly into the store.
    return m_imp->lineDb().wrapWidth();
}

void ZrApCommandLineHistory::setLineLengthWrap(int width)
{
    m_imp->setLineLengthWrap(width);
}

ZrString ZrApCommandLineHistory::lastNonEmptyLine() const
{
    return m_imp->lineDb().lastNonEmptyLine();
}

int ZrApCommandLineHistory::lineCount() const
{
    return m_imp->lineDb().lineCount();
}

ZrString ZrApCommandLineHistory::line(int index) const
{
    // The index is passed on unchecked; its range is a matter for the line store, whose
    // lineCount() gives the number of lines.
    return m_imp->lineDb().GetLine(index);
}

int ZrApCommandLineHistory::linesAdded() const
{
    return m_imp->linesAdded();
}

ZrArray<ZrString> ZrApCommandLineHistory::getContents() const
{
    // The lines come back by value, so the caller's array does not change when the history grows.
    return m_imp->lineDb().getContents(-1, -1, -1, -1, false);
}

ZrApCommandLineInputHistory* ZrApCommandLineHistory::inputHistory()
{
    return m_imp->inputHistory();
}

ZrApCommandLineInputHistory::ZrApCommandLineInputHistory(ZrApCommandLineHistory* history)
    : m_imp(std::make_unique<ZrApCommandLineInputHistoryImp>(this, history))
{
}

ZrApCommandLineInputHistory::~ZrApCommandLineInputHistory() = default;

void ZrApCommandLineInputHistory::move(int steps)
{
    m_imp->move(steps);
}

void ZrApCommandLineInputHistory::reset()
{
    m_imp->reset();
}

ZrString ZrApCommandLineInputHistory::current() const
{
    return m_imp->current();
}

void ZrApCommandLineInputHistory::enter(const ZrString& text)
{
    m_imp->enter(text);
}

ZrApCommandLineHistory* ZrApCommandLineInputHistory::history() const
{
    return m_imp->history();
}

int ZrApCommandLineInputHistory::itemCount() const
{
    // The items come from the recalled values of the document and not from m_imp. The list is
    // built anew at each call, so an index is good only until another answer is remembered or
    // another prompt opens.
    return zrpiItemCount();
}

ZrString ZrApCommandLineInputHistory::itemLabel(int index) const
{
    // An index outside the list gives an empty label.
    return zrpiItemLabel(index);
}

void ZrApCommandLineInputHistory::executeItem(int index)
{
    // What is sent is the exact text of the item, which may have more digits than its label.
    zrpiExecuteItem(index);
}

ZrApCommandLineEditor* ZrApApp::activeCommandLineEditor()
{
    // The first call also creates the manager, if nothing has asked for it before.
    return ZrApCommandLineManager::current()->activeCommandLineEditor();
}
