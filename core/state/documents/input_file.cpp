/*
 * Keeps a document's file handle in the DrawingInput part of its globals; a new handle is stored
 * only after the old input is closed.
 */
#include "documents/input_file.h"

#include "application/ZrDocGlobals.h"
#include "documents/drawing_input.h"
#include "documents/ZrApDocImpDocument.h"

const ZrDwgFileHandle* inputFileOf(ZrApDocImpDocument& document)
{
    return document.globals()->part<DrawingInput>().drawing.get();
}

void setInputFileOf(ZrApDocImpDocument& document, std::shared_ptr<ZrDwgFileHandle> file)
{
    DrawingInput& input = document.globals()->part<DrawingInput>();
    input.close();
    input.drawing = std::move(file);
}
