// Typed calls to the editor, which do nothing without one.
#pragma once

#include "database/editor_hooks.h"

namespace zr
{

// What the object shows, or decides for others, is out of date.
void tellDisplay(ZrDbStub* stub);
void tellErasure(ZrDbStub* stub);       // it was only erased, or brought back
void tellReferencesTo(ZrDbStub* block); // they show something else now; null in damaged files

// Around the change of a system variable; null: nobody is told.
class VariableNotice
{
public:
    explicit VariableNotice(const wchar_t* name) : m_name(name)
    {
        if (const auto tell = zrdbEditorHooks().systemVariableWillChange; tell && m_name)
            tell(m_name);
    }
    ~VariableNotice()
    {
        if (const auto tell = zrdbEditorHooks().systemVariableChanged; tell && m_name)
            tell(m_name, true);
    }
    VariableNotice(const VariableNotice&) = delete;
    VariableNotice& operator=(const VariableNotice&) = delete;

private:
    const wchar_t* m_name;
};

} // namespace zr
