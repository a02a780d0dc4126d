// ACISOUT and ACISIN: solids, surfaces and regions in text files of their own.
#include "application/CZrUiPathname.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "blocks/block_units.h"
#include "database/open_objects.h"
#include "drawing/new_curves.h"
#include "geometry/matrices.h"
#include "hostui/file_requests.h"
#include "modeler/shape_text.h"
#include "pal/FileSystem.h"
#include "questions/questions.h"
#include "selected/document_selections.h"
#include "selection/ZrEidSelHandler.h"
#include "solidediting/message_names.h"
#include "solidediting/private/selected_solids.h"
#include "solidediting/private/written_file.h"
#include "solidediting/solid_commands.h"
#include "throat/machine.h"

namespace
{
constexpr wchar_t extension[] = L"sat", ownExtension[] = L"shapes", extensions[] = L"sat;shapes";

bool askInput(ZrString& path)
{
    return askFileName(rcCoreMsg(Message::TitleShapesIn), nullptr, extensions, FileRequest::ForOpening,
                       rcCoreMsg(Message::AskShapeFile), nullptr, path) == FileRequest::Given;
}

// Also called when the file couldn't be read at all. The fault is None then, and the first message
// is all that appears.
void reportFault(const ZrString& path, const zr::ShapesOfText& read)
{
    say(Message::ShapesNotRead, path);
    switch (read.fault) {
    case zr::ShapesOfText::None: break;
    case zr::ShapesOfText::OtherFormat: say(Message::OtherShapeFormat); break;
    case zr::ShapesOfText::Damaged: say(Message::ShapesDamaged, read.line); break;
    case zr::ShapesOfText::NoBody: say(Message::ShapeImpossible, read.line); break;
    }
}

// `objects` points into what `held` keeps open, so the two must live and be passed on together.
// Both have the same length and order.
struct OpenShapes {
    std::vector<ZrDbObjectPointer<ZrDbEntity>> held;
    std::vector<const ZrDbShapedEntity*> objects;
};

// Empty: cancelled, or there is nothing to write; the user knows.
OpenShapes askShapes()
{
    OpenShapes shapes;
    ZrEidSelHandler selector;
    if (selector.MakeEntitySelection(SelectionFlag::InSpace, RejectBit::ForReading) < 1) {
        // Who cancels needs no explanation.
        if (selector.promptStatus() != Zorv::eCancel)
            say(Message::NoShapesSelected);
        return shapes;
    }
    std::size_t selected = 0;
    for (const ent_id& each : documentSelections()->previous) {
        ++selected;
        if (ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
            const auto* const shaped = dynamic_cast<const ZrDbShapedEntity*>(entity.object())) {
            // Before the move below, which empties `entity`; the object itself stays where it is.
            shapes.objects.push_back(shaped);
            shapes.held.push_back(std::move(entity));
        }
    }
    if (shapes.objects.empty())
        say(Message::NoShapesAmongThem);
    // Counts what was selected against what has a shape, so the user learns that the file doesn't
    // hold everything.
    tellLeftOut(selected, shapes.objects.size());
    return shapes;
}
bool isOwn(const ZrString& path)
{
    return CZrUiPathname(path).VerifyExtension(ownExtension);
}

// Files of this name are for those who look for a fault: each object is checked, too.
bool asksForCheck(const ZrString& path)
{
    // Twelve characters, without the closing zero.
    constexpr std::size_t length = std::size("apicheck.sat") - 1;
    const std::wstring_view name(path.c_str());
    // The last twelve characters, or the whole name if it is shorter, which drops any folder
    // before it. Eight of them are compared, in all small or all capital letters; the rest of the
    // name is free.
    const std::wstring_view end = name.substr(name.size() - std::min(name.size(), length));
    return end.starts_with(L"apicheck") || end.starts_with(L"APICHECK");
}

void reportSoundness(const std::vector<const ZrDbShapedEntity*>& objects)
{
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    // One message per object, in the order of selection. Without a kernel nothing can be
    // confirmed, so the answer is unsound.
    for (const ZrDbShapedEntity* const object : objects)
        say(kernel && kernel->isValid(object->shape()) ? Message::ObjectIsSound : Message::ObjectIsUnsound);
}
} // namespace

// A given name skips the question, and null asks the user.
void acisinCommand(const ZrString* fileName)
{
    ZrString path = fileName ? *fileName : ZrString();
    if (!fileName && !askInput(path))
        return;
    std::string text;
    zr::ShapesOfText read;
    const bool isThere = zr::readFile(path, text);
    if (isThere)
        read = zr::shapesFromText(text);
    // Nothing is added before the whole text has been read without a fault, so a damaged file
    // leaves the drawing as it was.
    if (!isThere || read.fault != zr::ShapesOfText::None)
        return reportFault(path, read);
    // A file with unit 1000 read into a drawing with 10 millimetres to the unit grows by 1000 / 10
    // = 100. A unit of exactly 1 is taken over unscaled, which the last message of this command
    // refers to.
    const double scale = read.unit == 1 ? 1 : read.unit / millimetresInUnit();
    int count = 0;
    for (auto& object : read.objects) {
        // Scaled about the origin, so distances between the objects grow along with them.
        if (scale != 1)
            std::ignore = object->transformBy(ZrGeMatrix3d::scaling(scale, {}));
        // Counts just those that the drawing has accepted.
        count += addToDrawing(std::move(object));
    }
    sayDone(Message::ShapesRead, count);
    // With 10 millimetres to the unit, the user is told the factor 0.1 by which to scale if the
    // numbers were millimetres. Files of our own format don't raise the question.
    if (read.unit == 1 && millimetresInUnit() != 1 && !isOwn(path))
        say(Message::ShapesMayBeMillimeters, 1 / millimetresInUnit());
}

void acisoutCommand(const ZrString* fileName)
{
    // Stays alive to the end of the command, since the writers below read the objects through its
    // pointers.
    const OpenShapes shapes = askShapes();
    if (shapes.objects.empty())
        return;
    const ZrString path =
        fileName ? *fileName
                 : askFileToWrite(Message::TitleShapesOut, Message::AskShapeFile, extension, extensions);
    if (!fileName && path.empty())
        return;
    if (asksForCheck(path))
        reportSoundness(shapes.objects);
    // The extension decides the format. The exchange text is given the drawing's unit; our own
    // format takes the shapes alone.
    const std::string text = isOwn(path) ? zr::shapesAsText(shapes.objects)
                                         : zr::shapesAsExchangeText(shapes.objects, millimetresInUnit());
    // No text means no attempt to write, so an old file of that name survives. When writing fails,
    // writeWholeFile() has told the user, hence no further branch.
    if (text.empty())
        say(Message::FileNotWritten, path);
    else if (writeWholeFile(path, text))
        say(Message::ShapesWritten, static_cast<int>(shapes.objects.size()), path);
}
