#include "settings/path_preferences.h"

#include "application/host_hooks.h"
#include "application/ZrApAppImp.h"
#include "database/reserved_names.h"
#include "pal/FileSystem.h"
#include "pal/folders.h"
#include "pal/Locale.h"
#include "pal/Settings.h"
#include "settings/folder_list.h"
#include "settings/preference_block.h"
#include "settings/preference_table.h"
#include "settings/product_texts.h"
#include "settings/program_folders.h"
#include "settings/start_profile.h"
#include "variables/system_variables.h"

namespace
{
ZrString folder(int kind, const wchar_t* below = L"")
{
    return zrudGetSpecialFolder(kind) + below;
}

// The application keeps only folders that it can use. When none of the user's is left, the defaults serve,
// and the user's list stays as it is.
void applySupportPath(RegTblStruct& row)
{
    row.value<ZrString>() = withoutDoubles(row.value<ZrString>());
    ZrApAppImp* const application = ZrApAppImp::theApp();
    if (!application)
        return;
    application->SetZorvPrefixList(GetPrefDynamicPath(), true);
    if (*application->GetZorvPrefixListStr() == L'\0')
        application->SetZorvPrefixList(getDefaultAppPath(kDefaultSupportPath), true);
}

void applyDriverPath(RegTblStruct& row)
{
    for (const ZrString& standard : splitFolders(getDefaultAppPath(kDefaultDriverPath)))
        if (!FoundDefaultDrvPath(standard, row.value<ZrString>()))
            row.value<ZrString>() = joinFolders(row.value<ZrString>(), standard);
}

template <ZrString (*makeDefault)()> void setText(RegTblStruct& row)
{
    row.value<ZrString>() = makeDefault();
}

ZrString temporaryFolder()
{
    return Quenlark::Zorvexa::PAL::FileSystem::temp_directory_path();
}

template <defapppathtype type> ZrString standardPath()
{
    return getDefaultAppPath(type);
}

ZrString localFolder()
{
    return folder(zr::Folder::Local);
}

ZrString plotterFolder()
{
    return folder(zr::Folder::Roaming, L"/plotters");
}

ZrString plotStyleFolder()
{
    return folder(zr::Folder::Roaming, L"/plotters/Plot Styles");
}

ZrString paperFolder()
{
    return folder(zr::Folder::Roaming, L"/plotters/PMP Files");
}

ZrString supportFolder()
{
    return folder(zr::Folder::Roaming);
}

ZrString iconFolder()
{
    return folder(zr::Folder::Roaming, L"/support/icons");
}

ZrString dataLinkFolder()
{
    return folder(zr::Folder::Roaming, L"/Data Links");
}

// The administrator's choice counts for whoever has made none.
ZrString officeText(const wchar_t* name)
{
    return Quenlark::Zorvexa::PAL::Settings::getProductSettingsString(L"", name, L"");
}

ZrString officeTemplate()
{
    return officeText(L"QnewTemplate");
}

ZrString templateFolder()
{
    const ZrString offices = officeText(L"TemplatePath");
    return offices.empty() ? GetDefaultTemplateDir() : offices;
}

// New drawings have the units of the user's country.
void setMeasureOfCountry(RegTblStruct& row)
{
    row.value<bool>() = Quenlark::Zorvexa::PAL::Locale::usesMetricMeasures();
}

void setUnitOfMeasure(RegTblStruct& row)
{
    constexpr short inches = 1, millimetres = 4;
    row.value<short>() = prefs().MEASUREINIT ? millimetres : inches;
}

ZrString plotLogFolder()
{
    return localFolder() + L"/"; // names are put behind it as they are
}

ZrString logFile()
{
    return localFolder() + L"/" + thisProgram() + L".log";
}

ZrString fontMap()
{
    return GetSupportPath() + thisProgram() + L".fmp";
}

template <ZrDb::reservedStringEnumType name> ZrString reservedName()
{
    return zrdbGetReservedString(name, false);
}

struct Binding {
    const wchar_t* key;
    void (*setDefault)(RegTblStruct&);
    void (*change)(RegTblStruct&) = nullptr;
};

constexpr Binding kBindings[] = {
    {L"ZORV", setText<standardPath<kDefaultSupportPath>>, applySupportPath},
    {L"ColorBookLocation", setText<standardPath<kDefaultColorBookPath>>},
    {L"ZORVDRV", setText<standardPath<kDefaultDriverPath>>, applyDriverPath},
    {L"TempDirectory", setText<temporaryFolder>},
    {L"PlotSpoolerDirectory", setText<temporaryFolder>},
    {L"XrefLoadPath", setText<temporaryFolder>},
    {L"SaveFilePath", setText<temporaryFolder>},
    {L"ZORVLOGFILE", setText<logFile>},
    {L"LogFilePath", setText<localFolder>},
    {L"PlotLogPath", setText<plotLogFolder>},
    {L"TemplatePath", setText<templateFolder>},
    {L"QnewTemplate", setText<officeTemplate>},
    {L"SheetSetTemplatePath", setText<GetDefaultTemplateDir>},
    {L"PrinterConfigDir", setText<plotterFolder>},
    {L"PrinterStyleSheetDir", setText<plotStyleFolder>},
    {L"PrinterDescDir", setText<paperFolder>},
    {L"DGNMAPPINGPATH", setText<supportFolder>},
    {L"IconFilePath", setText<iconFolder>},
    {L"DatabaseWorkSpacePath", setText<dataLinkFolder>},
    {L"FontMappingFile", setText<fontMap>},
    {L"DefaultPlotStyle", setText<reservedName<ZrDb::kByLayerName>>},
    {L"DefaultLayerZeroPlotStyle", setText<reservedName<ZrDb::kNormalName>>},
    {L"Measureinit", setMeasureOfCountry},
    {L"InsertUnitsDefSource", setUnitOfMeasure},
    {L"InsertUnitsDefTarget", setUnitOfMeasure},
};
} // namespace

void addPathPreferences(std::vector<RegTblStruct>& rows)
{
    for (const Binding& binding : kBindings)
        for (RegTblStruct& row : rows)
            if (std::wcscmp(row.key, binding.key) == 0) {
                row.setDefault = binding.setDefault;
                row.change = binding.change;
            }
}

ZrString GetPrefDynamicPath()
{
    const ZrString& given = startSupportFolders();
    return given.empty() || folderListIsEdited(kSupportPath) ? prefs().ZORV : given;
}

ZrString GetPrefDynamicColorBookPath()
{
    return prefs().ColorBookLocation;
}

bool FoundDefaultDrvPath(const wchar_t* defaultFolder, const ZrString& folders)
{
    const ZrArray<ZrString> list = splitFolders(folders);
    return std::any_of(list.begin(), list.end(),
                       [&](const ZrString& one) { return one.equalsNoCase(defaultFolder); });
}

ZrString getDefaultAppPath(defapppathtype type)
{
    const ZrString roaming = folder(zr::Folder::Roaming);
    const ZrString shared = folder(zr::Folder::Support);
    switch (type) {
    case kDefaultSupportPath:
        return roaming + L";" + shared + L";" + folder(zr::Folder::SupportOfLanguage) + L";" + shared +
               L"/fonts";
    case kDefaultDriverPath: return folder(zr::Folder::Install, L"/lib/zorv/modules");
    case kHelpFolder: return folder(zr::Folder::AllUsers, L"/help");
    case kTextureFolder: return folder(zr::Folder::Local, L"/textures");
    case kDefaultColorBookPath: return shared + L"/color;" + roaming + L"/color";
    default: return cGetExecutionPrefixStr();
    }
}

ZrString GetSupportPath()
{
    const ZrArray<ZrString> folders = splitFolders(GetPrefDynamicPath());
    ZrString first = folders.isEmpty() ? ZrString() : folders.first();
    CStrAppendTrailingBackslash(first);
    return first;
}

void CStrAppendTrailingBackslash(ZrString& folder)
{
    if (!folder.empty() && folder.back() != L'/')
        folder += L'/';
}

bool& folderListIsEdited(prefdlgItem list)
{
    static bool edited[3] = {};
    return edited[list];
}

void SaveRegOther()
{
    const ZrString profile = GetRegProfileName();
    OnSavingCurrentProfile(profile);
    RegTblOut(false, PreferenceFlag::Other);
    RegTblOut(true, PreferenceFlag::FixedOther);
    SaveWscurrentToRegistry();
    OnSavedCurrentProfile(profile);
}

void SaveWscurrentToRegistry()
{
    WriteRegistryProfileString(L"", L"WorkspaceNameAtProfileSave", getSysVarString(L"WSCURRENT"), false);
}
