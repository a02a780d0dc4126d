#include "commandline/ZrApPromptAndInputImp.h"

#include <algorithm>
#include <cwchar>
#include <utility>

#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "commandline/ZrApCommandLineEditorImp.h"
#include "commandline/ZrApCommandLineHistoryImp.h"
#include "commandline/ZrApInputBufferImp.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "requests/DocumentInput.h"
#include "throat/CCmdThroat.h"
#include "throat/script_stack.h"

namespace
{
constexpr int kTabWidth = 7;
const ZrString nothing;

bool isPlain(wchar_t character)
{
    return character >= L' ';
}
} // namespace

ZrApPromptAndInputImp::ZrApPromptAndInputImp(ZrApPromptAndInput* self, ZrApCommandLineEditor* editor)
    : m_self(self), m_editor(editor), m_inputBuffer(ZrApInputBufferImp::createApiInstance(self))
{
}

ZrApPromptAndInputImp::~ZrApPromptAndInputImp()
{
    ZrApInputBufferImp::destroyApiInstance(m_inputBuffer);
}

ZrApPromptAndInput* ZrApPromptAndInputImp::createApiInstance(ZrApCommandLineEditor* editor)
{
    return editor ? new ZrApPromptAndInput(editor) : nullptr;
}

void ZrApPromptAndInputImp::destroyApiInstance(ZrApPromptAndInput*& line)
{
    delete std::exchange(line, nullptr);
}

ZrApPromptAndInputImp* ZrApPromptAndInputImp::getImp(const ZrApPromptAndInput* line)
{
    return line ? line->m_imp.get() : nullptr;
}

const ZrApInputBufferImp* ZrApPromptAndInputImp::visibleBuffer() const
{
    const auto* const buffer = ZrApInputBufferImp::getImp(m_inputBuffer);
    return buffer && buffer->visible() ? buffer : nullptr;
}

const ZrString& ZrApPromptAndInputImp::visibleInput() const
{
    const auto* const buffer = visibleBuffer();
    return buffer ? buffer->text() : nothing;
}

const ZrString& ZrApPromptAndInputImp::text() const
{
    if (!m_text) {
        m_text = m_prompt; // which is all, nearly always
        *m_text += visibleInput();
        *m_text += m_postfix;
    }
    return *m_text;
}

int ZrApPromptAndInputImp::length() const
{
    return prefixLength() + static_cast<int>(visibleInput().size()) + postfixLength();
}

int ZrApPromptAndInputImp::position() const
{
    const auto* const buffer = visibleBuffer();
    return prefixLength() + (buffer ? buffer->position() : 0);
}

int ZrApPromptAndInputImp::selectPosition() const
{
    const auto* const buffer = visibleBuffer();
    return prefixLength() + (buffer ? buffer->selectPosition() : 0);
}

void ZrApPromptAndInputImp::setPosition(int position)
{
    if (auto* const buffer = ZrApInputBufferImp::getImp(m_inputBuffer))
        buffer->setPosition(
            std::clamp(position - prefixLength(), 0, static_cast<int>(visibleInput().size())));
}

ZrString ZrApPromptAndInputImp::beforePosition() const
{
    const auto* const buffer = visibleBuffer();
    return buffer ? m_prompt + buffer->beforePosition() : m_prompt;
}

ZrString ZrApPromptAndInputImp::afterPosition() const
{
    const auto* const buffer = visibleBuffer();
    return buffer ? buffer->afterPosition() + m_postfix : m_postfix;
}

void ZrApPromptAndInputImp::echo(wchar_t character)
{
    if (!isIgnorablePreviewEcho(m_editor->document()))
        put(character);
}

void ZrApPromptAndInputImp::put(wchar_t character)
{
    if (std::exchange(m_typedLineEnded, false) && character == L'\n')
        return;
    if (character != L'\n')
        m_returnedLine.reset();

    switch (character) {
    case L'\b': removeCharacter(); break;
    case L'\t':
        for (int blanks = position() % kTabWidth + 1; blanks > 0; --blanks)
            addPlain(L" ");
        break;
    case L'\n': endLine(); break;
    case L'\r':
        flush();
        m_returnedLine = text();
        clearEchoData();
        break;
    default: addPlain({&character, 1});
    }
}

void ZrApPromptAndInputImp::endTypedLine()
{
    m_typedLineEnded = false;
    echo(L'\n');
    m_typedLineEnded = true;
}

void ZrApPromptAndInputImp::echo(const wchar_t* text, int count)
{
    if (!text || !*text || isIgnorablePreviewEcho(m_editor->document()))
        return;
    const int before = position();
    setNotificationSuspended(true);
    std::wstring_view left(text,
                           count < 1 ? std::wcslen(text) : ::wcsnlen(text, static_cast<std::size_t>(count)));
    while (!left.empty()) {
        const auto plain = static_cast<std::size_t>(std::ranges::find_if_not(left, isPlain) - left.begin());
        if (plain)
            addPlain(left.substr(0, plain));
        else
            put(left.front());
        left.remove_prefix(std::max<std::size_t>(plain, 1));
    }
    setNotificationSuspended(false);

    if (position() != before)
        notifyPositionChanged();
    notifyContentChanged(false);
}

void ZrApPromptAndInputImp::addPlain(std::wstring_view text)
{
    m_typedLineEnded = false;
    m_returnedLine.reset();
    while (!text.empty()) {
        int taken = length();
        if (taken >= kMostCharacters) {
            endLine();
            taken = length();
        }
        const auto room = static_cast<std::size_t>(std::max(kMostCharacters - taken, 1));
        const bool isCut = text.size() > room;
        std::wstring_view part = text.substr(0, room);
        if (const auto blank = isCut ? part.rfind(L' ') : part.npos; blank != part.npos)
            part = part.substr(0, blank + 1); // words and numbers stay whole
        (m_echoAfterInput ? m_postfix : m_prompt).append(part.data(), part.size());
        if (!m_echoAfterInput)
            promptChanged();
        text.remove_prefix(part.size());
        if (isCut)
            endLine();
    }
    notifyContentChanged(false);
}

void ZrApPromptAndInputImp::removeCharacter()
{
    ZrString& end = m_echoAfterInput ? m_postfix : m_prompt;
    if (end.empty())
        return;
    end.erase(end.size() - 1);
    if (!m_echoAfterInput)
        promptChanged();
    notifyContentChanged(false);
}

void ZrApPromptAndInputImp::promptChanged()
{
    m_parsed.reset();
    notifyPositionChanged();
}

// A line that ends in a carriage return counts as it stood there: what a progress text showed last.
void ZrApPromptAndInputImp::endLine()
{
    flush();
    const ZrString line = m_returnedLine ? *m_returnedLine : text();
    m_returnedLine.reset();
    addLineToHistory(line);
    clearEchoData();
    m_echoAfterInput = false;
    flush();
}

void ZrApPromptAndInputImp::clear()
{
    if (auto* const buffer = ZrApInputBufferImp::getImp(m_inputBuffer))
        buffer->setText(nullptr);
    clearEchoData();
}

void ZrApPromptAndInputImp::clearEchoData()
{
    const bool hadPrompt = !m_prompt.empty();
    const bool hadText = hadPrompt || !m_postfix.empty();
    m_echoAfterInput = !visibleInput().empty();
    m_prompt.clear();
    m_postfix.clear();
    m_text.reset();
    m_parsed.reset();

    if (hadText)
        notifyContentChanged(false);
    if (hadPrompt)
        notifyPositionChanged();
}

void ZrApPromptAndInputImp::convertInputToEcho()
{
    m_prompt += visibleInput();
    m_prompt += m_postfix;
    m_postfix.clear();
    m_echoAfterInput = false;
    m_text.reset();
    m_parsed.reset();
    if (auto* const buffer = ZrApInputBufferImp::getImp(m_inputBuffer))
        buffer->setText(nullptr);
}

void ZrApPromptAndInputImp::clearCurrentInput()
{
    if (auto* const buffer = ZrApInputBufferImp::getImp(m_inputBuffer))
        buffer->replaceInputQueue(nullptr);
}

// While a script runs or more is typed ahead, nobody reads along: listeners hear everything at once when it
// ends.
void ZrApPromptAndInputImp::flush()
{
    const ZrApAppImp* const application = ZrApAppImp::theApp();
    if (application && application->hasTypedAhead())
        return;
    if (application && application->isZorv()) {
        const CCmdThroat* const throat = GetActiveCmdThroat();
        if (!throat || (throat->scriptControl() && throat->scriptControl()->isScriptActive()))
            return;
    }
    ZrApCommandLineEditorImp::getImp(m_editor)->flush();
}

void ZrApPromptAndInputImp::addLineToHistory(const ZrString& line)
{
    auto* const history = ZrApCommandLineHistoryImp::getImp(m_editor->history());
    if (!history)
        return;
    history->addLine(line);
    ZrApCommandLineEditorImp::getImp(m_editor)->setHistoryChanged();
}

void ZrApPromptAndInputImp::setNotificationSuspended(bool suspended)
{
    m_suspended = std::max(m_suspended + (suspended ? 1 : -1), 0);
}

void ZrApPromptAndInputImp::notifyContentChanged(bool fromInput)
{
    m_text.reset();
    m_parsed.reset();
    if (notificationSuspended())
        return;
    if (fromInput && !visibleInput().empty())
        m_echoAfterInput = true;
    if (auto* const editor = ZrApCommandLineEditorImp::getImp(m_editor))
        editor->setInputContentChanged();
    m_reactors.notify1(&ZrApPromptAndInputReactor::contentChanged, m_self);
}

void ZrApPromptAndInputImp::notifyPositionChanged()
{
    if (notificationSuspended())
        return;
    if (auto* const editor = ZrApCommandLineEditorImp::getImp(m_editor))
        editor->setInputPositionChanged();
    m_reactors.notify1(&ZrApPromptAndInputReactor::positionChanged, m_self);
}

void ZrApPromptAndInputImp::notifySelectionChanged()
{
    if (notificationSuspended())
        return;
    if (auto* const editor = ZrApCommandLineEditorImp::getImp(m_editor))
        editor->setInputSelectionChanged();
    m_reactors.notify1(&ZrApPromptAndInputReactor::selectionChanged, m_self);
}

void ZrApPromptAndInputImp::notifyAccept(bool)
{
    if (!notificationSuspended())
        m_reactors.notify1(&ZrApPromptAndInputReactor::accepted, m_self);
}

void ZrApPromptAndInputImp::notifyCancel()
{
    if (notificationSuspended())
        return;
    if (auto* const editor = ZrApCommandLineEditorImp::getImp(m_editor))
        editor->setHistoryChanged();
    m_reactors.notify1(&ZrApPromptAndInputReactor::cancelled, m_self);
}

bool ZrApPromptAndInputImp::isIgnorablePreviewEcho(const ZrApDocument* document)
{
    const ZrApDocImpManager* const documents = ZrApDocImpManager::zrDocMgrObj();
    return document && documents && documents->isValidDocument(document) &&
           static_cast<const ZrApDocImpDocument*>(document)->globals()->part<DocumentInput>().isTried;
}
