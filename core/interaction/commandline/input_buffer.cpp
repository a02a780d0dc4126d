#include <utility>

#include "application/alerts.h"
#include "application/ZrDocGlobals.h"
#include "commandline/ZrApAutoCompleteList.h"
#include "commandline/ZrApCommandLineHistoryImp.h"
#include "commandline/ZrApInputBufferImp.h"
#include "commandline/ZrApPromptAndInputImp.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "requests/TypedNesting.h"
#include "throat/command_state.h"
#include "throat/lisp_requests.h"

ZrApInputBufferImp::ZrApInputBufferImp(ZrApInputBuffer* self, ZrApPromptAndInput* owner)
    : m_self(self), m_promptAndInput(owner)
{
}

ZrApInputBufferImp::~ZrApInputBufferImp() = default;

ZrApInputBuffer* ZrApInputBufferImp::createApiInstance(ZrApPromptAndInput* owner)
{
    return owner ? new ZrApInputBuffer(owner) : nullptr;
}

void ZrApInputBufferImp::destroyApiInstance(ZrApInputBuffer*& buffer)
{
    delete std::exchange(buffer, nullptr);
}

ZrApInputBufferImp* ZrApInputBufferImp::getImp(const ZrApInputBuffer* buffer)
{
    return buffer ? buffer->m_imp.get() : nullptr;
}

ZrApDocument* ZrApInputBufferImp::document() const
{
    return m_promptAndInput->commandLineEditor()->document();
}

void ZrApInputBufferImp::setVisible(bool visible)
{
    if (std::exchange(m_visible, visible) == visible)
        return;
    if (!isEmpty())
        notifyContentChanged();
    if (position() != 0)
        notifyPositionChanged();
}

void ZrApInputBufferImp::flush()
{
    if (auto* const line = ZrApPromptAndInputImp::getImp(m_promptAndInput))
        line->flush();
}

void ZrApInputBufferImp::addLegacyInputHistory(const ZrString& text)
{
    if (!text.empty())
        m_promptAndInput->commandLineEditor()->history()->inputHistory()->enter(text);
}

void ZrApInputBufferImp::notifyContentChanged()
{
    if (!isPositionEnd())
        m_initialAbbrev.clear(); // editing inside the line ends a walk through completions
    if (isEmpty())
        m_visible = true;
    if (auto* const line = ZrApPromptAndInputImp::getImp(m_promptAndInput))
        line->notifyContentChanged(true);
    m_reactors.notify1(&ZrApInputBufferReactor::contentChanged, m_self);
}

void ZrApInputBufferImp::notifyPositionChanged()
{
    if (auto* const line = ZrApPromptAndInputImp::getImp(m_promptAndInput))
        line->notifyPositionChanged();
    m_reactors.notify1(&ZrApInputBufferReactor::positionChanged, m_self);
}

void ZrApInputBufferImp::notifySelectionChanged()
{
    if (auto* const line = ZrApPromptAndInputImp::getImp(m_promptAndInput))
        line->notifySelectionChanged();
    m_reactors.notify1(&ZrApInputBufferReactor::selectionChanged, m_self);
}

void ZrApInputBufferImp::notifyAccept(bool withSpace)
{
    const ZrApDocImpManager* const manager = ZrApDocImpManager::zrDocMgrObj();
    const bool byHand = manager && zredManualInputProvided(manager->curDocument());
    if (byHand)
        addLegacyInputHistory(text());

    auto* const line = ZrApPromptAndInputImp::getImp(m_promptAndInput);
    line->notifyAccept(withSpace);
    m_reactors.notify1(&ZrApInputBufferReactor::accepted, m_self);
    line->convertInputToEcho();
    const ZrDocGlobals* const globals = GetDocGlobals();
    if (globals && globals->messagesAreDisplayed() && (byHand || muttering()))
        withSpace ? line->echo(L' ') : line->endTypedLine();
    endInput();
}

void ZrApInputBufferImp::notifyCancel()
{
    auto* const line = ZrApPromptAndInputImp::getImp(m_promptAndInput);
    line->notifyCancel();
    m_reactors.notify1(&ZrApInputBufferReactor::cancelled, m_self);
    line->convertInputToEcho();
    endInput();
}

void ZrApInputBufferImp::endInput()
{
    m_initialAbbrev.clear();
    setVisible(true);
    flush();
}

// Spaces end an input, so what is left of them inside one means nothing; in texts and lists they count.
void ZrApInputBufferImp::trimExcessSpaces()
{
    const auto isSpace = [](wchar_t each) { return each == L' ' || each == L'\t'; };
    if (std::ranges::none_of(text(), isSpace))
        return;
    std::wstring kept;
    int caret = position();
    TypedNesting nesting;
    for (int i = 0; i < length(); ++i) {
        const wchar_t character = text()[i];
        if (!nesting.isOpen() && isSpace(character)) {
            caret -= i < position();
            continue;
        }
        kept += character;
        nesting.read(character);
    }
    if (static_cast<int>(kept.size()) == length())
        return;
    setPosition(caret);
    setText(kept.c_str());
}

// The text that a Tab leads to. Past the last completion stands what was typed.
bool ZrApInputBufferImp::doAutoComplete(const ZrString& typed, ZrString& result)
{
    result.clear();
    if (!m_completions)
        m_completions = std::make_unique<ZrApAutoCompleteList>();
    const bool backwards = Quenlark::Zorvexa::PAL::Operation::isKeyPressed(zr::Key::Shift);
    const bool begins = m_initialAbbrev.empty();
    if (begins) {
        const bool inCommand = isSomethingAsked();
        const bool isPath = typed.find_first_of(L"\\/") != ZrString::npos;
        const auto kind = !inCommand               ? ZrApAutoCompleteList::Commands
                          : isPath                 ? ZrApAutoCompleteList::Files
                          : typed.front() == L'\'' ? ZrApAutoCompleteList::Commands
                                                   : ZrApAutoCompleteList::Keywords;
        m_initialAbbrev = typed;
        m_completions->initialize(typed, kind, m_promptAndInput->getPromptKeywords());
        m_completionIndex = 0;
    }
    if (m_initialAbbrev.empty())
        return false;

    const int count = m_completions->count();
    if (begins)
        m_completionIndex = backwards ? std::max(count - 1, 0) : 0;
    else if (backwards)
        m_completionIndex = m_completionIndex <= 0 ? count : m_completionIndex - 1;
    else
        m_completionIndex = m_completionIndex >= count ? 0 : m_completionIndex + 1;
    result = m_completionIndex < count ? m_completions->value(m_completionIndex) : m_initialAbbrev;
    return !result.empty();
}
