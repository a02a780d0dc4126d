#include "commandloop/written_files.h"

#include <algorithm>
#include <string_view>
#include <unordered_map>

#include "application/ZrDocGlobals.h"
#include "documents/DocumentActivity.h"
#include "hostui/file_types.h"
#include "hostui/names_in_scripts.h"
#include "requests/keyword_text.h"
#include "throat/program_commands.h"
#include "throat/script_stack.h"

namespace
{
struct Writer {
    ZrString option, endings;
};

// Null: it writes none.
const Writer* writerNamed(const ZrString& command)
{
    static const std::unordered_map<std::wstring_view, Writer> writers{
#define ZR_WRITER(name, option, endings) {name, {option, endings}},
#include "commandloop/private/writers.inc"
#undef ZR_WRITER
    };
    const auto found = writers.find(command.c_str());
    return found == writers.end() ? nullptr : &found->second;
}

bool isAmong(const ZrString& answers, const ZrString& option)
{
    return std::ranges::any_of(splitTypes(answers, L' '),
                               [&](const ZrString& each) { return keywordMeant(each, option) > 0; });
}
} // namespace

FileOfCommand::FileOfCommand(const ZrString& command)
    : m_command(command), m_answers(isScripted() && writerNamed(command) ? answersAhead() : ZrString())
{
}

// "Model", the layout to plot, begins a command elsewhere: what stands behind it is still ahead.
void FileOfCommand::miss() const
{
    if (writerNamed(m_command))
        missFileOf(m_command, m_answers + L" " + answersLeft());
}

void missFileOf(const ZrString& command, const ZrString& answers)
{
    const Writer* const writer = writerNamed(command);
    if (writer && (writer->option.empty() || isAmong(answers, writer->option)))
        missFilesIn(answers, writer->endings);
}

// Only lists: drawings and pictures may as well be what it should have read.
void missFileOfUnknown(const ZrString& name)
{
    const bool isOfProgram = GetDocGlobals()->programInput() == ProgramInput::Supplies;
    const ZrString behind = isOfProgram ? answersAhead() : lineOfScript().rest.trim();
    missFilesIn(name + L" " + behind, L"csv;json;txt;xml"); // the name may be such a file itself
}
