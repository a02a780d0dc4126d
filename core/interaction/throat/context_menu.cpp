/*
 * Passes the events and questions of the context menu on to the host's controller. Without one,
 * setters do nothing and getters answer false or 0; what still works is the list of add-on
 * providers and the replaceable function that OnContextMenuEvent calls with it. The constructor
 * settles which of the two ways an object goes, so the factory has to be registered before.
 */
#include "throat/context_menu.h"

#include <algorithm>

IZrApContextMenuCtrlFactory* ZrApContextMenuController::m_pFactory = nullptr;
// Set at compile time, so a setOwnMenu call from another file's static initialiser can't be
// overwritten later. Until then the answer is that no menu was shown.
constinit ZrApContextMenuController::OwnMenu ZrApContextMenuController::m_ownMenu =
    [](const std::vector<ZrContextMenuAddOnProvider*>&) { return false; };

bool ZrApContextMenuController::setOwnMenu(OwnMenu show)
{
    // Must not be null, as OnContextMenuEvent calls it untested.
    m_ownMenu = show;
    return true;
}

ZrApContextMenuController::ZrApContextMenuController()
    : m_host(m_pFactory ? m_pFactory->createController() : nullptr)
{
}

ZrApContextMenuController::~ZrApContextMenuController()
{
    // The controller goes back to the factory instead of being deleted here, so the factory must
    // stay registered until the last of these objects is gone.
    if (m_host && m_pFactory)
        m_pFactory->destroyController(m_host);
}

void ZrApContextMenuController::Initialize()
{
    if (m_host)
        m_host->Initialize();
}

void ZrApContextMenuController::AddCommandToMRU(const ZrString& command)
{
    if (m_host)
        m_host->AddCommandToMRU(command);
}

bool ZrApContextMenuController::GetWasMenuCommand() const
{
    return m_host && m_host->GetWasMenuCommand();
}

void ZrApContextMenuController::SetWasMenuCommand(bool fromMenu)
{
    if (m_host)
        m_host->SetWasMenuCommand(fromMenu);
}

bool ZrApContextMenuController::GetAtPointPrompt() const
{
    return m_host && m_host->GetAtPointPrompt();
}

void ZrApContextMenuController::SetAtPointPrompt(bool atPrompt)
{
    if (m_host)
        m_host->SetAtPointPrompt(atPrompt);
}

bool ZrApContextMenuController::GetRClickTimeElapsed() const
{
    return m_host && m_host->GetRClickTimeElapsed();
}

void ZrApContextMenuController::SetRClickTimeElapsed(bool elapsed)
{
    if (m_host)
        m_host->SetRClickTimeElapsed(elapsed);
}

int ZrApContextMenuController::GetThisMenuID() const
{
    // Without a host this is 0 even after SetThisMenuID(5), because no value is stored on this
    // side.
    return m_host ? m_host->GetThisMenuID() : 0;
}

void ZrApContextMenuController::SetThisMenuID(int id)
{
    if (m_host)
        m_host->SetThisMenuID(id);
}

int ZrApContextMenuController::GetLastMenuID() const
{
    return m_host ? m_host->GetLastMenuID() : 0;
}

void ZrApContextMenuController::SetLastMenuID(int id)
{
    if (m_host)
        m_host->SetLastMenuID(id);
}

void ZrApContextMenuController::SaveLastMenuID(int id)
{
    if (m_host)
        m_host->SaveLastMenuID(id);
}

bool ZrApContextMenuController::OnContextMenuEvent()
{
    return m_host ? m_host->OnContextMenuEvent() : m_ownMenu(m_additions);
}

int ZrApContextMenuController::DetermineContextMenuMode()
{
    return m_host ? m_host->DetermineContextMenuMode() : 0;
}

bool ZrApContextMenuController::WillContextMenuAppear()
{
    return m_host && m_host->WillContextMenuAppear();
}

bool ZrApContextMenuController::ForwardContextMenuEvent(void* window, int x, int y)
{
    return m_host && m_host->ForwardContextMenuEvent(window, x, y);
}

bool ZrApContextMenuController::IsUserGettingCorner()
{
    return m_host && m_host->IsUserGettingCorner();
}

bool ZrApContextMenuController::RegisterAddOnProvider(ZrContextMenuAddOnProvider* provider)
{
    if (m_host)
        return m_host->RegisterAddOnProvider(provider);
    // Null and a second registration are refused. The list holds bare pointers, so a provider must
    // unregister before it is destroyed.
    if (!provider || std::ranges::find(m_additions, provider) != m_additions.end())
        return false;
    m_additions.push_back(provider);
    return true;
}

bool ZrApContextMenuController::UnRegisterAddOnProvider(ZrContextMenuAddOnProvider* provider)
{
    // Registration keeps duplicates out, so at most one entry goes; false means the provider
    // wasn't listed.
    return m_host ? m_host->UnRegisterAddOnProvider(provider) : std::erase(m_additions, provider) > 0;
}

void ZrApContextMenuController::CancelContextMenu()
{
    if (m_host)
        m_host->CancelContextMenu();
}
