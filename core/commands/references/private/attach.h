// Attaching a file, by hand or by a program's wish.
#pragma once

#include "references/reference_changes.h"

struct ZrDragInsert;

enum class AttachKind { Attachment, Overlay };

// Without a file it is asked for. False: nothing is shown that wasn't before. Of a drop name, place and
// questions are given.
bool attachReference(AttachKind kind, const wchar_t* file = nullptr, ZrDragInsert* drop = nullptr);
// The same without questions, into any drawing.
Zorv::ErrorStatus attachReference(AttachKind kind, const wchar_t* file, const wchar_t* name,
                                  ZrDbDatabase& host, const XrefPlace& place, ZrDbObjectId& block,
                                  ZrDbObjectId& reference);

// The user says whether a reference that leads back is left out of the file. Scripts and programs aren't
// asked.
bool breaksCircle(const ZrString& inner, const ZrString& file);
