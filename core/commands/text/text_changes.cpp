// TEXTEDIT: changes the texts that the user picks, one after the other.
#include <algorithm>

#include "application/alerts.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/local_points.h"
#include "database/object_copies.h"
#include "database/open_objects.h"
#include "database/text_editing.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbFcf.h"
#include "database/ZrDbField.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbMText.h"
#include "input/text_editing.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "questions/taken_kinds.h"
#include "requests/prompts.h"
#include "selection/pick_first.h"
#include "selection/sub_selection.h"
#include "selection/table_cells.h"
#include "selection/tables.h"
#include "selection/text_boxes.h"
#include "selection/ZrEntitySelector.h"
#include "selection/ZrQueryEntity.h"
#include "text/cell_changes.h"
#include "text/dimension_dialogs.h"
#include "text/message_names.h"
#include "text/paragraph_questions.h"
#include "text/symbol_texts.h"
#include "text/text_command.h"
#include "texteditor/editor_host.h"
#include "texteditor/IPE_DimensionControl.h"
#include "texteditor/text_requests.h"
#include "texteditor/texteditor.h"
#include "transients/transient_calls.h"
#include "undo/undo_scope.h"
#include "variables/system_variables.h"

namespace
{
// Editors work on copies, and the original is open for writing only while the finished change is
// applied. If it can't be opened, nothing is changed.
template <class Entity, class Change> void change(ZrDbObjectId id, const Change& change)
{
    if (const ZrDbObjectPointer<Entity> open(id, ZrDb::kForWrite); open)
        change(*open.object());
}

// A text without letters can't be seen or picked any more. Those of blocks belong to their reference.
void eraseIfEmpty(ZrDbEntity& text, const ZrString& contents)
{
    const bool isOfBlock = ZrDbAttribute::cast(&text) || ZrDbAttributeDefinition::cast(&text);
    // Nothing at all and nothing but blanks both count as empty. The user hears of it only if the
    // text was really erased.
    if (!isOfBlock && contents.find_first_not_of(L" ") == ZrString::npos && text.erase() == Zorv::eOk)
        sayLoss(Message::EmptyTextErased);
}

void changeParagraphs(ZrDbObjectId id, ZrDbMText& copy)
{
    zredSetExistingMText(true);
    const IPESettings settings{{}, id};
    const ZrString before = copy.contents();
    // The editor works on the copy itself, so its contents and its sheet are remembered before, to
    // tell later whether anything is new.
    const TextEditor::Sheet sheet(copy);
    const bool isEdited = zrEditMTextInteractive(&copy, true, &settings);
    // A change of either one is enough to write. If the editor is dismissed, or closed with
    // everything as before, the original isn't even opened.
    if (isEdited && (copy.contents() != before || !(TextEditor::Sheet(copy) == sheet)))
        change<ZrDbMText>(id, [&](ZrDbMText& text) {
            TextEditor::Sheet(copy).applyTo(text);
            zrdbWriteEditedText(&text, copy.contents());
            // This comes last, as the text may be erased by it.
            eraseIfEmpty(text, copy.contents());
        });
}

enum class Then { Ends, GoesOn }; // to another text

bool changeLine(ZrDbObjectId id, ZrDbText& copy, Then then = Then::Ends) // false: no other one follows
{
    const IPESettings settings{.original = id, .isFollowed = then == Then::GoesOn};
    const ZrString before = copy.textString();
    const int exit = IPEInvokeEditorOn(&copy, &settings);
    // After lastTextExit the text is still written; that exit only makes the result false, so that
    // the series ends here.
    if (exit && copy.textString() != before) // who only looks changes nothing
        change<ZrDbText>(id, [&](ZrDbText& text) {
            zrdbWriteEditedText(&text, copy.textString());
            eraseIfEmpty(text, copy.textString());
        });
    return exit && exit != lastTextExit;
}

bool changeAttribute(ZrDbObjectId id, ZrDbAttribute& copy, Then then = Then::Ends) // as changeLine
{
    // Without paragraphs the attribute is a single line and is edited as such.
    const std::unique_ptr<ZrDbMText> paragraphs = copy.getMTextAttribute();
    if (!paragraphs)
        return changeLine(id, copy, then);
    if (!zrEditMTextAttributeInteractive(paragraphs.get(), id, false))
        return false;
    change<ZrDbAttribute>(id,
                          [&](ZrDbAttribute& text) { zrdbWriteEditedText(&text, paragraphs->contents()); });
    // Whether another text follows is left to the caller, whose list ends by itself.
    return true;
}

// One after the other, until the user has had enough. Constant ones are texts of the block.
void changeAttributes(ZrDbObjectId owner)
{
    // The ids are gathered first, so that the reference is closed again before the editor runs and
    // the attributes are opened for writing one by one.
    std::vector<ZrDbObjectId> ids;
    if (const ZrDbObjectPointer<ZrDbBlockReference> reference(owner); reference)
        for (int i = 0; i < reference->numAttributes(); ++i)
            if (const ZrDbAttribute* const text = reference->attributeAt(i); !text->isConstant())
                ids.push_back(text->objectId());
    for (const ZrDbObjectId id : ids) {
        const std::unique_ptr<ZrDbAttribute> copy = copyOf<ZrDbAttribute>(id);
        if (!copy)
            continue;
        if (ids.size() > 1) // an empty one shows nothing of what it is for
            aprintf(L"\n%s\n", copy->tag());
        // If the second of three gives false, the third isn't shown, and what was written to the
        // first stays.
        if (!changeAttribute(id, *copy, id == ids.back() ? Then::Ends : Then::GoesOn))
            return;
    }
}

// A tag can't have blanks. False: cancelled.
bool askTag(ZrDbAttributeDefinition& definition)
{
    // Each tag is tried on the copy, so a refused one never reaches the drawing and the question
    // simply comes again. The loop needs no step of its own, as every question fills in the tag
    // anew.
    for (ZrString tag; askText(Message::AskTagAnew, tag, {.byDefault = definition.tag()}).isGiven();) {
        if (definition.setTag(tag) == Zorv::eOk)
            return true;
        refuseAnswer(Message::TagIsInvalid);
    }
    return false;
}

// Enter keeps what there is.
void changeDefinition(ZrDbObjectId id, ZrDbAttributeDefinition& copy)
{
    ZrString value;
    const ZrString question = ZrString::format(rcCoreMsg(Message::AskValueAnew), copy.textString());
    // All questions come before the first change, so cancelling any of them leaves tag and value
    // as they were. Further paragraphs are asked for only where the definition holds several, and
    // an empty first line skips them.
    if (!askTag(copy) || !askTextLine(question, value) ||
        (copy.isMTextAttribute() && !askFurtherParagraphs(value)))
        return;
    change<ZrDbAttributeDefinition>(id, [&](ZrDbAttributeDefinition& definition) {
        definition.setTag(copy.tag());
        // An empty answer keeps the old value, while the tag is set in any case.
        if (!value.empty())
            zrdbWriteText(&definition, value);
    });
}

// While a text is written in its place, its lines stay, and the other texts of its block.
class ShownRest
{
public:
    // A copy of the note is shown with the edited text blanked, so that this text doesn't appear
    // twice, once in the note and once in the editor.
    explicit ShownRest(ZrDbObjectId note, ZrDbObjectId definition = {}) : m_rest(copyOf<ZrDbMLeader>(note))
    {
        // The text comes out as an object of its own, so the emptied one has to be put back. A
        // note without paragraphs shows a block, of which only the attribute of the given
        // definition is emptied.
        if (const std::unique_ptr<ZrDbMText> nothing = m_rest->mtext()) {
            nothing->setContents(L"");
            m_rest->setMText(*nothing);
        } else
            m_rest->setBlockAttributeValue(definition, L"");
        // Where the text isn't written in its place, the copy is made but not shown.
        if (writesInPlace())
            AddTransient(m_rest.get(), kTransientTopmost);
    }
    // The display lets go of the copy before the member frees it.
    ~ShownRest() { EraseTransient(m_rest.get()); }
    ShownRest(const ShownRest&) = delete;

private:
    std::unique_ptr<ZrDbMLeader> m_rest;
};

// A text, or those of a block one after the other, until the user has had enough.
void changeNote(ZrDbObjectId id, const ZrDbMLeader& copy)
{
    IPESettings settings{{}, id};
    settings.hasColumns = false;
    if (const std::unique_ptr<ZrDbMText> text = copy.mtext()) {
        // It stays shown until the edited text has been written to the note.
        const ShownRest rest(id);
        zredSetExistingMText(true);
        if (zrEditMTextInteractive(text.get(), true, &settings))
            change<ZrDbMLeader>(id, [&](ZrDbMLeader& leader) { zrdbWriteEditedNote(leader, *text); });
        return;
    }
    const std::unique_ptr<ZrDbBlockReference> symbol = copy.blockReference();
    // It lives outside of the calls, so that what begin shows stays visible while the editor runs.
    // The last one goes at the end of the function.
    std::optional<ShownRest> rest;
    changeTextsOf(
        *symbol, settings, [&](ZrDbObjectId definition) { rest.emplace(id, definition); },
        [&](ZrDbObjectId definition, const ZrString& text) {
            change<ZrDbMLeader>(id,
                                [&](ZrDbMLeader& leader) { zrdbWriteEditedNote(leader, definition, text); });
        });
}

// In a dialog, if there is one; else its codes are typed anew. Enter keeps them.
void changeTolerance(ZrDbObjectId id)
{
    ZrString text, answer;
    {
        const ZrDbObjectPointer<ZrDbFcf> open(id, ZrDb::kForWrite);
        // If this call has dealt with the tolerance, there is nothing left to ask.
        if (!open || zredEditToleranceInteractive(open))
            return;
        // Both get the present codes: one is what the dialog begins with, the other what the
        // answer is compared with. The block then ends, so the tolerance is closed before it is
        // opened again below.
        text = answer = open->text();
    }
    if (!textEditorHost().createToleranceDialog(answer) &&
        !askTextLine(ZrString::format(rcCoreMsg(Message::AskToleranceAnew), text), answer))
        return;
    // An empty or unchanged answer writes nothing.
    if (const ZrDbObjectPointer<ZrDbFcf> open(id, ZrDb::kForWrite); open && !answer.empty() && answer != text)
        open->setText(answer);
}

bool isText(ZrDbObjectId id)
{
    // An id without a class, such as the null one that textAt() may give, is no text.
    const ZrRxClass* const own = id.objectClass();
    const ZrRxClass* const kinds[] = {ZrDbText::desc(), ZrDbMText::desc(), ZrDbDimension::desc(),
                                      ZrDbMLeader::desc(), ZrDbFcf::desc()};
    if (own && own->isDerivedFrom(ZrDbBlockReference::desc())) {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
        // A reference counts only if it has attributes; without them there is nothing to write in
        // it. The other kinds are told by their class alone, without opening the object.
        return reference && reference->numAttributes() > 0;
    }
    return own && std::ranges::any_of(kinds, [&](const ZrRxClass* kind) { return own->isDerivedFrom(kind); });
}

void changeText(ZrDbObjectId id)
{
    // The order of the questions matters: an attribute is also a ZrDbText, so it has to be
    // recognised before the last branch, which would edit its paragraphs as a single line.
    const std::unique_ptr<ZrDbEntity> copy = copyOf<ZrDbEntity>(id);
    if (auto* const paragraphs = ZrDbMText::cast(copy.get()))
        changeParagraphs(id, *paragraphs);
    else if (auto* const definition = ZrDbAttributeDefinition::cast(copy.get()))
        changeDefinition(id, *definition);
    else if (auto* const attribute = ZrDbAttribute::cast(copy.get()))
        changeAttribute(id, *attribute);
    else if (ZrDbDimension::cast(copy.get())) {
        zredSetExistingMText(true);
        // The dimension is edited by its id; its copy only served to tell the kind.
        IPEInvokeEditorOnDimension(id);
    } else if (ZrDbBlockReference::cast(copy.get()))
        changeAttributes(id);
    else if (const auto* const note = ZrDbMLeader::cast(copy.get()))
        changeNote(id, *note);
    else if (ZrDbFcf::cast(copy.get()))
        changeTolerance(id);
    else if (auto* const line = ZrDbText::cast(copy.get()))
        changeLine(id, *line);
}

// Attributes are picked in their reference; texts of its block belong to all references.
ZrDbObjectId textAt(const EntityPick& pick)
{
    // The closest hit wins: the attribute that was picked itself, then one of the reference at
    // that place.
    if (const ZrDbObjectId text = attributePicked(pick.entry); !text.isNull())
        return text;
    // This is asked before the reference is looked at, as else a hit on a text inside of the block
    // would lead to the attributes of the reference.
    if (isTextOfInnerBlock(pick.entry))
        return {};
    const ZrDbObjectPointer<ZrDbBlockReference> reference(pick.entry.entity);
    const ZrDbAttribute* const own =
        reference && pick.place ? attributeAt(*reference, inWorld(*pick.place)) : nullptr;
    // If no attribute lies there, the picked object itself is meant. For a reference with
    // attributes, changeText() then goes through all that aren't constant.
    return own ? own->objectId() : pick.entry.entity;
}

// Of a table that is named nobody knows which cell is meant.
ZrDbObjectId tableWithCellAt(const EntityPick& pick)
{
    return pick.place ? tableAt(inWorld(*pick.place), pick.entry) : ZrDbObjectId();
}

bool hasText(const EntityPick& pick)
{
    return isText(textAt(pick)) || !tableWithCellAt(pick).isNull();
}

// The user hears why not.
bool mayChange(ZrDbObjectId object)
{
    // True means that the object may be changed, as the callers take it.
    return ZrRejEntHandler().chkreject(RejectBit::LockedLayer | RejectBit::Report, object);
}

void changeTextAt(const EntityPick& pick)
{
    const ZrDbObjectId text = textAt(pick);
    // Callers have to ask hasText() first. Then whatever isn't a text has a table under it, and a
    // table is found only with a place, so the place below exists.
    const bool isCell = !isText(text); // also where its letters were hit, and so the table picked
    const ZrDbObjectId object = isCell ? tableWithCellAt(pick) : text;
    if (mayChange(object))
        isCell ? changeCells(object, inWorld(*pick.place)) : changeText(text);
}

bool changeShownText(const ZrGePoint3d& place)
{
    EntityPick pick;
    pick.place = LocalPoint::fromWorld(place);
    ZrQueryEntity query;
    // A place where nothing is hit leaves the entry empty; a table may still be found there by the
    // place alone.
    if (const SSet& found = query.DoPick(*pick.place, QueryFlag::RecordsNesting, 0); !found.is_empty())
        pick.entry = *found.begin();
    if (!hasText(pick))
        return false;
    // The result is true even if the object may not be changed, as the user has been told why and
    // the command is over.
    changeTextAt(pick);
    return true;
}

// One text that is picked already is changed at once. False: the user has to show it.
bool changePickedText()
{
    const std::optional<SelectedCells> cells = selectedCells();
    // Both selections are read before either is cleared.
    const ZrDbObjectIdArray picked = ZrQueryEntity().DoImplied(QueryFlag::TopLevel, 0).ids();
    // Cells go first: with a selection of cells, picked objects are not looked at, and the first
    // cell of the range is edited.
    if (cells) {
        unSubSelectAll();
        pickedFirst().clear();
        if (mayChange(cells->table))
            changeCells(cells->table, cells->range.first);
        return true;
    }
    // With two texts picked, or one object that is no text, the selection stays and the user is
    // asked.
    if (picked.length() != 1 || !isText(picked[0]))
        return false;
    pickedFirst().clear();
    if (mayChange(picked[0]))
        changeText(picked[0]);
    return true;
}

ZrString nameOfMode(bool isSingle)
{
    return rcCoreMsg(isSingle ? Message::OneText : Message::SeveralTexts);
}

void showMode(bool isSingle)
{
    say(Message::TextEditModeNow, nameOfMode(isSingle));
}

void askMode(bool& isSingle)
{
    const Answer answer = askWord({Message::AskTextEditMode, nameOfMode(isSingle)});
    // Without one of the offered words the mode stays as it is, and nothing is said.
    if (!answer.isOption())
        return;
    isSingle = answer.is(L"Single");
    // The variable keeps the mode for the next call: 1 for a single text, 0 for several.
    setSysVarInt(L"TEXTEDITMODE", isSingle);
    showMode(isSingle);
}
} // namespace

void textEditCmd()
{
    // The exchange empties the shown place, so it serves one call only. If there is one, what is
    // picked isn't considered; if nothing can be changed there, the user is asked as usual.
    if (const auto shown = std::exchange(shownTextPlace, {});
        shown ? changeShownText(*shown) : changePickedText())
        return;
    bool isSingle = getSysVarInt(L"TEXTEDITMODE") != 0;
    showMode(isSingle);
    UndoSteps steps;
    for (;;) {
        EntityPick pick;
        const Answer answer = askObject(isSingle ? Message::AskOneTextToChange : Message::AskTextToChange,
                                        pick, {.flags = SelectionFlag::Nested | SelectionFlag::TakesWays});
        // The two words are handled before isGiven(), which ends the command for whatever is
        // neither a word nor a pick.
        if (answer.is(L"Undo")) {
            if (!steps.takeBack())
                say(Message::NothingToTakeBack);
        } else if (answer.is(L"Mode")) {
            askMode(isSingle);
            // A cancel during the question for the mode ends the whole command, not just that
            // question.
            if (cancel())
                return;
        } else if (!answer.isGiven()) {
            return;
        } else if (!hasText(pick)) {
            // A miss is explained and asked for again, also when only one text is to be changed.
            say(isTextOfInnerBlock(pick.entry) ? Message::TextOfInnerBlock : Message::NoTextThere);
        } else {
            // The step begins right before the change, so Undo takes back one text at a time. A
            // miss begins none.
            steps.begin();
            changeTextAt(pick);
            if (isSingle)
                return;
        }
    }
}
