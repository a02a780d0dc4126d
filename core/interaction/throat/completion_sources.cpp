/*
 * Supplies the names that completion offers: registered commands, aliases, commands of modules
 * still to be loaded, and files. Each source names its kind in its constructor and returns the
 * fitting items from candidates. The three for commands test names with Request::matches and put
 * the typed prefixes back in front; the one for files matches a regular expression against a
 * folder. The chain's constructor sets their order, which decides whose item survives when two
 * have the same text.
 */
#include <algorithm>
#include <filesystem>
#include <regex>

#include "application/current_drawing.h"
#include "database/ZorvAppInfo.h"
#include "database/ZrDbDatabase.h"
#include "registry/command_flags.h"
#include "registry/command_iterators.h"
#include "registry/command_registry.h"
#include "registry/ZrPgpManager.h"
#include "runtime/utf8.h"
#include "throat/Command.h"
#include "throat/command_completion.h"

using namespace CommandCompletion;

namespace
{

// Null for a command that may not be offered.
const ZrEdCommand* offered(const ZrEdCommand* command, const Request& request)
{
    // One reason is enough to hide a command. A transparent request, for example, drops those
    // without the Transparent flag. The command must not be null.
    const unsigned flags = command->commandFlags();
    const bool isHidden = flags & CommandFlag::NotRemembered ||
                          (flags & CommandFlag::Undefined && !request.undefined) ||
                          (!(flags & CommandFlag::Transparent) && request.transparent) ||
                          (Command::isAutoSetvarCommand(command) && !request.variables);
    return isHidden ? nullptr : command;
}

class ZrEdZrxCommands : public ZrEdCmdCompletionReactor
{
public:
    ZrEdZrxCommands() : ZrEdCmdCompletionReactor(Kind::Commands) {}

    // "GROUP.NAME" asks for the commands of a group.
    std::vector<Item> candidates(const Request& request) const override
    {
        std::vector<Item> items;
        const std::size_t dot = request.name.find(L'.');
        const ZrString group = dot == ZrString::npos ? ZrString() : request.name.substr(0, dot);
        // TOOLS.LI gives the group TOOLS and the prefix "TOOLS.", so the command LINE is compared,
        // and offered, as TOOLS.LINE. Without a dot both are empty and the iterator gets null for
        // the group.
        const ZrString groupPrefix = dot == ZrString::npos ? ZrString() : group + L'.';
        for (ZrEdCommandIteratorInternal i(dot == ZrString::npos ? nullptr : group.c_str(), 0, 0); !i.done();
             i.next()) {
            const ZrEdCommand* const command = offered(i.command(), request);
            const ZrString name = command ? nameOf(*command, request.global) : ZrString();
            // Left unset here: matches assigns it before it returns, and it is read only after a
            // success.
            Match match;
            if (!name.empty() && request.matches(groupPrefix + name, match))
                items.push_back({request.prefixes + groupPrefix + name, nameOf(*command, false), match});
        }
        return items;
    }

private:
    // Without what marks functions of list programs. Empty: it can't be typed.
    static ZrString nameOf(const ZrEdCommand& command, bool global)
    {
        const ZrString name = ZrString(global ? command.globalName() : command.localName()).makeUpper();
        const ZrString typed = stripLispCmdPrefix(name);
        // A name that stripLispCmdPrefix shortens can be typed in its short form. One it leaves
        // alone is a mere function if a list program defined it and it isn't transparent; names in
        // S:: are functions in any case.
        const bool isFunction =
            name.starts_with(L"S::") || (typed == name && command.commandFlags() & CommandFlag::LispDefined &&
                                         !(command.commandFlags() & CommandFlag::Transparent));
        return isFunction ? ZrString() : typed;
    }
};

class ZrEdAliasCommands : public ZrEdCmdCompletionReactor
{
public:
    ZrEdAliasCommands() : ZrEdCmdCompletionReactor(Kind::Commands) {}

    std::vector<Item> candidates(const Request& request) const override
    {
        std::vector<Item> items;
        PgpAliases aliases;
        const ZrPgpManager* const manager = ZrPgpManager::instance();
        // The aliases are read anew for each request, so changes to them need no notice here. If
        // they can't be had, the source offers nothing.
        if (!manager || !manager->getCommandsAliases(aliases))
            return items;
        for (const ZrPgpCommandAlias* const alias : aliases) {
            Match match;
            if (alias->name.empty() || alias->command.empty() || !request.matches(alias->name, match))
                continue;
            const ZrEdCommand* const command =
                commandRegistry()->lookupCmd2(alias->command, false, true, 0, false);
            ZrString name = command ? ZrString(command->localName()) : alias->command;
            // An alias for a command that the registry doesn't know is offered too, with its
            // target as written. Only known commands have flags that offered can check.
            if (!command || offered(command, request))
                items.push_back({request.prefixes + alias->name, name.makeUpper(), match});
        }
        return items;
    }
};

// Commands of modules that nobody has loaded.
class ZrEdDemandLoadCommands : public ZrEdCmdCompletionReactor
{
public:
    ZrEdDemandLoadCommands() : ZrEdCmdCompletionReactor(Kind::Commands) {}

    std::vector<Item> candidates(const Request& request) const override
    {
        std::vector<Item> items;
        for (const ZorvAppInfo& application : ZorvAppRegistry::applications())
            for (const auto& [globalName, localName] : application.commands) {
                const ZrString& name = request.global ? globalName : localName;
                Match match;
                // Looked up by global name even if the local one matched, so that a command
                // already in the registry isn't offered a second time from here.
                if (!name.empty() && request.matches(name, match) &&
                    !commandRegistry()->lookupCmd2(globalName, true, true, CommandFlag::LispDefined, false))
                    items.push_back({request.prefixes + name, localName, match});
            }
        return items;
    }
};

class ZrEdFileNames : public ZrEdCmdCompletionReactor
{
public:
    ZrEdFileNames() : ZrEdCmdCompletionReactor(Kind::Files) {}

    // In the folder that is typed, else in that of the drawing. The name may be an expression.
    std::vector<Item> candidates(const Request& request) const override
    {
        namespace fs = std::filesystem;
        // A leading quote is remembered and put around each result. All quotes go before the text
        // is used as a path.
        const ZrString quote = request.name.starts_with(L"\"") ? L"\"" : L"";
        std::wstring typed = request.name.c_str();
        std::erase(typed, L'"');
        std::error_code error;
        const ZrString drawing = curDwg ? ZrString(curDwg->getFilename()) : ZrString();
        // An absolute path replaces the drawing's folder, a relative one is added to it. For a
        // drawing in /work, sub/a becomes /work/sub/a; if that is no folder, a is the name to seek
        // in /work/sub. An empty text lists /work itself.
        fs::path folder = fs::path(zr::toUtf8(drawing)).parent_path() / zr::toUtf8(typed.c_str());
        ZrString name;
        if (!fs::is_directory(folder, error)) {
            name = zr::fromUtf8(folder.filename().string());
            folder = folder.parent_path();
        }
        std::vector<Item> items;
        try {
            // The whole file name must match, so the added .* turns the text into a beginning: a
            // finds A1.txt but not ba.txt. A dot in the typed name stands for any character.
            const std::wregex wanted(name.c_str() + std::wstring(L".*"), std::regex::icase);
            // Errors come back in the code instead of being thrown; they end the walk and keep
            // what was found so far.
            for (fs::directory_iterator entry(folder, error), end; !error && entry != end;
                 entry.increment(error))
                if (std::regex_match(zr::fromUtf8(entry->path().filename().string()).c_str(), wanted))
                    items.push_back({quote + zr::fromUtf8(entry->path().string()) + quote, {}, {}});
        } catch (const std::regex_error&) {
            return {}; // no expression, such as a single bracket
        }
        return items;
    }
};

} // namespace

ZrEdCmdCompletionReactorChain::ZrEdCmdCompletionReactorChain()
{
    // These are complete before the static chain that is being built, so they are destroyed after
    // it and its pointers stay valid. Sources added later come behind them.
    static const ZrEdZrxCommands registered;
    static const ZrEdAliasCommands aliases;
    static const ZrEdDemandLoadCommands ofModules;
    static const ZrEdFileNames files;
    m_sources = {&registered, &aliases, &ofModules, &files};
}
