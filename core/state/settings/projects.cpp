#include "settings/projects.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "database/ZrDbDatabase.h"
#include "pal/FileSystem.h"
#include "pal/Settings.h"
#include "runtime/file_names.h"

namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;
namespace Settings = Quenlark::Zorvexa::PAL::Settings;

namespace
{
constexpr const wchar_t* allProjects = L"Project Settings";
constexpr const wchar_t* foldersValue = L"REFSEARCHPATH";
constexpr const wchar_t* nameValue = L"REFSEARCHUINAME"; // as the user writes it: keys are in capitals

ZrString keyOf(const wchar_t* project)
{
    return ZrString(allProjects) + L"\\" + project;
}

ZrArray<ZrString> readFolders(const Settings::Container& project)
{
    ZrArray<ZrString> folders;
    const ZrString list = project.getString(foldersValue, L"");
    for (int position = 0; position >= 0;)
        if (const ZrString folder = list.tokenize(L";", position); !folder.empty())
            folders.append(folder);
    return folders;
}

bool storeSearchPath(Settings::Container project, const ZrArray<ZrString>& folders, const wchar_t* name)
{
    ZrString list;
    for (const ZrString& folder : folders)
        list += list.empty() ? folder : L";" + folder;
    return project.setString(foldersValue, list) && project.setString(nameValue, name);
}

} // namespace

int loadProjectNames(std::vector<CProjectName>& projects)
{
    projects.clear();
    Settings::read().currentProfile(allProjects).enumerate([&](const Settings::Container& project) {
        constexpr std::size_t longest = 31;
        if (const ZrString key = project.name(); key.size() <= longest) {
            const ZrString name = project.getString(nameValue, L"");
            projects.push_back({name.empty() ? key : name, readFolders(project)});
        }
        return true;
    });
    return static_cast<int>(projects.size());
}

bool storeProjectNames(const std::vector<CProjectName>& projects)
{
    Settings::Change change;
    Settings::write().currentProfile(L"").removeKey(allProjects);
    for (const CProjectName& project : projects)
        if (!storeSearchPath(Settings::write().currentProfile(keyOf(ZrString(project.name).makeUpper())),
                             project.folders, project.name))
            return false;
    return change.commit();
}

bool ProjectDefined(const wchar_t* project)
{
    return !Settings::read().currentProfile(keyOf(project)).getString(foldersValue, L"").empty();
}

CProjectName* zredOpenRefSearch(const ZrDbDatabase* drawing)
{
    if (!drawing)
        drawing = curDwg;
    if (!drawing || drawing->projectname().empty())
        return nullptr;
    CProjectName project{drawing->projectname(), {}};
    for (const ZrString& folder : readFolders(Settings::read().currentProfile(keyOf(project.name))))
        if (FileSystem::is_directory(folder))
            project.folders.append(folder);
    return project.folders.isEmpty() ? nullptr : new CProjectName(project);
}

void zredCloseRefSearch(CProjectName* search)
{
    delete search;
}

void addPathToCurrentProjectPath(const wchar_t* folder)
{
    constexpr const wchar_t* unnamed = L"ZORVPROJ";
    if (!folder || !*folder || !curDwg)
        return;
    ZrDbDatabase* const drawing = curDwg;
    if (drawing->projectname().empty())
        drawing->setProjectname(unnamed);

    const Settings::Container project = Settings::write().currentProfile(keyOf(drawing->projectname()));
    ZrArray<ZrString> folders = readFolders(project);
    if (std::ranges::any_of(folders, [&](const ZrString& known) { return known.equalsNoCase(folder); }))
        return;
    folders.append(folder);
    storeSearchPath(project, folders, project.getString(nameValue, L""));
}

bool resolveProjectFilename(const wchar_t* project, const wchar_t* file, ZrString& path)
{
    if (!project || !*project || !file || !*file)
        return false;
    if (FileSystem::exists(file)) {
        path = file;
        return true;
    }
    for (const ZrString& folder : readFolders(Settings::read().currentProfile(keyOf(project)))) {
        const ZrString candidate = folder + L"/" + zr::withoutFolder(file);
        if (FileSystem::exists(candidate)) {
            path = candidate;
            return true;
        }
    }
    return false;
}
