// What dialogs and programs ask to be changed about references, applied in one call.
#pragma once

#include "base/forward.h"

class ZrEdXrefDlgHook
{
public:
    ZrEdXrefDlgHook() = default;
    virtual ~ZrEdXrefDlgHook() { rlsQuietmode(); }
    ZrEdXrefDlgHook(const ZrEdXrefDlgHook&) = delete;
    ZrEdXrefDlgHook& operator=(const ZrEdXrefDlgHook&) = delete;

    virtual bool applyChanges(ZrDbDatabase* host, const wchar_t* extra) = 0; // null: the current drawing

    virtual void setQuietmode(); // nothing is told to the user until it is released
    virtual void rlsQuietmode();

private:
    ZrDocGlobals* m_silenced = nullptr; // whose messages come back then
};
