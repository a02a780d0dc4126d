#include "application/CLastDirUsed.h"

#include "settings/preference_block.h"

void CLastDirUsed::SetDir(const wchar_t* folder)
{
    CZrUiPathname path;
    if (folder && *folder && path.Parse(folder) == 0 && path.Kind() == PathKind::Folder)
        m_folder = path.GetFullPath();
}

void CLastDirUsed::SetDirOf(const wchar_t* file)
{
    SetDir(CZrUiPathname(file).GetParent().GetFullPath());
}

const wchar_t* CLastDirUsed::GetDir() const
{
    return prefs().REMEMBERFOLDERS ? m_folder.c_str() : L"";
}
