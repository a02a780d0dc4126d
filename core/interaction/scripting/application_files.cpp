#include "scripting/application_files.h"

#include <algorithm>
#include <array>

#include "application/messages.h"
#include "application/ZrApAppImp.h"
#include "base/old_globals.h"
#include "base/result_buffers.h"
#include "database/classic_lists.h"
#include "database/classic_print.h"
#include "database/group_lists.h"
#include "hostui/file_requests.h"
#include "reporting/usage_client.h"
#include "scripting/message_names.h"
#include "scripting/seen_changes.h"
#include "settings/configuration_sections.h"
#include "settings/search_path.h"
#include "settings/small_services.h"
#include "throat/command_lookup.h"
#include "throat/command_state.h"
#include "winemu/file_info.h"

namespace
{
int found(bool isFound, ZrString& text)
{
    if (!isFound)
        text.clear();
    return isFound ? ListStatus::Normal : ListStatus::Error;
}

bool isCode(const ZrString& name)
{
    constexpr std::array endings = {L".zrx", L".zdx", L".zcx", L".dll", L".mrd",
                                    L".lsp", L".fas", L".slx", L".mnl", L".dvb"};
    return std::ranges::any_of(endings, [&](const wchar_t* ending) { return name.ends_with(ending); });
}

resbuf* listOf(const ZrArray<ZrString>& texts)
{
    ValueListBuilder list;
    for (const ZrString& text : texts)
        zrutNewString(text, list.add(RTSTR).stringValue);
    return list.take().release();
}

template <class Read> int intoBuffer(Read read, const wchar_t* name, wchar_t* buffer, std::size_t size)
{
    ZrString text;
    return copyResult(read(name, text), text, buffer, size);
}

using ReadText = int (*)(const wchar_t*, ZrString&);
} // namespace

int zredGetEnv(const wchar_t* name, ZrString& value)
{
    const wchar_t* const known = name ? agetenv(name) : nullptr;
    value = known ? known : L"";
    return known ? ListStatus::Normal : ListStatus::Error;
}

int zredSetEnv(const wchar_t* name, const wchar_t* value)
{
    return name && value && asetenv(name, value) == 0 ? ListStatus::Normal : ListStatus::Error;
}

int zredGetCfg(const wchar_t* name, ZrString& value)
{
    return found(name && getcfgvar(name, value) == 0, value);
}

int zredSetCfg(const wchar_t* name, const wchar_t* value)
{
    constexpr std::size_t longest = 495;
    const ZrString key = ZrString(name ? name : L"").trimLeft();
    if (!value || key.empty() || key.find(L'=') != ZrString::npos)
        return ListStatus::Error;
    if (key.size() > longest) {
        zrdbFail(rcCoreMsg(Message::SettingNameTooLong));
        return ListStatus::Error;
    }
    return setcfgvar(key, value) == 0 ? ListStatus::Normal : ListStatus::Error;
}

int zredFindFile(const wchar_t* name, ZrString& path)
{
    if (!name || !*name)
        return found(false, path);
    if (MainSearchPath::FindExactName(name, path, isCode(name) ? SearchFlag::LastFirst : 0))
        return ListStatus::Normal;
    path = ZrFindFileReactorManager::instance().notifyMissingFile(name);
    return found(!path.empty(), path);
}

int zredFindTrustedFile(const wchar_t* name, ZrString& path)
{
    return found(name && *name && MainSearchPath::FindExactName(name, path, SearchFlag::TrustedOnly), path);
}

int zredGetCName(const wchar_t* name, ZrString& other)
{
    const bool isForAll = name && name[0] == L'_';
    const wchar_t* const command = name ? cmdname(ZrString(name).makeUpper(), isForAll, false) : nullptr;
    other = command ? (isForAll ? ZrString() : ZrString(L"_")) + command : ZrString();
    return found(command, other);
}

int zredGetCName(const wchar_t* name, wchar_t** other)
{
    if (!other)
        return ListStatus::Error;
    *other = nullptr;
    ZrString text;
    const int status = zredGetCName(name, text);
    if (status == ListStatus::Normal)
        zrutNewString(text, *other);
    return status;
}

namespace
{
enum class FileQuestion { One, Several };

// Applications number the dialog's flags in their own way, and those that concern several files came later.
int dialogFlags(int asked, const wchar_t* defaultName, FileQuestion question)
{
    constexpr int usual = 0x140, hasDefault = 0x800;
    constexpr struct {
        int asked, toggled;
        FileQuestion since;
    } rows[] = {{0x1, 0x1, FileQuestion::One},
                {0x4, 0x20, FileQuestion::One},
                {0x8, 0x100, FileQuestion::One},
                {0x10, 0x4, FileQuestion::One},
                {0x20, 0x8, FileQuestion::One},
                {0x40, 0x200, FileQuestion::One},
                {0x80, 0x400, FileQuestion::One},
                {0x100, 0x200000, FileQuestion::Several},
                {0x200, 0x400000, FileQuestion::Several},
                {0x400, 0x2000000, FileQuestion::Several},
                {0x800, 0x1000000, FileQuestion::Several},
                {0x1000, 0x40000, FileQuestion::Several},
                {0x2000, 0x10000, FileQuestion::Several}};
    int flags = usual | (question == FileQuestion::One ? FileRequest::ForProgram : 0);
    for (const auto& row : rows)
        if (asked & row.asked && row.since <= question)
            flags ^= row.toggled;
    return flags | (defaultName ? hasDefault : 0);
}
} // namespace

int zredGetFileD(const wchar_t* title, const wchar_t* defaultName, const wchar_t* extensions, int flags,
                 resbuf* result)
{
    if (!result)
        return ListStatus::Error;
    zr::showChanges();
    ZrArray<ZrString> files;
    result->restype = 0;
    switch (askFileNamesInDialog(title, defaultName, extensions,
                                 dialogFlags(flags, defaultName, FileQuestion::One), files)) {
    case FileRequest::AskOnCommandLine:
        result->restype = RTSHORT;
        result->value.shortValue = 1;
        return ListStatus::Normal;
    case FileRequest::Given:
        if (files.isEmpty())
            return ListStatus::Error;
        result->restype = RTSTR;
        zrutNewString(files[0], result->value.stringValue);
        return ListStatus::Normal;
    default: return ListStatus::Error;
    }
}

int zredGetFileNavDialogEx(const wchar_t* title, const wchar_t* defaultName, const wchar_t* extensions,
                           const wchar_t* dialogName, const wchar_t* descriptions, int flags, int* fileType,
                           resbuf** files)
{
    if (!files)
        return ListStatus::Error;
    ZrArray<ZrString> chosen;
    switch (askFileNamesInDialog(title, defaultName, extensions,
                                 dialogFlags(flags, defaultName, FileQuestion::Several), chosen, nullptr,
                                 fileType, descriptions, dialogName)) {
    case FileRequest::Given: *files = listOf(chosen); return ListStatus::Normal;
    case FileRequest::AskOnCommandLine: return ListStatus::Normal;
    default: return ListStatus::Error;
    }
}

// Help about a dialog comes up beside it.
static bool isAboutDialog(const ZrString& topic)
{
    constexpr int showsDialog = 8;
    constexpr std::array words = {L"Manager", L"manager", L"Dialog", L"dialog", L"Palette"};
    return (zredCommandActive() & showsDialog) || std::ranges::any_of(words, [&](const wchar_t* word) {
               return topic.find(word, 1) != ZrString::npos; // "Dialog" alone is a topic like any other
           });
}

int zredHelp(const wchar_t* file, const wchar_t* topic, int command)
{
    const wchar_t* const dialog = L"Dialog";
    const bool isBesideIt = isAboutDialog(topic ? topic : L"");
    if (isBesideIt)
        ZrApAppImp::theApp()->setHelpContext(dialog, L"");
    zrtallyUtil()->waypointReachedWithNoState(isBesideIt ? dialog : L"zredHelp");
    return ZrApAppImp::theApp()->doHelp(file, topic, command) == 0 ? ListStatus::Normal : ListStatus::Error;
}

int zredGetEnv(const wchar_t* name, wchar_t* buffer, std::size_t size)
{
    return intoBuffer(ReadText(zredGetEnv), name, buffer, size);
}

int zredGetCfg(const wchar_t* name, wchar_t* buffer, std::size_t size)
{
    return intoBuffer(ReadText(zredGetCfg), name, buffer, size);
}

int zredFindFile(const wchar_t* name, wchar_t* buffer, std::size_t size)
{
    return intoBuffer(ReadText(zredFindFile), name, buffer, size);
}

int zredFindTrustedFile(const wchar_t* name, wchar_t* buffer, std::size_t size)
{
    return intoBuffer(ReadText(zredFindTrustedFile), name, buffer, size);
}
