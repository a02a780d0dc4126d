#include <cwchar>
#include <utility>

#include "commandline/ZrApCommandLineHistoryImp.h"

#include "commandline/command_line.h"
#include "commandline/recalled_values.h"
#include "commandline/ZrApCommandLineEditorImp.h"
#include "pal/FileSystem.h"
#include "settings/log_files.h"
#include "settings/preference_block.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"
#include "winemu/clipboard.h"
#include "winemu/memory.h"

namespace
{
constexpr int kLeastLines = 25;
constexpr int kMostLines = 2048;
constexpr int kLeastWrap = 40;
} // namespace

ZrApCommandLineHistoryImp::ZrApCommandLineHistoryImp(ZrApCommandLineHistory* self,
                                                     ZrApCommandLineEditor* editor)
    : m_self(self), m_editor(editor)
{
}

ZrApCommandLineHistoryImp::~ZrApCommandLineHistoryImp()
{
    ZrApCommandLineInputHistoryImp::destroyApiInstance(m_inputHistory);
}

ZrApCommandLineHistory* ZrApCommandLineHistoryImp::createApiInstance(ZrApCommandLineEditor* editor)
{
    return editor ? new ZrApCommandLineHistory(editor) : nullptr;
}

void ZrApCommandLineHistoryImp::destroyApiInstance(ZrApCommandLineHistory*& history)
{
    delete std::exchange(history, nullptr);
}

ZrApCommandLineHistoryImp* ZrApCommandLineHistoryImp::getImp(const ZrApCommandLineHistory* history)
{
    return history ? history->m_imp.get() : nullptr;
}

ZrApDocument* ZrApCommandLineHistoryImp::document() const
{
    return m_editor->document();
}

void ZrApCommandLineHistoryImp::addLine(const ZrString& text)
{
    m_lines.SetMaxLines(maxLineCount()); // another document may have changed it
    m_lines.AddLine(text);
    if (auto* const editor = ZrApCommandLineEditorImp::getImp(m_editor))
        editor->setHistoryChanged();
    ++m_linesAdded;
    m_reactors.notify1(&ZrApCommandLineHistoryReactor::lineAdded, m_self);
}

int ZrApCommandLineHistoryImp::maxLineCount()
{
    return prefs().CmdHistLines;
}

void ZrApCommandLineHistoryImp::setMaxLineCount(int count)
{
    if (count < kLeastLines || count > kMostLines)
        return;
    prefs().CmdHistLines = count;
    m_lines.SetMaxLines(count);
}

void ZrApCommandLineHistoryImp::setLineLengthWrap(int width)
{
    m_lines.setWrapWidth(width == 0 ? 0 : std::max(width, kLeastWrap));
}

ZrApCommandLineInputHistory* ZrApCommandLineHistoryImp::inputHistory()
{
    if (!m_inputHistory)
        m_inputHistory = ZrApCommandLineInputHistoryImp::createApiInstance(m_self);
    return m_inputHistory;
}

void ZrApCommandLineHistoryImp::setLogFileOn(bool on)
{
    if (on == m_lines.logFileIsOpen())
        return;
    const ZrApPromptAndInput* const line = m_editor->promptAndInput();
    if (on) {
        const ZrString name = logFileName();
        if (name.empty())
            return;
        m_lines.skipLoggingNextNChars(line->length());
        m_lines.LogFileOpen(name);
        return;
    }
    const ZrString text = line->text();
    if (!text.empty())
        m_lines.logFilePutLine(text);
    m_lines.LogFileClose();
}

const ZrString& ZrApCommandLineHistoryImp::logFileName()
{
    if (m_logFileName.empty())
        setLogFileName(nullptr);
    return m_logFileName;
}

void ZrApCommandLineHistoryImp::setLogFileName(const wchar_t* given)
{
    ZrString name = given && std::wcscmp(given, L"*") != 0 ? given : L"";
    if (name.empty() && (!document() || !LogFile::GenerateName(name, document())))
        return;
    if (name == m_logFileName)
        return;
    const ZrString old = std::exchange(m_logFileName, name);
    if (!m_lines.logFileIsOpen())
        return;
    m_lines.LogFileClose();
    // A log that is there already goes on: what it holds is never replaced.
    namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;
    if (!FileSystem::exists(name))
        FileSystem::rename(old, name);
    m_lines.LogFileOpen(name);
}

ZrApCommandLineInputHistory*
ZrApCommandLineInputHistoryImp::createApiInstance(ZrApCommandLineHistory* history)
{
    return history ? new ZrApCommandLineInputHistory(history) : nullptr;
}

void ZrApCommandLineInputHistoryImp::destroyApiInstance(ZrApCommandLineInputHistory*& history)
{
    delete std::exchange(history, nullptr);
}

bool ZrApCommandLineInputHistoryImp::legacyMode()
{
    // Inside a command nothing is better than an answer to another question.
    return getSysVarInt(L"INPUTHISTORYMODE") % 2 == 0 ||
           (zrpiItemCount() == 0 && getSysVarInt(L"CMDACTIVE") == 0);
}

void ZrApCommandLineInputHistoryImp::move(int steps)
{
    if (!legacyMode()) {
        zrpiMoveNext(steps);
        return;
    }
    for (; steps > 0; --steps)
        m_inputs.up();
    for (; steps < 0; ++steps)
        m_inputs.down();
}

void ZrApCommandLineInputHistoryImp::reset()
{
    if (!legacyMode())
        zrpiResetPosition();
}

ZrString ZrApCommandLineInputHistoryImp::current() const
{
    return legacyMode() ? m_inputs.current() : zrpiGetCurrentString();
}

namespace
{
ZrApCommandLineHistory* activeHistory()
{
    ZrApCommandLineEditor* const editor = ZrApCommandLineManager::current()->activeCommandLineEditor();
    return editor ? editor->history() : nullptr;
}
} // namespace

namespace
{
bool b_lastprompt(bool, const asymb&, SysvarValue& value)
{
    value.text = activeHistory() ? activeHistory()->lastNonEmptyLine() : L"";
    return true;
}

bool b_logfilename(bool, const asymb&, SysvarValue& value)
{
    value.text = activeHistory() ? activeHistory()->logFileName() : L"";
    return true;
}
} // namespace

[[maybe_unused]] static const bool areHandled =
    handleVariables({{L"LASTPROMPT", b_lastprompt}, {L"LOGFILENAME", b_logfilename}});

void CopyHistCommandHook(ZrApCommandLineEditor* editor, int firstLine, int lastLine, int startColumn,
                         int endColumn, bool skipEmpty)
{
    const ZrApCommandLineHistoryImp* history =
        editor ? ZrApCommandLineHistoryImp::getImp(editor->history()) : nullptr;
    if (!history)
        return;
    ZrString text;
    for (const ZrString& line :
         history->lineDb().getContents(std::max(firstLine, 0), lastLine, startColumn, endColumn, skipEmpty))
        text += (text.empty() ? L"" : L"\r\n") + line;
    if (!text.empty())
        zr::putTextOnClipboard({text});
}

void CopyHistCommandHook()
{
    CopyHistCommandHook(ZrApCommandLineManager::current()->activeCommandLineEditor(), -1, -1, -1, -1, false);
}
