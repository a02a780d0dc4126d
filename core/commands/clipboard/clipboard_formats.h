// Formats in which drawings, links and objects travel through the clipboard.
#pragma once

#include "runtime/ZrString.h"

enum class ClipboardContent : int {
    Hyperlink,
    ResourceLocator,
    DrawingLink,
    ProgramLink,
    ObjectDescriptor,
    EmbedSource,
    LinkSource,
    Native,
    EmbeddedObject,
    Drawing, // of any release; then as single releases write it
    DrawingR15,
    DrawingR16,
    DrawingR17,
    DrawingR18,
    DrawingR19,
    TableCells,
    FileGroup,
    FileContents
};

ZrString clipboardFormatName(ClipboardContent content);
unsigned clipboardFormat(ClipboardContent content); // its number in the system; always the same
