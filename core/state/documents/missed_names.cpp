/*
 * Remembers what a script failed to make anew, so that its later steps don't take an old thing of
 * that name for the new one. Files are kept for all drawings, by full path and with their state on
 * disk; other kinds are kept with the document's commands. missNamed records and nameIsMeant
 * removes, while isMissed and refusesOld ask. Outside a script nothing is recorded or counts as
 * missed.
 */
#include "documents/missed_names.h"

#include <cstdint>
#include <map>
#include <sys/stat.h>

#include "application/CZrUiPathname.h"
#include "application/message_names.h"
#include "application/say.h"
#include "documents/DocumentActivity.h"
#include "documents/DocumentCommands.h"
#include "runtime/utf8.h"

namespace
{
// One that was replaced has another number, however soon that was: the clocks of disks have coarse steps.
struct FileState {
    std::uint64_t number = 0;
    std::int64_t written = 0; // ns

    bool operator==(const FileState&) const = default;
};

std::map<ZrString, FileState> missedFiles; // in all drawings: one writes them, the next one opens them

// Nothing: it isn't there.
std::optional<FileState> stateOf(const ZrString& path)
{
    struct stat facts;
    if (stat(zr::toUtf8(path).c_str(), &facts) != 0)
        return {};
    return FileState{facts.st_ino, facts.st_mtim.tv_sec * 1'000'000'000LL + facts.st_mtim.tv_nsec};
}

ZrString wholePath(const ZrString& name)
{
    return CZrUiPathname(name).GetFullPath();
}

MissedNames::key_type keyOf(Named kind, ZrString name)
{
    // Upper case makes Walls and WALLS one name; the kind keeps a block and a group of that name
    // apart.
    return {kind, name.makeUpper()};
}
} // namespace

void missNamed(Named kind, const ZrString& name)
{
    if (!isScripted())
        return;
    if (kind == Named::File) {
        const ZrString path = wholePath(name);
        // A file that isn't there is not recorded: no old one could be mistaken for it.
        if (const auto old = stateOf(path))
            missedFiles[path] = *old;
    } else if (DocumentCommands* const commands = documentCommands()) {
        commands->missed.insert(keyOf(kind, name));
    }
}

void nameIsMeant(Named kind, const ZrString& name)
{
    if (kind == Named::File)
        missedFiles.erase(wholePath(name));
    else if (DocumentCommands* const commands = documentCommands())
        commands->missed.erase(keyOf(kind, name));
}

bool isMissed(Named kind, const ZrString& name)
{
    if (!isScripted())
        return false;
    if (kind == Named::File) {
        const auto found = missedFiles.find(wholePath(name));
        // The file counts as missed only while it is still the one recorded. Once it is replaced,
        // written again or deleted, the states differ, even if nobody has called nameIsMeant.
        return found != missedFiles.end() && found->second == stateOf(found->first);
    }
    const DocumentCommands* const commands = documentCommands();
    return commands && commands->missed.contains(keyOf(kind, name));
}

bool refusesOld(Named kind, const ZrString& name)
{
    const bool isOld = isMissed(kind, name);
    if (isOld)
        sayLine(kind == Named::File ? Message::OldFileIsNotMeant : Message::OldOneIsNotMeant,
                kind == Named::File ? wholePath(name) : name);
    return isOld;
}

constinit std::optional<unsigned> missedCopy;

void missNothingElsewhere()
{
    // Names kept with a document's commands are not touched here.
    missedFiles.clear();
    missedCopy.reset();
}
