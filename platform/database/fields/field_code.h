// A field as it is written.
#pragma once

#include <cmath>
#include <functional>
#include <memory>
#include <vector>

#include "runtime/ZrArray.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

class ZrDbDatabase;
class ZrDbDwgFiler;
class ZrDbEntity;
class ZrDbField;
class ZrDbHandle;
class ZrDbObject;

namespace zr
{

class CellNumbers;

struct FieldCode {
    ZrString code;                 // up to the first field inside
    std::vector<FieldCode> inside; // each followed by its `after`
    ZrString after;
    ZrDbObjectId object; // that it names
    ZrString value;      // as it was seen last
    double number = NAN; // that it has just shown, as precise as it is and without its unit; isn't kept

    // A whole text, which only has fields inside.
    using FindObject = std::function<ZrDbObjectId(const ZrDbHandle&)>;
    static FindObject objectsOf(const ZrDbDatabase* drawing); // null: none
    static FieldCode read(const ZrString& text, const FindObject& findObject, int depth = 0);
    static FieldCode read(const ZrString& text, const ZrDbDatabase* drawing)
    {
        return read(text, objectsOf(drawing));
    }
    ZrString typed() const;
    ZrArray<ZrDbObjectId> objects() const; // that all fields inside name
    const FieldCode* onlyFormula() const;  // null: it isn't all that the text holds
    // What it names has stayed in another drawing: it goes on saying what it did there.
    bool isLeftBehind() const;
    int leftBehind() const; // how many of those inside are
    using Count = std::function<int(const FieldCode&)>;
    void tellOf(ZrDbObjectId object, ZrDbObjectId before); // wherever it has told of the other one
    enum class Values { AsTheyAre, WithoutCodes }; // in texts of paragraphs "C:\\Plans" would have one
    ZrString shown(Values values) const;           // its own value
    ZrString filled(Values values = Values::AsTheyAre) const; // in place of those inside
    ZrString calculable() const; // the same for a formula: with numbers as precise as they are
    // It has filled this text. Of several fields nobody knows what each has shown.
    void takeShown(const ZrString& text);
    // Somebody has changed the filled text: fields that he left alone stay.
    ZrString typedAfterEdit(const ZrString& edited, Values values) const;
    // Paragraphs as they are written now: whatever scales a text changes the sizes in it, and in another
    // folder its font files have other names. False and unchanged: they differ by more than that.
    bool takeLooks(const ZrString& written);

    void out(ZrDbDwgFiler& filer) const;
    void in(ZrDbDwgFiler& filer, int depth = 0);
};

FieldCode& codeOf(ZrDbField& field); // open for writing, if it is to change
// A copy of the text's field, with the text's sizes and font files. Null: it has none, or somebody has typed
// over it.
std::unique_ptr<ZrDbField> presentField(const ZrDbObject& text);

inline constexpr const wchar_t* fieldBegin = L"%<";
inline constexpr const wchar_t* fieldEnd = L">%";
inline constexpr const wchar_t* namesObject = L"\\_ObjId";
inline constexpr const wchar_t* namesReference = L"\\_BlockRef";
inline constexpr const wchar_t* formulaBegin = L"\\ZrExpr ";
inline constexpr const wchar_t* noAnswer = L"####";

// Contents of paragraphs, with fields as users type them: there each backslash stands as a code, two of them.
ZrString fieldsAsTyped(const ZrString& contents);

// Of all fields inside. `text` is the object that shows them; formulas read the cells of its table, if it is
// one. False: one has no answer.
bool evaluateInside(FieldCode& field, const ZrDbObject* text, CellNumbers* cells = nullptr);

// What the copy of a field has left behind goes on as a number, as precise as it was, with its look.
void keepNumbers(FieldCode& copy, const FieldCode& original);

// From now on it listens to these. Whoever puts others in their place finds it so.
void followObjects(ZrDbObjectId follower, const ZrArray<ZrDbObjectId>& objects);
ZrArray<ZrDbObjectId> objectsToldBy(ZrDbObjectId teller); // a field, or a table

// Also of an attribute. Null: it lies in model space, or nowhere yet.
ZrDbObjectId sheetOf(const ZrDbObject* object);

// A property as the format asks. False: the object has none of that name. The number is what the text shows,
// of an angle in degrees, and NAN where it shows none.
bool propertyText(ZrDbObjectId object, const ZrString& name, const ZrString& format, ZrString& text,
                  double& number);
// The number as it is now, for whoever no longer knows the object. Empty: it is none, or an angle.
ZrString propertyAsFormula(ZrDbObjectId object, const ZrString& name, const ZrString& format);
// Of a number, or of several as in "1,2.5"; other texts only change their letters. The number is as above.
ZrString variableText(const ZrString& value, const ZrString& format, const ZrDbDatabase& drawing,
                      double& number);
double shownNumber(double number, const ZrString& format); // the format may multiply it
ZrString numberText(double number, const ZrString& format, const ZrDbDatabase* drawing);

} // namespace zr
