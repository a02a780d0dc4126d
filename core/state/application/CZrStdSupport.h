// Drawings of standards (.dws), which others are checked against. A module does that: without it file
// commands neither offer nor take them.
#pragma once

#include "application/CZrUiPathname.h"

class CZrStdSupport
{
public:
    CZrStdSupport() { enableZrStdSupport(); }

    bool isEnabled() const { return m_isEnabled; }
    bool enableZrStdSupport();  // looks for the module, which loads when it is needed. False: it isn't there
    bool disableZrStdSupport(); // true: the module was loaded, and is unloaded

    void appendStdExtensionToList(ZrString& extensions) const; // separated by ";"
    static bool hasStdExtension(const CZrUiPathname& path);
    static bool hasStdExtension(const wchar_t* name);

private:
    bool m_isEnabled = false;
};
