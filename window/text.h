// Texts of the core and of the toolkit.
#pragma once

#include "runtime/ZrString.h"

#include <QString>

inline QString shown(const ZrString& text)
{
    return QString::fromWCharArray(text.c_str(), static_cast<qsizetype>(text.size()));
}

inline ZrString typed(const QString& text)
{
    return text.toStdWString().c_str();
}

// On buttons, tabs and in menus "&" alone would underline the letter behind it.
inline QString toLabel(const ZrString& text)
{
    return shown(text).replace('&', "&&");
}

inline QString fromLabel(QString label)
{
    return label.replace("&&", "&");
}
