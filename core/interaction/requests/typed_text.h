// The text that was typed last, as every command finds it.
#pragma once

#include "runtime/ZrString.h"

// 2048 characters and the end. Not switched with the document: whoever reads inside a read puts it back.
extern wchar_t tbfr[2049];
extern wchar_t* tbfnd; // where the next character goes

bool tbfr_eq_tbfnd(); // nothing was typed
void set_tbfr_empty();

void setTypedText(const ZrString& text);
