// Little memory is left: whoever runs something long asks the user, once, whether it shall go on.
#pragma once

#include "application/document_region.h"

#include <functional>

int getReservedMemSize(); // megabytes to keep for that moment

// Runs work that may need more memory than there is. False: it ended for that, and the user has been told.
bool runWithinMemory(const std::function<void()>& work);

// What runs has found no memory: whoever has ended it tells the user.
void tellMemoryEndedIt();

// Around a command. What the user answers counts until the outermost one ends.
class ZrLowMemCheckHelper
{
public:
    ZrLowMemCheckHelper() = default;
    ~ZrLowMemCheckHelper() { lmcEndCmd(); }
    ZrLowMemCheckHelper(const ZrLowMemCheckHelper&) = delete;
    ZrLowMemCheckHelper& operator=(const ZrLowMemCheckHelper&) = delete;

    bool isCmdCancelled(); // before it begins
    void lmcBeginCmd();
    void lmcEndCmd();
    static void lmcForUsrbrk(bool& cancel); // while it works

private:
    DestroyedDocWatcher m_watcher;
    bool m_isOutermost = false;
    bool m_isCancelled = false;
};
