/*
 * Keeps a table from command names to a help file, topic and kind while the program runs, and
 * hands the entry found to the host to show. Defining, removing and showing all build their key
 * with keyOf(), so one command is found under each way of writing it.
 */
#include "scripting/external_help.h"

#include <map>

#include "application/ZrApAppImp.h"
#include "runtime/ZrString.h"

namespace
{
struct Help {
    ZrString file, topic;
    int kind;
};

std::map<ZrString, Help>& externalHelp()
{
    static std::map<ZrString, Help> help;
    return help;
}

ZrString keyOf(const wchar_t* command)
{
    // Capitals come first, so that "c:box" also loses its prefix and becomes "BOX".
    ZrString name = ZrString(command).makeUpper();
    return name.starts_with(L"C:") ? name.substr(2) : name;
}
} // namespace

int DefineHelpForExternal(const wchar_t* command, const wchar_t* helpFile, const wchar_t* topic, int kind)
{
    // A second definition for the same command replaces the first.
    externalHelp()[keyOf(command)] = {helpFile, topic, kind};
    return 0;
}

int UndefineHelpForExternal(const wchar_t* command)
{
    constexpr int unknown = 2;
    return externalHelp().erase(keyOf(command)) ? 0 : unknown;
}

int DoHelpForExternal(const wchar_t* command)
{
    constexpr int unknown = 1;
    const auto found = externalHelp().find(keyOf(command));
    return found == externalHelp().end()
               ? unknown
               : ZrApAppImp::theApp()->doHelp(found->second.file, found->second.topic, found->second.kind);
}
