/*
 * Brings fields of other programs to life in texts and table cells, and finds out later which of
 * the stored ones no longer hold. While a file is read, takeTable and takeField only collect
 * handles and codes; giveBack has to follow when all are known, as fields name others inside them
 * by handle. typed puts a field and its parts together as one code, which is kept only where its
 * result agrees with what the file shows. When a file is written, outdatedFields compares the
 * texts with the notes that giveToText left and names the fields to leave out.
 */
#include "database/exchange/others/foreign_fields.h"

#include <algorithm>
#include <cwchar>

#include "database/cells/cell_fields.h"
#include "database/classic/stored_lists.h"
#include "database/classic_lists.h"
#include "database/exchange/object_reader.h"
#include "database/exchange/others/dates_in_fields.h"
#include "database/exchange/others/foreign_objects.h"
#include "database/exchange/others/originals.h"
#include "database/group_lists.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbField.h"
#include "database/ZrDbHandle.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbTable.h"
#include "database/ZrDbXrecord.h"

namespace zr
{

namespace
{

constexpr const wchar_t* keyOfText = L"TEXT"; // of a text's own field
// In the code of a field these stand for a field inside it and for an object, followed by an index
// from 0.
constexpr const wchar_t *placeOfField = L"\\_FldIdx ", *placeOfObject = L"\\_ObjIdx ";

// "%<\_FldIdx 2>%" names the third of those inside.
template <class Write> bool replacePlaces(ZrString& code, const wchar_t* marker, const Write& write)
{
    // Replaces the places in the code itself. False: an end is missing or write had nothing to
    // give; the code may then be changed in part and must not be used.
    const ZrString begin = ZrString(fieldBegin) + marker;
    for (std::size_t at = code.find(begin.c_str()); at != ZrString::npos; at = code.find(begin.c_str(), at)) {
        const std::size_t end = code.find(fieldEnd, at);
        if (end == ZrString::npos)
            return false;
        const wchar_t* const digits = code.c_str() + at + begin.size();
        const ZrString text = write(std::wcstoull(digits, nullptr, 10));
        if (text.empty())
            return false;
        const std::size_t last = end + ZrString(fieldEnd).size();
        code = code.substr(0, at) + text + code.substr(last);
        // Goes on behind what was put in, so that it isn't searched again.
        at += text.size();
    }
    return true;
}

// It lies in a dictionary, which lies in that of the text. Null: it is a part of another field, or of a cell.
ZrDbStub* textOf(const ZrDbStub& field)
{
    // Goes up one step, but only from a dictionary that isn't erased. Two such steps lead from the
    // dictionary around the field to the one that belongs to the text, and from there to the text.
    // Anything else on the way gives null.
    const auto ownerOf = [](ZrDbStub* stub) {
        const bool isDictionary = stub && !stub->isErased() && ZrDbDictionary::cast(stub->slowObject());
        return isDictionary ? stub->owner : nullptr;
    };
    return ownerOf(ownerOf(field.owner));
}

// A copy tells of other objects in the same way.
ZrString withoutNumbers(ZrString typed)
{
    // Drops the number between the name of an object and the end of the field, so that a text and
    // its copy compare as equal.
    const ZrString mark = ZrString(namesObject) + L" ";
    for (std::size_t at = typed.find(mark.c_str()); at != ZrString::npos; at = typed.find(mark.c_str(), at)) {
        at += mark.size();
        typed.erase(at, typed.find(fieldEnd, at) - at);
    }
    return typed;
}

// Formulas stand in brackets there, with which nobody types them.
ZrString withoutBrackets(const ZrString& formula)
{
    // Follows the depth of brackets until the first one closes. "(A1+B1)" ends there and becomes
    // "A1+B1"; in "(1+2)*3" something follows, so the brackets belong to the formula and stay. A
    // format behind the bracket is allowed and kept. A formula that doesn't begin with a bracket
    // comes back at the first character.
    int open = 0;
    for (std::size_t at = 0; at < formula.size(); ++at) {
        open += formula[at] == L'(' ? 1 : formula[at] == L')' ? -1 : 0;
        if (open > 0)
            continue;
        const ZrString rest = ZrString(formula.substr(at + 1)).trim();
        const bool isWhole = at > 0 && (rest.empty() || rest.starts_with(L"\\f"));
        return isWhole ? formula.substr(1, at - 1) + (rest.empty() ? rest : L" " + rest) : formula;
    }
    return formula;
}

// Before the kind of a field stand letters of the program, and behind it perhaps its version: "\XyExpr.16 ".
ZrString withOwnKind(const ZrString& code)
{
    // With the backslash: in the example the kind begins at 3. The limit keeps words that merely
    // contain "Var" further on from being taken for a field of this kind.
    constexpr std::size_t mostLetters = 4;
    const std::size_t blank = code.find(L' ');
    const ZrString word = code.substr(0, blank);
    const ZrString rest = blank == ZrString::npos ? ZrString() : ZrString(code.substr(blank)).trim();
    // The word is replaced as a whole, so the version goes with it. Formulas lose their brackets,
    // variables get the date formats of this program, and properties of objects are taken as they
    // are. Other kinds come back unchanged.
    for (const wchar_t* const kind : {L"Expr", L"ObjProp", L"Var"})
        if (const std::size_t at = word.find(kind); at != ZrString::npos && at <= mostLetters)
            return ZrString(L"\\Zr") + kind + L" " +
                   (ZrString(kind) == L"Expr"  ? withoutBrackets(rest)
                    : ZrString(kind) == L"Var" ? withOwnDate(rest)
                                               : rest);
    return code;
}

// Formulas have as many decimals as the file shows, where their field doesn't say.
ZrString withDecimalsOf(const ZrString& shown, const ZrString& typed)
{
    // "12.50" has its point at 2 and five characters, which makes two decimals; "12" has none.
    const std::size_t dot = shown.find(L'.');
    const std::size_t decimals = dot == ZrString::npos ? 0 : shown.size() - dot - 1;
    const ZrString end(fieldEnd);
    const bool isFormula = typed.starts_with((ZrString(fieldBegin) + formulaBegin).c_str());
    if (!isFormula || decimals > 8 || typed.find(L"\\f \"") != ZrString::npos)
        return typed;
    // The format goes in front of the end mark, for two decimals as \f "%lu2%pr2".
    return typed.substr(0, typed.size() - end.size()) +
           ZrString::format(L" \\f \"%%lu2%%pr%d\"", static_cast<int>(decimals)) + end;
}

} // namespace

void ForeignFields::takeTable(const ObjectGroups& from, ZrDbObjectId table)
{
    constexpr int cellBegins = 171, fieldOfCell = 344;
    std::vector<Cell> cells;
    std::size_t count = 0;
    // Cells are counted as they begin, so a field belongs to the last one begun: after 171, 171,
    // 344 it is the cell with place 1. A field before the first cell, or with handle 0, is
    // ignored.
    for (const Group& group : from.fields())
        if (group.code == cellBegins)
            ++count;
        else if (group.code == fieldOfCell && count > 0 && group.integer)
            cells.push_back({count - 1, static_cast<std::uint64_t>(group.integer)});
    if (!cells.empty())
        m_tables.emplace_back(table, std::move(cells));
}

void ForeignFields::takeField(const ObjectGroups& from)
{
    // Only objects of type FIELD are of interest, and of these not the ones written by this
    // program.
    if (from.type() != "FIELD" || isAllBytes(from)) // ours
        return;
    constexpr int code = 2, restOfCode = 3, fieldInside = 360, object = 331, valuesBegin = 93;
    Field field;
    for (const Group& group : from.fields()) {
        if (group.code == valuesBegin)
            break; // the same codes say something else there
        // Long codes are split over several groups, which are joined in the order of the file.
        if (group.code == code || group.code == restOfCode)
            field.code += decoded(group.text);
        else if (group.code == fieldInside)
            field.inside.push_back(static_cast<std::uint64_t>(group.integer));
        else if (group.code == object)
            field.objects.push_back(static_cast<std::uint64_t>(group.integer));
    }
    m_fields[from.handle] = std::move(field);
}

ZrString ForeignFields::typed(std::uint64_t handle) const
{
    // Shared by the whole tree of one field and passed on by reference. A field takes at least 200
    // of it, so at most 500 are written before it is used up, even if they name each other in a
    // circle.
    std::size_t room = 100'000; // damaged files may name a field in itself, and many times
    return typed(handle, room);
}

ZrString ForeignFields::typed(std::uint64_t handle, std::size_t& room) const
{
    constexpr std::size_t forEach = 200; // so that they can't lie too deep in one another
    const auto found = m_fields.find(handle);
    // Empty for unknown handles and when the room is used up. An empty part makes replacePlaces
    // fail, so that the outer field becomes empty too, and not a formula with a hole.
    if (found == m_fields.end() || found->second.code.size() + forEach > room)
        return {};
    const Field& field = found->second;
    // Taken off before the parts are written, or a field within itself would never come to an end.
    room -= field.code.size() + forEach;
    ZrString code = field.code;
    const auto fieldAt = [&](std::size_t place) {
        return place < field.inside.size() ? typed(field.inside[place], room) : ZrString();
    };
    const auto objectAt = [&](std::size_t place) {
        // The handle is written in hexadecimal. A place beyond the list gives an empty text, and
        // with it no field.
        return place < field.objects.size()
                   ? ZrString::format(L"%s%s %llX%s", fieldBegin, namesObject,
                                      static_cast<unsigned long long>(field.objects[place]), fieldEnd)
                   : ZrString();
    };
    if (!replacePlaces(code, placeOfField, fieldAt) || !replacePlaces(code, placeOfObject, objectAt))
        return {};
    // A code without a backslash in front is plain text around the fields inside it and gets no
    // marks of its own.
    return code.starts_with(L"\\") ? fieldBegin + withOwnKind(code) + fieldEnd : code;
}

void ForeignFields::giveBack()
{
    for (const auto& [table, cells] : m_tables)
        giveTo(table, cells);
    // Fields inside others come along here as well; giveToText finds no text for them and leaves
    // them alone.
    for (const auto& [handle, field] : m_fields)
        giveToText(handle);
}

void ForeignFields::giveTo(ZrDbObjectId id, const std::vector<Cell>& cells)
{
    ZrDbTable* table = nullptr;
    if (ZrDbObject* object = nullptr; zrdbForceOpenObjectOnLockedLayer(object, id) == Zorv::eOk)
        table = ZrDbTable::cast(object);
    if (!table)
        return;
    // Refers to the cell itself, so the cells of the table must not be moved while offers exist.
    struct Offer {
        TableCell& cell;
        ZrString typed, shown;
    };
    std::vector<Offer> offers;
    TableData& data = dataOf(table);
    // The text is noted before anything is evaluated, since it is what the file showed and what
    // results are measured by.
    for (const Cell& each : cells)
        if (const ZrString code = each.place < data.cells.size() ? typed(each.field) : ZrString();
            !code.empty())
            offers.push_back({data.cells[each.place], code, data.cells[each.place].text});
    // What the file shows wins over the field: a cell whose result differs gets its text back and
    // loses its field.
    const auto takeBackWrongOnes = [&] {
        for (const Offer& offer : offers)
            if (offer.cell.text != offer.shown) {
                offer.cell.text = offer.shown;
                offer.cell.field = nullptr;
            }
    };
    data.mayHaveFields |= !offers.empty();
    // First the codes as they came. Then only the cells that lost their field get a second chance,
    // now with as many decimals as their text has.
    for (const bool saysDecimals : {false, true}) {
        for (const Offer& offer : offers)
            if (!offer.cell.field)
                offer.cell.field =
                    fieldTypedInCell(saysDecimals ? withDecimalsOf(offer.shown, offer.typed) : offer.typed,
                                     FieldCode::objectsOf(table->database()));
        table->evaluateFields();
        takeBackWrongOnes();
    }
    // Restoring a text may change the sum of another cell, so it is evaluated again until nothing
    // moves. The limit stops tables that never come to rest.
    constexpr int mostRounds = 10;
    for (int i = 0; i < mostRounds && table->evaluateFields(); ++i) // they had counted with those
        takeBackWrongOnes();
    // Fetched while the table is still open, as the pointer must not be used after close.
    const ZrDbObjectIdArray objects = table->objectsOfFields();
    table->close();
    followObjects(id, objects);
}

// So that it is known later whether somebody has written something else.
static void noteText(ZrDbObject& field, const ZrDbObject& text)
{
    constexpr short programCode = 1001, textCode = 1000;
    // Data that the field already has is put in front and kept; the note is a program name
    // followed by the text. tellsWhatItDid reads it back in this order.
    ValueListBuilder data;
    data.add(field.xData());
    data.add(programCode).stringValue = strsave(originalProgram);
    // Without numbers, as tellsWhatItDid compares it with a text treated in the same way.
    data.add(textCode).stringValue = strsave(withoutNumbers(zrdbTypedText(&text)));
    field.imp()->needExtras().xdata = packedList(data.take().get());
    field.imp()->updateStubFlags();
}

void ForeignFields::giveToText(std::uint64_t handle)
{
    ZrDbStub* const own = m_drawing.find(handle);
    ZrDbStub* const text = own ? textOf(*own) : nullptr;
    ZrDbObject* object = nullptr;
    if (!text || zrdbForceOpenObjectOnLockedLayer(object, text) != Zorv::eOk)
        return;
    // If the code can't be put together it is empty. The field made from it then has no children,
    // and the text stays as plain text.
    const ZrString code = typed(handle), shown = zrdbTypedText(object);
    ZrDbField made;
    made.setFieldCode(code.c_str(), object->database());
    made.evaluate(object);
    const ZrString now = made.getFieldCode(ZrDbField::kEvaluatedText);
    // Without the test for children, a code that is mere text would count as a field. Either way
    // of writing the result may match, with or without the marks of paragraphs.
    const bool isSame =
        made.childCount() > 0 && (now == shown || made.getFieldCode(ZrDbField::kParagraphText) == shown);
    // Only the date has moved on, so the field is kept and the text is brought up to its present
    // value.
    const bool isOlder = !isSame && isSameOnAnotherDay(made, shown);
    if (isOlder)
        zrdbShowText(object, now);
    if (isSame || isOlder)
        ZrDbField::setField(object, keyOfText, made);
    // Done whether or not the field was kept, and after the text may have been changed, so that
    // the note holds its final state.
    noteText(*own->slowObject(), *object);
    object->close();
}

namespace
{

constexpr const wchar_t* typeOfField = L"FIELD";

// Others' field with all that are inside of it.
struct FieldTree {
    // Collects in breadth: the list grows while it is walked, hence the index, as iterators would
    // not survive the push_back.
    explicit FieldTree(ZrDbStub* field) : fields{field}
    {
        constexpr int object = 331, fieldInside = 360;
        for (std::size_t i = 0; i < fields.size(); ++i) {
            const ZrDbObjectPointer<ZrDbXrecord> record(fields[i]);
            const ValueList list(record ? record->rbChain() : nullptr);
            for (const resbuf* item = list.get(); item; item = item->next) {
                if (item->restype != object && item->restype != fieldInside)
                    continue;
                auto* const named = reinterpret_cast<ZrDbStub*>(item->value.nameValue[0]);
                if (item->restype == object)
                    objects.insert(named);
                else if (named && named->owner == fields[i])
                    fields.push_back(named);
            }
        }
    }
    std::vector<ZrDbStub*> fields;
    std::set<ZrDbObjectId> objects; // that they tell of
};

// True if the text still reads as noted and its present field names no objects beyond those of the
// stored one. A field without a note counts as changed.
bool tellsWhatItDid(const ZrDbObject& field, const FieldTree& all, const ZrDbObject& text)
{
    const ValueList note(field.xData(originalProgram));
    if (!note || !note->next || withoutNumbers(zrdbTypedText(&text)) != note->next->value.stringValue)
        return false;
    const ZrDbObjectPointer<ZrDbField> own(zrdbAttached(&text, keyOfText));
    // If the text has no field of its own the list is empty, and the comparison of the texts alone
    // decides.
    const ZrDbObjectIdArray told = own ? own->objects() : ZrDbObjectIdArray();
    return std::ranges::all_of(told, [&](ZrDbObjectId each) { return all.objects.contains(each); });
}

} // namespace

// The result holds either the stored tree or the text's own field, so that the two aren't both
// written for one text.
std::set<const ZrDbStub*> outdatedFields(ZrDbImpDatabase& drawing, std::string_view release)
{
    std::set<const ZrDbStub*> outdated;
    std::map<const ZrDbStub*, bool> tables; // that go back as they came, with the fields of their cells
    const auto goesBack = [&](ZrDbStub* table) {
        // The answer is kept for each table, because looking for its original is done once and not
        // again for every cell with a field. The groups written on the way are thrown away.
        const auto [known, isNew] = tables.try_emplace(table);
        GroupWriter groups(true, 16);
        if (isNew)
            known->second = findOriginal(*table->slowObject(), release, groups);
        return known->second;
    };
    drawing.forEachOf<ZrDbXrecord>([&](ZrDbStub& stub) {
        const auto* const field = stub.isErased() ? nullptr : ZrDbXrecord::cast(stub.slowObject());
        if (!field || foreignTypeOf(*field) != typeOfField)
            return;
        // Fields of cells are only of use with the table as it came. If that has changed, they go
        // with all their parts.
        if (stub.owner && ZrDbTable::cast(stub.owner->slowObject()) && !goesBack(stub.owner)) {
            const FieldTree all(&stub);
            outdated.insert(all.fields.begin(), all.fields.end());
        }
        // Null for parts of other fields and for those of cells. The former are dealt with in the
        // tree of the field around them, the latter just above.
        ZrDbStub* const shownBy = textOf(stub);
        const ZrDbObject* const text = shownBy && !shownBy->isErased() ? shownBy->slowObject() : nullptr;
        if (!text)
            return;
        const FieldTree all(&stub);
        // A changed text makes the whole stored tree outdated. If nothing has changed, the stored
        // one goes back and the text's own field is left out in its place.
        if (!tellsWhatItDid(*field, all, *text))
            outdated.insert(all.fields.begin(), all.fields.end());
        else if (const ZrDbStub* const own = zrdbAttached(text, keyOfText))
            outdated.insert(own);
    });
    return outdated;
}

} // namespace zr
