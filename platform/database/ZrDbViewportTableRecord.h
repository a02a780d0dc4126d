// Views that a drawing keeps: those with names, and the tiles of model space. All tiles of one arrangement
// share its name; those that are worked with are called "*Active".
#pragma once

#include "database/ZrDbSymbolTable.h"
#include "geometry/points.h"
#include "gi/colour.h"

#include <string>

class ZrDbAbstractViewTableRecord : public ZrDbSymbolTableRecord
{
    ZR_RX_MEMBERS(ZrDbAbstractViewTableRecord)

public:
#define ZR_FIELD(type, getter, setter, initial, ...)                                                         \
    const type& getter() const;                                                                              \
    Zorv::ErrorStatus setter(const type& value);
#include "database/later_view_fields.inc"
#include "database/view_fields.inc"

protected:
    explicit ZrDbAbstractViewTableRecord(ZrDbImpSymbolTableRecord* imp) : ZrDbSymbolTableRecord(imp) {}
};

class ZrDbViewTableRecord : public ZrDbAbstractViewTableRecord
{
    ZR_RX_MEMBERS(ZrDbViewTableRecord)

public:
    ZrDbViewTableRecord();

    bool isPaperspaceView() const; // of a sheet; else of the model
    Zorv::ErrorStatus setIsPaperspaceView(bool isPaperspace);
    ZrDbObjectId layout() const; // the sheet; null for views of the model
    Zorv::ErrorStatus setLayout(ZrDbObjectId layout);
    const ZrString& category() const; // the user's word for views that belong together
    Zorv::ErrorStatus setCategory(const ZrString& category);
    const ZrString& layerState() const; // a name that the layer state manager knows; empty: none
    Zorv::ErrorStatus setLayerState(const ZrString& name);
    const ZrString& annotationScale() const; // its name; empty: none
    Zorv::ErrorStatus setAnnotationScale(const ZrString& name);
    const std::string& thumbnail() const; // a PNG file; empty: there is none
    Zorv::ErrorStatus setThumbnail(const std::string& png);
};

class ZrDbViewportTableRecord : public ZrDbAbstractViewTableRecord
{
    ZR_RX_MEMBERS(ZrDbViewportTableRecord)

public:
    ZrDbViewportTableRecord();

#include "database/later_viewport_fields.inc"
#include "database/viewport_fields.inc"
#undef ZR_FIELD
};
