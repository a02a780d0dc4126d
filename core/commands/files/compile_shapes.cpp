// COMPILE: shapes and fonts that users describe in text, as files that drawings use.
#include <algorithm>

#include "application/CZrUiPathname.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "files/compile_shapes.h"
#include "files/message_names.h"
#include "fonts/shape_compiler.h"
#include "fonts/type1_font.h"
#include "hostui/file_requests.h"
#include "pal/FileSystem.h"
#include "runtime/encoded_text.h"
#include "runtime/utf8.h"
#include "settings/search_path.h"

using zr::ShapeFault;
using zr::Type1Fault;

namespace
{

// The default would also take None, but compile asks for a message only after a fault.
unsigned messageOf(ShapeFault fault)
{
    switch (fault) {
    case ShapeFault::BadNumber: return Message::ShapeNumberTooLarge;
    case ShapeFault::BadLength: return Message::ShapeLengthWrong;
    case ShapeFault::EndsInside: return Message::ShapeFileEnds;
    case ShapeFault::BadValue: return Message::ShapeValueWrong;
    case ShapeFault::TooManyValues: return Message::ShapeHasMoreValues;
    case ShapeFault::EndsEarly: return Message::ShapeEndsEarly;
    case ShapeFault::NoEnd: return Message::ShapeHasNoEnd;
    case ShapeFault::BadRadius: return Message::ShapeRadiusWrong;
    case ShapeFault::BadOctant: return Message::ShapeOctantWrong;
    case ShapeFault::DefinedTwice: return Message::ShapeIsThereTwice;
    case ShapeFault::BadBigFont: return Message::BigFontLineWrong;
    case ShapeFault::NoRoom: return Message::BigFontIsFull;
    case ShapeFault::BadSymbol: return Message::ShapeSymbolUnknown;
    default: return Message::ShapeHasNoStart;
    }
}

// Tells a Type 1 font by the "%!" that opens its PostScript text. The binary form puts a 6-byte
// segment head in front of it, so the mark is looked for within the first 16 bytes and not just at
// 0; an empty file gives false.
bool isPrinterFont(const std::string& source)
{
    constexpr std::size_t headSize = 16;
    return source.substr(0, headSize).find("%!") != std::string::npos;
}

unsigned messageOf(Type1Fault::Kind fault)
{
    switch (fault) {
    case Type1Fault::NotHexadecimal: return Message::FontIsNotHexadecimal;
    case Type1Fault::NoEncoding: return Message::FontHasNoEncoding;
    case Type1Fault::StrayData: return Message::FontHasStrayData;
    case Type1Fault::SubroutineMissing: return Message::FontLacksSubroutine;
    case Type1Fault::SubroutinesTooDeep: return Message::FontNestsTooDeep;
    case Type1Fault::StrayReturn: return Message::FontReturnsTooOften;
    case Type1Fault::StackIsFull: return Message::FontStackIsFull;
    case Type1Fault::OperandMissing: return Message::FontLacksOperand;
    case Type1Fault::UnknownRoutine: return Message::FontRoutineUnknown;
    default: return Message::FontGlyphTooLong;
    }
}

// The result lies beside its source: fonts/a.shp and fonts/a.pfb both lead to fonts/a.shx.
ZrString madeOf(const ZrString& source)
{
    CZrUiPathname made(source);
    made.ReplaceExtensionAlways(L"shx");
    return made.GetFullPath();
}

// Tells the user the outcome itself, so callers have nothing to check.
void write(const ZrString& source, const std::string& bytes)
{
    const ZrString file = madeOf(source);
    if (zr::replaceFile(file, bytes))
        say(Message::ShapesCompiled, file.c_str(), static_cast<int>(bytes.size()));
    else
        say(Message::ShapesNotWritten, file.c_str());
}

// Faults alone don't refuse a font: they are listed under one heading, and the file is still
// written if there are bytes. No bytes means nothing is written.
void compileFont(const ZrString& path, const std::string& source)
{
    const zr::CompiledFont font = zr::compileType1(source);
    if (!font.faults.empty())
        say(Message::FontHasFaults, font.name.empty() ? path : zr::fromUtf8(font.name));
    for (const Type1Fault& fault : font.faults)
        aprintf(L"  " + rcCoreMsg(messageOf(fault.kind)), static_cast<int>(fault.value));
    if (font.bytes.empty())
        say(Message::PrinterFontRefused, path.c_str());
    else
        write(path, font.bytes);
}

// Chooses the compiler by the content of the source, not its extension: a printer font under the
// name of a shape file still goes to compileFont. An unreadable source, a shape fault or a count
// of 0 ends before write, so an existing compiled file stays as it was.
void compile(const ZrString& path)
{
    std::string source;
    if (!zr::readFile(path, source)) {
        say(Message::ShapeSourceUnreadable, path.c_str());
        return;
    }
    if (isPrinterFont(source))
        return compileFont(path, source);
    // The source is decoded and turned into UTF-8 before compileShapes sees it.
    const zr::CompiledShapes shapes = zr::compileShapes(zr::toUtf8(zr::decodedText(source)));
    // One fault is told, with its line, and refuses the whole file, unlike in compileFont.
    if (shapes.fault != ShapeFault::None) {
        return say(Message::ShapeFaultAt, shapes.line, path,
                   ZrString::format(rcCoreMsg(messageOf(shapes.fault)), static_cast<int>(shapes.value)));
    }
    if (shapes.count == 0) {
        say(Message::NoShapesThere);
        return;
    }
    write(path, shapes.bytes);
}

} // namespace

void sh_compile()
{
    ZrString name, path;
    if (askFileName(rcCoreMsg(Message::CompileTitle), nullptr, L"shp;pfb", FileRequest::ForOpening,
                    rcCoreMsg(Message::AskShapeSource), nullptr, name) != FileRequest::Given)
        return;
    CZrUiPathname font(name);
    font.ReplaceExtensionAlways(L"pfb");
    // The name is tried as a shape file first, then with its extension changed to pfb, so a.shp
    // wins over a.pfb when both can be found. path comes from the search that succeeded.
    if (MainSearchPath::FindAlternateExtension(name, L"shp", path, 0) ||
        MainSearchPath::FindAlternateExtension(font.GetFullPath(), L"pfb", path, 0))
        return compile(path);
    MainSearchPath::FindOnly(MainSearchPath::kAlternateExtension | MainSearchPath::kShowFolders, name, L"shp",
                             nullptr, 0); // the name that was typed is told
}
