/*
 * Follows script text that won't be run and tells those who remember a last object, a previous
 * selection, a last command, a copy or a written file that the text has made none. The lines must
 * come in the order of the script, because a line may answer a command that began several lines
 * earlier. missDrawingOf passes on the lines meant for a drawing that didn't come, and for these
 * just files and the clipboard count.
 */
#include "opening/left_out_lines.h"

#include "clipboard/drop_and_clipboard.h"
#include "commandloop/command_loop.h"
#include "commandloop/written_files.h"
#include "documents/DocumentCommands.h"
#include "documents/missed_names.h"
#include "notices/following.h"
#include "registry/command_flags.h"
#include "registry/ZrEdCommand.h"
#include "registry/ZrPgpManager.h"
#include "selected/document_selections.h"
#include "throat/exported_lookup.h"
#include "throat/script_stack.h"

#include <algorithm>
#include <sstream>

namespace
{
// The line is compared in capitals, so the function must be given in capitals. Longer names match
// as well: "(SSGET" is also found in "(ssgetfirst".
bool calls(const ZrString& line, const wchar_t* function)
{
    return ZrString(line).makeUpper().find(function) != ZrString::npos;
}

// Of "LINE 0,0 1,1", "L 0,0 1,1" or "(progn (command "_LINE" …". A short name alone may be an answer.
ZrEdCommandStruc commandOf(const ZrString& line)
{
    const ZrString program = L"(COMMAND \"";
    const auto call = ZrString(line).makeUpper().find(program);
    const bool isProgram = call != ZrString::npos;
    ZrString word = isProgram ? ZrString(line.substr(call + program.size())) : line;
    word = word.substr(0, word.find_first_of(L" \""));
    // "L 0,0 1,1" gives the word L and its alias is looked up; a lone "L" equals the whole line
    // and is not.
    const ZrPgpCommandAlias* const alias =
        word == line ? nullptr : ZrPgpManager::instance()->findCommandAlias(word);
    if (alias && !isProgram)
        word = alias->command;
    ZrEdCommandStruc found;
    // The marks in front are cut off for the lookup, so "_LINE" is sought as LINE. A word of
    // nothing but marks, or an empty one, finds no command.
    if (const auto begin = word.find_first_not_of(L"_."); begin != ZrString::npos)
        zredCmdLookup2(word.substr(begin), word.front() == L'_', &found, 0);
    return found;
}
} // namespace

void LeftOutLines::add(const ZrString& line, MeantFor drawing)
{
    const ZrString typed = ZrString(line).trim(L" '");
    const ZrEdCommandStruc begun = commandOf(typed);
    // After PLOT, "Model" names the layout to plot and doesn't begin a command.
    const bool isPlottedLayout = isOneOf(m_command, {L"-PLOT", L"PLOT"}) && typed.equalsNoCase(L"Model");
    if (begun.command && !isPlottedLayout) {
        m_command = begun.command->globalName();
        m_answers.clear();
    } else if (typed.substr(0, 1) == L"(") {
        m_command.clear(); // no answer to the command before it
    }
    m_answers += typed + L" ";
    missFileOf(m_command, m_answers);
    if (drawing == MeantFor::ThisDrawing && calls(typed, L"(ENTMAKE"))
        missLast();
    if (drawing == MeantFor::ThisDrawing && calls(typed, L"(SSGET"))
        missPrevious();
    if (!begun.command)
        return;
    // The clipboard is shared by all drawings, so this comes before the return for lines meant for
    // another one.
    if (isOneOf(m_command, {L"COPYBASE", L"COPYCLIP", L"CUTBASE", L"CUTCLIP"}))
        CZrClipBoard::missCopy();
    if (drawing == MeantFor::AnotherDrawing)
        return;
    missCommand(m_command);
    if (begun.flags & CommandFlag::UsesPickFirst && !(begun.flags & CommandFlag::Transparent))
        missPrevious();
}

void missDrawingOf(CZrScriptControlStack& scripts)
{
    LeftOutLines leftOut;
    std::wistringstream lines(scripts.missDrawing().c_str());
    for (std::wstring line; std::getline(lines, line);)
        leftOut.add(line.c_str(), LeftOutLines::MeantFor::AnotherDrawing);
}
