#include "application/CLastDirUsed.h"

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
