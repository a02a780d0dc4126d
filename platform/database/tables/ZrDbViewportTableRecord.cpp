#include "database/ZrDbViewportTableRecord.h"

#include "database/field_versions.h"
#include "database/filer/field_values.h"
#include "database/tables/symbol_data.h"

ZR_RX_CLASS(ZrDbAbstractViewTableRecord, L"ZrDbSymbolTableRecord", nullptr)
ZR_RX_CLASS(ZrDbViewTableRecord, L"ZrDbAbstractViewTableRecord", zrrxInstantiateClass<ZrDbViewTableRecord>)
ZR_RX_CLASS(ZrDbViewportTableRecord, L"ZrDbAbstractViewTableRecord",
            zrrxInstantiateClass<ZrDbViewportTableRecord>)
ZR_FIELD_VERSION(ZrDbAbstractViewTableRecord, 2)
ZR_FIELD_VERSION(ZrDbViewTableRecord, 5)
ZR_FIELD_VERSION(ZrDbViewportTableRecord, 2)

namespace
{

#define ZR_FIELD(type, getter, setter, initial) type getter = initial;
class View : public ZrDbImpSymbolTableRecord
{
public:
#include "database/later_view_fields.inc"
#include "database/view_fields.inc"
};

class NamedView : public View
{
public:
    bool isPaperspace = false;
    ZrDbObjectId layout;
    ZrString category, layerState, annotationScale;
    std::string thumbnail;
};

class Viewport : public View
{
public:
#include "database/later_viewport_fields.inc"
#include "database/viewport_fields.inc"
};
#undef ZR_FIELD

View& view(const ZrDbAbstractViewTableRecord* record)
{
    return static_cast<View&>(*record->imp());
}
NamedView& namedView(const ZrDbViewTableRecord* record)
{
    return static_cast<NamedView&>(*record->imp());
}
Viewport& viewport(const ZrDbViewportTableRecord* record)
{
    return static_cast<Viewport&>(*record->imp());
}

void readThumbnail(ZrDbDwgFiler& filer, std::string& png)
{
    const std::uint64_t size = filer.readUInt();
    if (size > filer.bytesLeft())
        return filer.setFilerStatus(Zorv::eUnreadable);
    png.resize(size);
    filer.readBytes(png.data(), size);
}

} // namespace

ZrDbViewTableRecord::ZrDbViewTableRecord() : ZrDbAbstractViewTableRecord(new NamedView) {}
ZrDbViewportTableRecord::ZrDbViewportTableRecord() : ZrDbAbstractViewTableRecord(new Viewport) {}

bool ZrDbViewTableRecord::isPaperspaceView() const
{
    return namedView(this).isPaperspace;
}
Zorv::ErrorStatus ZrDbViewTableRecord::setIsPaperspaceView(bool isPaperspace)
{
    return zr::changeField(this, namedView(this).isPaperspace, isPaperspace);
}
ZrDbObjectId ZrDbViewTableRecord::layout() const
{
    return namedView(this).layout;
}
Zorv::ErrorStatus ZrDbViewTableRecord::setLayout(ZrDbObjectId layout)
{
    return zr::changeField(this, namedView(this).layout, layout);
}
const ZrString& ZrDbViewTableRecord::category() const
{
    return namedView(this).category;
}
Zorv::ErrorStatus ZrDbViewTableRecord::setCategory(const ZrString& category)
{
    return zr::changeField(this, namedView(this).category, category);
}
const ZrString& ZrDbViewTableRecord::layerState() const
{
    return namedView(this).layerState;
}
Zorv::ErrorStatus ZrDbViewTableRecord::setLayerState(const ZrString& name)
{
    return zr::changeField(this, namedView(this).layerState, name);
}
const ZrString& ZrDbViewTableRecord::annotationScale() const
{
    return namedView(this).annotationScale;
}
Zorv::ErrorStatus ZrDbViewTableRecord::setAnnotationScale(const ZrString& name)
{
    return zr::changeField(this, namedView(this).annotationScale, name);
}

const std::string& ZrDbViewTableRecord::thumbnail() const
{
    return namedView(this).thumbnail;
}
Zorv::ErrorStatus ZrDbViewTableRecord::setThumbnail(const std::string& png)
{
    return zr::changeField(this, namedView(this).thumbnail, png);
}

void ZrDbViewTableRecord::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbAbstractViewTableRecord::dwgOutFields(filer);
    zr::write(*filer, isPaperspaceView());
    filer->writeSoftPointerId(layout());
    zr::write(*filer, category());
    zr::write(*filer, layerState());
    zr::write(*filer, annotationScale());
    filer->writeUInt(thumbnail().size());
    filer->writeBytes(thumbnail().data(), thumbnail().size());
}
Zorv::ErrorStatus ZrDbViewTableRecord::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbAbstractViewTableRecord::dwgInFields(filer);
    if (filer->hasFields(desc(), 2))
        zr::read(*filer, namedView(this).isPaperspace);
    if (filer->hasFields(desc(), 3))
        namedView(this).layout = filer->readSoftPointerId();
    if (filer->hasFields(desc(), 4)) {
        zr::read(*filer, namedView(this).category);
        zr::read(*filer, namedView(this).layerState);
        zr::read(*filer, namedView(this).annotationScale);
    }
    if (filer->hasFields(desc(), 5))
        readThumbnail(*filer, namedView(this).thumbnail);
    return filer->filerStatus();
}

#define ZR_FIELD(type, getter, setter, initial)                                                              \
    const type& ZrDbAbstractViewTableRecord::getter() const                                                  \
    {                                                                                                        \
        return view(this).getter;                                                                            \
    }                                                                                                        \
    Zorv::ErrorStatus ZrDbAbstractViewTableRecord::setter(const type& value)                                 \
    {                                                                                                        \
        return zr::changeField(this, view(this).getter, value);                                              \
    }
#include "database/later_view_fields.inc"
#include "database/view_fields.inc"
#undef ZR_FIELD

#define ZR_FIELD(type, getter, setter, initial)                                                              \
    const type& ZrDbViewportTableRecord::getter() const                                                      \
    {                                                                                                        \
        return viewport(this).getter;                                                                        \
    }                                                                                                        \
    Zorv::ErrorStatus ZrDbViewportTableRecord::setter(const type& value)                                     \
    {                                                                                                        \
        return zr::changeField(this, viewport(this).getter, value);                                          \
    }
#include "database/later_viewport_fields.inc"
#include "database/viewport_fields.inc"
#undef ZR_FIELD

#define ZR_FIELD(type, getter, setter, initial) zr::write(*filer, data.getter);
void ZrDbAbstractViewTableRecord::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbSymbolTableRecord::dwgOutFields(filer);
    const View& data = view(this);
#include "database/view_fields.inc"
    // The order of the file.
#include "database/later_view_fields.inc"
}
void ZrDbViewportTableRecord::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbAbstractViewTableRecord::dwgOutFields(filer);
    const Viewport& data = viewport(this);
#include "database/viewport_fields.inc"
    // The order of the file.
#include "database/later_viewport_fields.inc"
}
#undef ZR_FIELD

#define ZR_FIELD(type, getter, setter, initial) zr::read(*filer, data.getter);
Zorv::ErrorStatus ZrDbAbstractViewTableRecord::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbSymbolTableRecord::dwgInFields(filer);
    View& data = view(this);
#include "database/view_fields.inc"
    if (filer->hasFields(desc(), 2)) {
#include "database/later_view_fields.inc"
    }
    return filer->filerStatus();
}
Zorv::ErrorStatus ZrDbViewportTableRecord::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbAbstractViewTableRecord::dwgInFields(filer);
    Viewport& data = viewport(this);
#include "database/viewport_fields.inc"
    if (filer->hasFields(desc(), 2)) {
#include "database/later_viewport_fields.inc"
    }
    return filer->filerStatus();
}
#undef ZR_FIELD
