// A module with the dialogs of blocks may also put references in the place of objects. Without it, the
// commands do that themselves.
#pragma once

#include "geometry/matrices.h"
#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrRxObject.h"
#include "runtime/ZrString.h"

class ZrDbDatabase;

class BlockZCXService : public ZrRxObject
{
    ZR_RX_MEMBERS(BlockZCXService)

public:
    // Of a drawing file that was written from objects; `first` is the first of them.
    virtual Zorv::ErrorStatus insertFile(const wchar_t* file, const ZrGePoint3d& base, ZrDbDatabase* drawing,
                                         ZrDbObjectId first) = 0;
    virtual Zorv::ErrorStatus insertBlock(const ZrGePoint3d& base, const ZrGeScale3d& scale, double rotation,
                                          ZrDbDatabase* drawing, const wchar_t* block) = 0;
    virtual ZrString editedBlock() const { return {}; } // while its block editor is open
};

namespace ZrBlockZcx
{
BlockZCXService* getBlockZCXService();    // null: there is no such module
BlockZCXService* loadedBlockZCXService(); // null: nobody needed it yet
} // namespace ZrBlockZcx

// Gives a drawing that is written its preview; users may want none (THUMBSAVE). eModuleMissing.
Zorv::ErrorStatus wblockMakeDrawingPreview(ZrDbDatabase* drawing);

ZrString zredGetBlockEditBlockName(); // empty: none is edited, or the editor doesn't say
