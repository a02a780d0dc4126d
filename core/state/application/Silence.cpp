#include "application/Silence.h"

#include "application/ZrDocGlobals.h"

Silence::Silence(bool isWanted) : m_globals(isWanted ? GetDocGlobals() : nullptr)
{
    if (m_globals && !m_globals->messagesAreDisplayed())
        m_globals = nullptr; // somebody else has seen to it
    if (m_globals)
        m_globals->enableMessageDisplay(false);
}

Silence::~Silence()
{
    if (m_globals)
        m_globals->enableMessageDisplay(true);
}
