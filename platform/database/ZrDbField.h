// Texts that follow the drawing: the area of an object, the name of the file, the date. A field stands
// between two markers, in a text or in another field, and begins with what it shows:
//   %<\ZrVar DWGNAME>%                                a system variable
//   %<\ZrVar DATE \f "DD.MO.YYYY">%                   a date, by a picture as in $(edtime)
//   %<\ZrObjProp Object(%<\_ObjId 2F>%).Area>%        of the object with that handle
//   %<\ZrObjProp Object(%<\_BlockRef>%).Name>%        of the block reference that the text belongs to
//   %<\ZrExpr SUM(A1:B3)*2>%                          a formula; in a cell of a table =SUM(A1:B3)*2 will do
// Properties take a format, too: \f "%lu2%pr3" (units as LUNITS has them, decimal places), "%au0" for angles,
// "%tc1" for capitals, 2 for small letters.
//
// The text itself holds what is seen, so whoever reads it needs to know nothing of fields. Its field lies in
// its extension dictionary under "TEXT" and writes it anew when the drawing is opened, saved, plotted or
// regenerated (FIELDEVAL). Once somebody has written another text, the field is forgotten.
#pragma once

#include <map>
#include <memory>

#include "database/ZrDbObject.h"
#include "runtime/ZrString.h"

namespace FieldContext // the bits of FIELDEVAL
{
inline constexpr int Open = 1;
inline constexpr int Save = 2;
inline constexpr int Plot = 4;
inline constexpr int Regenerate = 16;
inline constexpr int Demand = 32; // whatever FIELDEVAL says
} // namespace FieldContext

class ZrDbTaggedText;
class ZrGeMatrix3d;

class ZrDbField : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbField)

public:
    enum CodeFlag : int {
        kEvaluatedText = 2,
        kParagraphText = 3, // the same, for texts of paragraphs: what fields show has no codes there
        kFieldCode = 17
    };
    enum EvaluationStatus : int { kNotYetEvaluated = 1, kSuccess = 2, kFailed = 4 };

    ZrDbField();

    // A text with fields in it. Handles are those of the drawing; null: of the current one.
    Zorv::ErrorStatus setFieldCode(const wchar_t* text, const ZrDbDatabase* drawing = nullptr);
    ZrString getFieldCode(int flag) const;
    // `text` is the object that shows it. Fields without an answer show "####".
    Zorv::ErrorStatus evaluate(const ZrDbObject* text = nullptr);
    EvaluationStatus evaluationStatus() const;

    // The fields in the text, in their order.
    int childCount() const;
    ZrString childText(int index) const;
    ZrString childCode(int index) const;     // as users type it
    bool isChildLeftBehind(int index) const; // it goes on saying what it did in another drawing
    struct Span {
        std::size_t from, to;
    };
    Span childSpan(int index, int flag) const;                       // in the text that this flag gives
    Zorv::ErrorStatus removeChild(int index);                        // what it shows goes as well
    ZrString typedAfterEdit(const ZrString& edited, int flag) const; // of the text that this flag gives

    ZrDbObjectIdArray objects() const; // whose properties it shows

    // That of an object, by its key. A null status means that it is open, and the caller's to close.
    static Zorv::ErrorStatus getField(const ZrDbObject* object, const wchar_t* key, ZrDbField*& field,
                                      ZrDb::OpenMode mode = ZrDb::kForRead); // eKeyNotFound
    static Zorv::ErrorStatus setField(ZrDbObject* object, const wchar_t* key,
                                      const ZrDbField& field); // a copy
    static Zorv::ErrorStatus removeField(ZrDbObject* object, const wchar_t* key);
    static bool hasFields(const ZrDbObject* object);

    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;
};

void zrdbGetFieldMarkers(const wchar_t*& begin, const wchar_t*& end);
bool zrdbHasFields(const ZrString& text);

// For texts and texts of paragraphs; eNotThatClass for others. They must be open for writing.
Zorv::ErrorStatus zredUpdateTextFromField(ZrDbObject* text, const ZrDbField* field);
// A module has changed the field of such a text, which shows it now. No flag asks for anything else.
Zorv::ErrorStatus zredTextFieldModified(ZrDbObject* text, const ZrDbField* field, int flags);
// What stands in a text, a dimension or paragraphs, whether a field shows it or not. Others: empty.
ZrString zrdbShownText(const ZrDbObject* text);
Zorv::ErrorStatus zrdbShowText(ZrDbObject* text, const ZrString& shown); // its fields stay beside it
// A text of the drawing takes what was typed: with fields, or without any. And back again.
Zorv::ErrorStatus zrdbWriteText(ZrDbObject* text, const ZrString& typed);
ZrString zrdbTypedText(const ZrDbObject* text);
// A text of the drawing, closed, in which a program has written fields as users type them. How many are plain
// text now, as they stand in the symbols of a table.
int zrdbFindFields(ZrDbObjectId text);
// The same after somebody has edited what is seen: fields that he left alone stay.
Zorv::ErrorStatus zrdbWriteEditedText(ZrDbObject* text, const ZrString& edited);
Zorv::ErrorStatus zrdbWriteEditedNote(ZrDbMLeader& note, const ZrDbMText& edited); // with its look
Zorv::ErrorStatus zrdbWriteEditedNote(ZrDbMLeader& note, ZrDbObjectId definition, const ZrString& edited);

// How many texts changed.
int zrdbEvaluateFields(ZrDbObjectId text); // of a block reference: its attributes
int zrdbEvaluateFields(ZrDbDatabase* drawing, int context);
// Another object has come in the place of an erased one: what told of that goes on with it.
void zrdbHandFieldsOver(ZrDbObjectId erased, ZrDbObjectId heir);
// Several have become one of them: what told of those that are erased tells of the whole, unless others do.
void zrdbJoinFields(const ZrDbObjectIdArray& parts, ZrDbObjectId whole);
ZrDbObjectId zrdbTextOfField(ZrDbObjectId field); // that shows it; null: none
