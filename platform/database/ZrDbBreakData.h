// Lines of a dimension, or of a note with leaders, leave a gap where other objects cross them. This says
// which ones. It lies in the extension dictionary of the dimension and is a persistent listener of the
// objects: when these change, the dimension is drawn anew at the end of the command.
#pragma once

#include "database/ZrDbObject.h"

class ZrDbBreakData : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbBreakData)

public:
    static constexpr const wchar_t* dictionaryKey = L"ZORV_BREAKDATA";

    ZrDbBreakData();

    ZrDbObjectId dimObjId() const;
    const ZrDbObjectIdArray& objects() const;
    double size() const; // of a gap, at the dimension's scale 1
    Zorv::ErrorStatus add(ZrDbObjectId object);
    void updateDimension() const;
    // An object has been cut into pieces: all of them leave gaps.
    Zorv::ErrorStatus updateAssociativity(const ZrDbObjectIdArray& splitOff);

protected:
    void watchedModified(const ZrDbObject* object) override;
    void watchedErased(const ZrDbObject* object, bool erasing) override;
};
