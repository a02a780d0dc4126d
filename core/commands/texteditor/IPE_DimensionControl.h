// A dimension while its text is edited: a copy that stands in no drawing, and measures and looks as the
// original does there. What its style puts before and behind the value are letters, which the user can
// change.
#pragma once

#include <memory>

#include "database/ZrDbDimension.h"
#include "texteditor/dimension_menu.h"

class IPE_DimensionControl
{
public:
    explicit IPE_DimensionControl(const ZrDbDimension& original);

    ZrDbDimension& copy() const { return *m_copy; }
    void update_after_edit(ZrDbDimension& original) const; // what has changed, and nothing else

private:
    void separatePost();
    ZrString post() const;

    const std::unique_ptr<ZrDbDimension> m_copy;
    const ZrString m_textBefore;
    ZrString m_unit; // the value with all that the style puts round it, as the copy has it
    DimensionLook m_look;
};

// In its place. 0: it stays as it is.
int IPEInvokeEditorOnDimension(ZrDbObjectId dimension);
