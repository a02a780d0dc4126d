/*
 * Stores what a text style says about its letters, finds the fonts it names and hands both on for
 * drawing. Setters go through one helper that also forgets the fonts found so far; fonts() looks
 * for them on the next call and keeps them until the style or the general choice of fonts changes.
 * The free functions copy a record into a ZrGiTextStyle, and find or create the style that stands
 * for a shape file.
 */
#include "database/ZrDbTextStyleTableRecord.h"

#include <cmath>

#include "database/entity/setters.h"
#include "database/held_fields.h"
#include "database/symbol_tables.h"
#include "database/tables/symbol_data.h"
#include "database/text/font_map.h"
#include "database/text/style_fonts.h"
#include "database/ZrDbDatabase.h"
#include "gi/ZrGiTextStyle.h"

ZR_RX_CLASS(ZrDbTextStyleTableRecord, L"ZrDbSymbolTableRecord",
            zrrxInstantiateClass<ZrDbTextStyleTableRecord>)

using Status = Zorv::ErrorStatus;

namespace
{

class Data : public ZrDbImpSymbolTableRecord
{
public:
    void fields(zr::Fields& f) override
    {
        ZrDbImpSymbolTableRecord::fields(f);
        VrelFontDescriptor& font = names.outline;
        // A filer has these six values every time, as its reader takes them in sequence. Written
        // without a filer, they are left out for a style that names no typeface.
        if (f.filer() || f.reads() || !font.typeface.empty()) {
            f(1, font.typeface);
            f(290, font.bold);
            f(291, font.italic);
            f(90, font.charset);
            f(91, font.pitch);
            f(92, font.family);
        }
        f(3, names.file);
        f(4, names.bigFile);
        // Vertical and shape file are separate bits of the same code 70, so a style that is both
        // has 4 + 1 = 5 there.
        f(zr::bitsOf(70, 4), names.vertical);
        f(zr::bitsOf(70, 1), isShapeFile);
        f(71, generation);
        f(40, textSize);
        f(42, priorSize);
        f({41, 0, zr::Is::Size}, xScale);
        f(zr::angleAt(50), obliquing);
        // The names have just been replaced, so fonts found for the old ones no longer apply.
        if (f.reads())
            fonts = nullptr;
    }

    zr::FontNames names{{}, L"txt.shx", {}, false};
    // A textSize of 0 means the style fixes no height. New text without a height of its own then
    // takes priorSize, which is why setPriorSize wants more than 0 while setTextSize allows 0.
    double textSize = 0, priorSize = 0.2, xScale = 1, obliquing = 0;
    int generation = 0;
    bool isShapeFile = false;
    // Not owned: it points to what findFonts() returned, and nothing here deletes it.
    const ZrFontDescription* fonts = nullptr; // found already,
    int fontsChoice = 0;                      // by that choice of fonts
};

// Gives changeable data even for a const style, which is what lets fonts() keep its findings while
// being const itself.
Data& data(const ZrDbTextStyleTableRecord* style)
{
    return static_cast<Data&>(*style->imp());
}

template <class Change> Status change(ZrDbTextStyleTableRecord* style, bool valid, const Change& change)
{
    return zr::change(style, valid, [&] {
        change(data(style));
        // Done for every setter, also for those that leave the names alone. The price is one more
        // search, and no setter has to remember it.
        data(style).fonts = nullptr;
    });
}

} // namespace

ZrDbTextStyleTableRecord::ZrDbTextStyleTableRecord() : ZrDbSymbolTableRecord(new Data) {}

void ZrDbTextStyleTableRecord::font(ZrString& typeface, bool& bold, bool& italic, int& charset, int& pitch,
                                    int& family) const
{
    const VrelFontDescriptor& font = data(this).names.outline;
    typeface = font.typeface;
    bold = font.bold;
    italic = font.italic;
    charset = font.charset;
    pitch = font.pitch;
    family = font.family;
}

const ZrString& ZrDbTextStyleTableRecord::typeface() const
{
    return data(this).names.outline.typeface;
}
const ZrString& ZrDbTextStyleTableRecord::fileName() const
{
    return data(this).names.file;
}
const ZrString& ZrDbTextStyleTableRecord::bigFontFileName() const
{
    return data(this).names.bigFile;
}
double ZrDbTextStyleTableRecord::textSize() const
{
    return data(this).textSize;
}
double ZrDbTextStyleTableRecord::priorSize() const
{
    return data(this).priorSize;
}
double ZrDbTextStyleTableRecord::xScale() const
{
    return data(this).xScale;
}
double ZrDbTextStyleTableRecord::obliquingAngle() const
{
    return data(this).obliquing;
}
int ZrDbTextStyleTableRecord::flagBits() const
{
    return data(this).generation;
}
bool ZrDbTextStyleTableRecord::isVertical() const
{
    return data(this).names.vertical;
}
bool ZrDbTextStyleTableRecord::isShapeFile() const
{
    return data(this).isShapeFile;
}

const ZrFontDescription& ZrDbTextStyleTableRecord::fonts() const
{
    Data& style = data(this);
    // Searches when nothing is kept or when the kept fonts were found under another choice. The
    // choice is stored along with them, so the next call under the same one returns at once.
    if (!style.fonts || style.fontsChoice != zr::choiceOfFonts()) {
        style.fontsChoice = zr::choiceOfFonts();
        style.fonts = &zr::findFonts(style.names, database());
    }
    return *style.fonts;
}

Status ZrDbTextStyleTableRecord::setFont(const wchar_t* typeface, bool bold, bool italic, int charset,
                                         int pitch, int family)
{
    return change(this, true, [&](Data& style) {
        style.names.outline = {typeface, bold, italic, charset, pitch, family};
    });
}
Status ZrDbTextStyleTableRecord::setFileName(const wchar_t* file)
{
    return change(this, true, [&](Data& style) { style.names.file = file; });
}
Status ZrDbTextStyleTableRecord::setBigFontFileName(const wchar_t* file)
{
    return change(this, true, [&](Data& style) { style.names.bigFile = file; });
}
Status ZrDbTextStyleTableRecord::setTextSize(double size)
{
    return change(this, std::isfinite(size) && size >= 0, [&](Data& style) { style.textSize = size; });
}
Status ZrDbTextStyleTableRecord::setPriorSize(double size)
{
    return change(this, std::isfinite(size) && size > 0, [&](Data& style) { style.priorSize = size; });
}
Status ZrDbTextStyleTableRecord::setXScale(double scale)
{
    return change(this, std::isfinite(scale) && scale > 0, [&](Data& style) { style.xScale = scale; });
}
Status ZrDbTextStyleTableRecord::setObliquingAngle(double angle)
{
    return change(this, std::isfinite(angle), [&](Data& style) { style.obliquing = angle; });
}
Status ZrDbTextStyleTableRecord::setFlagBits(int bits)
{
    // Only these two bits are accepted, alone or together; any other bit refuses the whole value.
    // Vertical and shape file are not among them and have setters of their own.
    return change(this, !(bits & ~(Backward | UpsideDown)), [&](Data& style) { style.generation = bits; });
}
Status ZrDbTextStyleTableRecord::setIsVertical(bool vertical)
{
    return change(this, true, [&](Data& style) { style.names.vertical = vertical; });
}
Status ZrDbTextStyleTableRecord::setIsShapeFile(bool shapes)
{
    return change(this, true, [&](Data& style) { style.isShapeFile = shapes; });
}

bool fromZrDbTextStyle(ZrGiTextStyle& style, const ZrDbTextStyleTableRecord& record)
{
    const Data& from = data(&record);
    const VrelFontDescriptor& font = from.names.outline;
    style.setStyleName(record.getName());
    style.setFont(font.typeface, font.bold, font.italic, font.charset, font.pitch, font.family);
    style.setFileName(from.names.file);
    style.setBigFontFileName(from.names.bigFile);
    style.setXScale(from.xScale);
    style.setObliquingAngle(from.obliquing);
    style.setBackward(from.generation & ZrDbTextStyleTableRecord::Backward);
    style.setUpsideDown(from.generation & ZrDbTextStyleTableRecord::UpsideDown);
    style.setVertical(from.names.vertical);
    // A style without a fixed height leaves the size that the target already has.
    if (from.textSize > 0)
        style.setTextSize(from.textSize);
    style.setFonts(&record.fonts());
    return true;
}

bool fromZrDbTextStyle(ZrGiTextStyle& style, ZrDbObjectId record)
{
    const ZrDbObjectPointer<ZrDbTextStyleTableRecord> open(record, ZrDb::kForRead);
    // A record that cannot be opened gives false and is not dereferenced. The pointer closes the
    // record when it goes out of scope.
    return open && fromZrDbTextStyle(style, *open);
}

ZrDbObjectId zrdbStyleOfShapeFile(ZrDbDatabase* drawing, const ZrString& file)
{
    // Opened for writing from the start, since a style may have to be added below.
    const ZrDbObjectPointer<ZrDbTextStyleTable> styles(drawing->tableId(SymbolKind::TextStyle),
                                                       ZrDb::kForWrite);
    if (!styles)
        return {};
    for (int i = 0; i < styles->recordCount(); ++i) {
        const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(styles->idAt(i));
        // Only styles marked as shape files count, so a text style that uses the same file is
        // passed over. Case does not matter: LTYPESHP.SHX finds ltypeshp.shx.
        if (style && style->isShapeFile() && style->fileName().compareNoCase(file) == 0)
            return styles->idAt(i);
    }
    auto* const made = new ZrDbTextStyleTableRecord;
    made->setFileName(file);
    made->setIsShapeFile(true);
    // Until add() succeeds the record belongs to this function, which deletes it on failure.
    // Afterwards it belongs to the drawing and may only be closed, with the id read while it is
    // still open.
    if (styles->add(made) != Zorv::eOk) {
        delete made;
        return {};
    }
    const ZrDbObjectId id = made->objectId();
    made->close();
    return id;
}
