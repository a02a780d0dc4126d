#include "application/path_variables.h"

#include <filesystem>
#include <memory>
#include <span>

#include "application/ZrApAppImp.h"
#include "database/ZrDbHostApplicationServices.h"
#include "pal/folders.h"
#include "pal/Settings.h"
#include "runtime/utf8.h"

namespace
{
using Services = ZrDbHostApplicationServices;

template <Zorv::ErrorStatus (Services::*which)(const wchar_t*&)> ZrString rootFolder()
{
    const wchar_t* folder = nullptr;
    return (zrdbHostApplicationServices()->*which)(folder) == Zorv::eOk ? folder : L"";
}

ZrString homeFolder()
{
    return zrudGetSpecialFolder(zr::Folder::Home);
}

struct Variable {
    const wchar_t* name;
    ZrString (*find)();
};

// Folders inside others come first, so that they get their own names.
constexpr Variable pathVariables[] = {
    {L"%RoamableRootFolder%", rootFolder<&Services::getRoamableRootFolder>},
    {L"%LocalRootFolder%", rootFolder<&Services::getLocalRootFolder>},
    {L"%TempFolder%", [] { return zr::fromUtf8(std::filesystem::temp_directory_path().string()); }},
    {L"%UserProfileFolder%", homeFolder},
    {L"%UserProfileFolderShort%", homeFolder},
    {L"%InstallFolder%", [] { return ZrString(ZrApAppImp::theApp()->GetExecutionPrefixStr()); }},
    {L"%AllUserFolder%", rootFolder<&Services::getAllUsersRootFolder>}};
constexpr Variable homeVariable[] = {{L"%UserProfile%", homeFolder}};

// Folders stay what they were when the first path was read.
const ZrString& valueOf(const Variable& variable)
{
    static std::map<const Variable*, ZrString> values;
    const auto [entry, isNew] = values.try_emplace(&variable);
    if (isNew) {
        entry->second = variable.find();
        entry->second.trimRight(L"/"); // the root folder would match everywhere
    }
    return entry->second;
}

// Names are found in any case; folders that differ in case alone are different ones.
bool replaceAll(ZrString& text, const ZrString& what, const ZrString& by, bool anyCase)
{
    const ZrString wanted = anyCase ? ZrString(what).makeLower() : what;
    bool isFound = false;
    for (std::size_t at = 0; !what.empty(); at += by.size()) {
        at = (anyCase ? ZrString(text).makeLower() : text).find(wanted, at);
        if (at == ZrString::npos)
            break;
        text = text.substr(0, at) + by + text.substr(at + what.size());
        isFound = true;
    }
    return isFound;
}

ZrString withoutEmptyElements(const ZrString& list)
{
    ZrString result;
    for (std::size_t start = 0; start < list.size();) {
        const std::size_t end = std::min(list.find(L';', start), list.size());
        if (end > start)
            result += (result.empty() ? L"" : L";") + list.substr(start, end - start);
        start = end + 1;
    }
    return result;
}

bool expand(ZrString& text, std::span<const Variable> variables)
{
    bool isFound = false;
    for (const Variable& variable : variables)
        if (text.find(L'%') != ZrString::npos && !valueOf(variable).empty())
            isFound |= replaceAll(text, variable.name, valueOf(variable), true);
    if (isFound)
        text = withoutEmptyElements(text);
    return isFound;
}

bool substitute(ZrString& text, std::span<const Variable> variables)
{
    bool isFound = false;
    for (const Variable& variable : variables)
        isFound |= replaceAll(text, valueOf(variable), variable.name, false);
    return isFound;
}

class UserProfileVariableExpander : public Quenlark::Zorvexa::PAL::Settings::IUserProfileVariableExpander
{
    void substituteString(ZrString& text) override { SubstituteUserProfileVariables(text); }
    void expandString(ZrString& text) override { ExpandUserProfileVariables(text); }
};
std::unique_ptr<UserProfileVariableExpander> expander;
} // namespace

bool ExpandPathVariables(ZrString& text)
{
    return expand(text, pathVariables);
}
bool SubstitutePathVariables(ZrString& text)
{
    return substitute(text, pathVariables);
}
bool ExpandUserProfileVariables(ZrString& text)
{
    return expand(text, homeVariable);
}
bool SubstituteUserProfileVariables(ZrString& text)
{
    return substitute(text, homeVariable);
}

void regStringExpander()
{
    if (expander)
        return;
    expander = std::make_unique<UserProfileVariableExpander>();
    Quenlark::Zorvexa::PAL::Settings::regUserProfileVariableExpander(expander.get());
}

void unregStringExpander()
{
    if (expander)
        Quenlark::Zorvexa::PAL::Settings::unregUserProfileVariableExpander(expander.get());
    expander.reset();
}
