/*
 * Makes the open text editor available to panels as the members and methods of one context.
 * Getters look the editor up on each call and fall back to a fixed value without one, while edits
 * go through change(), which applies them, redraws and informs the view. What the editor's menu
 * can do as well is run as a TextAction, so both ways share one implementation. textMembers()
 * registers the groups Character and Paragraph and then the methods, and the make() functions near
 * the end describe the types of value that these exchange.
 */
#include "panels/text_context.h"

#include <cmath>
#include <numbers>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpObject.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "database/ZrFontDescription.h"
#include "fonts/font_list.h"
#include "input/text_editing.h"
#include "panels/context_members.h"
#include "panels/message_names.h"
#include "panels/value_types.h"
#include "runtime/name_order.h"
#include "texteditor/IPE_Editor.h"
#include "texteditor/text_actions.h"
#include "texteditor/text_questions.h"
#include "texteditor/ZrEdInplaceTextEditor.h"
#include "variables/system_variables.h"
#include "window/ZrApViewImp.h"

namespace
{
using Text = ZrDiTextEditorContext;
using Format = TextEditor::Format;
using Choices = std::vector<ZrDiChoice>;

// An angle in radians times this is in degrees: 0.2618 gives about 15.
constexpr double degrees = 180 / std::numbers::pi;

// Without a text that is open members have what they were given for that, and do nothing.
template <class Value, class Read> auto reads(Value otherwise, const Read& read)
{
    // Captured by value, as the getter outlives its registration. The cast lets read() return a
    // related type, such as the int of effectsOf() for a member of type FontEffects.
    return [=]() -> Value {
        const IPE_Editor* const editor = IPE_Editor::editor();
        return editor ? static_cast<Value>(read(*editor)) : otherwise;
    };
}

template <class Change> Zorv::ErrorStatus change(const Change& change)
{
    IPE_Editor* const editor = IPE_Editor::editor();
    if (!editor)
        return Zorv::eNotApplicable;
    // In here the name means the parameter, not this function. The edit has to come before the
    // redraw, which would otherwise show the old text. Methods pass the status on to their caller;
    // the setters of members drop it.
    change(*editor);
    editor->redraw();
    if (ZrApViewImp* const view = ZrApViewImp::getImp(curView()))
        view->noticeFinishedTool();
    return Zorv::eOk;
}

template <class Value> auto sets(bool (TextEditor::*set)(Value))
{
    // The setters of the editor may take a plain value or a const reference. Removing the
    // reference lets one lambda serve both. Their bool result isn't passed on.
    return [set](const std::decay_t<Value>& value) {
        change([&](IPE_Editor& editor) { (editor.*set)(value); });
    };
}

auto runs(TextAction action)
{
    // Unlike sets(), this returns the status, so a method called without an open text answers
    // eNotApplicable.
    return [action](const ZrRxValue&) {
        return change([&](IPE_Editor& editor) { runTextAction(editor, action); });
    };
}

// Letters

constexpr struct {
    // Pairs the bits that panels exchange with the formats of the editor. effectsOf() and
    // setEffects() both run through it, so a new effect has to be added only here to be read and
    // written.
    int effect;
    Format format;
} effects[] = {{kBoldEffect, Format::Bold},
               {kItalicEffect, Format::Italic},
               {kOverlineEffect, Format::Overline},
               {kUnderlineEffect, Format::Underline},
               {kStrikethroughEffect, Format::StrikeThrough}};

bool has(const IPE_Editor& editor, Format format)
{
    // The smaller of the two, because a selection can also be made backwards.
    const int first = std::min(editor.caret(), editor.anchor());
    // For a selection its first letter decides. Without one it is the letter before the caret,
    // reversed if a toggle waits for the next letter typed: with the caret at 5, letter 4 bold and
    // bold toggled, the answer is false. At the start of the text, letter 0 is asked.
    return editor.hasSelection() ? editor.has(format, first)
                                 : editor.has(format, std::max(first - 1, 0)) != editor.togglesNext(format);
}

int effectsOf(const IPE_Editor& editor)
{
    int found = 0;
    for (const auto& each : effects)
        found |= has(editor, each.format) ? each.effect : 0;
    return found;
}

void setEffects(const FontEffects& wanted)
{
    change([&](IPE_Editor& editor) {
        // The editor can only toggle a format, so just the bits that differ are acted on. If the
        // text is bold and bold with italic is wanted, the exclusive or leaves italic alone, and
        // bold isn't switched off by mistake.
        const int differing = effectsOf(editor) ^ wanted;
        for (const auto& each : effects)
            if (differing & each.effect)
                editor.toggle(each.format);
    });
}

ZrCmColor colourOf(const IPE_Editor& editor)
{
    // Letters without a colour of their own show that of the text entity.
    const ZrCmEntityColor own = editor.look().color;
    return own.isNone() ? editor.entity().color() : ZrCmColor(own);
}

// Paragraphs

using Alignment = IPEParaState::IPEParagraphAlignmentType;
// Used in both directions: align() takes the wanted value as an index, alignmentOf() and
// alignmentsOf() search for the form and return its position. An entry out of place would make
// both wrong.
constexpr zr::ParagraphForm::Alignment alignments[] = { // in the order of that type
    zr::ParagraphForm::ByAttachment, zr::ParagraphForm::Left,      zr::ParagraphForm::Centre,
    zr::ParagraphForm::Right,        zr::ParagraphForm::Justified, zr::ParagraphForm::Distributed};

Alignment alignmentOf(const IPE_Editor& editor)
{
    // A form that isn't in the table gives 6, one past the last index, which align() would refuse.
    return static_cast<Alignment>(std::ranges::find(alignments, editor.paragraph().alignment) - alignments);
}

void align(const Alignment& wanted)
{
    // The value comes from outside and is used as an index, so numbers beyond the table are
    // ignored.
    if (wanted >= 0 && wanted < static_cast<int>(std::size(alignments)))
        change([&](IPE_Editor& editor) {
            editor.changeParagraphs([&](zr::ParagraphForm& form) { form.alignment = alignments[wanted]; });
        });
}

// The whole text

template <class Value> auto setsSheet(Value TextEditor::Sheet::*member)
{
    return [member](const Value& value) {
        change([&](IPE_Editor& editor) {
            // The editor takes the sheet as a whole. Starting from a copy of the current one
            // leaves the other settings as they are.
            TextEditor::Sheet sheet = editor.state().sheet;
            sheet.*member = value;
            editor.change(sheet);
        });
    };
}

double linesOf(LineSpacingType spacing) // from one to the next, times the usual
{
    // Goes up in halves: 1 gives 1.0, 2 gives 1.5 and 4 gives 2.5. The formula rests on the
    // numeric values of the enumerators.
    return (spacing + 1) * 0.5;
}

LineSpacingType spacingOf(const IPE_Editor& editor)
{
    // Comparing for equality works here because multiples of a half are exact in a double. A
    // spacing of 1.2 matches none of them and is reported as kOtherSpacing.
    for (const LineSpacingType each : {k10X, k15X, k20X, k25X})
        if (linesOf(each) == editor.state().sheet.spacing)
            return each;
    return kOtherSpacing;
}

Choices attachments()
{
    Choices choices;
    for (const unsigned text : {Message::TextTopLeft, Message::TextTopCentre, Message::TextTopRight,
                                Message::TextMiddleLeft, Message::TextMiddleCentre, Message::TextMiddleRight,
                                Message::TextBottomLeft, Message::TextBottomCentre, Message::TextBottomRight})
        choices.push_back({rcCoreMsg(text), static_cast<int>(choices.size()) + 1});
    return choices;
}

Choices styles()
{
    Choices choices;
    SymUtil::Iterator each(SymUtil::kTextStyle, curDwg,
                           SymUtil::Iterator::kPattern | SymUtil::Iterator::kNoShapeFiles, L"*");
    // The value is the id of the record and not its name, because the TextStyle member is an id.
    for (; !each.done(); each.step())
        choices.push_back({each.recordName(), each.getRecordId()});
    std::ranges::sort(choices, zr::comesBefore, &ZrDiChoice::text);
    return choices;
}

// The one that is used, though it may be missing here; those that come with the program and that styles use;
// then the typefaces of this machine.
Choices fonts()
{
    std::vector<ZrString> strokes{L"txt.shx", L"romans.shx"}, typefaces;
    SymUtil::Iterator each(SymUtil::kTextStyle, curDwg,
                           SymUtil::Iterator::kPattern | SymUtil::Iterator::kNoShapeFiles, L"*");
    // A style with a file but no typeface uses a font file; the names of those files join the two
    // fixed ones. Styles with a typeface are passed over, as installed typefaces are listed
    // separately.
    for (; !each.done(); each.step())
        if (const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(each.getRecordId());
            style && style->typeface().empty() && !style->fileName().empty())
            strokes.push_back(style->fileName());
    for (const zr::InstalledFont& font : zr::installedFonts())
        typefaces.push_back(font.typeface);
    std::ranges::sort(typefaces, [](const ZrString& a, const ZrString& b) { return a.compareNoCase(b) < 0; });
    Choices choices;
    const auto add = [&](const ZrString& name) {
        // Names that differ only in case count as one, and the first to come wins. If the text
        // uses Arial and the machine reports ARIAL, only Arial is listed, at the top.
        const auto isSame = [&](const ZrDiChoice& known) { return known.text.equalsNoCase(name); };
        if (!name.empty() && std::ranges::none_of(choices, isSame))
            choices.push_back({name, name});
    };
    // Added first, so that it heads the list and later duplicates of it are dropped.
    if (const IPE_Editor* const editor = IPE_Editor::editor())
        add(editor->look().fonts->name);
    std::ranges::for_each(strokes, add);
    std::ranges::for_each(typefaces, add);
    return choices;
}

// The question is a template argument, which makes each can<...> an ordinary function without
// captures. addMethod() needs that, as it takes a plain function pointer. Without an editor the
// answer is no.
template <bool (TextEditor::*question)() const> bool can()
{
    const IPE_Editor* const editor = IPE_Editor::editor();
    return editor && (editor->*question)();
}
constexpr auto hasParagraphs = can<&TextEditor::hasParagraphs>;
constexpr auto hasColumn = can<&TextEditor::hasColumn>;

using Members = ContextMembers<Text>;

// What the menu of the editor does as well

template <TextAction action> bool isOn()
{
    const IPE_Editor* const editor = IPE_Editor::editor();
    return editor && isTextActionOn(*editor, action);
}

template <TextAction action> bool isPossible()
{
    const IPE_Editor* const editor = IPE_Editor::editor();
    return editor && isTextActionPossible(*editor, action);
}

void run(TextAction action)
{
    change([=](IPE_Editor& editor) { runTextAction(editor, action); });
}

template <TextAction action> void makeIt(const bool& wanted)
{
    // Running the action switches the state over, so it is run only if the state differs from the
    // wanted one. Writing true twice thus leaves it on.
    if (wanted != isOn<action>())
        run(action);
}

ChangeCase caseOf(const IPE_Editor& editor)
{
    // Reading tells only whether letters can be changed, never which case they have. Writing acts
    // on the other two values, so a panel that writes back what it read changes nothing.
    return isTextActionPossible(editor, TextAction::UpperCase) ? kCanChangeCase : kCanNotChange;
}

void changeCase(const ChangeCase& wanted)
{
    if (wanted == kUpperCase || wanted == kLowerCase)
        run(wanted == kUpperCase ? TextAction::UpperCase : TextAction::LowerCase);
}

// The kinds of list are counted up from ListFirst, so this table depends on the order of those
// actions. Here they are told apart from the settings below, which can be on together with any of
// them.
constexpr std::pair<int, TextAction> lists[] = {{kNumberingOff, TextAction::ListFirst},
                                                {kNumberingNumber, TextAction::ListFirst + 1},
                                                {kNumberingBullet, TextAction::ListFirst + 2},
                                                {kNumberingLetterLower, TextAction::ListFirst + 3},
                                                {kNumberingLetterUpper, TextAction::ListFirst + 4}};
constexpr std::pair<int, TextAction> listSettings[] = {{kNumberingAutoList, TextAction::ListsTyped},
                                                       {kNumberingDelimiter, TextAction::ListsByTab},
                                                       {kNumberingBullList, TextAction::ListsCount}};

NumberingMenuType numberingOf(const IPE_Editor& editor)
{
    // One number carries the kind of list and the settings, each as a bit of its own.
    int found = 0;
    for (const auto& [bit, action] : lists)
        found |= isTextActionOn(editor, action) ? bit : 0;
    for (const auto& [bit, action] : listSettings)
        found |= isTextActionOn(editor, action) ? bit : 0;
    return static_cast<NumberingMenuType>(found);
}

void number(const NumberingMenuType& wanted)
{
    constexpr int kinds = 127;
    // Bits outside the mask don't hinder the match, so a kind can come together with settings.
    // What is left must equal an entry as a whole.
    for (const auto& [bit, action] : lists)
        if ((wanted & kinds) == bit)
            run(action);
    // If both are asked for, restarting wins.
    if (wanted & (kNumberingRestart | kNumberingContinue))
        run(wanted & kNumberingRestart ? TextAction::ListRestarts : TextAction::ListContinues);
    // A bit that is set runs its action. One that is clear leaves the setting as it is and doesn't
    // switch it off.
    for (const auto& [bit, action] : listSettings)
        if (wanted & bit)
            run(action);
}

Choices listKinds()
{
    return {{rcCoreMsg(Message::TextListNone), int{kNumberingOff}},
            {rcCoreMsg(Message::TextListNumbers), int{kNumberingNumber}},
            {rcCoreMsg(Message::TextListBullets), int{kNumberingBullet}},
            {rcCoreMsg(Message::TextListSmall), int{kNumberingLetterLower}},
            {rcCoreMsg(Message::TextListCapital), int{kNumberingLetterUpper}}};
}

// The order matters to columnsOf(), which returns the first entry whose action is on. The actions
// for two to six columns are counted up from ColumnsFirst.
constexpr std::pair<int, TextAction> columns[] = {
    {kNoColumns, TextAction::NoColumns},       {k2Col, TextAction::ColumnsFirst},
    {k3Col, TextAction::ColumnsFirst + 1},     {k4Col, TextAction::ColumnsFirst + 2},
    {k5Col, TextAction::ColumnsFirst + 3},     {k6Col, TextAction::ColumnsFirst + 4},
    {kAutoHeight, TextAction::ColumnsGrow},    {kMenuHeight, TextAction::ColumnsOwnHeights},
    {kInsertColBreak, TextAction::ColumnBreak}};

TextColumnsType columnsOf(const IPE_Editor& editor)
{
    // A column break is something done once and not a state, so it can be written through divide()
    // but is never read back.
    for (const auto& [kind, action] : columns)
        if (kind != kInsertColBreak && isTextActionOn(editor, action))
            return static_cast<TextColumnsType>(kind);
    return kNoColumns;
}

void divide(const TextColumnsType& wanted)
{
    // A value that isn't in the table runs nothing.
    for (const auto& [kind, action] : columns)
        if (kind == wanted)
            run(action);
}

Zorv::ErrorStatus offerFields(const ZrRxValue&)
{
    return change(
        [](IPE_Editor& editor) { showTextMenu(editor, TextMenu::Fields, editor.getIMEinputBarPosition()); });
}

void addFormats(Members& members)
{
    // The first pair is written out because the type of the list is deduced from it. The format is
    // captured by copy, since these variables are gone when a panel calls the functions.
    for (const auto& [name, format] : {std::pair(L"Bold", Format::Bold),
                                       {L"Italic", Format::Italic},
                                       {L"Strikethrough", Format::StrikeThrough},
                                       {L"Underline", Format::Underline},
                                       {L"Overline", Format::Overline}})
        members.add<bool>(name,
                          reads(false, [format](const IPE_Editor& editor) { return has(editor, format); }),
                          [format](const bool&) { // whatever is written, they change
                              change([&](IPE_Editor& editor) { editor.toggle(format); });
                          });
}

void addFonts(Members& members)
{
    members
        .add<ZrDbObjectId>(
            L"TextStyle",
            reads(ZrDbObjectId(), [](const IPE_Editor& editor) { return editor.state().sheet.style; }),
            [](const ZrDbObjectId& style) { change([&](IPE_Editor& editor) { editor.setStyle(style); }); })
        .called(Message::LettersStyle, 1)
        .from(styles)
        .shownIf(hasColumn);
    members
        .add<double>(
            L"TextHeight",
            reads(1.0, [](const IPE_Editor& editor) { return editor.look().height / unitOfHeights(editor); }),
            [](const double& height) {
                change([&](IPE_Editor& editor) { editor.set_height(height * unitOfHeights(editor)); });
            })
        .called(Message::LettersHeight, 3)
        .in(ZrRxUnitTypeAttribute::Distance)
        .shownIf(hasParagraphs);
    members
        .add<ZrString>(
            L"Font",
            reads(ZrString(L"Arial"), [](const IPE_Editor& editor) { return editor.look().fonts->name; }),
            [](const ZrString& name) { change([&](IPE_Editor& editor) { editor.set_font(name); }); })
        .called(Message::LettersFont, 4)
        .from(fonts)
        .shownIf(hasParagraphs);
    members
        .add<ZrCmColor>(L"Color", reads(ZrCmColor(), colourOf),
                        [](const ZrCmColor& colour) {
                            change([&](IPE_Editor& editor) { editor.set_color(colour.entityColor()); });
                        })
        .called(Message::LettersColour, 5)
        .shownIf(hasParagraphs);
    members.add<FontEffects>(L"FontEffects", reads(FontEffects(), effectsOf), setEffects)
        .called(Message::LettersEffects, 4.5F) // wide, but wanted before colors
        .shownIf(hasParagraphs);
}

void addShapes(Members& members)
{
    members
        .add<double>(L"ObliqueAngle",
                     reads(1.0, [](const IPE_Editor& editor) { return editor.look().obliquing * degrees; }),
                     sets(&TextEditor::set_oblique_angle))
        .called(Message::LettersLean, 7)
        .shownIf(hasParagraphs);
    members
        .add<double>(L"TrackingFactor",
                     reads(1.0, [](const IPE_Editor& editor) { return editor.look().tracking; }),
                     sets(&TextEditor::set_tracking_factor))
        .called(Message::LettersTracking, 8)
        .shownIf(hasParagraphs);
    members
        .add<double>(L"WidthScale",
                     reads(1.0, [](const IPE_Editor& editor) { return editor.look().widthFactor; }),
                     sets(&TextEditor::set_width_scale))
        .called(Message::LettersWidth, 9)
        .shownIf(hasParagraphs);
}

void addTyping(Members& members)
{
    // Text that can be unstacked counts as stacked, so the question for the one serves as the
    // state of the other.
    members.add<bool>(L"Stacked", can<&TextEditor::can_unstack>, [](const bool& isStacked) {
        change([&](IPE_Editor& editor) { isStacked ? editor.stack() : editor.unstack(); });
    });
    // A system variable and not a property of the text, so it can be read and set without an open
    // editor.
    members.add<bool>(
        L"AutoCAPS", [] { return getSysVarInt(L"TEXTAUTOCORRECTCAPS") == 1; },
        [](const bool& isOn) { setSysVarInt(L"TEXTAUTOCORRECTCAPS", isOn); });
    members.add<bool>(L"Superscripted", isOn<TextAction::Raised>, makeIt<TextAction::Raised>);
    members.add<bool>(L"Subscripted", isOn<TextAction::Lowered>, makeIt<TextAction::Lowered>);
    // Raising stands for both: there is no separate question for lowering.
    members.add<bool>(L"ScriptEnabled", isPossible<TextAction::Raised>);
    members.add<bool>(L"StackOrUnstackEnabled",
                      [] { return isPossible<TextAction::Stack>() || isPossible<TextAction::Unstack>(); });
    members.add<bool>(L"Speller", isOn<TextAction::MarksWords>, makeIt<TextAction::MarksWords>);
    members.add<bool>(L"Ruler", isOn<TextAction::ShowsRuler>, makeIt<TextAction::ShowsRuler>);
    members.add<bool>(L"IsMatchPropertiesState",
                      reads(false, [](const IPE_Editor& editor) { return editor.isMatching(); }),
                      [](const bool& wanted) {
                          // The same guard as in makeIt(), but the state comes from isMatching().
                          // Without it, writing the present state would run the action again.
                          const IPE_Editor* const editor = IPE_Editor::editor();
                          if (editor && editor->isMatching() != wanted)
                              run(TextAction::MatchOften);
                      });
    members.add<bool>(L"Annotative", isOn<TextAction::Annotative>, makeIt<TextAction::Annotative>)
        .called(Message::TextIsAnnotative, 9.5F)
        .shownIf(hasColumn);
    // The list offers only the two cases that can be written. The two values that the getter
    // returns are left out of it.
    members.add<ChangeCase>(L"ChangeCase", reads(kCanNotChange, caseOf), changeCase)
        .called(Message::TextCase, 10)
        .from([] {
            return Choices{{rcCoreMsg(Message::TextUpper), int{kUpperCase}},
                           {rcCoreMsg(Message::TextLower), int{kLowerCase}}};
        })
        .shownIf(hasParagraphs);
    // Works as a button: writing either value opens the menu of fields, and reading tells only
    // whether a text is open.
    members.add<bool>(
        L"InsertField", [] { return IPE_Editor::editor() != nullptr; },
        [](const bool&) { offerFields(ZrRxValue()); });
    members.add<bool>(L"UndoEnable", can<&TextEditor::can_undo>);
    members.add<bool>(L"RedoEnable", can<&TextEditor::can_redo>);
}

// What kind of text it is; others depend on that.
void addKinds(Members& members)
{
    members.add<bool>(L"IsText", reads(true, [](const IPE_Editor& editor) { return !editor.isAttribute(); }));
    members.add<bool>(L"IsTableCell", reads(false, [](const IPE_Editor& editor) { return editor.isCell(); }));
    // This asks another editor object than the other members do, so change() and its redraw have
    // no part in it. The editor stores whether the toolbar is hidden, hence the negation in both
    // directions.
    members.add<bool>(
        L"ShowToolbar",
        [] {
            const ZrEdInplaceTextEditor* const editor = ZrEdInplaceTextEditor::current();
            return editor && !editor->toolbarHidden();
        },
        [](const bool& isShown) {
            if (ZrEdInplaceTextEditor* const editor = ZrEdInplaceTextEditor::current())
                editor->setToolbarHidden(!isShown);
        });
}

void addLetters(ZrRxMemberCollectionBuilder& builder)
{
    Members members(builder, L"Character");
    addFormats(members);
    addFonts(members);
    addShapes(members);
    addTyping(members);
    addKinds(members);
}

ZrArray<int> alignmentsOf(const IPE_Editor& editor)
{
    // One number for each selected paragraph, with repeats kept, so that a mixed selection can be
    // recognised: left, left, right gives 1, 1, 3.
    ZrArray<int> found;
    for (const zr::ParagraphForm& each : editor.selectedParagraphs())
        found.append(static_cast<int>(std::ranges::find(alignments, each.alignment) - alignments));
    return found;
}

void setColumnKind(const int& wanted)
{
    // Checked before the cast below, as the number comes from outside and might be no kind at all.
    if (wanted < TextColumns::None || wanted > TextColumns::Dynamic)
        return;
    change([&](IPE_Editor& editor) {
        TextColumns columns = editor.state().sheet.columns;
        // This leaves only the inner function; change() still redraws and informs the view.
        if (columns.kind == wanted)
            return;
        columns.kind = static_cast<TextColumns::Kind>(wanted);
        // A text that had no columns may have a count of 0, which is raised to 1. A count of 3
        // stays 3.
        columns.count = std::max(columns.count, 1);
        editor.setColumns(columns);
    });
}

void addParagraphs(ZrRxMemberCollectionBuilder& builder)
{
    Members members(builder, L"Paragraph");
    members.add<Alignment>(L"ParagraphAlignment", reads(IPEParaState::kAlignmentDefault, alignmentOf), align)
        .called(Message::ParagraphAlignment, 11)
        .shownIf(hasParagraphs);
    members.add<NumberingMenuType>(L"Numbering", reads(NumberingMenuType(), numberingOf), number)
        .called(Message::ParagraphLists, 12)
        .from(listKinds)
        .shownIf(hasParagraphs);
    members.add<bool>(L"NumberingAvailable", hasParagraphs);
    // The pair adds whether the selected paragraphs differ in their lists, which the flags alone
    // can't express.
    members.add<NumberingMenuTypeAndMixedStatePair>(
        L"NumberingWithMixedState", reads(NumberingMenuTypeAndMixedStatePair(), [](const IPE_Editor& editor) {
            return NumberingMenuTypeAndMixedStatePair{numberingOf(editor), editor.isNumberingMixed()};
        }));
    members.add<ZrArray<int>>(L"SelectedParagraphAlignmentList", reads(ZrArray<int>(), alignmentsOf));
    members.add<int>(L"ColumnType",
                     reads(0, [](const IPE_Editor& editor) { return editor.state().sheet.columns.kind; }),
                     setColumnKind);
    // Read only, and a number where the editor has a yes or no: 1 if the action that hides the
    // drawing is on.
    members.add<int>(L"OpaqueBackground", [] { return isOn<TextAction::HidesDrawing>() ? 1 : 0; });
    members.add<TextColumnsType>(L"TextColumn", reads(kNoColumns, columnsOf), divide)
        .called(Message::TextColumns, 15)
        .shownIf(hasColumn);
    members
        .add<LineSpacingType>(L"LineSpace", reads(k10X, spacingOf),
                              [](const LineSpacingType& spacing) {
                                  // kOtherSpacing stands for no particular factor, so writing it
                                  // is ignored. Otherwise setsSheet() makes a setter that is
                                  // called at once.
                                  if (spacing != kOtherSpacing)
                                      setsSheet (&TextEditor::Sheet::spacing)(linesOf(spacing));
                              })
        .called(Message::LineSpace, 13)
        .shownIf(hasColumn);
    // The same field as LineSpace, but as a free number. After 1.2 is written here, LineSpace
    // reads kOtherSpacing.
    members.add<double>(L"LineSpacingFactor",
                        reads(1.0, [](const IPE_Editor& editor) { return editor.state().sheet.spacing; }),
                        setsSheet(&TextEditor::Sheet::spacing));
    // Two members share this getter and write the same field. Only Justification has a title and a
    // list to choose from.
    const auto attachment =
        reads(1, [](const IPE_Editor& editor) { return editor.state().sheet.attachment; });
    members.add<int>(L"AttachmentPointType", attachment, setsSheet(&TextEditor::Sheet::attachment));
    members.add<int>(L"Justification", attachment, setsSheet(&TextEditor::Sheet::attachment))
        .called(Message::TextAttachment, 14)
        .from(attachments)
        .shownIf(hasColumn);
}

template <class Value> auto takes(void (*set)(const Value&))
{
    return [set](const ZrRxValue& given) {
        // Null if the caller passed a value of another type; that gives eBadArgument. The function
        // called returns nothing, so eOk means only that the argument fitted, even when no text
        // was open.
        const Value* const value = given.get<Value>();
        if (value)
            set(*value);
        return value ? Zorv::eOk : Zorv::eBadArgument;
    };
}

void textMembers(ZrRxMemberCollectionBuilder& builder, void*)
{
    // Methods ranked below this go under More, those from it on into the category of endings: the
    // mask with 22.5 is under More, Save with 23 and Cancel with 24 are endings.
    constexpr float endings = 23;
    addLetters(builder);
    addParagraphs(builder);
    const auto addMethod = [&](const wchar_t* name, unsigned text, float rank,
                               const ContextMethod<Text>::Invoke& invoke, bool (*isPossible)() = nullptr) {
        // Name, category and rank are set before the builder gets the method.
        auto* const method = new ContextMethod<Text>(name, invoke, isPossible);
        method->called(text, rank < endings ? L"More" : endingCategory, rank);
        builder.add(method);
    };
    addMethod(L"Undo", Message::TextUndo, 20, runs(TextAction::Undo), can<&TextEditor::can_undo>);
    addMethod(L"Redo", Message::TextRedo, 21, runs(TextAction::Redo), can<&TextEditor::can_redo>);
    addMethod(L"FindDlg", Message::TextFind, 22, runs(TextAction::Find));
    addMethod(L"FieldDlg", Message::TextFields, 22.2F, offerFields);
    addMethod(L"OtherSymbol", Message::TextOtherSymbol, 22.3F, runs(TextAction::OtherSymbol));
    addMethod(L"BgMaskDlg", Message::TextMaskAction, 22.5F, runs(TextAction::Mask), hasColumn);
    addMethod(L"Save", Message::TextSave, endings,
              [](const ZrRxValue&) { return change([](IPE_Editor& editor) { editor.finish(); }); });
    addMethod(L"Cancel", Message::TextCancel, endings + 1,
              [](const ZrRxValue&) { return change([](IPE_Editor& editor) { editor.verify_exit(false); }); });
    // Takes the letter as an argument, so neither runs() nor takes() fits: it needs the type check
    // of the one and the status of the other.
    builder.add(new ContextMethod<Text, wchar_t>(L"InsertSymbols", [](const ZrRxValue& letter) {
        const wchar_t* const typed = letter.get<wchar_t>();
        return typed ? change([&](IPE_Editor& editor) { editor.new_char(*typed); }) : Zorv::eBadArgument;
    }));
    // These two use the same functions as the members FontEffects and ParagraphAlignment, so both
    // ways have the same effect.
    builder.add(new ContextMethod<Text, FontEffects>(L"FontEffectsMethod", takes(setEffects)));
    builder.add(new ContextMethod<Text, Alignment>(L"AlignmentMethod", takes(align)));
}
} // namespace

template <> ZrRxValueType* ZrRxValueType::Desc<IPEParaState::IPEParagraphAlignmentType>::make()
{
    using State = IPEParaState;
    auto* const type = new ZrRxEnumType<Alignment>(L"IPEParaState::IPEParagraphAlignmentType");
    type->append(L"IPEParaState::kAlignmentDefault", State::kAlignmentDefault, Message::TextAlignAsText);
    type->append(L"IPEParaState::kAlignmentLeft", State::kAlignmentLeft, Message::TextAlignLeft);
    type->append(L"IPEParaState::kAlignmentCenter", State::kAlignmentCenter, Message::TextAlignCentre);
    type->append(L"IPEParaState::kAlignmentRight", State::kAlignmentRight, Message::TextAlignRight);
    type->append(L"IPEParaState::kAlignmentJustify", State::kAlignmentJustify, Message::TextAlignJustified);
    type->append(L"IPEParaState::kAlignmentDistribute", State::kAlignmentDistribute,
                 Message::TextAlignDistributed);
    return type;
}
template <> ZrRxValueType* ZrRxValueType::Desc<FontEffects>::make()
{
    auto* const type = new ZrRxEnumType<FontEffects>(L"FontEffects");
    // Marks the values as bits that can be combined: bold with italic is valid though it has no
    // entry of its own.
    type->attributes().add(new ZrRxFlagsAttribute);
    type->append(L"kBoldEffect", kBoldEffect, Message::TextBold);
    type->append(L"kItalicEffect", kItalicEffect, Message::TextItalic);
    type->append(L"kStrikethroughEffect", kStrikethroughEffect, Message::TextStrike);
    type->append(L"kUnderlineEffect", kUnderlineEffect, Message::TextUnderline);
    type->append(L"kOverlineEffect", kOverlineEffect, Message::TextOverline);
    return type;
}
template <> ZrRxValueType* ZrRxValueType::Desc<LineSpacingType>::make()
{
    // kOtherSpacing has no entry, though the getter of LineSpace can return it, so code that looks
    // a value up here must allow for none being found.
    auto* const type = new ZrRxEnumType<LineSpacingType>(L"LineSpacingType");
    type->append(L"k10X", k10X, Message::TextLines10);
    type->append(L"k15X", k15X, Message::TextLines15);
    type->append(L"k20X", k20X, Message::TextLines20);
    type->append(L"k25X", k25X, Message::TextLines25);
    return type;
}

template <> ZrRxValueType* ZrRxValueType::Desc<ChangeCase>::make()
{
    auto* const type = new ZrRxEnumType<ChangeCase>(L"ChangeCase");
    // The first two are states that only the getter returns, and they have no text for users.
    type->append(L"kCanNotChange", kCanNotChange);
    type->append(L"kCanChangeCase", kCanChangeCase);
    type->append(L"kUpperCase", kUpperCase, Message::TextUpper);
    type->append(L"kLowerCase", kLowerCase, Message::TextLower);
    return type;
}
template <> ZrRxValueType* ZrRxValueType::Desc<NumberingMenuType>::make()
{
    auto* const type = new ZrRxEnumType<NumberingMenuType>(L"NumberingMenuType");
    type->attributes().add(new ZrRxLocalizedNameAttribute(Message::ParagraphLists));
    // Needed because numberingOf() returns a kind and settings combined in one number.
    type->attributes().add(new ZrRxFlagsAttribute);
    type->append(L"kNumberingOff", kNumberingOff, Message::TextListNone);
    type->append(L"kNumberingNumber", kNumberingNumber, Message::TextListNumbers);
    type->append(L"kNumberingLetterLower", kNumberingLetterLower, Message::TextListSmall);
    type->append(L"kNumberingLetterUpper", kNumberingLetterUpper, Message::TextListCapital);
    type->append(L"kNumberingBullet", kNumberingBullet, Message::TextListBullets);
    type->append(L"kNumberingRestart", kNumberingRestart, Message::TextListRestarts);
    type->append(L"kNumberingContinue", kNumberingContinue, Message::TextListContinues);
    type->append(L"kNumberingAutoList", kNumberingAutoList, Message::TextListsTyped);
    type->append(L"kNumberingDelimiter", kNumberingDelimiter);
    type->append(L"kNumberingBullList", kNumberingBullList, Message::TextListsCount);
    return type;
}
template <> ZrRxValueType* ZrRxValueType::Desc<NumberingMenuTypeAndMixedStatePair>::make()
{
    using Pair = NumberingMenuTypeAndMixedStatePair;
    // Not an enumeration but two values together, so there are no entries to append.
    return new ZrRxValueTypeOf<Pair>(L"NumberingMenuTypeAndMixedStatePair");
}
template <> ZrRxValueType* ZrRxValueType::Desc<TextColumnsType>::make()
{
    // No flags attribute here: columnsOf() returns one kind at a time, and divide() compares the
    // value as a whole.
    auto* const type = new ZrRxEnumType<TextColumnsType>(L"TextColumnsType");
    type->attributes().add(new ZrRxLocalizedNameAttribute(Message::TextColumns));
    type->append(L"kNoColumns", kNoColumns, Message::TextNoColumns);
    type->append(L"kAutoHeight", kAutoHeight, Message::TextColumnsGrow);
    type->append(L"kMenuHeight", kMenuHeight, Message::TextColumnsOwn);
    type->append(L"k2Col", k2Col, Message::TextTwoColumns);
    type->append(L"k3Col", k3Col, Message::TextThreeColumns);
    type->append(L"k4Col", k4Col, Message::TextFourColumns);
    type->append(L"k5Col", k5Col, Message::TextFiveColumns);
    type->append(L"k6Col", k6Col, Message::TextSixColumns);
    type->append(L"kInsertColBreak", kInsertColBreak, Message::TextColumnBreak);
    return type;
}

ZR_RX_QUEUED_CLASS(ZrDiTextEditorContext, L"ZrDiContext", nullptr, 0, nullptr, nullptr, textMembers)

bool ZrDiTextEditorContext::subIsActive() const
{
    // Asks the scope of text editing and not IPE_Editor::editor(). The members therefore test for
    // the editor themselves and don't rely on the context being active.
    return TextEditingScope::isActive();
}

void addTextEditorContext()
{
    // Created on the first call and kept until the program ends, so the pointer given to the
    // manager stays valid. Adding it again after removal registers the same object.
    static ZrDiTextEditorContext text;
    ZrDiManager::getContextManager().addContext(L"TEXTEDITOR", &text);
}

void removeTextEditorContext()
{
    ZrDiManager::getContextManager().removeContext(L"TEXTEDITOR");
}
