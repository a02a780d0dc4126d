// COMPILE: shapes and fonts that users describe in text, as files that drawings use.
#include <algorithm>

#include "application/CZrUiPathname.h"
#include "application/messages.h"
#include "database/classic_print.h"
#include "files/compile_shapes.h"
#include "files/message_names.h"
#include "fonts/shape_compiler.h"
#include "hostui/file_requests.h"
#include "pal/FileSystem.h"
#include "settings/search_path.h"

using zr::ShapeFault;

namespace
{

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

bool isPrinterFont(const std::string& source)
{
    constexpr std::size_t headSize = 16;
    return source.substr(0, headSize).find("%!") != std::string::npos;
}

void compile(const ZrString& path)
{
    std::string source;
    if (!zr::readFile(path, source)) {
        aprintf(rcCoreMsg(Message::ShapeSourceUnreadable), path.c_str());
        return;
    }
    if (isPrinterFont(source)) {
        aprintf(rcCoreMsg(Message::PrinterFontRefused), path.c_str());
        return;
    }
    const zr::CompiledShapes shapes = zr::compileShapes(source);
    if (shapes.fault != ShapeFault::None) {
        aprintf(rcCoreMsg(Message::ShapeFaultAt), shapes.line, path.c_str());
        aprintf(rcCoreMsg(messageOf(shapes.fault)), static_cast<int>(shapes.value));
        return;
    }
    if (shapes.count == 0) {
        aprintf(rcCoreMsg(Message::NoShapesThere));
        return;
    }
    CZrUiPathname made(path);
    made.ReplaceExtensionAlways(L"shx");
    const ZrString file = made.GetFullPath();
    if (zr::replaceFile(file, shapes.bytes))
        aprintf(rcCoreMsg(Message::ShapesCompiled), file.c_str(), static_cast<int>(shapes.bytes.size()));
    else
        aprintf(rcCoreMsg(Message::ShapesNotWritten), file.c_str());
}

} // namespace

void sh_compile()
{
    ZrString name, path;
    if (dlfnloop(rcCoreMsg(Message::CompileTitle), nullptr, L"shp", FileRequest::ForOpening,
                 rcCoreMsg(Message::AskShapeSource), nullptr, name) != FileRequest::Given)
        return;
    if (MainSearchPath::FindAlternateExtension(name, L"shp", path, 0))
        compile(path);
    else
        MainSearchPath::DisplayLastError(ZrSearchPath::kWithFolders);
}
