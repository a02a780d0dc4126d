/*
 * Renames named objects of the current drawing, lists, loads and sets linetypes, and defines text
 * styles, all by questions at the prompt. RENAME and LINETYPE are started through runInDialogOr(),
 * which is given the prompt version, while STYLE goes straight to its questions. Renaming opens
 * its record for writing only after the last answer. STYLE differs in that a new name enters the
 * drawing at once, and its values follow in a second step when all of them have been answered.
 */
#include "properties/named_objects.h"

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/classic_print.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLinetypeTableRecord.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "database/ZrFontDescription.h"
#include "hostui/command_dialogs.h"
#include "input/CZrGetUserInput.h"
#include "input/symbol_request.h"
#include "properties/message_names.h"
#include "properties/property_values.h"
#include "regeneration/regenerate.h"
#include "variables/system_variables.h"

void cchRENAME()
{
    using namespace SymUtil;
    // In the order of the keywords in RenameKinds, which count from 1: the third keyword is
    // kinds[2], kLinetype. A change to one needs the same change to the other.
    constexpr symEnumType kinds[] = {kBlock, kLayer, kLinetype, kTextStyle, kView, kUcs, kViewport};
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                          rcCoreMsg(Message::RenameKinds));
    input.prompt(rcCoreMsg(Message::AskRenameKind));
    const int kind = input.GetKeyword();
    ZrString before, now;
    ZrDbObjectId id;
    // Below 1 there is no keyword, and the index into kinds would fall before its start.
    if (kind < 1 || !askText(Message::AskOldName, before) || before.empty())
        return;
    // Looked up before the new name is asked for, so an unknown old name ends the command at once.
    if (getSymbolId(kinds[kind - 1], before, id, curDwg) != Zorv::eOk) {
        aprintf(rcCoreMsg(Message::NothingNamedSo), before);
        return;
    }
    if (!askText(Message::AskNewName, now) || now.empty())
        return;
    // Opened only now, so the record isn't held for writing while the user is typing.
    const ZrDbObjectPointer<ZrDbSymbolTableRecord> record(id, ZrDb::kForWrite);
    if (!record || record->setName(now) != Zorv::eOk)
        aprintf(rcCoreMsg(Message::NameIsTaken), now);
}

void ccRENAME()
{
    runInDialogOr<ZrApHostDialogRename>(cchRENAME);
}

// --- LINETYPE

static void listLinetypes()
{
    aprint(rcCoreMsg(Message::ListedLinetypes));
    for (SymUtil::Iterator each(SymUtil::kLinetype, curDwg, SymUtil::Iterator::kPattern, L"*"); !each.done();
         each.step())
        if (const ZrDbObjectPointer<ZrDbLinetypeTableRecord> record(each.getRecordId()); record)
            aprintf(L"  %-20s %s\n", record->getName(), record->comments());
}

void cchLINETYPE()
{
    // Starts at 1 to match GetKeyword(), and follows the order of the words in LinetypeOptions.
    enum Option { List = 1, Load, Set };
    for (;;) {
        CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                              rcCoreMsg(Message::LinetypeOptions));
        input.prompt(rcCoreMsg(Message::AskLinetypeOption));
        switch (input.GetKeyword()) {
        case List: listLinetypes(); break;
        // The question itself does the loading: askLinetype() fetches a name that the drawing
        // lacks from the default file. The id it returns isn't needed.
        case Load: askLinetype(Message::AskLinetypeToLoad, {}); break;
        case Set:
            if (const auto wanted = askLinetype(Message::AskLinetypeToSet, getSysVarString(L"CELTYPE")))
                setSysVarString(L"CELTYPE", ZrDbSymbolUtilities::getSymbolName(*wanted));
            break;
        default: return;
        }
    }
}

void ccLINETYPE()
{
    runInDialogOr<ZrApHostDialogLinetype>(cchLINETYPE);
}

// --- STYLE

namespace
{
// The id of the style of that name, which is made if there is none. The tests run in this order so
// that the table is opened for writing only for a name that is missing and allowed. Callers notice
// a failure when the id doesn't open.
ZrDbObjectId styleOf(const ZrString& name)
{
    ZrDbObjectId id;
    ZrDbTextStyleTable* table = nullptr;
    if (SymUtil::getSymbolId(SymUtil::kTextStyle, name, id, curDwg) == Zorv::eOk || !mayBeNewName(name) ||
        curDwg->getSymbolTable(table, ZrDb::kForWrite) != Zorv::eOk)
        return id;
    auto* const style = new ZrDbTextStyleTableRecord;
    style->setName(name);
    // A font to begin with, which cchSTYLE() then offers as the default.
    style->setFileName(L"txt.shx");
    // Once added, the record belongs to the table and is only closed; if adding fails, it is still
    // ours and must be deleted.
    if (table->add(id, style) == Zorv::eOk)
        style->close();
    else
        delete style;
    table->close();
    return id;
}

bool isFontKnown(const ZrString& file)
{
    // Tried on a style that never enters the drawing, so a bad file name leaves no trace there.
    ZrDbTextStyleTableRecord style;
    style.setFileName(file);
    return !style.fonts().isSubstitute;
}

// Enter keeps the file. False: cancelled.
bool askFont(ZrString& file)
{
    const ZrString before = file;
    while (askText(Message::AskFontFile, file, before)) {
        // The old file passes without a check, so a style whose font is missing here can keep it.
        if (file == before || isFontKnown(file))
            return true;
        CZrCoreInput().badinput(rcCoreMsg(Message::NoSuchFont), false);
    }
    return false;
}

// Enter keeps the value. False: cancelled.
template <class Read> bool askNumber(unsigned question, double& value, int control, Read read)
{
    // The member function passed as read decides whether a distance, a plain number or an angle is
    // read; control adds the limits for it.
    CZrGetUserInput input(InputControl::AllowNull | control, nullptr);
    input.prompt(rcCoreMsg(question), value);
    // Read into a copy, so value changes only when a number was really given. Enter leaves it
    // alone and still counts as success.
    double wanted = value;
    const int status = (input.*read)(&wanted);
    if (status == UDStatus::Value)
        value = wanted;
    return status == UDStatus::Value || status == UDStatus::Null;
}
} // namespace

void cchSTYLE()
{
    using Number = int (CZrGetUserInput::*)(double*);
    ZrString name, font;
    if (!askText(Message::AskStyleName, name, getSysVarString(L"TEXTSTYLE")))
        return;
    // A new style is in the drawing from here on, even if a later question is cancelled.
    const ZrDbObjectId id = styleOf(name);
    double height = 0, width = 1, slant = 0;
    // Open for reading only while the values are copied; it is closed again before the questions
    // begin.
    if (const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(id); style) {
        font = style->fileName();
        height = style->textSize();
        width = style->xScale();
        slant = style->obliquingAngle();
    } else {
        aprintf(rcCoreMsg(Message::NameIsTaken), name);
        return;
    }
    if (!askFont(font) ||
        !askNumber(Message::AskStyleHeight, height, InputControl::NotNegative,
                   static_cast<Number>(&CZrGetUserInput::GetDistance)) ||
        !askNumber(Message::AskStyleWidth, width, InputControl::NotNegative | InputControl::NotZero,
                   static_cast<Number>(&CZrGetUserInput::GetReal)) ||
        !askNumber(Message::AskStyleSlant, slant, 0, static_cast<Number>(&CZrGetUserInput::GetAngle)))
        return;
    if (const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(id, ZrDb::kForWrite); style) {
        // The typeface is cleared only for a different file. Otherwise pressing Enter at the font
        // question would take it away from a style that has one.
        if (font != style->fileName()) {
            style->setFont(L"", false, false, 0, 0, 0);
            style->setFileName(font);
        }
        style->setTextSize(height);
        style->setXScale(width);
        style->setObliquingAngle(slant);
    }
    setSysVarString(L"TEXTSTYLE", name);
    aprintf(rcCoreMsg(Message::StyleIsCurrent), name);
    cregen(); // texts of this style look different
}

void ccSTYLE()
{
    cchSTYLE();
}
