// Programs that read a file, change it and write it anew do so one after the other.
#pragma once

#include "runtime/forward.h"

namespace zr
{
// While it lives, others that want their turn at a file of that folder wait. Where the folder can't be opened
// nobody does.
class FileTurn
{
public:
    explicit FileTurn(const wchar_t* path); // of the file, which need not be there
    ~FileTurn();
    FileTurn(const FileTurn&) = delete;
    FileTurn& operator=(const FileTurn&) = delete;

private:
    int m_folder;
};
} // namespace zr
