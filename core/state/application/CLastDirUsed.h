// The folder that a file command offers next time.
#pragma once

#include "application/CZrUiPathname.h"

class CLastDirUsed
{
public:
    CLastDirUsed() = default;
    explicit CLastDirUsed(const wchar_t* folder) { SetDir(folder); }

    void SetDir(const wchar_t* folder); // one that doesn't exist changes nothing
    void SetDirOf(const wchar_t* file); // the folder of a file that was chosen
    void CopyDir(const CLastDirUsed& other) { *this = other; }
    const wchar_t* GetDir() const; // or "", also where users want to begin anew (REMEMBERFOLDERS)

private:
    ZrString m_folder;
};
