// What a module does wrong ends its command, not the program.
#pragma once

#include <functional>

class CommandStackItem;

// Runs it. What it throws is told; what it had begun is taken back. False: it threw. Lack of memory goes on
// to the caller.
bool runGuarded(const CommandStackItem& item, const std::function<void()>& work);

// After a function of a module: of objects that it has opened, the user could change none. `openBefore`:
// zr::openCount() then.
void closeWhatIsLeftOpen(const wchar_t* function, int openBefore);

// Nobody will end them any more. True: there were some.
bool takeBackOpenTransactions();
