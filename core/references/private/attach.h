// Attaching a file, by hand or by a program's wish.
#pragma once

#include "references/reference_changes.h"

enum class AttachKind { Attachment, Overlay };

// Without a file it is asked for. False: nothing is shown that wasn't before.
bool attachReference(AttachKind kind, const wchar_t* file = nullptr);
// The same without questions, into any drawing.
Zorv::ErrorStatus attachReference(AttachKind kind, const wchar_t* file, const wchar_t* name,
                                  ZrDbDatabase& host, const XrefPlace& place, ZrDbObjectId& block,
                                  ZrDbObjectId& reference);
