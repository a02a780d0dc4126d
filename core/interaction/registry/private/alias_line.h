// One line of an alias file: fields between commas, without quotes.
#pragma once

#include <variant>

#include "registry/ZrPgpDoc.h"

struct AliasLineFault {
    int code;
    unsigned detail; // number of a text; 0: none
    bool isShellCommand;
};

struct EmptyAliasLine {
};

using AliasLine = std::variant<EmptyAliasLine, ZrPgpCommandAlias, ZrPgpShellCommand, AliasLineFault>;

AliasLine readAliasLine(const ZrString& text);
void reportAliasLine(const wchar_t* fileName, int number, const AliasLineFault& fault);
void tellAliasReports(); // those that had to wait for a drawing
