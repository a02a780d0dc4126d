// While it lives, viewports in which the user works show objects as wires in space instead of flat, as far as
// a module can show them so.
#pragma once

#include <map>

#include "notices/ZrEditorReactor.h"
#include "runtime/ZrDbObjectId.h"

class DisplayWireframeOverride : private ZrEditorReactor
{
public:
    DisplayWireframeOverride();
    ~DisplayWireframeOverride() override;
    DisplayWireframeOverride(const DisplayWireframeOverride&) = delete;
    DisplayWireframeOverride& operator=(const DisplayWireframeOverride&) = delete;

private:
    void sysVarChanged(const wchar_t* name, bool success) override;
    void showWires();

    std::map<short, ZrDbObjectId> m_before; // flat styles, by window number
};
