// Attaching a file, by hand or by a program's wish.
#pragma once

enum class AttachKind { Attachment, Overlay };

// Without a file it is asked for. False: nothing is shown that wasn't before.
bool attachReference(AttachKind kind, const wchar_t* file = nullptr);
