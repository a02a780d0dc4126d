// While an object turns along what it is put on, every place of a curve is one to snap to, and no sizes are
// typed.
#pragma once

class OsmodeSaveModifyRestoreForAlignment
{
public:
    explicit OsmodeSaveModifyRestoreForAlignment(bool skip); // true: nothing changes
    ~OsmodeSaveModifyRestoreForAlignment();
    OsmodeSaveModifyRestoreForAlignment(const OsmodeSaveModifyRestoreForAlignment&) = delete;
    OsmodeSaveModifyRestoreForAlignment& operator=(const OsmodeSaveModifyRestoreForAlignment&) = delete;

private:
    const bool m_isActive;
    int m_snaps = 0, m_sizes = 0;
};
