#include "modules/prompts/old_names.h"

#include "database/unit_texts.h"

void post_cmd_prompt()
{
    promptForCommand();
}

void gograph()
{
    showDrawingScreen();
}

void gotext()
{
    showTextScreen();
}

std::vector<grip*> get_all_grips()
{
    return allGrips();
}

void cool_grips()
{
    coolAllGrips();
}

grip* get_a_grip(const ZrGePoint3d& at)
{
    return gripUnder(at);
}

bool hot_grips_exist()
{
    return isAnyGripHot();
}

void add_sset_grips()
{
    makeGripsOfPicked();
}

int dlfnloop(const wchar_t* title, const wchar_t* defaultName, const wchar_t* extensions, int flags,
             const wchar_t* prompt, ZrApFileSelectExtraData* extraData, ZrString& result,
             int* usedCommandLine, bool* readOnly, int* fileTypeIndex, const wchar_t* descriptions,
             const wchar_t* dialogName)
{
    return askFileName(title, defaultName, extensions, flags, prompt, extraData, result, usedCommandLine,
                       readOnly, fileTypeIndex, descriptions, dialogName);
}

int dlfname(const wchar_t* title, const wchar_t* defaultName, const wchar_t* extensions, int flags,
            ZrArray<ZrString>& files, bool* readOnly, int* fileTypeIndex, const wchar_t* descriptions,
            const wchar_t* dialogName)
{
    return askFileNamesInDialog(title, defaultName, extensions, flags, files, readOnly, fileTypeIndex,
                                descriptions, dialogName);
}

bool dlfn_ok(int flags)
{
    return mayShowFileDialog(flags);
}

int core_dodlfname(int flags, const ZrString& caption, const ZrString& folder, const ZrString& initialName,
                   const ZrString& extensions, ZrString& result, int* fileTypeIndex, bool* readOnly,
                   const wchar_t* descriptions, ZrArray<ZrString>* selectedFiles, const wchar_t* dialogName,
                   const wchar_t* defaults, ZrApFileSelectExtraData* extraData)
{
    return runFileDialog(flags, caption, folder, initialName, extensions, result, fileTypeIndex, readOnly,
                         descriptions, selectedFiles, dialogName, defaults, extraData);
}

void psclean(bool wipes)
{
    cleanSelectionSets(wipes);
}

SSet* psfind(const zds_name* name)
{
    return findSelectionSet(name);
}

void psterm()
{
    freeSelectionSets();
}

void psterm(const ZrDbDatabase& drawing)
{
    freeSelectionSets(drawing);
}

SSet* psnew(zds_name& name)
{
    return newSelectionSet(name);
}

bool get1dist(const wchar_t* text, double* value)
{
    return scanDistance(text, value);
}

bool get1dist1(const wchar_t* text, double* value, int units)
{
    return scanDistanceIn(text, value, units);
}
