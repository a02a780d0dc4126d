// The formats in which a drawing is saved.
#pragma once

#include <vector>

#include "documents/ZrApDocument.h"
#include "files/save_drawing.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

enum class SaveKind { Drawing, Exchange, Template, Standards };

struct SaveFormatInfo {
    ZrApDocument::SaveFormat code;
    SaveKind kind;
    const wchar_t* keyword; // null: only in dialogs
    const wchar_t* others;  // releases that write the same
    const wchar_t* extension;
    unsigned description; // message
    bool suitsPartial;    // a drawing of which only a part was opened can go there
    const wchar_t* label; // in usage records, may be null
};

// What the current document was last saved in: a part of its globals.
struct LastSavedFormat {
    ZrApDocument::SaveFormat format = ZrApDocument::kNoFormat;
    bool lacksObjects = false; // solids, sheets and others that its release doesn't know
};
// Likewise, of the last exchange file that was written, for whomever.
struct LastExchangeFile {
    bool lacksObjects = false;
};

namespace SaveCpp
{

// Those that may be used now, in the order in which dialogs show them.
std::vector<SaveFormatInfo> supportedFormats(bool partiallyOpened);
const SaveFormatInfo* findFormat(int code); // null: there is none, or only of an older release

ZrApDocument::SaveFormat exchangeFormatOf(int version); // that which knows all that this version does

bool isDwgFormat(int code);
bool isDxfFormat(int code, SaveCmdType type); // an automatic save never writes one
bool isDwtFormat(int code);
bool isStdFormat(int code);
const wchar_t* extensionOf(int code);

// Both ask on the command line; false when the user cancels. Not typed: Enter keeps the present one.
bool askFormat(bool partiallyOpened, ZrApDocument::SaveFormat& format, bool& isTyped);
bool askKindAndFormat(ZrApDocument::SaveFormat& format); // the kind first, then the release

// Older formats and exchange files have no passwords and signatures. True: the drawing has none, or the user
// gives them up.
bool mayLoseProtection(ZrDbDatabase* drawing, int code);

} // namespace SaveCpp

// What a dialog offers: extensions and descriptions, joined as dialogs want them, and the formats in the same
// order. `restricted`: only what a partly opened drawing can become. Always 0.
int zredGetSupportedSaveFormats(bool restricted, bool standardsAllowed, bool templateAllowed,
                                bool templateFirst, ZrString& extensions, ZrString& descriptions,
                                ZrArray<ZrApDocument::SaveFormat>& formats);

// The version that new drawings are saved in. eBadArgument: the format has none.
Zorv::ErrorStatus zredGetDefaultDwgVersion(int& version, bool& isExchange);

// A program that asks for the format itself: (only a part was opened, present format) → format, or kNoFormat
// to cancel. Answers the one before.
using FormatQuestion = ZrApDocument::SaveFormat (*)(bool partiallyOpened, ZrApDocument::SaveFormat current);
FormatQuestion zredSetCmdLineSaveAsFormatOverride(FormatQuestion question);
