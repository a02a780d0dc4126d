// Questions, and what the user has selected, under the short names that older modules know. What each does
// stands where it is now.
#pragma once

#include "commandline/command_prompt.h"
#include "commandline/text_window.h"
#include "grips/grips.h"
#include "hostui/file_requests.h"
#include "throat/named_sets.h"
#include "variables/typed_distance.h"

void post_cmd_prompt();

void gograph();
void gotext();

std::vector<grip*> get_all_grips();
void cool_grips();
grip* get_a_grip(const ZrGePoint3d& at);
bool hot_grips_exist();
void add_sset_grips();

int dlfnloop(const wchar_t* title, const wchar_t* defaultName, const wchar_t* extensions, int flags,
             const wchar_t* prompt, ZrApFileSelectExtraData* extraData, ZrString& result,
             int* usedCommandLine = nullptr, bool* readOnly = nullptr, int* fileTypeIndex = nullptr,
             const wchar_t* descriptions = nullptr, const wchar_t* dialogName = nullptr);
int dlfname(const wchar_t* title, const wchar_t* defaultName, const wchar_t* extensions, int flags,
            ZrArray<ZrString>& files, bool* readOnly = nullptr, int* fileTypeIndex = nullptr,
            const wchar_t* descriptions = nullptr, const wchar_t* dialogName = nullptr);
bool dlfn_ok(int flags);
int core_dodlfname(int flags, const ZrString& caption, const ZrString& folder, const ZrString& initialName,
                   const ZrString& extensions, ZrString& result, int* fileTypeIndex, bool* readOnly,
                   const wchar_t* descriptions, ZrArray<ZrString>* selectedFiles, const wchar_t* dialogName,
                   const wchar_t* defaults, ZrApFileSelectExtraData* extraData);

void psclean(bool wipes);
SSet* psfind(const zds_name* name);
void psterm();
void psterm(const ZrDbDatabase& drawing);
SSet* psnew(zds_name& name);

bool get1dist(const wchar_t* text, double* value);
bool get1dist1(const wchar_t* text, double* value, int units);
