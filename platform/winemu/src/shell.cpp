/*
 * Reads one file's labels when constructed and sets them on another when destroyed.
 */
#include "winemu/shell.h"

CocoaFileTagSaver::CocoaFileTagSaver(const wchar_t* from, const wchar_t* to)
    : m_to(to), m_labels(zr::labelsOf(from))
{
}

CocoaFileTagSaver::~CocoaFileTagSaver()
{
    zr::setLabels(m_to, m_labels);
}
