/*
 * Keeps a material as an object with a description, and adds the three materials with reserved
 * names to a drawing that lacks them.
 */
#include "database/ZrDbMaterial.h"

#include "database/filer/field_values.h"
#include "database/held_fields.h"
#include "database/open_objects.h"
#include "database/reserved_names.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbImpObject.h"

ZR_RX_CLASS(ZrDbMaterial, L"ZrDbObject", zrrxInstantiateClass<ZrDbMaterial>)

namespace
{
struct Data : ZrDbImpObject {
    void fields(zr::Fields& f) override { f(0, description); }

    ZrString description;
};

Data& data(const ZrDbMaterial* material)
{
    return static_cast<Data&>(*material->imp());
}
} // namespace

ZrDbMaterial::ZrDbMaterial() : ZrDbObject(new Data) {}

const ZrString& ZrDbMaterial::description() const
{
    return data(this).description;
}

Zorv::ErrorStatus ZrDbMaterial::setDescription(const wchar_t* description)
{
    return zr::changeField(this, data(this).description, ZrString(description));
}

void addUsualMaterials(ZrDbDatabase& drawing)
{
    for (const auto usual : {ZrDb::kByLayerName, ZrDb::kByBlockName, ZrDb::kGlobalName}) {
        // Opened for reading in each round and upgraded only when a name is missing, so a complete
        // dictionary is never opened for writing.
        const ZrDbObjectPointer<ZrDbDictionary> materials(drawing.materialDictionaryId());
        // False asks for the form that drawings keep; the word of the user's language would give
        // each language materials of its own.
        const ZrString name = zrdbGetReservedString(usual, false);
        if (!materials || materials->has(name) || materials->upgradeOpen() != Zorv::eOk)
            continue;
        ZrDbObjectId id;
        auto* const made = new ZrDbMaterial;
        // Once it is in the dictionary it must be closed, not deleted; if setAt fails it still
        // belongs to this function.
        if (materials->setAt(name, made, id) == Zorv::eOk)
            made->close();
        else
            delete made;
    }
}
