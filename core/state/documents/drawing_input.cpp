/*
 * Opens a document's drawing file in a mode made from its extension and the caller's wishes, and
 * lets go of what is held.
 */
#include "documents/drawing_input.h"

#include "database/ZrDwgFileHandle.h"
#include "runtime/CQnUiPathname.h"

int fileModeOf(const wchar_t* path)
{
    CQnUiPathname file;
    if (file.Parse(path) == 0 && file.VerifyExtension(L"bak")) // "plan.dxf.bak"
        file.RemoveExtensionAlways();
    return file.VerifyExtension(L"dxf") ? ZrDwgFileHandle::kExchange : 0;
}

// The flags are combined: "plan.dxf", read-only and without recovery, gives kExchange alone.
Zorv::ErrorStatus DrawingInput::open(const wchar_t* path, bool readOnly, bool recover)
{
    Zorv::ErrorStatus status = Zorv::eOk;
    drawing = ZrDwgFileHandle::open(path,
                                    fileModeOf(path) | (readOnly ? 0 : ZrDwgFileHandle::kForWrite) |
                                        (recover ? ZrDwgFileHandle::kRecover : 0),
                                    status);
    return status;
}

// toRecover is kept, since it is a wish of the user and not a hold on a file.
void DrawingInput::close()
{
    drawing.reset();
    locked.reset();
    exchanged.reset();
}
