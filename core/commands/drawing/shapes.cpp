// LOAD brings a file of shapes into the drawing, SHAPE draws one of them.
#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/classic_text.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbShape.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "hostui/file_requests.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "requests/keyword_text.h"
#include "requests/prompts.h"
#include "variables/system_variables.h"

namespace
{
// Lists, loads and draws the shapes of shape files. No list of the loaded files is kept here: they
// are the text style records of the current drawing that are marked as shape files, and
// loadedShapeFiles reads them anew each time. Searching and listing first select a file with
// gettsi, because the calls after it name no file. drawShape gets a file and a number from
// askShape, then asks for place, height and rotation, and one lambda makes both the previews and
// the final shape.
struct ShapeFile {
    ZrDbObjectId id;
    ZrString name;
};

std::vector<ShapeFile> loadedShapeFiles()
{
    std::vector<ShapeFile> files;
    const ZrDbObjectPointer<ZrDbTextStyleTable> styles(curDwg->tableId(SymbolKind::TextStyle));
    // If the table can't be opened, the loop doesn't start and the list is empty. Records that
    // can't be opened are skipped.
    for (int i = 0; styles && i < styles->recordCount(); ++i)
        if (const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(styles->idAt(i));
            style && style->isShapeFile())
            files.push_back({styles->idAt(i), style->fileName()});
    return files;
}

// A number of -1 means that nothing was found; numbers from 0 on are shapes.
struct FoundShape {
    ZrDbObjectId file;
    int number = -1;
};

// In the first file that has one of that name.
FoundShape findLoadedShape(const ZrString& name)
{
    // findShape gets only a name and looks in the file that gettsi has just selected, so the two
    // calls belong together in this order. Files that can't be selected are passed over.
    for (const ShapeFile& file : loadedShapeFiles())
        if (gettsi(file.id) > 0)
            if (const int number = findShape(name); number >= 0)
                return {file.id, number};
    return {};
}

// Tries the numbers 1 to 255 in each file and prints the names that match the pattern. A file's
// heading appears even if none of its shapes match; the closing message comes only if no file had
// a match.
void listShapes()
{
    constexpr int mostNumbers = 256;
    ZrString pattern;
    if (!askText(Message::AskShapesToList, pattern, {.byDefault = L"*", .kind = TextKind::Name}).isGiven())
        return;
    bool areAny = false;
    for (const ShapeFile& file : loadedShapeFiles()) {
        if (gettsi(file.id) <= 0)
            continue;
        say(Message::ShapesOfFile, file.name);
        ZrString name;
        for (int number = 1; number < mostNumbers; ++number)
            if (getShapeName(number, name) && !name.empty() && wcmatch(name, pattern, true)) {
                aprintf(L"  %s\n", name);
                areAny = true;
            }
    }
    if (!areAny)
        say(Message::NoShapesMatch);
}

// Null number: cancelled, or the names were listed.
FoundShape askShape()
{
    // An unknown name is refused and asked for again. The loop ends with a shape that was found, a
    // cancelled question or a request for the list.
    for (;;) {
        ZrString name;
        const ZrString last = getSysVarString(L"SHPNAME");
        // Without an earlier name there is no default to offer.
        if (!askText(Message::AskShapeName, name,
                     {.byDefault = last.empty() ? std::nullopt : std::optional(last), .kind = TextKind::Name})
                 .isGiven())
            return {};
        if (asksForList(name)) {
            listShapes();
            return {};
        }
        // Names are looked up in upper case.
        if (const FoundShape found = findLoadedShape(name.makeUpper()); found.number >= 0) {
            // Stored only after the shape was found, so a mistyped name doesn't become the next
            // default.
            setSysVarString(L"SHPNAME", name);
            return found;
        }
        refuseAnswer(Message::NoSuchShape, name);
    }
}

} // namespace

void drawShape()
{
    const FoundShape found = askShape();
    if (found.number < 0)
        return;
    LocalPoint position;
    // The shape first follows the snap angle, which is also the default for the last question.
    double size = 1, rotation = angleInPlane(getSysVarReal(L"SNAPANG"));
    // Reads position, size and rotation through references, so each question's preview shows the
    // answers given so far together with the one being given.
    const auto shape = [&]() -> std::unique_ptr<ZrDbEntity> {
        auto made = std::make_unique<ZrDbShape>(found.number, found.file);
        made->setNormal(planeNormal());
        made->setThickness(activeHeader()->thickness());
        made->setPosition(inWorld(position));
        // A preview may run while the size is zero or negative, and is then drawn at size 1.
        made->setSize(size > 0 ? size : 1);
        made->setRotation(rotation);
        return made;
    };
    // The questions follow one another only as long as they are answered; cancelling any of them
    // adds nothing.
    if (askPoint(Message::AskShapePlace, position, {.preview = shape}).isGiven() &&
        askDistance(
            Message::AskShapeHeight, size,
            {.byDefault = size, .notZero = true, .notNegative = true, .from = position, .preview = shape})
            .isGiven() &&
        askAngle(Message::AskShapeRotation, rotation,
                 {.kind = AngleKind::Direction,
                  .byDefault = rotation,
                  .from = position,
                  .preview = shape,
                  .showsSize = false})
            .isGiven())
        addToDrawing(shape());
}

void loadShapes()
{
    ZrString file;
    const int status = askFileName(rcCoreMsg(Message::LoadShapesTitle), L"", L"shx", FileRequest::ForOpening,
                                   rcCoreMsg(Message::AskShapeFile), nullptr, file, nullptr, nullptr, nullptr,
                                   nullptr, L"ShapeFileDialog");
    if (status != FileRequest::Given)
        return;
    // A question mark asks for the list instead of a file, also with an underscore before it:
    // \"_?.shx\" counts as \"?\". Only the beginning is compared.
    if (file.trimLeft(L"_").starts_with(L"?")) { // the request has added an extension
        const std::vector<ShapeFile> files = loadedShapeFiles();
        say(files.empty() ? Message::NoShapeFiles : Message::LoadedShapeFiles);
        for (const ShapeFile& each : files)
            aprintf(L"  %s\n", each.name);
        return;
    }
    constexpr int shapes = 2;
    // Loading alone isn't enough for the functions above: they find a file only through its record
    // in the style table.
    if (shpload(file, shapes, curDwg, true, nullptr, nullptr, false, false, 0, 0, 0))
        zrdbStyleOfShapeFile(curDwg, file);
    else if (!cancel()) // the user may have been asked for another file
        say(Message::NotAShapeFile, file);
}
