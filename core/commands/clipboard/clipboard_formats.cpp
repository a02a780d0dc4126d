/*
 * Names the clipboard formats and registers them with the system to get their numbers. The names
 * stand in the order of ClipboardContent, whose value is the index, so a new kind needs its name
 * at the same place.
 */
#include "clipboard/clipboard_formats.h"

#include "pal/screen.h"
#include "runtime/ZrString.h"
#include "settings/product_texts.h"

namespace
{
// Null: named after the program.
constexpr const wchar_t* names[] = {L"Hyperlink",
                                    L"UniformResourceLocator",
                                    L"CF_VUROV.DWG",
                                    L"Zorvexa-URL",
                                    L"Object Descriptor",
                                    L"Embed Source",
                                    L"Link Source",
                                    L"Native",
                                    L"Embedded Object",
                                    nullptr,
                                    L".r15",
                                    L".r16",
                                    L".r17",
                                    L".r18",
                                    L".r19",
                                    L"CF_ZRTABLE_CELLS",
                                    L"FileGroupDescriptor",
                                    L"FileContents"};

ZrString programPart()
{
    // Cut first, then changed one for one, so the result never exceeds kLongestProductName.
    return GetProductName().substr(0, kLongestProductName).replaceAll(L" ", L"_");
}
} // namespace

ZrString clipboardFormatName(ClipboardContent content)
{
    const wchar_t* const name = names[static_cast<int>(content)];
    // Needs the drawing kinds to stay side by side in the enumeration. DrawingR18 gives the
    // program's name with .r18 behind it; Drawing, the only one without a name here, gives the
    // program's name alone.
    const bool isDrawing = content >= ClipboardContent::Drawing && content <= ClipboardContent::DrawingR19;
    return isDrawing ? programPart() + (name ? name : L"") : ZrString(name);
}

unsigned clipboardFormat(ClipboardContent content)
{
    return Quenlark::Zorvexa::PAL::Clipboard::registerClipboardFormat(clipboardFormatName(content).c_str());
}
