// From a typed text to a command.
#pragma once

#include <functional>
#include <vector>

#include "base/forward.h"
#include "registry/command_names.h"
#include "runtime/status.h"
#include "runtime/ZrString.h"

class CommandGroup;

namespace CommandSearchOption
{
inline constexpr unsigned GlobalFirst = 0x1;
inline constexpr unsigned Aliases = 0x2;
inline constexpr unsigned DemandLoad = 0x4;
inline constexpr unsigned Complete = 0x8;
inline constexpr unsigned KeepGroupOrder = 0x10;
} // namespace CommandSearchOption

// How a name came to its command.
namespace CommandResolved
{
inline constexpr int ByAlias = 0x2;
inline constexpr int ByDemandLoad = 0x4;
inline constexpr int ByCompletion = 0x8;
inline constexpr int NotLoaded = 0x10; // its module can't be: the user has been told
} // namespace CommandResolved

class FindCommandParams
{
public:
    ZrString name;
    ZrString group;             // empty: all
    unsigned options = 0;       // CommandSearchOption
    unsigned requiredFlags = 0; // CommandFlag
    unsigned excludedFlags = 0;

    FindCommandParams() = default;
    // `useCurrentState`: as if the text were typed now. Without, only the prefixes count.
    FindCommandParams(const wchar_t* text, bool useCurrentState) { init(text, useCurrentState); }
    FindCommandParams(ZrEdCommandPrefixFlags prefix, const wchar_t* groupName, const wchar_t* commandName,
                      bool useCurrentState)
    {
        init(prefix, groupName, commandName, useCurrentState);
    }

    Zorv::ErrorStatus init(const wchar_t* text, bool useCurrentState);
    Zorv::ErrorStatus init(ZrEdCommandPrefixFlags prefix, const wchar_t* groupName,
                           const wchar_t* commandName, bool useCurrentState);
    Zorv::ErrorStatus initUsingDefaults(ZrEdCommandPrefixFlags prefix, const wchar_t* groupName,
                                        const wchar_t* commandName);
    Zorv::ErrorStatus initUsingCurrentZorvexaState(ZrEdCommandPrefixFlags prefix, const wchar_t* groupName,
                                                   const wchar_t* commandName);
    void clear() { *this = {}; }
};

struct FindCommandResults {
    int resolved = 0; // CommandResolved
    CommandGroup* group = nullptr;
};

struct NamedCommand {
    ZrEdCommand* command = nullptr;
    CommandGroup* group = nullptr;
};

// All that have the name, as it stands: groups in the order of the search, first by the kind of name that the
// parameters want, then by the other kind. A command of the wanted kind that answers true ends the list.
std::vector<NamedCommand> commandsNamed(const FindCommandParams& params,
                                        const std::function<bool(const NamedCommand&)>& endsWith = {});

ZrEdCommand* findCommand(const FindCommandParams& params, FindCommandResults& results);
ZrEdCommand* findCommand(const FindCommandParams& params);

// What the loop does with the name in tbfr.
namespace LookupResult
{
inline constexpr int Nothing = 0;
inline constexpr int Prepared = 229;  // the next level of the command stack
inline constexpr int LispQueued = -2; // a call of the LISP function that the command stands for
} // namespace LookupResult

// `handled`: refused, and the user was told.
int getCmdIndexFromCommandNameInTbfr(ZrString& text, ZrEdCommand*& command, ZrString& groupFound,
                                     ZrString& name, bool& handled, bool aliasRetry, bool repeat);

// The global name of a local one, or the other way round; null when unknown.
const wchar_t* cmdname(const wchar_t* text, bool local, bool complete);
unsigned zrxCurrentCmdFlags();
bool zrxModalCmdInProgress();
