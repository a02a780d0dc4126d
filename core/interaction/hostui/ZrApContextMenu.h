// The menu that an object describes itself: what it lets a user switch, choose and call.
#pragma once

#include <memory>

#include "runtime/ZrRxObject.h"

namespace Quenlark::Zorvexa::PAL::WindowingSystem
{
class WindowHandle;
}

class ZrApContextMenuImp;

class ZrApContextMenu
{
public:
    using WindowHandle = Quenlark::Zorvexa::PAL::WindowingSystem::WindowHandle;

    explicit ZrApContextMenu(ZrRxObject* object); // which must outlive it
    ~ZrApContextMenu();

    // At a point of the screen; applies what is chosen. Nothing happens for an object without such a menu.
    void show(int x, int y, const WindowHandle& owner);

private:
    std::unique_ptr<ZrApContextMenuImp> m_imp;
};
