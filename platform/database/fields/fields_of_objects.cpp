// Texts and their fields.
#include <algorithm>
#include <functional>
#include <optional>

#include "database/cells/cell_fields.h"
#include "database/cells/table_picture.h"
#include "database/clone/cloner.h"
#include "database/exploded_pieces.h"
#include "database/fields/field_code.h"
#include "database/host/editor_calls.h"
#include "database/multileaders/mleader_data.h"
#include "database/stub.h"
#include "database/text/words_in_symbol.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbField.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbTable.h"
#include "geometry/matrices.h"

using Status = Zorv::ErrorStatus;

namespace
{

// The name under which a text's field hangs in its extension dictionary. A field under another
// name isn't taken for the text's own.
constexpr const wchar_t* textKey = L"TEXT";

ZrDbObjectId fieldOf(const ZrDbObject& object, const wchar_t* key)
{
    ZrDbObjectId id;
    // A missing dictionary, a missing entry and an erased field all end in a null id, so callers
    // only have to check for that.
    const ZrDbObjectPointer<ZrDbDictionary> attached(object.extensionDictionary());
    return attached && attached->getAt(key, id) == Zorv::eOk && !id.isErased() ? id : ZrDbObjectId();
}

// Nothing: it is no text.
std::optional<ZrString> writtenText(const ZrDbObject& object)
{
    // The kinds of object asked for here are those that `write` can change. A new kind of text has
    // to be added to both, and to textFlagOf if it holds paragraphs.
    if (const auto* const text = ZrDbText::cast(&object))
        return text->textString();
    if (const auto* const dimension = ZrDbDimension::cast(&object))
        return dimension->dimensionText();
    if (const auto* const note = ZrDbMLeader::cast(&object))
        return zr::writtenIn(*note);
    const auto* const paragraphs = ZrDbMText::cast(&object);
    return paragraphs ? std::optional<ZrString>(paragraphs->contents()) : std::nullopt;
}

bool isNoteWithParagraphs(const ZrDbObject& object)
{
    const auto* const note = ZrDbMLeader::cast(&object);
    return note && note->contentType() == ZrMLeaderLook::Text;
}

int textFlagOf(const ZrDbObject& object)
{
    // Decides in which form a field's value is compared and written. In paragraphs the value needs
    // codes for its backslashes and line breaks, in a one-line text it stands as it is. Reading
    // and writing an object have to use the same form, or its field would no longer be recognized.
    const auto* const attribute = ZrDbTaggedText::cast(&object);
    const bool hasParagraphs = ZrDbMText::cast(&object) || ZrDbDimension::cast(&object) ||
                               isNoteWithParagraphs(object) || (attribute && attribute->isMTextAttribute());
    return hasParagraphs ? ZrDbField::kParagraphText : ZrDbField::kEvaluatedText;
}

ZrString shownIn(const ZrDbObject& object, const ZrDbField& field)
{
    // What the field would write into this object. Comparing it with writtenText tells whether the
    // text is still the field's own.
    return field.getFieldCode(textFlagOf(object));
}

Status writeInSymbol(ZrDbAttribute& text, const ZrString& value)
{
    // Has to be made before the text changes, as it is built from the attribute with its old
    // words; it settles the attribute only if the new ones were accepted.
    const zr::WordsInSymbol before(text);
    const Status status = text.setTextString(value);
    return status == Zorv::eOk ? before.settle(text) : status;
}

Status write(ZrDbObject& object, const ZrString& text)
{
    // Attributes come first: they are one-line texts too, and the next cast would write them
    // without settling them in their symbol.
    if (auto* const attribute = ZrDbAttribute::cast(&object))
        return writeInSymbol(*attribute, text);
    if (auto* const line = ZrDbText::cast(&object))
        return line->setTextString(text);
    if (auto* const dimension = ZrDbDimension::cast(&object))
        return dimension->setDimensionText(text);
    if (auto* const note = ZrDbMLeader::cast(&object))
        return zr::writeNote(*note, text);
    auto* const paragraphs = ZrDbMText::cast(&object);
    return paragraphs ? paragraphs->setContents(text) : Zorv::eNotThatClass;
}

// True: a cell has changed.
bool evaluateCellsOf(ZrDbObjectId id)
{
    // Asks with the table open for reading only, so that one with nothing to evaluate isn't opened
    // for writing. The pointer closes at the end of this statement, before the table is opened
    // again.
    if (const ZrDbObjectPointer<ZrDbTable> table(id); !table || !table->needsEvaluation())
        return false;
    ZrDbObject* table = nullptr;
    if (zrdbForceOpenObjectOnLockedLayer(table, id) != Zorv::eOk)
        return false;
    const bool isChanged = ZrDbTable::cast(table)->evaluateFields();
    if (isChanged)
        zr::fitRows(*ZrDbTable::cast(table));
    table->close();
    return isChanged;
}

// True: the text has changed.
bool evaluateFieldOf(ZrDbObjectId id)
{
    if (id.objectClass() == ZrDbTable::desc())
        return evaluateCellsOf(id);
    std::unique_ptr<ZrDbField> field;
    {
        // All comparing happens with the object open for reading, on a copy of its field. The
        // block ends before the object is opened for writing, because both pointers have to be
        // closed by then.
        const ZrDbObjectPointer<ZrDbObject> object(id);
        const ZrDbObjectPointer<ZrDbField> present(object ? fieldOf(*object, textKey) : ZrDbObjectId());
        // Objects without a field of their own, or without a text, end here; callers may pass any
        // id.
        if (!present || !writtenText(*object))
            return false;
        field = zr::presentField(*object);
        if (field) {
            field->evaluate(object);
            // Nothing is written if the text already shows the new value, the kept field holds the
            // same one and the status hasn't changed either. If only the status differs, the field
            // is stored again although the text stays as it is.
            if (shownIn(*object, *field) == *writtenText(*object) &&
                shownIn(*object, *present) == *writtenText(*object) &&
                field->evaluationStatus() == present->evaluationStatus())
                return false;
        }
    }
    ZrDbObject* object = nullptr;
    if (zrdbForceOpenObjectOnLockedLayer(object, id) != Zorv::eOk)
        return false;
    bool isChanged = false;
    // No present field means that somebody has typed over the text. His words stay, and only the
    // field that no longer belongs to them goes.
    if (!field)
        ZrDbField::removeField(object, textKey);
    else if (const ZrDbObjectPointer<ZrDbField> present(fieldOf(*object, textKey), ZrDb::kForWrite);
             present) {
        // Has to be compared before the text is updated, since afterwards both are the same.
        isChanged = shownIn(*object, *field) != *writtenText(*object);
        present->copyFrom(field.get());
        zredUpdateTextFromField(object, field.get());
    }
    object->close();
    return isChanged;
}

int evaluateAndTell(ZrDbObjectId text)
{
    const bool isChanged = evaluateFieldOf(text);
    // The block that holds the text looks different now, so its references are told. Without a
    // change they are left alone.
    if (isChanged)
        zr::tellReferencesTo(static_cast<ZrDbStub*>(text)->owner);
    return isChanged;
}

} // namespace

// Compares what the kept field shows with what the text holds. In paragraphs the letters may also
// agree apart from sizes and font files, which the copy then takes over. A field that was never
// evaluated counts as present in any case, because it has shown nothing that the text could differ
// from. The kept field isn't changed; the caller owns the copy.
std::unique_ptr<ZrDbField> zr::presentField(const ZrDbObject& text)
{
    const ZrDbObjectPointer<ZrDbField> kept(fieldOf(text, textKey));
    const std::optional<ZrString> written = writtenText(text);
    if (!kept || !written)
        return nullptr;
    std::unique_ptr<ZrDbField> field(ZrDbField::cast(kept->clone()));
    const bool isSame = shownIn(text, *field) == *written || (textFlagOf(text) == ZrDbField::kParagraphText &&
                                                              zr::codeOf(*field).takeLooks(*written));
    return isSame || field->evaluationStatus() == ZrDbField::kNotYetEvaluated ? std::move(field) : nullptr;
}

Status ZrDbField::getField(const ZrDbObject* object, const wchar_t* key, ZrDbField*& field,
                           ZrDb::OpenMode mode)
{
    // Set first, so that the caller finds null after an early return. When it succeeds, he gets
    // the field open and has to close it.
    field = nullptr;
    if (!object)
        return Zorv::eNullObject;
    const ZrDbObjectId id = fieldOf(*object, key);
    return id.isNull() ? Zorv::eKeyNotFound : zrdbOpenObject(field, id, mode);
}

Status ZrDbField::setField(ZrDbObject* object, const wchar_t* key, const ZrDbField& field)
{
    if (!object)
        return Zorv::eNullObject;
    std::unique_ptr<ZrDbField> copy(cast(field.clone()));
    // If attaching fails, the copy still belongs to the unique_ptr and is deleted with it.
    if (const Status status = zrdbAttach(object, key, copy.get()); status != Zorv::eOk)
        return status;
    // The id and the objects are read while the copy is open; once it is released and closed, it
    // belongs to the drawing and the pointer mustn't be used any more.
    const ZrDbObjectId id = copy->objectId();
    const ZrDbObjectIdArray objects = copy->objects();
    copy.release()->close();
    zr::followObjects(id, objects);
    return Zorv::eOk;
}

void zr::followObjects(ZrDbObjectId follower, const ZrDbObjectIdArray& objects)
{
    for (const ZrDbObjectId id : objects) {
        ZrDbObject* object = nullptr;
        // Objects that can't be opened are passed over, so one lost object doesn't keep the field
        // from following the others.
        if (zrdbForceOpenObjectOnLockedLayer(object, id) != Zorv::eOk)
            continue;
        object->addPersistentReactor(follower);
        object->close();
    }
}

ZrDbObjectIdArray zr::objectsToldBy(ZrDbObjectId teller)
{
    const ZrDbObjectPointer<ZrDbObject> open(teller);
    const auto* const table = ZrDbTable::cast(open);
    const auto* const field = ZrDbField::cast(open);
    // Any other object, or one that can't be opened, gives an empty list.
    return table ? table->objectsOfFields() : field ? field->objects() : ZrDbObjectIdArray();
}

// Fields, and tables that may have some.
static ZrDbObjectIdArray tellersOf(ZrDbObjectId id) // also of an erased object
{
    // An erased object can't be opened in the usual way, so its reactors are read through its
    // stub.
    ZrDbStub* const stub = id;
    const ZrDbObject* const object = stub ? stub->slowObject() : nullptr;
    ZrDbObjectIdArray tellers;
    // Reactors may be of other kinds too; only fields and tables that aren't erased are taken.
    for (const ZrDbObjectId each : object ? object->reactors() : ZrDbObjectIdArray())
        if (const ZrRxClass* const kind = each.isErased() ? nullptr : each.objectClass();
            kind == ZrDbField::desc() || kind == ZrDbTable::desc())
            tellers.append(each);
    return tellers;
}

void zrdbJoinFields(const ZrDbObjectIdArray& parts, ZrDbObjectId whole)
{
    const auto areAlike = [](const ZrRxClass* one, const ZrRxClass* other) { // areas of bodies are others
        return one == other ||
               (one->isDerivedFrom(ZrDbCurve::desc()) && other->isDerivedFrom(ZrDbCurve::desc()));
    };
    // The followers of the whole are counted anew for each part. If A and B are both erased and
    // A's fields have gone over to the whole, it has followers now, and B's fields stay with B. If
    // A had none, B gets its turn.
    for (const ZrDbObjectId part : whole.isErased() ? ZrDbObjectIdArray() : parts)
        if (part.isErased() && areAlike(part.objectClass(), whole.objectClass()) &&
            tellersOf(whole).isEmpty())
            zrdbHandFieldsOver(part, whole);
}

void zrdbHandFieldsOver(ZrDbObjectId erased, ZrDbObjectId heir)
{
    for (const ZrDbObjectId id : tellersOf(erased)) {
        ZrDbObject* follower = nullptr;
        if (zrdbForceOpenObjectOnLockedLayer(follower, id) != Zorv::eOk)
            continue;
        // Tables keep their fields in cells and change them there; a field's own tree is changed
        // directly and has to be enabled for writing first.
        if (auto* const table = ZrDbTable::cast(follower))
            zr::tellInCells(*table, heir, erased);
        else if (follower->assertWriteEnabled() == Zorv::eOk)
            zr::codeOf(*ZrDbField::cast(follower)).tellOf(heir, erased);
        follower->close();
        // Naming the heir isn't enough: without a reactor on it, the follower wouldn't be told
        // when the heir changes.
        zr::followObjects(id, {heir});
    }
}

int zrdbCountFields(ZrDbObjectId whole)
{
    const ZrDbObjectPointer<ZrDbEntity> object(whole);
    // Counts the fields that stand directly in the text or in a cell, not those nested in them. A
    // text that somebody has typed over has none, even if its old field still hangs there.
    if (const auto* const table = ZrDbTable::cast(object))
        return zr::countInCells(
            *table, [](const zr::FieldCode& field) { return static_cast<int>(field.inside.size()); });
    const std::unique_ptr<ZrDbField> field = object ? zr::presentField(*object) : nullptr;
    return field ? field->childCount() : 0;
}

ZrDbObjectId zrdbTextOfField(ZrDbObjectId field)
{
    // The field belongs to a dictionary and the dictionary to the text, hence two steps up. Only
    // stubs are read, so nothing has to be opened.
    const ZrDbStub* const dictionary = field.isErased() ? nullptr : static_cast<ZrDbStub*>(field)->owner;
    return dictionary ? ZrDbObjectId(dictionary->owner) : ZrDbObjectId();
}

Status ZrDbField::removeField(ZrDbObject* object, const wchar_t* key)
{
    if (!object)
        return Zorv::eNullObject;
    const ZrDbObjectPointer<ZrDbField> field(fieldOf(*object, key), ZrDb::kForWrite);
    if (!field)
        return Zorv::eKeyNotFound;
    {
        // The entry is taken out before the field is erased, so the dictionary never names an
        // erased one. If the dictionary can't be opened, both stay as they were. The text keeps
        // its words.
        const ZrDbObjectPointer<ZrDbDictionary> attached(object->extensionDictionary(), ZrDb::kForWrite);
        if (!attached)
            return attached.openStatus();
        attached->remove(field->objectId());
    }
    return field->erase();
}

bool ZrDbField::hasFields(const ZrDbObject* object)
{
    // Only looks for the entry; whether the text still shows what the field wrote is up to
    // presentField.
    return object && !fieldOf(*object, textKey).isNull();
}

void zrdbGetFieldMarkers(const wchar_t*& begin, const wchar_t*& end)
{
    begin = zr::fieldBegin;
    end = zr::fieldEnd;
}

bool zrdbHasFields(const ZrString& text)
{
    // No drawing is needed, since only the structure counts: a field needs `%<\` and its end.
    // Names of objects stay unresolved here.
    return !zr::FieldCode::read(text, nullptr).inside.empty();
}

Status zredUpdateTextFromField(ZrDbObject* text, const ZrDbField* field)
{
    return text && field ? write(*text, shownIn(*text, *field)) : Zorv::eBadArgument;
}

Status zredTextFieldModified(ZrDbObject* text, const ZrDbField* field, int)
{
    // A missing text is let through, so that it gets eBadArgument from the update and not a wrong
    // class. Dimensions and notes are turned away here, though the update itself could write them.
    const bool isText = !text || ZrDbText::cast(text) || ZrDbMText::cast(text);
    return isText ? zredUpdateTextFromField(text, field) : Zorv::eNotThatClass;
}

ZrString zrdbShownText(const ZrDbObject* text)
{
    // An object that is no text gives the same empty string as an empty text.
    const std::optional<ZrString> written = text ? writtenText(*text) : std::nullopt;
    return written ? *written : ZrString();
}

Status zrdbShowText(ZrDbObject* text, const ZrString& shown)
{
    return text ? write(*text, shown) : Zorv::eNullObject;
}

Status zrdbWriteText(ZrDbObject* text, const ZrString& typed)
{
    if (!text)
        return Zorv::eNullObject;
    // The old field goes first, whatever the new text is, because it would otherwise hang on
    // beside words that it hasn't written. That there was none is no failure.
    ZrDbField::removeField(text, textKey);
    if (!zrdbHasFields(typed))
        return write(*text, typed);
    ZrDbField field;
    field.setFieldCode(typed, text->database());
    // The text is filled before the field is attached: if it can't be written, no new field is
    // left on it.
    field.evaluate(text);
    const Status status = zredUpdateTextFromField(text, &field);
    return status == Zorv::eOk ? ZrDbField::setField(text, textKey, field) : status;
}

ZrString zrdbTypedText(const ZrDbObject* text)
{
    const std::unique_ptr<ZrDbField> field = text ? zr::presentField(*text) : nullptr;
    const std::optional<ZrString> written = text ? writtenText(*text) : std::nullopt;
    return field ? field->getFieldCode(ZrDbField::kFieldCode) : written ? *written : ZrString();
}

Status zrdbWriteEditedText(ZrDbObject* text, const ZrString& edited)
{
    ZrString typed = edited;
    // Places of fields are only known while the text shows exactly what the field has filled in.
    // One that was never evaluated may differ, and then the edited text is taken as it is.
    if (const std::unique_ptr<ZrDbField> field = text ? zr::presentField(*text) : nullptr;
        field && shownIn(*text, *field) == *writtenText(*text))
        typed = field->typedAfterEdit(edited, textFlagOf(*text));
    // In paragraphs a typed `\` stands as two, and `read` wouldn't find what a field names until
    // they are made one again.
    if (text && textFlagOf(*text) == ZrDbField::kParagraphText)
        typed = zr::fieldsAsTyped(typed);
    return zrdbWriteText(text, typed);
}

// The note's own setters know nothing of fields. So the edit is made once to learn the text that
// comes of it, then the old text is put back and the new one is written in the way that keeps
// untouched fields. A failed edit ends before anything is put back.
template <class Edit> static Status writeEdited(ZrDbMLeader& note, const Edit& edit)
{
    const ZrString before = zrdbShownText(&note);
    if (const Status status = edit(); status != Zorv::eOk)
        return status;
    const ZrString now = zrdbShownText(&note);
    std::ignore = write(note, before); // its fields are known by what they have written
    return zrdbWriteEditedText(&note, now);
}

Status zrdbWriteEditedNote(ZrDbMLeader& note, const ZrDbMText& edited)
{
    return writeEdited(note, [&] { return note.setMText(edited); });
}

Status zrdbWriteEditedNote(ZrDbMLeader& note, ZrDbObjectId definition, const ZrString& edited)
{
    // Refers to the note's own list, so its size after the edit tells whether a value was added.
    // The count and the typed text have to be taken before that.
    const BlockValues& values = zr::dataOf(&note).attributes;
    const std::size_t count = values.size();
    const ZrString typed = zrdbTypedText(&note);
    const Status status = writeEdited(note, [&] { return note.setBlockAttributeValue(definition, edited); });
    // One that has shown what its definition says comes behind the others, whose fields stay.
    return count > 0 && values.size() > count ? zrdbWriteText(&note, typed + zr::betweenTexts + edited)
                                              : status;
}

// A program that translates a text only knows what its fields have shown: those beside its words stay.
static ZrString typedAroundFields(const ZrDbObject& text)
{
    const ZrDbObjectPointer<ZrDbField> kept(fieldOf(text, textKey));
    // The caller has to make sure that the object is a text.
    const ZrString written = *writtenText(text);
    // A field that is still present needs nothing, so the plain words are returned. Otherwise the
    // kept field compares them with what it filled in last: if only the words beside a value were
    // replaced, the field comes back in its place.
    return kept && !zr::presentField(text) ? kept->typedAfterEdit(written, textFlagOf(text)) : written;
}

int zrdbFindFields(ZrDbObjectId id)
{
    if (id.objectClass() == ZrDbTable::desc())
        return zr::findFieldsInCells(id);
    ZrString typed;
    // The text is read and closed again before it is opened for writing, and that only happens if
    // fields were found in it.
    if (const ZrDbObjectPointer<ZrDbObject> object(id); object && writtenText(*object)) {
        typed = typedAroundFields(*object);
        if (textFlagOf(*object) == ZrDbField::kParagraphText)
            typed = zr::fieldsAsTyped(typed);
    }
    if (!zrdbHasFields(typed))
        return 0;
    if (const ZrDbObjectPointer<ZrDbObject> object(id, ZrDb::kForWrite); object)
        zrdbWriteText(object, typed);
    return 0;
}

// Of a reference: its attributes.
static ZrDbObjectIdArray textsOf(ZrDbObjectId id)
{
    ZrDbObjectIdArray texts;
    // An object that is no reference stands for itself. Of a reference only the ids are gathered,
    // so it is closed again by the time its attributes are opened.
    if (const ZrDbObjectPointer<ZrDbBlockReference> reference(id); !reference)
        texts.append(id);
    else
        for (int i = 0; i < reference->numAttributes(); ++i)
            if (const ZrDbAttribute* const attribute = reference->attributeAt(i))
                texts.append(attribute->objectId());
    return texts;
}

int zrdbEvaluateFields(ZrDbObjectId id)
{
    int changed = 0;
    for (const ZrDbObjectId text : textsOf(id))
        changed += evaluateAndTell(text);
    return changed;
}

int zrdbEvaluateFields(ZrDbDatabase* drawing, int context)
{
    // Demand is added to what the drawing's setting allows, so an evaluation that the user asks
    // for runs even with a setting of 0.
    if (!drawing || !(context & (FieldContext::Demand | drawing->fieldEval())))
        return 0;
    ZrDbImpDatabase& imp = *drawing->imp();
    // Made once per drawing and indexed like its classes: each stub then needs one look into this
    // list, and classes that are neither tables nor fields stay null.
    std::vector<const ZrRxClass*> kinds(imp.classCount());
    for (std::uint32_t i = 0; i < kinds.size(); ++i)
        if (const ZrRxClass* const kind = imp.classAt(i);
            kind == ZrDbTable::desc() || kind == ZrDbField::desc())
            kinds[i] = kind;
    if (std::ranges::none_of(kinds, std::identity())) // most drawings: a million lines needn't be asked
        return 0;
    // Texts are gathered first and evaluated after the walk, because evaluating opens objects and
    // may erase fields, which mustn't happen while the stubs are being walked.
    ZrDbObjectIdArray texts;
    imp.stubs().forEach([&](ZrDbStub& stub) {
        const ZrRxClass* const kind = stub.isErased() ? nullptr : kinds[stub.classIndex];
        if (kind == ZrDbTable::desc())
            texts.append(&stub);
        if (kind != ZrDbField::desc())
            return;
        // A field that hangs elsewhere may lead to an object that is no text; evaluateFieldOf
        // passes over it.
        if (const ZrDbObjectId text = zrdbTextOfField(&stub); !text.isNull())
            texts.append(text);
    });
    int changed = 0;
    // Tables without anything to evaluate are in the list too and count as unchanged.
    for (const ZrDbObjectId text : texts)
        changed += evaluateAndTell(text);
    return changed;
}
