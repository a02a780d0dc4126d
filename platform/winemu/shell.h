// What the desktop knows of files, and services that this system has none of.
#pragma once

#include "pal/FileSystem.h"
#include "runtime/ZrString.h"
#include "winemu/types.h"

// A save makes a new file; this gives it the labels that the old one had.
class CocoaFileTagSaver
{
public:
    CocoaFileTagSaver(const wchar_t* from, const wchar_t* to);
    ~CocoaFileTagSaver(); // sets them
    CocoaFileTagSaver(const CocoaFileTagSaver&) = delete;
    CocoaFileTagSaver& operator=(const CocoaFileTagSaver&) = delete;

private:
    ZrString m_to;
    zr::FileLabels m_labels;
};

// Exists elsewhere only.
inline int GdiplusStartup(unsigned long* token, const void*, void*)
{
    *token = 1;
    return 0;
}
