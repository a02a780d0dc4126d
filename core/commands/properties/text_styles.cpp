/*
 * Asks for the settings of a text style and makes or changes that style, lists the styles that
 * match a pattern, and gives a text object another style. cchSTYLE gathers the answers in one
 * Wishes, filled beforehand from the style if it exists. The questions run one after another and
 * stop at the first that is given up; only after the last does apply write to the drawing. The
 * fonts are asked first because the question about vertical text depends on them. takeTextStyle
 * stands apart: it only reads a style and changes the one object it is handed.
 */
#include "properties/text_styles.h"

#include <cmath>
#include <numbers>
#include <optional>
#include <set>
#include <string>

#include "application/current_drawing.h"
#include "application/say.h"
#include "commandline/text_window.h"
#include "database/annotative_objects.h"
#include "database/classic_print.h"
#include "database/classic_text.h"
#include "database/font_info.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpObject.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbText.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "database/ZrFontDescription.h"
#include "fonts/font_list.h"
#include "input/symbol_request.h"
#include "properties/font_names.h"
#include "properties/message_names.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "variables/system_variables.h"

using Style = ZrDbTextStyleTableRecord;

namespace
{
// 85 degrees in radians, about 1.48. It bounds the slants that askSlant takes and tells shownSlant
// where the slants to the left begin.
constexpr double steepest = 85 * std::numbers::pi / 180;

// Slants to the left are kept as angles below a whole turn.
double shownSlant(double angle)
{
    // 350 degrees is shown as -10. An angle of 90 becomes -270, which is still too steep for
    // askSlant.
    return angle > steepest ? angle - 2 * std::numbers::pi : angle;
}

// All that the user wants the style to be. Nothing changes before he has answered everything.
struct Wishes {
    // An empty typeface means that the font is known by its file alone; askFonts, canBeVertical
    // and list all go by this.
    ChosenFont font;
    ZrString bigFont;
    double height = 0, width = 1, slant = 0;
    int flags = 0; // generation bits
    bool isVertical = false;
    // Both stay empty unless the user answers Annotative to the question for the height, and take
    // doesn't fill them. Empty tells apply to leave that trait of the style alone, which is not
    // the same as false.
    std::optional<bool> isAnnotative, followsPaper;

    void take(const Style& style)
    {
        font.file = style.fileName();
        style.font(font.typeface, font.bold, font.italic, font.charset, font.pitch, font.family);
        bigFont = style.bigFontFileName();
        height = style.textSize();
        width = style.xScale();
        slant = style.obliquingAngle();
        flags = style.flagBits();
        isVertical = style.isVertical();
    }
    void give(Style& style) const
    {
        style.setFont(font.typeface, font.bold, font.italic, font.charset, font.pitch, font.family);
        style.setFileName(font.file);
        style.setBigFontFileName(bigFont);
        style.setTextSize(height);
        style.setXScale(width);
        style.setObliquingAngle(slant);
        style.setFlagBits(flags);
        style.setIsVertical(isVertical);
    }
};

// --- The questions. False: the user gives up, or wants what can't be.

bool refuse(FailureText why, const ZrString& name)
{
    // The result is always false, so a caller can tell the reason and fail in one return.
    refuseAnswer(why, name);
    return false;
}

bool isUsable(const ZrString& font)
{
    switch (fontKindOf(font)) {
    case FontKind::Strokes:
    case FontKind::Outlines: return true;
    case FontKind::BigFont: return refuse(Message::IsBigFont, font);
    case FontKind::Collection: return refuse(Message::IsFontCollection, font);
    case FontKind::PostScript: return refuse(Message::IsPostScriptFont, font);
    default: return refuse(Message::NoSuchFont, font);
    }
}

// "txt", "Arial", "txt,letters": a font, and a big one behind a comma.
bool takeFonts(const ZrString& typed, Wishes& wishes)
{
    // "txt,letters" has its comma at 3 and splits into "txt" and "letters". Without a comma the
    // whole answer is the font.
    const std::size_t comma = typed.find(L',');
    ZrString font = typed.substr(0, comma), big = comma == ZrString::npos ? L"" : typed.substr(comma + 1);
    font.trim();
    big.trim();
    // A big font typed alone can't serve as the main one, so it moves to the second place and txt
    // goes before it.
    if (comma == ZrString::npos && fontKindOf(font) == FontKind::BigFont) {
        big = font;
        font = L"txt";
    }
    // An empty part is no error: ",letters" changes only the big font. Both names are checked
    // before either is stored, so a refused answer leaves the wishes as they were.
    if (!font.empty() && !isUsable(font))
        return false;
    if (!big.empty() && fontKindOf(big) != FontKind::BigFont)
        return refuse(Message::IsNoBigFont, big);
    if (!font.empty())
        wishes.font = fontNamed(font);
    // "Arial" without a comma drops the former big font, since big is empty then. "txt," keeps it,
    // because the comma is there but no name follows.
    if (comma == ZrString::npos || !big.empty())
        wishes.bigFont = big;
    return true;
}

void listFonts()
{
    openTextWindow();
    say(Message::ListedFonts);
    // The set sorts the names and shows each typeface once, though several installed fonts may
    // share it.
    std::set<std::wstring> typefaces;
    for (const zr::InstalledFont& font : zr::installedFonts())
        typefaces.insert(font.typeface.c_str());
    for (const std::wstring& typeface : typefaces)
        aprintf(L"%s\n", typeface.c_str());
}

bool askFonts(Wishes& wishes)
{
    // The default has the same form that takeFonts reads, with the big font behind a comma.
    const ZrString& font = wishes.font.typeface.empty() ? wishes.font.file : wishes.font.typeface;
    const ZrString shown = wishes.bigFont.empty() ? font : font + L"," + wishes.bigFont;
    for (ZrString typed;;) {
        if (!askText(Message::AskFontFile, typed, {.byDefault = shown, .kind = TextKind::Name}).isGiven())
            return false;
        // An answer equal to the default is taken without being parsed, so the wishes stay
        // untouched even if the style's font can't be found now. After a list or a refusal the
        // question comes again.
        if (typed == L"?")
            listFonts();
        else if (typed == shown || takeFonts(typed, wishes))
            return true;
        typed.clear();
    }
}

// The answer is overwritten even if the user cancels, so callers must stop on false and not use
// it.
bool askYes(unsigned question, bool& answer)
{
    const Answer given = askYesNo(question, answer);
    answer = given.is(L"Yes");
    return !given.isCancelled();
}

bool askHeight(Wishes& wishes)
{
    for (;;) {
        // The height goes straight into the wishes. Zero is allowed and means that the style fixes
        // no height; apply then falls back on the prior size.
        const Answer answer = askDistance(Message::AskStyleHeight, wishes.height,
                                          {.byDefault = wishes.height, .notNegative = true});
        if (!answer.is(L"Annotative"))
            return answer.isGiven();
        // These are local so that giving up halfway stores neither. Once both are answered, the
        // loop asks for the height again.
        bool isAnnotative = true, followsPaper = wishes.followsPaper.value_or(false);
        if (!askYes(Message::AskAnnotativeStyle, isAnnotative) ||
            (isAnnotative && !askYes(Message::AskFollowsPaper, followsPaper)))
            return false;
        wishes.isAnnotative = isAnnotative;
        // A style that isn't annotative gets an explicit false here, so apply also clears what was
        // set before.
        wishes.followsPaper = isAnnotative && followsPaper;
    }
}

bool askWidth(Wishes& wishes)
{
    constexpr double narrowest = 0.01, widest = 100;
    // The number is read into a local, so one out of range never reaches the wishes. Both bounds,
    // 0.01 and 100, are themselves allowed.
    for (double width = 0;;) {
        if (!askNumber(Message::AskStyleWidth, width,
                       {.byDefault = wishes.width, .notZero = true, .notNegative = true})
                 .isGiven())
            return false;
        if (width >= narrowest && width <= widest) {
            wishes.width = width;
            return true;
        }
        refuseAnswer(Message::WidthOutOfRange);
    }
}

bool askSlant(Wishes& wishes)
{
    for (double slant = 0;;) {
        if (!askAngle(Message::AskStyleSlant, slant,
                      {.kind = AngleKind::Slope, .byDefault = shownSlant(wishes.slant)})
                 .isGiven())
            return false;
        // Measured as shown, so that 350 degrees passes as -10 while 90 fails as -270. The angle
        // is stored just as it was given.
        if (std::abs(shownSlant(slant)) <= steepest) {
            wishes.slant = slant;
            return true;
        }
        refuseAnswer(Message::SlantOutOfRange);
    }
}

bool canBeVertical(const Wishes& wishes)
{
    constexpr int textFont = 1;
    ZrFontDescription found;
    // The order matters: the flags are read only after ldfile has found the font and filled the
    // description. A font with a typeface is ruled out before that.
    return wishes.font.typeface.empty() && ldfile(wishes.font.file, textFont, curDwg, &found) &&
           found.flags & ZrFontDescription::CanBeVertical;
}

bool askLook(Wishes& wishes)
{
    bool isBackward = wishes.flags & Style::Backward, isUpsideDown = wishes.flags & Style::UpsideDown;
    if (!askYes(Message::AskBackward, isBackward) || !askYes(Message::AskUpsideDown, isUpsideDown))
        return false;
    // The bits are built anew from the two answers: yes and no give Backward alone, no and no give
    // 0.
    wishes.flags = (isBackward ? Style::Backward : 0) | (isUpsideDown ? Style::UpsideDown : 0);
    if (canBeVertical(wishes))
        return askYes(Message::AskVertical, wishes.isVertical);
    // Without this a style that was vertical would stay so after a change to a font that can't be.
    wishes.isVertical = false;
    return true;
}

// --- The change

ZrDbObjectId makeStyle(const ZrString& name)
{
    // Stays null if the table can't be opened; apply notices when it then fails to open the style.
    ZrDbObjectId id;
    ZrDbTextStyleTable* table = nullptr;
    if (curDwg->getSymbolTable(table, ZrDb::kForWrite) != Zorv::eOk)
        return id;
    auto* const style = new Style;
    style->setName(name);
    // A new style of height 0 has no size of its own, so apply reads this one back and TEXTSIZE
    // keeps its value.
    style->setPriorSize(getSysVarReal(L"TEXTSIZE"));
    // Once added, the style belongs to the database and is only closed. If the table refuses it,
    // it is still ours to delete.
    if (table->add(id, style) == Zorv::eOk)
        style->close();
    else
        delete style;
    table->close();
    return id;
}

// Texts of the style, those of symbols, too, stay where they are aligned, though they are wider now, also on
// locked layers. How many there are of single ones.
int realignTexts(ZrDbObjectId style)
{
    // Counts each text of the style, while only the justified ones are collected and realigned.
    int count = 0;
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(curDwg->tableId(SymbolKind::Block));
    for (int i = 0; blocks && i < blocks->recordCount(); ++i) {
        ZrDbQuickSpaceIterator walk;
        if (blocks->idAt(i).isErased() || !walk.setSpace(blocks->idAt(i)))
            continue;
        // Ids are gathered first and the texts opened after the walk, so that none is opened for
        // writing while the iterator still stands in the block.
        ZrDbObjectIdArray texts;
        const auto takeIfOfIt = [&](ZrDbObjectId id, const ZrDbEntity* entity) {
            const auto* const text = ZrDbText::cast(entity);
            const bool isOfIt = text && text->textStyle() == style;
            count += isOfIt;
            if (isOfIt && text->isJustified())
                texts.append(id);
        };
        do {
            takeIfOfIt(walk.currentStub(), walk.impEntity());
            // Attributes belong to their block reference, not to the block that is walked, so they
            // have to be fetched from it.
            if (const auto* const symbol = ZrDbBlockReference::cast(walk.impEntity()))
                for (int value = 0; value < symbol->numAttributes(); ++value)
                    takeIfOfIt(symbol->attributeAt(value)->objectId(), symbol->attributeAt(value));
        } while (walk.nextStub());
        for (const ZrDbObjectId id : texts)
            if (ZrDbText* text = nullptr; zrdbForceOpenObjectOnLockedLayer(text, id) == Zorv::eOk) {
                text->realign();
                text->close();
            }
    }
    return count;
}

void apply(const ZrString& name, ZrDbObjectId id, const Wishes& wishes)
{
    // Must be kept before makeStyle fills the id, since the end of the method depends on it.
    const bool isNew = id.isNull();
    if (isNew)
        id = makeStyle(name);
    double size = 0;
    Wishes before;
    {
        // The inner block closes the style before the variables are set and the texts realigned.
        // The pointer is also empty if makeStyle failed.
        const ZrDbObjectPointer<Style> style(id, ZrDb::kForWrite);
        if (!style) {
            refuseAnswer(Message::NameIsTaken, name);
            return;
        }
        // The old values have to be read before give overwrites them; they decide about the notice
        // at the end.
        before.take(*style);
        wishes.give(*style);
        // With a height of 5 TEXTSIZE becomes 5; with 0 it becomes the prior size of the style.
        size = wishes.height > 0 ? wishes.height : style->priorSize();
        // The test asks whether there was an answer, not what it was, so a no is written as well.
        if (auto* const kind = wishes.isAnnotative ? ZrDbAnnotativeObjectPE::of(style) : nullptr)
            kind->setAnnotative(style, *wishes.isAnnotative);
        if (auto* const kind = wishes.followsPaper ? ZrDbPaperOrientationPE::of(style) : nullptr)
            kind->setPaperOrientation(style, *wishes.followsPaper);
    }
    setSysVarString(L"TEXTSTYLE", name);
    if (size > 0)
        setSysVarReal(L"TEXTSIZE", size);
    say(Message::StyleIsCurrent, name);
    if (!isNew) {
        const int texts = realignTexts(id);
        // Width and slant are stored in each text, and realigning doesn't change them. The user is
        // therefore told how many texts keep the old values.
        if (texts > 0 && (before.width != wishes.width || before.slant != wishes.slant))
            sayLoss(Message::TextsKeepWidth, texts);
    }
}
} // namespace

void cchSTYLE()
{
    ZrString name;
    ZrDbObjectId id, current;
    SymUtil::getSymbolId(SymUtil::kTextStyle, getSysVarString(L"TEXTSTYLE"), current, curDwg);
    // A name that no style has yet leaves the id null and comes back in name; apply then makes the
    // style.
    const Answer answer = askRecord(Message::AskStyleName, SymUtil::kTextStyle, id,
                                    {.byDefault = current, .wanted = SymbolWanted::New, .name = &name});
    if (answer.is(L"?"))
        return listTextStyles();
    if (!answer.isGiven())
        return;
    Wishes wishes;
    // Start values for a new style, along with height 0 and width 1. An existing style replaces
    // them all on the next lines.
    wishes.font.file = L"txt.shx";
    if (const ZrDbObjectPointer<Style> style(id); style)
        wishes.take(*style);
    if (askFonts(wishes) && askHeight(wishes) && askWidth(wishes) && askSlant(wishes) && askLook(wishes))
        apply(name, id, wishes);
}

void ccSTYLE()
{
    cchSTYLE();
}

static void list(const Style& style)
{
    Wishes look;
    look.take(style);
    ZrString font = look.font.typeface;
    if (font.empty())
        font = look.bigFont.empty() ? look.font.file : look.font.file + L"," + look.bigFont;
    else
        zrFontInfo().FontNameToFullName(look.font.typeface, look.font.bold, look.font.italic, font);
    if (const wchar_t* const other =
            mapFontName(look.font.typeface.empty() ? look.font.file : look.font.typeface))
        font += ZrString::format(rcCoreMsg(Message::FontTakesPlace), other);
    else if (style.fonts().isStandIn)
        font += ZrString::format(rcCoreMsg(Message::FontStandsIn), getSysVarString(L"FONTALT"));
    ZrString words;
    for (const auto& [holds, word] : {std::pair{(look.flags & Style::Backward) != 0, Message::BackwardWord},
                                      {(look.flags & Style::UpsideDown) != 0, Message::UpsideDownWord},
                                      {look.isVertical, Message::VerticalWord}})
        if (holds)
            words += L"  " + rcCoreMsg(word);
    say(Message::ListedStyle, style.getName(), font, look.height, look.width, shownSlant(look.slant),
        words + originOf(style));
}

void listTextStyles()
{
    ZrString pattern;
    if (!askText(Message::AskStylesToList, pattern, {.byDefault = L"*", .kind = TextKind::Name}).isGiven())
        return;
    openTextWindow();
    say(Message::ListedStyles);
    using Iterator = SymUtil::Iterator;
    for (Iterator each(SymUtil::kTextStyle, curDwg,
                       Iterator::kPattern | Iterator::kDependentsToo | Iterator::kNoShapeFiles, pattern);
         !each.done(); each.step())
        if (const ZrDbObjectPointer<Style> style(each.getRecordId()); style)
            list(*style);
    say(Message::StyleIsCurrent, getSysVarString(L"TEXTSTYLE"));
}

// --- Objects take other styles

bool takeTextStyle(ZrDbEntity& object, ZrDbObjectId id)
{
    // These are tested against the style's flag bits below and must agree with them.
    enum { Backward = 2, UpsideDown = 4 };
    const ZrDbObjectPointer<Style> style(id);
    auto* const line = ZrDbText::cast(&object);
    auto* const text = ZrDbMText::cast(&object);
    if (!style || (!line && !text))
        return false;
    text ? text->setTextStyle(id) : line->setTextStyle(id);
    ZrDbAnnotativeObjectPE::of(&object)->resetToStyle(&object);
    // Read after the reset, which may change the factor. A style height of 2.5 with a factor of 48
    // gives 120; a style height of 0 gives 0, and the object keeps its own height.
    const double height = style->textSize() * object.imp()->annotationFactor();
    if (text) {
        if (height > 0)
            text->setTextHeight(height);
        return true;
    }
    // Only single-line text gets this far: width, slant and mirroring aren't set on an MText.
    line->setWidthFactor(style->xScale());
    line->setObliquing(style->obliquingAngle());
    line->setBackward(style->flagBits() & Backward);
    line->setUpsideDown(style->flagBits() & UpsideDown);
    if (height > 0)
        line->setHeight(height);
    return true;
}
