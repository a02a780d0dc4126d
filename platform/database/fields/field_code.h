// A field as it is written.
#pragma once

#include <cmath>
#include <functional>
#include <memory>
#include <vector>

#include "geometry/matrices.h"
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
    ZrString value;      // as it was seen last; of a name: where its object has stayed behind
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
    const FieldCode* onlyField() const;    // null: it isn't all that the text holds
    const FieldCode* onlyFormula() const;  // the same
    // What it names has stayed in another drawing: it is as good as text, and says what it did there.
    bool isLeftBehind() const;
    double lastNumber() const; // that it showed there, as precise as it was; NAN: it was none
    static FieldCode ofLostObject(const ZrString& value, double number); // a text with such a field alone
    int leftBehind() const;                                              // how many of those inside are
    bool tellsSizes() const;                                             // in whichever unit
    // How many tell sizes or places of what lies in the model in this unit. The text may belong to a symbol.
    int sizesTold(int unit, ZrDbObjectId symbol) const;
    using Count = std::function<int(const FieldCode&)>;
    // Something here stands for what it told of in the drawing that it was copied from.
    using FindCounterpart = std::function<ZrDbObjectId(ZrDbObjectId original)>;
    void findCounterparts(const FieldCode& original, const FindCounterpart& find);
    // After a copy into another drawing. What has stayed behind is found again by copies that come back.
    void completeCopy(const FieldCode& original, const ZrDbDatabase& from, const ZrDbDatabase& to);
    void tellOf(ZrDbObjectId object, ZrDbObjectId before); // wherever it has told of the other one
    void keepValuesOf(ZrDbObjectId object);  // which is about to go: they are as good as text from now on
    void keepNumbers(double factor);         // what it tells of objects that have become larger by that
    void keepNumbersOfSymbol(double factor); // the same of the symbol that its text belongs to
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
// Fields that tell the same of the drawing or the blocks that they lie in, whatever that is there: the name
// of the drawing, the date, the area of what they were copied with.
bool haveSameField(const ZrDbObject& text, const ZrDbObject& other);
// A copy that says what the other one does. Null: it does so already, or is no text.
std::unique_ptr<ZrDbEntity> copyWithWordsOf(const ZrDbEntity& other, const ZrDbEntity& text);

inline constexpr const wchar_t* fieldBegin = L"%<";
inline constexpr const wchar_t* fieldEnd = L">%";
inline constexpr const wchar_t* namesObject = L"\\_ObjId";
inline constexpr const wchar_t* namesReference = L"\\_BlockRef";
inline constexpr const wchar_t* formulaBegin = L"\\ZrExpr ";
inline constexpr const wchar_t* noAnswer = L"####";

// Contents of paragraphs, with fields as users type them: there each backslash stands as a code, two of them.
ZrString fieldsAsTyped(const ZrString& contents);

// Who shows a field.
struct TextWithField {
    TextWithField(const ZrDbObject* shownIn, const ZrGeMatrix3d& blocksAround = {})
        : text(shownIn), around(blocksAround)
    {
    }
    const ZrDbObject* text;
    ZrGeMatrix3d around; // how the blocks are drawn that it lies in
};

// Of all fields inside. Formulas read the cells of the reader's table, if it is one. False: one has no
// answer.
bool evaluateInside(FieldCode& field, const TextWithField& reader, CellNumbers* cells = nullptr);

// From now on it hears when one of them changes, and is brought up to date (zrdbFollow).
void followObjects(ZrDbObjectId follower, const ZrArray<ZrDbObjectId>& objects);
void followObjectAlone(ZrDbObjectId follower, ZrDbObjectId object);     // not what shows it
ZrArray<ZrDbObjectId> objectsToldBy(ZrDbObjectId teller);               // a field, or a table
void mustFollow(const ZrDbObject& follower, const ZrDbObject& changed); // unless FIELDEVAL leaves it out
void mustTellAnew(const ZrDbObject& teller); // a field or a table whose code has changed

// Also of an attribute. Null: it lies in model space, or nowhere yet.
ZrDbObjectId sheetOf(const ZrDbObject* object);

// A property as the format asks, as the reader sees it. False: the object has none of
// that name.
// The number is what the text shows, NAN where it shows none.
bool propertyText(ZrDbObjectId object, const ZrString& name, const ZrString& format,
                  const TextWithField& reader, ZrString& text, double& number);
// Of a number, or of several as in "1,2.5"; other texts only change their letters. The number is as above.
ZrString variableText(const ZrString& value, const ZrString& format, const ZrDbDatabase& drawing,
                      double& number);
double shownNumber(double number, const ZrString& format); // the format may multiply it
// As far as the drawing's decimals show: lengths far from the origin lose their last digits.
bool isWhole(double number, const ZrDbDatabase* drawing);
ZrString numberText(double number, const ZrString& format, const ZrDbDatabase* drawing);

} // namespace zr
