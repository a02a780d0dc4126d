// No script can be opened yet, so none is ever active.
#include "commandline/script_stack.h"

// False whatever the name, so callers must go on reading from elsewhere.
bool CZrScriptControlStack::open(const wchar_t*, bool)
{
    return false;
}

bool CZrScriptControlStack::scriptCommand(bool)
{
    return false;
}

void CZrScriptControlStack::close() {}

void CZrScriptControlStack::clear() {}

// Reports the end at once and leaves the caller's character unwritten, so the result must be
// tested first.
int CZrScriptControlStack::getCharacter(int*)
{
    return -1;
}

int CZrScriptControlStack::prescript()
{
    return -1;
}

bool CZrScriptControlStack::getNextToken(ZrString&)
{
    return false;
}

bool CZrScriptControlStack::isScriptActive() const
{
    return false;
}

// The opposite of isScriptActive; the two answers must change together.
bool CZrScriptControlStack::noScript() const
{
    return true;
}

bool CZrScriptControlStack::isSuspended() const
{
    return false;
}

// True from the start, so a loop that reads until the end takes nothing.
bool CZrScriptControlStack::atEndOfScript()
{
    return true;
}

bool CZrScriptControlStack::suspend()
{
    return false;
}

bool CZrScriptControlStack::resume()
{
    return false;
}

bool CZrScriptControlStack::rewind()
{
    return false;
}

void CZrScriptControlStack::markPosition() {}

void CZrScriptControlStack::rewindToMark() {}

void CZrScriptControlStack::blockScript(bool) {}

void CZrScriptControlStack::reInit() {}

void CZrScriptControlStack::moveScripts(CZrScriptControlStack*) {}

// Null stands for no script, so callers must test it before using the name.
const wchar_t* CZrScriptControlStack::filename() const
{
    return nullptr;
}

bool zredDocHasSuspendedScript(ZrApDocument*)
{
    return false;
}
