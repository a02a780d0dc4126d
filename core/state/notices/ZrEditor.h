// The editor as applications know it: the place where they register their reactors.
#pragma once

#include "database/ZrDbEventImp.h"
#include "runtime/registry.h"

class ZrEditor : public ZrDbEventImp
{
    ZR_RX_MEMBERS(ZrEditor)
};

// For parts of the program that begin before the editor, or end after it: nothing happens then.
inline void hearEditor(ZrRxEventReactor* reactor)
{
    if (ZrEditor* const editor = zr::registered<ZrEditor>(L"ZrEditor"))
        editor->addReactor(reactor);
}

inline void hearEditorNoMore(ZrRxEventReactor* reactor)
{
    if (ZrEditor* const editor = zr::registered<ZrEditor>(L"ZrEditor"))
        editor->removeReactor(reactor);
}
